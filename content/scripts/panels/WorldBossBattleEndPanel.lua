-- Parameters: the server's answer, the team's damage, and the time in seconds.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function(parameters)
    return { Say("trial_damage", tostring(parameters[2]):match("%d+")), Say("trial_time", parameters[3]), isMeasured = true }
end)
