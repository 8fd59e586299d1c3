-- Parameters: the server's answer, the time in milliseconds, and the level.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function(parameters)
    return { Say("trial_time", math.floor(parameters[2] / 1000)) }
end)
