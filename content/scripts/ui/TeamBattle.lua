-- Battles that the server decides: the ways in, and what they give at the end.
local json = require("cjson")
local View = require("ui.View")

local TeamBattle = {}

local kinds, modules, types = TavGamePlay.MapLevelTypes, TavGamePlay.BattleModules, TavGamePlay.BattleTypes
local REPLAY = 40004

local function request(route, id, handle, camp)
    TavDaemon.Daemon.NetWorkConnection:Request("connector." .. route, { missionId = id, camp = camp }, function(ok, data)
        local isUsable, problem = true, nil
        if ok then
            isUsable, problem = pcall(handle, data)
        end
        if not isUsable then
            Engine.Log.Warning(problem)
            UIManager.ShowTipPanel("RequestErrorPanel", { 0, "" })
        end
        if not (ok and isUsable) and TavDaemon.Daemon.BattleManager.CurrentBattleType ~= types.None then
            TavDaemon.Daemon.BattleManager:EndBattle() -- or its scene would load for ever
        end
    end)
end

-- The server opens the battle, at once or when others had the time to come.
local function start(level, camp)
    request("battleHandler.startTeamBattle", level.ItemID, function(data)
        if data.isWaiting then
            UIManager.ShowTipPanel("TextTipsPanel", { View.Say("battle_waiting") })
        end
    end, camp)
end

local function enterAllianceBoss(level)
    local battle = TavDaemon.Daemon.BattleManager
    request("allianceHandler.enterBossBattle", level.ItemID, function(place)
        battle.CurrentBattleModule = modules.MPVE_ALLIANCEBOSS
        battle:StartAllianceBossBattle(place, level.ItemID)
    end)
end

-- A duel as it was, between two teams that need no orders.
local function replay(level)
    local battle, server = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerServer
    battle.CurrentBattleType, battle.CurrentBattleModule = types.PVP, modules.PVP_Normal
    TavDaemon.AsyncLoadSceneManager.Instance:AsyncLoadScene(level.ItemID)
    request("battleHandler.getReplay", level.ItemID, function(data)
        if battle.CurrentBattleType ~= types.PVP then -- he has left it
            return
        end
        server.AODFlag = data.camp == 2 and 0 or 1 -- his own team stands on the left
        server:RecieveReportData(data.report)
    end)
end

local WAYS = { [kinds.Map_Team_Instance] = start, [kinds.Map_RPVP] = start, [kinds.Map_AllianceBoss] = enterAllianceBoss }

-- The server leads it, or tells how it begins.
function TeamBattle.NeedsServer(level)
    return level.ItemID == REPLAY or WAYS[level.MapType] ~= nil or level.MapType == kinds.Map_RaceChallenge
end

-- Nobody fights there: it is one to watch.
function TeamBattle.IsReplay(level)
    return level.ItemID == REPLAY or level.MapType == kinds.None
end

-- False for a battle of the device. A duel can be fought from either side of the road: camp 1 or 2.
function TeamBattle.Start(level, camp)
    local enter = level.ItemID == REPLAY and replay or WAYS[level.MapType]
    if enter and not NetWorkConnection.HasServer() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("battle_alone") })
    elseif enter then
        TavDaemon.Daemon.Player.PlayerTeamIds = require("ui.Account").Team()
        TavDaemon.LevelFinishedLoading.ShowingPanelName = "LevelMapPanel" -- on the way home
        enter(level, camp)
    end
    return enter ~= nil
end

-- The others need not wait, and the next log-in doesn't lead back.
function TeamBattle.LeaveRoom()
    TavDaemon.Daemon.NetWorkConnection:Request("connector.battleHandler.leaveRoom", {}, function() end)
end

local isTold = false -- how the last one went
local closed -- since the server has closed it without a word on that, in seconds

local function showEnd(message)
    if TavDaemon.Daemon.BattleManager.CurrentBattleType ~= types.None and not isTold then -- else he has left
        isTold = true
        UIManager.ShowUIPanel(json.decode(message).isWon and "BattleVictoryPanel" or "BattleDefeatPanel", true, {})
    end
end

ClientEvents:On(TavNotification.Events.LUA_EVENT_INSTANCE_GET_REWARD, showEnd)
ClientEvents:On(TavNotification.Events.LUA_EVENT_RANK_BATTLE_END, showEnd)
ClientEvents:On(TavNotification.Events.LUA_EVENT_INSTANCE_END, function()
    closed = closed or 0
end)

-- The server ends these battles. Where one is over and nobody says how it went, the connection has lost that: the player is asked.
local PATIENCE = 20 -- seconds
local RESULT_PATIENCE = 1 -- it comes with the word that the battle is closed, or not at all
local silence = 0

local function watch(_, unscaled)
    local battle = TavDaemon.Daemon.BattleManager
    if battle.CurrentBattleType ~= types.MPVE and battle.CurrentBattleType ~= types.RPVP then
        EachFrame:Remove(watch)
        return
    end
    closed = closed and not isTold and closed + unscaled or nil
    if closed and closed > RESULT_PATIENCE then
        UIManager.ShowConfirCancelPanel({ View.Say("reconnect_battle_quit"), function() end, nil, nil, nil, true })
        battle:EndBattle()
        return
    end
    local ui = UIManager.GetUI(PanelName.BattleMainUI)
    local isOver = battle.BattleLeftTime <= 0 or not IsAlive(ui) or not ui.gameObject.activeSelf
    silence = isOver and UIManager.ShowingPanelStack.Count == 0 and silence + unscaled or 0
    if silence > PATIENCE then
        silence = 0
        UIManager.ShowTipPanel("ReConnectNetWorkPanel", {})
    end
end

TavNotification.NotificationCenter.GetInstance():AddEventHandler("close_loading_panel", function()
    silence, closed, isTold = 0, nil, false
    local kind = TavDaemon.Daemon.BattleManager.CurrentBattleType
    if kind == types.MPVE or kind == types.RPVP then -- also for whoever has come back into it from the log-in
        TavDaemon.LevelFinishedLoading.ShowingPanelName = "LevelMapPanel"
    end
    EachFrame:Remove(watch)
    EachFrame:Add(watch)
end)

return TeamBattle
