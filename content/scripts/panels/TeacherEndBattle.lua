local View = require("ui.View")

return require("ui.TrialEnd")(function()
    local open = require("ui.Lesson").Open()
    return { #open > 0 and View.Say("end_open", View.Join(open)) or nil, isMeasured = true, isWon = #open == 0 }
end)
