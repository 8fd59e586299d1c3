-- Parameters: whether it was won.
return require("ui.TrialEnd")(function(parameters)
    return { isWon = parameters[1] }
end)
