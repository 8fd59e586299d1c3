-- Parameters: the server's answer, the fallen of all enemies as a text, and the stars.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function(parameters)
    require("ui.Trials").Teach(parameters[1] and parameters[1].heros)
    return { Say("trial_enemies", parameters[2]), stars = parameters[3], items = parameters[1] and parameters[1].items }
end)
