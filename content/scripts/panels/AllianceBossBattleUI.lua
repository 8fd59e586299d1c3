-- Over the fight with an alliance's boss: what players call to each other.
local View = require("ui.View")

local AllianceBossBattleUI = {}

local MOST = 3

local function getCalls()
    local level = TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
    return level and level.QuickChat or {}
end

local function say(type)
    return View.Say("alliance_call_" .. type)
end

function AllianceBossBattleUI.OnNew(view)
    view:Text("Line", "")
    for i = 1, MOST do
        view:OnClick("Calls/Call" .. i, function()
            TavDaemon.Daemon.BattleManagerServer:ChatInAllianceBossBattle(getCalls()[i])
        end)
    end
    view:Hear(TavNotification.Events.LUA_EVENT_ALLIANCE_BOSS_MSG, function(message)
        view:Text("Line", say(message.type or 1))
    end)
end

function AllianceBossBattleUI.OnShow(view)
    local calls = getCalls()
    for i = 1, MOST do
        view:Show("Calls/Call" .. i, calls[i])
        view:Text("Calls/Call" .. i .. "/Label", calls[i] and say(calls[i]) or "")
    end
end

function AllianceBossBattleUI.OnBackKey()
    return false
end

return AllianceBossBattleUI
