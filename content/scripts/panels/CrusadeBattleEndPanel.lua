-- What is left of the heroes goes on to the crusade's next fight, if there is one.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function()
    return {}
end, function(level)
    local next = require("ui.Crusade").After(level)
    if next then
        return Say("trial_nextFight"), function()
            require("ui.Battle").GoOn(next)
        end
    end
end)
