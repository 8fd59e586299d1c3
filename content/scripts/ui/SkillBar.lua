-- Skills wait while the team walks: their buttons are dim until the next fight.
local SkillBar = {}

local isDim = false

local function cover(alpha)
    local battle = TavDaemon.Daemon.BattleManager
    for _, actor in ipairs(battle.PlayerTeam) do
        for _, id in ipairs(IsAlive(actor) and actor.Hero.UsingSkills or {}) do
            local button = battle.BattleUI:GetSkillButtonById(id)
            if button and button.Status ~= SkillButton.SkillStatus.Disable then -- the dead have a look of their own
                button.DisableCover.alpha = alpha
            end
        end
    end
end

local Managers, Patrolling = TavDaemon.Daemon, TavGamePlay.BattleStates.Patrolling

local function follow()
    local isWalk = Managers.BattleManagerClient.CurrentState == Patrolling
    if not isWalk and not isDim then
        return -- nearly all frames
    end
    local battle = Managers.BattleManager
    local isFight = battle.CurrentBattleType == TavGamePlay.BattleTypes.PVE and IsAlive(battle.BattleUI)
    isDim = isWalk and isFight
    if isFight then
        cover(isDim and 1 or 0)
    end
end

function SkillBar.Listen()
    EachFrame:Add(follow)
end

return SkillBar
