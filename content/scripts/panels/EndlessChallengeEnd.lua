-- Parameters: whether it was won. Who won climbs on, until he falls.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function(parameters)
    local level = TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
    return { Say("trial_step", level.EndlessChallengeCeil), isWon = parameters[1] }
end, function(level, parameters)
    if parameters[1] then
        return Say("trial_nextStep"), function()
            require("ui.Battle").Climb(level.ItemID)
        end
    end
end)
