-- The account's artifacts. A win may light one or make it brighter, and in fights each has a button of its own, which is explained once.
local Account = require("ui.Account")
local Guides = require("ui.Guides")
local Known = require("ui.Known")
local Say = require("ui.View").Say

local Artifacts = {}

local LONGEST = 15 -- seconds

-- How many stars each has, by its number.
function Artifacts.Stars()
    local stars = {}
    for id, artifact in pairs(Account.Data("user_artifact") or {}) do
        stars[tonumber(id)] = tonumber(artifact.star)
    end
    return stars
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
    local buttons, number = ui.ArtifactSkillContainer.gameObject:Find("Skill_Grid"), 0
    for id, skill in pairs(soul.Hero.Skills) do
        local name = skill.IsReady and nameOf(id)
        if name and number < buttons.childCount then
            return buttons:GetChild(number),
                Say("guide_artifact", name) .. "\n" .. DescriptionFormatter.Instance:SkillDescFormat(soul.Hero, skill, skill.Item.Description)
        end
        number = number + 1
    end
end

local shown -- for so many seconds

local function explain(_, unscaled)
    local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
    local ui, soul = battle.BattleUI, client.TeamSoulActor
    local isFight = battle.CurrentBattleType == TavGamePlay.BattleTypes.PVE and IsAlive(ui) and IsAlive(soul)
    local isWaiting = isFight and client.CurrentState == TavGamePlay.BattleStates.CheckPointBattle
    local button, words
    if isWaiting then
        button, words = findButton(ui, soul)
    end
    if button and not shown then
        shown = 0
        UIManager.ShowTipPanel("GuidePanel", { button, words })
        Guides.Remember(Guides.ARTIFACT)
    end
    shown = shown and shown + unscaled
    if not isFight or shown and (not button or shown > LONGEST) then
        UIManager.CloseTipPanel("GuidePanel")
        EachFrame:Remove(explain)
    end
end

function Artifacts.Listen()
    TavNotification.NotificationCenter.GetInstance():AddEventHandler("close_loading_panel", function()
        EachFrame:Remove(explain)
        if next(Artifacts.Stars()) and not Guides.IsDone(Guides.ARTIFACT) and not IsInGuide()
            and TavDaemon.Daemon.BattleManager.CurrentBattleType == TavGamePlay.BattleTypes.PVE then
            shown = nil
            EachFrame:Add(explain)
        end
    end)
end

return Artifacts
