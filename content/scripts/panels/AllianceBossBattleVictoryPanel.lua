-- The boss of the alliance has fallen.
return require("ui.TrialEnd")(function()
    return { isWon = true }
end)
