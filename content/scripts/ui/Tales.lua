-- What a level tells is told once: who has won it before fights it again without, unless he has asked for it, and so does who tries again.
-- Words over a fight that goes on stay: they warn.
local Account = require("ui.Account")

local Tales = { isWanted = false } -- until the next fight has begun

local isKnown = false -- all of this fight
local heard = {} -- in it, by the first words

local function isWon()
    local level = TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
    return level ~= nil and Account.IsThere() and Account.StarMask(level) ~= 0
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
        isKnown, heard = isWon() and not Tales.isWanted, {}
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
