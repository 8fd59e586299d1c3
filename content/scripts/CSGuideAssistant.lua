-- What the client asks about the tutorial. The sample content has none, so nothing is ever guided.

function InitGuide()
end

function IsInGuide()
    return false
end

function IsInConstraintGuide()
    return false
end

function IsInFirstBattleGuide()
    return false
end

function CheckEndBattleGuide()
    return false
end

function StartFirstBattleGuide()
end

function IntoFirstBattleGuideMode(battlePanel)
end

function CloseGuidePanel()
end

function AddSubGuideStep()
end

function TriggerGuideBySkill(numbers)
end

function TeacherBattleToGuideMode()
end

function TeacherRefreshTaskValue()
end

function TeachPlayAgain()
end

-- The home scene's own panel makes room for a screen.
function HideHeader()
    UIManager.OnHeaderHideCompleted()
end
