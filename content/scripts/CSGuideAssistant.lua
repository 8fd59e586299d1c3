-- The tutorial: who has won nothing yet begins in the first level, where he is shown to use one skill. While a guide runs
-- the back key closes nothing, so each ends by itself. A lesson, one of the trials, begins with the same.
local LONGEST_WAIT, LONGEST_TAP = 40, 20 -- seconds
local INTERRUPT = 1 -- among a skill's uses
local CASTING = 128 -- of what a fighter may be doing at once
local INTERRUPTS = "guide_interrupt" -- what is said of a skill that stops a cast

local isInFight = false -- the first one, until its lesson is over
local leadsHome = false -- after that fight the player sees the village, not the map
local lesson -- how long it takes, and the button that is to be tapped

-- A lesson without a guide has no buttons for skills.
local function isTaught()
    local battle = TavDaemon.Daemon.BattleManager
    return battle.CurrentBattleType == TavGamePlay.BattleTypes.PVE and battle.CurrentBattleModule == TavGamePlay.BattleModules.PVE_Teach
        and TavDaemon.Daemon.BattleManagerClient.IsInTeachGuide
end

local function endGuide()
    local wasLed = isInFight or lesson ~= nil
    isInFight, TavDaemon.Daemon.BattleManagerClient.IsInTeachGuide = false, false
    if lesson then
        UIManager.CloseTipPanel("GuidePanel")
        EachFrame:Remove(lesson.follow)
        lesson = nil
    end
    local battle = TavDaemon.Daemon.BattleManager
    if wasLed and battle.CurrentBattleType == TavGamePlay.BattleTypes.PVE and IsAlive(battle.BattleUI) then
        battle.BattleUI.SettingButton:SetActive(true) -- the way out is there again
    end
end

local function interrupts(skill)
    for _, use in ipairs(skill.Strategy or {}) do
        if use == INTERRUPT then
            return true
        end
    end
    return false
end

-- The first skill that is ready and asks for no target, from the hero in front on. One that has its own conditions waits for somebody who is hurt.
local function findButton(panel, isWanted)
    for _, actor in ipairs(TavDaemon.Daemon.BattleManager.PlayerTeam) do
        for _, id in ipairs(actor.Hero.UsingSkills) do
            local button = panel:GetSkillButtonById(id)
            local skill = actor.Hero:GetUsingSkillByItemId(id).Item
            local isFree = not skill.CanChooseTarget and #(skill.Conditions or {}) == 0
            if isFree and (not isWanted or isWanted(skill)) and button and button.Status == SkillButton.SkillStatus.Ready then
                return button, actor.Hero.CharacterItem.Name
            end
        end
    end
end

local statuses = SkillButton.SkillStatus
local USED = { [statuses.WaitingToCD] = true, [statuses.InCD] = true, [statuses.InChargeCD] = true, [statuses.InTrigger] = true }

-- An enemy prepares something that can be stopped.
local function isThreatened()
    for _, enemy in ipairs(TavDaemon.Daemon.BattleManager:EnemyTeam()) do
        if IsAlive(enemy) and not enemy:IsDead() and enemy:IsTurnedOn(CASTING) and enemy.CurrentSkill and enemy.CurrentSkill.Item.CanBeInterrupt then
            return true
        end
    end
    return false
end

-- Whoever has used a skill is still shown the one that stops a cast, once there is one to stop.
local function startLesson(panel, isReminder)
    local Say, isFirst = require("ui.View").Say, isInFight
    lesson = { time = 0 }
    function lesson.follow(_, seconds)
        lesson.time = lesson.time + seconds
        local client = TavDaemon.Daemon.BattleManagerClient
        local isFight = client.CurrentState == TavGamePlay.BattleStates.CheckPointBattle -- no skill goes off on the way
        local status = client:GetBattleStatus() -- each wave is won
        local isOver = TavDaemon.Daemon.BattleManager.CurrentBattleType ~= TavGamePlay.BattleTypes.PVE or not IsAlive(panel)
            or status == TavGamePlay.BattleStatus.Win and client:IsLastSection() or status == TavGamePlay.BattleStatus.Lose
            or client.CurrentState == TavGamePlay.BattleStates.None -- nobody says of a lesson that it is won
        if isOver or lesson.time > (lesson.button and LONGEST_TAP or LONGEST_WAIT) then
            endGuide()
        elseif lesson.button and IsAlive(lesson.button) and USED[lesson.button.Status] then
            local isTold = lesson.words == INTERRUPTS
            endGuide()
            if isFirst then
                local Guides = require("ui.Guides")
                Guides.Remember(Guides.SKILL)
            elseif not isTold then
                startLesson(panel, true)
            end
        elseif lesson.button and not (isFight and IsAlive(lesson.button) and lesson.button.Status == statuses.Ready) then
            UIManager.CloseTipPanel("GuidePanel")
            lesson.button, lesson.time = nil, 0
        elseif isFight then
            local words, button, name = INTERRUPTS, nil, nil -- what can't wait
            if isThreatened() then
                button, name = findButton(panel, interrupts)
            end
            if isReminder and not button and lesson.button then
                UIManager.CloseTipPanel("GuidePanel")
                lesson.button, lesson.time = nil, 0
            elseif not isReminder and not button and (not lesson.button or lesson.words == words) then
                words = "guide_skill"
                button, name = findButton(panel)
            end
            if button and (button ~= lesson.button or words ~= lesson.words) then
                lesson.time = lesson.button and lesson.time or 0
                lesson.button, lesson.words = button, words
                UIManager.ShowTipPanel("GuidePanel", { button.gameObject, Say(isFirst and "guide_fight" or "guide_lesson") .. "\n" .. Say(words, name) })
            end
        end
    end
    EachFrame:Add(lesson.follow)
end

-- The player's data has come.
function InitGuide()
    endGuide()
    leadsHome = false
    isInFight = require("ui.Account").Progress() == 0 and DataCenterManager.GetInstance():GetUserDataByKey("extra_data&&clientData") == nil
end

function IsInGuide()
    return isInFight or isTaught()
end

function IsInConstraintGuide()
    return isInFight or leadsHome
end

ClientEvents:On(TavNotification.Events.LUA_EVENT_AFTER_BATTLE_TO_MAINSCENE, function()
    leadsHome = false
end)

function IsInFirstBattleGuide()
    return isInFight or isTaught()
end

function CheckEndBattleGuide()
    return true
end

-- In place of the home scene.
function StartFirstBattleGuide()
    local first = require("ui.Chapters").All()[1].NormalLevel[1]
    require("ui.Battle").Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(first))
    leadsHome, TavDaemon.LevelFinishedLoading.ShowingPanelName = true, ""
end

-- With the fight's panel when its skills appear; without it at each tap on one, which the lesson sees by itself.
function IntoFirstBattleGuideMode(panel)
    if panel and not lesson then
        startLesson(panel)
    end
end

-- Only weak hints give way to other panels, and there are none.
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

-- A task has come on.
function TeacherRefreshTaskValue()
    require("ui.Lesson").Refresh()
    require("ui.Lesson").GoOn()
end

-- Somebody fell or was hurt too much: the same fight anew.
function TeachPlayAgain()
    require("ui.Lesson").BeginAnew()
    TavDaemon.Daemon.BattleManagerClient:ResetBattleStateForTeach()
end

-- The home scene's own panel makes room for a screen, and what the publisher shows there with it.
function HideHeader()
    LumoplayChannel.ChannelManager.GetInstance():ToggleFloatingMenu(false)
    UIManager.OnHeaderHideCompleted()
end
