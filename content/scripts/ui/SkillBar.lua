-- Skills wait while the team walks: their buttons are dim until the next fight. While the player chooses whom a skill is for, a cross
-- beside them gives it up.
local SkillBar = {}

local isDim = false
local isChoosing = false
local cross -- that is listened to
local followed, hasFought -- the interface whose buttons keep their places, and whether its first fight has begun
local skills -- the grid that they stand in
local chosen -- the one that was selected last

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

-- Who joins in the middle of a fight gets his buttons left of all others, which stay under the finger.
local function keepPlaces(grid)
    local stood = 0 -- columns when the first fight began
    grid.onReposition:Add(function()
        local buttons = grid:GetChildList()
        local columns = math.ceil(#buttons / grid.maxPerLine)
        if not hasFought then
            stood = columns
        end
        for i, button in ipairs(buttons) do
            local column = math.ceil(i / grid.maxPerLine)
            local place = button.localPosition
            if columns > stood then
                button.localPosition = Vector3((column > stood and 1 - column or column - stood) * grid.cellWidth, place.y, place.z)
            end
        end
    end)
    grid:Reposition()
end

local function followGrid(ui)
    if ui ~= followed then
        followed, hasFought = ui, false
        skills = ui.gameObject:Find("Skills/Skill_Grid"):GetComponent(Grid)
        keepPlaces(skills)
    end
    hasFought = hasFought or Managers.BattleManagerClient.CurrentState == TavGamePlay.BattleStates.CheckPointBattle
end

local function showCross(isOn)
    local battle = Managers.BattleManager
    local node = IsAlive(battle.BattleUI) and battle.BattleUI.gameObject:Find("Skills/SkillHint/Cancel")
    if not node then
        return
    end
    if node ~= cross then
        cross = node
        EventListener.Get(node).onClick:Add(function()
            battle:EndChooseSkillTarget(nil)
        end)
    end
    node:SetActive(isOn)
end

local aimed -- the skill whose target is being chosen

-- The last skill is selected where nothing is, or the first: else Return begins with the first of all buttons, that of the settings.
local function holdSelection(battle)
    local aims = battle.IsChoosingTarget and battle.CastingSkill and battle.CastingSkill.ItemID
    local isOnHisWay = aims and aims == aimed -- to a target, past other skills
    aimed = aims
    local selected = InterfaceCamera.selectedObject
    local isThere = selected and selected.activeInHierarchy
    if isThere and (battle.IsChoosingTarget or selected.name ~= "HeroStatusBar") then -- else a target that was chosen, and does nothing any more
        chosen = not isOnHisWay and selected.parent == skills.gameObject and selected or chosen
    elseif skills.gameObject.activeInHierarchy then
        InterfaceCamera.selectedObject = IsAlive(chosen) and chosen.activeInHierarchy and chosen or skills:GetChildList()[1]
    end
end

local function follow()
    local battle = Managers.BattleManager
    local ui = battle.BattleUI
    if IsAlive(ui) then
        followGrid(ui)
        holdSelection(battle)
    end
    -- Who knows how it works sees no hint, and no cross.
    local isHinted = battle.IsChoosingTarget and IsAlive(ui) and ui.SkillHintContainer.alpha > 0
    if isHinted ~= isChoosing then
        isChoosing = isHinted
        showCross(isChoosing)
    end
    local isWalk = Managers.BattleManagerClient.CurrentState == Patrolling
    if not isWalk and not isDim then
        return -- nearly all frames
    end
    local isFight = battle.CurrentBattleType == TavGamePlay.BattleTypes.PVE and IsAlive(ui)
    isDim = isWalk and isFight
    if isFight then
        cover(isDim and 1 or 0)
    end
end

function SkillBar.Listen()
    EachFrame:Add(follow)
end

return SkillBar
