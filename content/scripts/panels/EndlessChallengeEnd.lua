-- Parameters: whether it was won.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function(parameters)
    return { Say(parameters[1] and "trial_won" or "trial_lost") }
end)
