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

-- Lessons. The player has used a skill: from now on it counts what he interrupts.
function TeacherBattleToGuideMode()
    TavDaemon.Daemon.BattleManagerClient.IsInTeachGuide = false
end

-- A task has come on. The fight after the last enemy is the scripts' to begin.
function TeacherRefreshTaskValue()
    local battle = TavDaemon.Daemon.BattleManagerClient
    if battle:EnemyAllDead() and not battle:PlayerTeamAllDead() then
        battle:TeacherModeSetPlayerToNextBattle()
    end
end

-- Somebody fell or was hurt too much: the same fight anew.
function TeachPlayAgain()
    TavDaemon.Daemon.BattleManagerClient:ResetBattleStateForTeach()
end

-- The home scene's own panel makes room for a screen.
function HideHeader()
    UIManager.OnHeaderHideCompleted()
end
