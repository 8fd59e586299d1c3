-- The boss of the alliance has fallen.
local Say = require("ui.View").Say

return require("ui.TrialEnd")(function()
    return { Say("trial_won") }
end)
