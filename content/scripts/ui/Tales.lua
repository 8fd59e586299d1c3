-- What a level tells is told once: who has won it before fights it again without, unless he has asked for it, and so does who tries again.
-- Words over a fight that goes on stay: they warn.
local Account = require("ui.Account")
local Guides = require("ui.Guides")

local Tales = { isWanted = false } -- until the next fight has begun

local isKnown = false -- all of this fight
local heard = {} -- in it, by the first words

function Tales.Has(level)
    for _ in pairs(level.StoryLine) do
        return true
    end
    return false
end

function Tales.AreOld(level)
    return Account.StarMask(level) ~= 0 or Guides.IsDone(level.ItemID)
end

-- A trial that was won is as new on the day when it pays again; what it tells isn't.
function Tales.Remember(trial)
    if Tales.Has(trial) then
        Guides.Remember(trial.ItemID)
    end
end

function Tales.AreKnown()
    return isKnown
end

-- Nothing while nobody tells anything that the fight waits for.
local function findWords()
    local manager = StoryCommandManager.Instance
    local isTelling = manager ~= nil and IsAlive(manager) and manager.IsPlaying
        and TavDaemon.Daemon.BattleManagerClient.CurrentState == TavGamePlay.BattleStates.StoryMode
    for _, command in ipairs(isTelling and manager.CommandList or {}) do
        if command.Content ~= "" then
            return command.Content
        end
    end
end

local told -- by now

local function follow()
    local words = findWords()
    if words and words ~= told and (isKnown or heard[words]) then
        StoryCommandManager.Instance:StorySkip(StoryCommandManager.Instance.gameObject)
    elseif words then
        heard[words] = true
    end
    told = words
end

function Tales.Listen()
    local bus = TavNotification.NotificationCenter.GetInstance()
    bus:AddEventHandler("close_loading_panel", function()
        local level = TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
        isKnown, heard = level ~= nil and Account.IsThere() and Tales.AreOld(level) and not Tales.isWanted, {}
        Tales.isWanted = false
    end)
    bus:AddEventHandler("play_again", function()
        isKnown = isKnown or TavDaemon.Daemon.BattleManagerClient:GetBattleStatus() == TavGamePlay.BattleStatus.Win
    end)
    ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
        Tales.isWanted = false
    end)
    EachFrame:Add(follow)
end

return Tales
