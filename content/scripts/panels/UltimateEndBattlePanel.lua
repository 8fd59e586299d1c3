-- Parameters: the stars, the time in milliseconds, and the server's answer.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function(parameters)
    return { Say("trial_time", math.floor(parameters[2] / 1000)), stars = parameters[1] }
end)
