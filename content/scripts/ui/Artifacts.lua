-- The account's artifacts. A win may light one or make it brighter, and in fights each has a button of its own, which is explained once.
local Account = require("ui.Account")
local Guides = require("ui.Guides")
local Known = require("ui.Known")
local Say = require("ui.View").Say

local Artifacts = {}

local LONGEST = 6 -- seconds
local AUTOMATIC = 2 -- of who uses the skills

-- How many stars each has, by its number.
function Artifacts.Stars()
    local stars = {}
    for id, artifact in pairs(Account.Data("user_artifact") or {}) do
        stars[tonumber(id)] = tonumber(artifact.star)
    end
    return stars
end

-- Whether the item only lights an artifact that has all its stars.
function Artifacts.IsFull(light)
    for id, stars in pairs(Artifacts.Stars()) do
        local isFull = Known({ id }, function()
            local artifact = StaticConfigManager.GetInstance():GetArtifactItemByItemID(id)
            return artifact.Evolution[tostring(light)] ~= nil and stars >= #artifact.Star
        end)
        if isFull[1] then
            return true
        end
    end
    return false
end

-- What has become of them since they had those stars, as a text.
function Artifacts.SayNews(before)
    local changed = {}
    for id, stars in pairs(Artifacts.Stars()) do
        changed[#changed + 1] = stars > (before[id] or 0) and id or nil
    end
    return table.concat(Known(changed, function(id)
        return Say(before[id] and "artifact_brighter" or "artifact_lit", StaticConfigManager.GetInstance():GetArtifactItemByItemID(id).Name)
    end), " ")
end

-- Of the one that has this skill; nothing for a skill that the level itself lends.
local function nameOf(skill)
    for id in pairs(Artifacts.Stars()) do
        local names = Known({ id }, function()
            local artifact = StaticConfigManager.GetInstance():GetArtifactItemByItemID(id)
            for _, own in ipairs(artifact.Skill) do
                if own == skill then
                    return artifact.Name
                end
            end
        end)
        if names[1] then
            return names[1]
        end
    end
end

-- The first button that waits for a tap, and what to say of it.
local function findButton(ui, soul)
    for id, skill in pairs(soul.Hero.Skills) do
        local button, name = ui:GetArtifactSkillButton(id), skill.IsReady and nameOf(id)
        if button and name then
            return button.gameObject,
                Say("guide_artifact", name) .. "\n" .. DescriptionFormatter.Instance:SkillDescFormat(soul.Hero, skill, skill.Item.Description)
        end
    end
end

local button, words -- of the one that is explained
local isShown, left = false, 0 -- for so many seconds

local function show(isOn)
    if isOn and not isShown then
        UIManager.ShowTipPanel("GuidePanel", { button, words })
        Guides.Remember(Guides.ARTIFACT)
    elseif isShown and not isOn then
        UIManager.CloseTipPanel("GuidePanel")
    end
    isShown = isOn
end

-- The words wait while the player aims, and as long as his heroes do all by themselves.
local function explain(seconds, unscaled)
    local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
    local ui, soul = battle.BattleUI, client.TeamSoulActor
    local isFight = battle.CurrentBattleType == TavGamePlay.BattleTypes.PVE and IsAlive(ui) and IsAlive(soul)
    local isFree = isFight and client.CurrentState == TavGamePlay.BattleStates.CheckPointBattle and client.CurrentOperationMode ~= AUTOMATIC
        and not battle.IsChoosingTarget
    if isFree and not IsAlive(button) then
        button, words = findButton(ui, soul)
    end
    show(isFree and button ~= nil and left > 0)
    if not isFight or left <= 0 then
        EachFrame:Remove(explain)
    elseif isShown and seconds > 0 then -- a pause is no time to read
        left = left - unscaled
    end
end

function Artifacts.Listen()
    local bus = TavNotification.NotificationCenter.GetInstance()
    bus:AddEventHandler("skill_is_disable", function() -- one was used: it works once in a fight
        left = 0
    end)
    bus:AddEventHandler("close_loading_panel", function()
        EachFrame:Remove(explain)
        if next(Artifacts.Stars()) and not Guides.IsDone(Guides.ARTIFACT) and not IsInGuide()
            and TavDaemon.Daemon.BattleManager.CurrentBattleType == TavGamePlay.BattleTypes.PVE then
            button, isShown, left = nil, false, LONGEST
            EachFrame:Add(explain)
        end
    end)
end

return Artifacts
