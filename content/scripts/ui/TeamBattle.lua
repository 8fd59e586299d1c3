-- Battles that the server decides: the ways in, and what they give at the end.
local json = require("cjson")
local Account = require("ui.Account")
local Home = require("ui.Home")
local Known = require("ui.Known")
local Order = require("ui.Order")
local Trials = require("ui.Trials")
local View = require("ui.View")

local TeamBattle = {}

local kinds, modules, types = TavGamePlay.MapLevelTypes, TavGamePlay.BattleModules, TavGamePlay.BattleTypes
local REPLAY = 40004

local function request(route, body, handle)
    TavDaemon.Daemon.NetWorkConnection:Request("connector." .. route, body, function(ok, data)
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

local waitsUntil = 0 -- for others to come: then the server opens the battle
local awaited = 0 -- the level of that battle
local comesUntil = 0 -- he has said that he comes, and the server's answer is on its way
local LONGEST_ANSWER = 5 -- seconds
local LATEST_WORD = 2 -- seconds: how long the server's word on the end of a wait may take
local invitation -- to which the player has not said anything yet

local function tellTooLate(name, hasBegun)
    UIManager.ShowTipPanel("TextTipsPanel", { View.Say(hasBegun and "battle_hasBegun" or "battle_hasGone", name) })
end

local LONGEST_BREAK = 60 -- seconds: whoever is away longer has something else in mind
local ask -- the server for the battle that he wants, also once more

-- The server opens the battle, at once or when others had the time to come. Who was invited comes to that very one. Whoever comes by
-- himself to what he was invited to isn't asked any more.
local function start(level, camp, accepted)
    local body = { missionId = level.ItemID, camp = camp, invitation = accepted and accepted.number }
    body.moment = TavDaemon.Daemon.TimeManager:GetServerTimeStamp() -- the same when it is sent again
    function ask()
        comesUntil = Engine.Time.realtimeSinceStartup + LONGEST_ANSWER
        request("battleHandler.startTeamBattle", body, function(data)
            comesUntil = 0
            if data.isTooLate then
                waitsUntil = 0
                tellTooLate(accepted and accepted.name or "", data.hasBegun)
                return
            end
            waitsUntil = data.isWaiting and Engine.Time.realtimeSinceStartup + (data.seconds or 0) + LATEST_WORD or 0
            if data.isWaiting then
                UIManager.ShowTipPanel("TextTipsPanel", { View.Say("battle_waiting", data.seconds or "") })
            end
        end)
    end
    invitation, awaited = nil, level.ItemID
    ask()
end

-- Nobody waits for a player who has lost the connection, so the battle would never come.
ClientEvents:On(TavNotification.Events.LUA_EVENT_REENTER_GAME, function()
    if waitsUntil > 0 and Engine.Time.realtimeSinceStartup < waitsUntil + LONGEST_BREAK then
        ask()
    end
end)

local function enterAllianceBoss(level)
    local battle = TavDaemon.Daemon.BattleManager
    request("allianceHandler.enterBossBattle", { missionId = level.ItemID }, function(place)
        battle.CurrentBattleModule = modules.MPVE_ALLIANCEBOSS
        battle:StartAllianceBossBattle(place, level.ItemID)
    end)
end

-- A duel as it was, between two teams that need no orders.
local function replay(level)
    TeamBattle.StopWaiting()
    local battle, server = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerServer
    battle.CurrentBattleType, battle.CurrentBattleModule = types.PVP, modules.PVP_Normal
    TavDaemon.AsyncLoadSceneManager.Instance:AsyncLoadScene(level.ItemID)
    request("battleHandler.getReplay", { missionId = level.ItemID }, function(data)
        if battle.CurrentBattleType ~= types.PVP then -- he has left it
            return
        end
        server.AODFlag = data.camp == 2 and 0 or 1 -- his own team stands on the left
        server:RecieveReportData(data.report)
    end)
end

local WAYS = { [kinds.Map_Team_Instance] = start, [kinds.Map_RPVP] = start, [kinds.Map_AllianceBoss] = enterAllianceBoss }

local function wayTo(level)
    return level.ItemID == REPLAY and replay or WAYS[level.MapType]
end

-- The server leads it, or tells how it begins.
function TeamBattle.NeedsServer(level)
    return wayTo(level) ~= nil or level.MapType == kinds.Map_RaceChallenge
end

-- Nobody fights there: it is one to watch.
function TeamBattle.IsReplay(level)
    return level.ItemID == REPLAY or level.MapType == kinds.None
end

-- The server decides it, and pays whoever wins.
function TeamBattle.IsServed(level)
    return WAYS[level.MapType] ~= nil and not TeamBattle.IsReplay(level)
end

-- False for a battle of the device. A duel can be fought from either side of the road: camp 1 or 2.
function TeamBattle.Start(level, camp, invitation)
    local enter = wayTo(level)
    local obstacle = enter and Account.Obstacle(level) -- a boss leaves while his window is open
    if enter and not NetWorkConnection.HasServer() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("battle_alone") })
    elseif obstacle then
        UIManager.ShowTipPanel("TextTipsPanel", { obstacle })
    elseif enter then
        TavDaemon.Daemon.Player.PlayerTeamIds = require("ui.Account").Team()
        TavDaemon.LevelFinishedLoading.ShowingPanelName = "LevelMapPanel" -- on the way home
        enter(level, camp, invitation)
    end
    return enter ~= nil
end

local function isWaiting()
    return Engine.Time.realtimeSinceStartup < math.max(waitsUntil, comesUntil)
end

-- He has chosen other heroes: where others are still awaited, these fight. They may come while he exchanges one for another, so whoever
-- wants to lead fewer says so with "Fight".
function TeamBattle.Regroup(level, team)
    if isWaiting() and Home.IsThere() and level.ItemID == awaited and #team > 0 and #team >= #Account.Team() then
        require("ui.Account").SetTeam(team)
    end
end

-- For whoever does something else meanwhile: the server must not call him away from it.
function TeamBattle.StopWaiting()
    if isWaiting() then
        TeamBattle.LeaveRoom()
    end
    waitsUntil = 0
end

-- The others need not wait, and the next log-in doesn't lead back.
function TeamBattle.LeaveRoom()
    waitsUntil, comesUntil = 0, 0
    local battle = TavDaemon.Daemon.BattleManager
    local isAlliance = battle.CurrentBattleType == types.MPVE and battle.CurrentBattleModule == modules.MPVE_ALLIANCEBOSS
    local route = isAlliance and "allianceHandler.leaveBossBattle" or "battleHandler.leaveRoom"
    local body = isAlliance and { missionId = TavDaemon.Daemon.BattleManagerServer.MissionId } or {}
    TavDaemon.Daemon.NetWorkConnection:Request("connector." .. route, body)
end

local isTold = false -- how the last one went
local closed -- since the server has closed it without a word on that, in seconds

local function levelOf(message)
    return Known({ message.missionId }, function(id)
        return StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id)
    end)[1]
end

local function isServed()
    local kind = TavDaemon.Daemon.BattleManager.CurrentBattleType
    return kind == types.MPVE or kind == types.RPVP
end

local WON, TIME_OUT, END = 1, 3, 99 -- how one ends, and the record that says so

-- At home, where the server still has something to say.
local function showMissed()
    for _, level in pairs(Trials.unread) do
        Trials.Ask(level, nil, function(answer, news)
            local lines = {}
            for _, battle in ipairs(answer.battles or {}) do
                local line = View.Say(battle.isWon and "battle_missedWin" or "battle_missedLoss", level.Name)
                lines[#lines + 1] = battle.isLate and line .. " " .. View.Say("end_late") or line
            end
            local pay = Trials.Describe(answer.items)
            lines[#lines + 1] = pay ~= "" and View.Say("battle_missedPay", pay) or nil
            if #lines > 0 then
                Home.Tell(table.concat(lines, "\n"))
            end
            Trials.TellLater(news)
        end)
    end
end

-- He has just logged in, or is on his way back, or in another fight.
local function noteMissed(message)
    local level = levelOf(message)
    if level then
        Trials.unread[level.ItemID] = level
        Home.Await(showMissed, true)
    end
end

local function showEnd(text)
    local result = json.decode(text)
    if not isServed() then
        noteMissed(result)
    elseif not isTold then
        isTold = true
        if result.isLate then
            TavDaemon.Daemon.BattleManagerServer.BattleResult = TIME_OUT
        end
        UIManager.ShowUIPanel(result.isWon and "BattleVictoryPanel" or "BattleDefeatPanel", true, { result })
        local level = levelOf(result)
        if level and not result.isWon then -- that panel asks for nothing
            Trials.Ask(level, nil, function(answer)
                Trials.TellPay(answer.items)
            end)
        end
    end
end

ClientEvents:On(TavNotification.Events.LUA_EVENT_INSTANCE_GET_REWARD, showEnd)
ClientEvents:On(TavNotification.Events.LUA_EVENT_RANK_BATTLE_END, showEnd)

-- What he hasn't read yet. Whoever still fights an alliance's boss that has fallen has lost sight of it.
ClientEvents:On(TavNotification.Events.LUA_EVENT_BATTLE_SETTLE, function(text)
    local message = json.decode(text)
    local server = TavDaemon.Daemon.BattleManagerServer
    for _, id in ipairs(message.missionIds or {}) do
        noteMissed({ missionId = id })
    end
    if isServed() and server.MissionId == message.fallen then
        server:ExcuteBattleEndReport({ 0, END, WON })
    end
end)

ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
    Trials.unread = {}
end)

ClientEvents:On(TavNotification.Events.LUA_EVENT_INSTANCE_END, function()
    closed = closed or 0
end)

-- That nobody has won; nothing where the others have.
function TeamBattle.WhyLost()
    local battle = TavDaemon.Daemon.BattleManager
    local isLate = TavDaemon.Daemon.BattleManagerServer.BattleResult == TIME_OUT
    -- In its last second the clock shows none.
    local hasGone = battle.CurrentBattleModule == modules.MPVE_ALLIANCEBOSS and battle.BattleLeftTime < 1
    return hasGone and View.Say("end_bossGone") or isLate and View.Say("end_late") or ""
end

-- Another battle of the same level, from the panel that ends one. It stays until the others have come.
function TeamBattle.Again(camp)
    local battle = TavDaemon.Daemon.BattleManager
    local obstacle = Account.Obstacle(battle.CurrentMapLevelItem)
    if obstacle then -- since the last one
        UIManager.ShowTipPanel("TextTipsPanel", { obstacle })
        return
    end
    battle:StartNextInstanceZoneBattle()
    TeamBattle.Start(battle.CurrentMapLevelItem, camp)
end

local QUIET = 0.5 -- seconds without another question or a press: who goes on pressing answers no invitation

local function decline(number)
    TavDaemon.Daemon.NetWorkConnection:Notify("connector.battleHandler.declineInvitation", { invitation = number })
end

local function ask(asked, level)
    local question = level.MapType == kinds.Map_RPVP and "battle_challenge" or "battle_invitation"
    local rule = require("ui.Battle").IsByHand(level) and "\n" .. View.Say("level_byHand") or "" -- he sees no window that tells it
    asked.isShown = true
    local function isOpen()
        local isWanted = asked.isOpen()
        if not isWanted then
            Order.Guard() -- the shop may lie below
        end
        return isWanted
    end
    UIManager.ShowConfirCancelPanel({ View.Say(question, asked.name, level.Name) .. rule, function()
        invitation = nil
        if not Home.IsThere() then
            TavDaemon.Daemon.BattleManager:StartNextInstanceZoneBattle()
        end
        TeamBattle.Start(level, nil, asked)
    end, function()
        if invitation == asked then
            invitation = nil
        end
        decline(asked.number)
    end, View.Say("battle_accept"), View.Say("battle_decline"), false, isOpen, false, true })
end

-- It takes no other question's place: whoever is buying something does so first.
local function askWhenQuiet(asked, level)
    local quiet = 0
    local function look(_, unscaled)
        local isBusy = Home.IsAnythingAsked() or Engine.Input.touchCount > 0 or require("ui.Stories").IsKeyPressed()
        quiet = isBusy and 0 or quiet + unscaled
        if asked.isOpen() and quiet < QUIET then
            return
        end
        EachFrame:Remove(look)
        if asked.isOpen() then
            ask(asked, level)
        elseif invitation == asked then -- he does something else by now
            invitation = nil
            decline(asked.number)
        end
    end
    EachFrame:Add(look)
end

local function invite(message)
    if Engine.Time.realtimeSinceStartup < comesUntil then -- the server is about to hear it
        return
    end
    local level, number = levelOf(message), message.invitation
    local last = Engine.Time.realtimeSinceStartup + (message.seconds or 0) + LATEST_WORD
    local function isFree()
        return Engine.Time.realtimeSinceStartup < last and (Home.IsThere() or isTold and isServed()) and not IsInGuide()
    end
    if invitation and invitation.isOpen() or not level or not isFree() then
        decline(number)
        return
    end
    local name = tostring(message.roleName):gsub("[%[%]]", "") -- players choose their names: no markup
    local obstacle = Account.Obstacle(level)
    if obstacle then
        decline(number)
        if Home.IsThere() then
            local call = level.MapType == kinds.Map_RPVP and "battle_challengeClosed" or "battle_invitationClosed"
            UIManager.ShowTipPanel("TextTipsPanel", { View.Say(call, name, level.Name, obstacle) })
        end
        return
    end
    local asked = { number = number, name = name }
    function asked.isOpen()
        return invitation == asked and isFree()
    end
    invitation = asked
    askWhenQuiet(asked, level)
end

-- Somebody waits for others, or does no longer. Nobody is called away from a fight, a lesson or another question, nor to a level that
-- is still closed to him: the server hears that he won't come.
ClientEvents:On(TavNotification.Events.LUA_EVENT_TEAM_INVITE, function(message)
    if message.seconds ~= 0 then
        invite(message)
    elseif invitation and invitation.number == message.invitation then
        if invitation.isShown and invitation.isOpen() then
            tellTooLate(invitation.name, message.hasBegun)
        end
        invitation = nil
    end
end)

ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
    waitsUntil, comesUntil, invitation = 0, 0, nil
end)

-- The server ends these battles. Where one is over and nobody says how it went, the connection has lost that: the player is asked.
local PATIENCE = 20 -- seconds
local RESULT_PATIENCE = 1 -- it comes with the word that the battle is closed, or not at all
local silence = 0

local function watch(_, unscaled)
    local battle = TavDaemon.Daemon.BattleManager
    if not isServed() then
        EachFrame:Remove(watch)
        return
    end
    closed = closed and not isTold and closed + unscaled or nil
    if closed and closed > RESULT_PATIENCE then
        battle:EndBattle()
        Home.Tell(View.Say("startupConnectUDPResult1"))
        return
    end
    local ui = UIManager.GetUI(PanelName.BattleMainUI)
    local isOver = battle.BattleLeftTime <= 0 or not IsAlive(ui) or not ui.gameObject.activeSelf
    local isWaiting = isOver and UIManager.ShowingPanelStack.Count == 0 and TavDaemon.Daemon.NetWorkConnection.IsInGame
    silence = isWaiting and silence + unscaled or 0 -- a lost connection has its own question
    if silence > PATIENCE then
        silence = 0
        UIManager.ShowTipPanel("ReConnectNetWorkPanel", {})
    end
end

TavNotification.NotificationCenter.GetInstance():AddEventHandler("close_loading_panel", function()
    silence, closed, isTold, waitsUntil = 0, nil, false, 0
    if isServed() then -- also for whoever has come back into it from the log-in
        TavDaemon.Daemon.Player.PlayerTeamIds = Account.Team()
        TavDaemon.LevelFinishedLoading.ShowingPanelName = "LevelMapPanel"
    end
    EachFrame:Add(watch)
end)

return TeamBattle
