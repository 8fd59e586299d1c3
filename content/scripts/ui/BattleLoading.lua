-- The way into a battle with other players, in place of the usual loading screen: it tells how far each of them is, and stays
-- until the fight begins for all.
local Battle = require("ui.Battle")
local Known = require("ui.Known")
local View = require("ui.View")

local BattleLoading = { ComesUnasked = true }

local events = TavNotification.Events

local waiting       -- the view, until then
local progress = {} -- in percent, by player; the first word of it may come before the view

local function refresh()
    local players = Known(TavDaemon.Daemon.BattleManagerServer.CurrentBattlePlayers, function(player)
        return player.roleName and player
    end)
    waiting:List("Players", players, function(card, player)
        card:Text("Name", player.isMadeUp and View.Say("battle_nobodyCame", player.roleName) or player.roleName)
        card:Text("Progress", (progress[player.uid] or 0) .. " %")
        Battle.ShowHeroes(card, "Team", player)
    end)
end

local function close()
    if waiting and IsAlive(waiting.node) and waiting.node.activeSelf then
        UIManager.CloseUIPanelByName(waiting.panel, false, false)
    end
    waiting, progress = nil, {}
end

ClientEvents:On(events.LUA_EVENT_CLOSE_LOADINGPANEL, function()
    if waiting then -- the usual loading screen does this by itself
        TavDaemon.Daemon.Audio:PlayBgMusic()
        TavDaemon.Daemon.Audio:PlaySceneAudio()
    end
    close()
end)
ClientEvents:On(events.LUA_EVENT_REFRESH_LOADING_PROGRESS, function(message)
    progress[message.uid] = message.progress
    if waiting and IsAlive(waiting.node) then
        refresh()
    end
end)
TavNotification.NotificationCenter.GetInstance():AddEventHandler("close_loading_panel", function()
    local kind, types = TavDaemon.Daemon.BattleManager.CurrentBattleType, TavGamePlay.BattleTypes
    if kind ~= types.MPVE and kind ~= types.RPVP then
        close() -- at home again, or in another level, before it has begun
    end
end)

local function leave(view)
    local battle = TavDaemon.Daemon.BattleManager
    require("ui.TeamBattle").LeaveRoom()
    if view.panel == "RankingBattleLoadingPanel" then
        battle:QuitLastRPVPBattle()
    else
        battle:QuitLastMPVEBattle()
    end
end

function BattleLoading.OnNew(view, name)
    view:Text("Title", View.Say("panel_title_" .. name))
    view:OnClick("Close", function()
        leave(view)
    end)
end

function BattleLoading.OnShow(view)
    waiting = view
    refresh()
    InterfaceCamera.selectedObject = view.node -- else Return, which he may be pressing, would choose the only button, and leave
    -- One frame later: the old scene goes once this covers it.
    local function begin()
        EachFrame:Remove(begin)
        LumoplayChannel.ChannelManager.GetInstance():ToggleFloatingMenu(false) -- nobody wants the publisher in a fight
        UIManager.ClearCameraUI(false)
        TavDaemon.AsyncLoadSceneManager.Instance:LoadLoadingScene(false)
    end
    EachFrame:Add(begin)
end

BattleLoading.OnBackKey = leave

return BattleLoading
