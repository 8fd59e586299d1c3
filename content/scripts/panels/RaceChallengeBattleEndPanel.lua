-- Parameters: the server's answer, with the points.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function(parameters)
    local point = parameters[1] and parameters[1].point
    return { point and Say("trial_points", point) }
end)
