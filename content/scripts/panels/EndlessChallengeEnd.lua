-- Parameters: whether it was won. Who won climbs on, until he falls.
local Trials = require("ui.Trials")
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function(parameters)
    local step = TavDaemon.Daemon.BattleManager.CurrentMapLevelItem.EndlessChallengeCeil
    local reached = parameters[1] and step or step - 1
    return { reached > 0 and Say("trial_step", reached) or nil, isWon = parameters[1] }
end, function(level)
    return Say(level.ItemID == Trials.LastStep() and "end_again" or "trial_nextStep"), function()
        require("ui.Battle").Climb(level.ItemID)
    end
end)
