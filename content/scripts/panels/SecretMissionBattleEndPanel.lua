-- Parameters: whether it was won.
return require("ui.TrialEnd")(function(parameters)
    if parameters[1] then
        require("ui.Cave").Win(TavDaemon.Daemon.BattleManager.CurrentMapLevelItem.ItemID)
    end
    return { isWon = parameters[1] }
end)
