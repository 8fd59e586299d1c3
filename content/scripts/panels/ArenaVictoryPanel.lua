-- Parameters: the server's answer, with the points before and after; none at the end of a replay.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function(parameters)
    local result = parameters[1]
    if not result then
        return {}
    end
    return { Say("trial_points", result.myPoint or result.lastPoint or 0), isWon = result.battleResult and result.battleResult == 1 }
end)
