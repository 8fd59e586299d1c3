return require("ui.TrialEnd")(function()
    return { isMeasured = true }
end)
