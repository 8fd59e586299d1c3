return require("ui.TrialEnd")(function()
    return {}
end)
