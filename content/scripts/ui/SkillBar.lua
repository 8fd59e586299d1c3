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

local function follow()
    local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
    local isFight = battle.CurrentBattleType == TavGamePlay.BattleTypes.PVE and IsAlive(battle.BattleUI)
    local isWalk = isFight and client.CurrentState == TavGamePlay.BattleStates.Patrolling
    if isWalk or isDim and isFight then
        cover(isWalk and 1 or 0)
    end
    isDim = isWalk
end

function SkillBar.Listen()
    EachFrame:Add(follow)
end

return SkillBar
