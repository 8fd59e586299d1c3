-- The way into a fight and back.
local Account = require("ui.Account")
local Carts = require("ui.Carts")
local Known = require("ui.Known")
local Say = require("ui.View").Say
local Trials = require("ui.Trials")

local Battle = {}

local modules = TavGamePlay.BattleModules
local kinds = TavGamePlay.MapLevelTypes

-- The fight calls itself by the step above this one; none is below the first.
local function setStepBelow(level)
    local below = level.EndlessChallengeCeil > 1 and level.ItemID - 1 or 0
    DataCenterManager.GetInstance():UpdateUserDataByKey("endless_mission&&currEndlessMission", below)
end

-- What a module wants to know beside its level. Some choose among the team.
local PREPARE = {
    [modules.PVE_Crusade_Monster] = function(battle, team, level)
        battle.CrusadeGridID = require("ui.Crusade").PlaceOf(level)
        return require("ui.Crusade").Muster(team)
    end,
    [modules.PVE_Crusade_Hero] = function(battle, team)
        battle.CrusadeGridID = 2
        return require("ui.Crusade").Muster(team)
    end,
    [modules.PVE_BIG_SECRET] = function(battle, _, level)
        battle.BigSecretNodeID = require("ui.Cave").PointOf(level.ItemID) or 0
    end,
    [modules.PVE_Arena] = function(battle)
        battle.ArenaEnemyData = DataCenterManager.GetInstance():GetUserDataByKey("user_arena2&&enemy")
    end,
    [modules.PVE_ENDLESS_CHALLENGE] = function(_, _, level)
        setStepBelow(level)
    end,
    [modules.PVE_UltimateChallenge] = function()
        local today = DataCenterManager.GetInstance():GetUserDataByKey("race_mission")
        local race = { buff = today.buff or 1, mission = today.mission or 1, level = Account.Player().Level, skill = {} }
        DataCenterManager.GetInstance():UpdateUserDataByKey("RaceChallengeData", race)
    end,
    -- The first two heroes stand before the others, and fight their own likes.
    [modules.PVP_Simulator] = function(battle, team)
        local rows = { {}, {}, {}, {} }
        for i, id in ipairs(team) do
            table.insert(rows[i <= 2 and 1 or 2], id)
        end
        battle.PVPSimulatorEnemyIds = team
        battle.PVPSimulatorPlayerPositionCIds = rows
        battle.PVPSimulatorEnemyPositionCIds = rows
    end,
}

local PLAIN = { [kinds.None] = modules.PVE_Normal, [kinds.Map_General] = modules.PVE_Normal, [kinds.Map_Elite] = modules.PVE_Normal }

-- A program that is older than this script doesn't say which battle a level begins: there the trials wait for a newer one.
local function moduleOf(level)
    local isTold, module = pcall(function() return level.BattleModule end)
    return isTold and module or PLAIN[level.MapType]
end

-- Whoever has let his heroes use their skills by themselves has to know where they don't.
local AUTOMATIC = { [modules.PVE_Normal] = true, [modules.PVE_Crusade_Monster] = true, [modules.PVE_Crusade_Hero] = true,
                    [modules.PVE_ENDLESS_CHALLENGE] = true, [modules.PVE_Arena] = true }

function Battle.IsByHand(level)
    local module, TeamBattle = moduleOf(level), require("ui.TeamBattle")
    local isKnown = Carts.Is(level) and Carts.IsKnownByHeart(level)
    local isOwn = module ~= nil and not AUTOMATIC[module] and not isKnown and not TeamBattle.IsReplay(level)
    return (isOwn or TeamBattle.IsServed(level)) and TavDaemon.Daemon.BattleManager.AutoBattleOnDisk
end

-- With the account's team, in the battle of the level's kind unless another one is named. Some are the server's, and a level
-- without a kind is one to watch.
function Battle.Start(level, module)
    if not module and require("ui.TeamBattle").Start(level) then
        return
    end
    module = module or moduleOf(level)
    if not module then
        UIManager.ShowTipPanel("TextTipsPanel", { Say("refused_level") })
        return
    end
    require("ui.TeamBattle").StopWaiting()
    Battle.isGivenUp = false -- a result that the server has refused has no panel
    local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
    local hasScreen = module == modules.PVE_BIG_SECRET and not Trials.listLeft -- most kinds have none of their own to come back to
    TavDaemon.LevelFinishedLoading.ShowingPanelName = hasScreen and "" or "LevelMapPanel"
    if level.MapType == kinds.None then
        Trials.Claim(level) -- it pays nothing, but the map knows that it was seen
        battle.CurrentBattleType = TavGamePlay.BattleTypes.PLOT
        TavDaemon.AsyncLoadSceneManager.Instance:AsyncLoadScene(level.ItemID)
        return
    end
    local team = Account.Team()
    battle.CurrentBattleType = TavGamePlay.BattleTypes.PVE
    battle.CurrentBattleModule = module
    client:InitMapLevelInfo(level.ItemID)
    if PREPARE[module] then
        team = PREPARE[module](client, team, level) or team
    end
    if Carts.Is(level) then
        Carts.Prepare(level)
    end
    TavDaemon.Daemon.Player.PlayerTeamIds = team
    TavDaemon.AsyncLoadSceneManager.Instance:AsyncLoadScene(level.ItemID)
end

-- From one step of the endless stair to the next.
function Battle.Climb(step)
    UIManager.CloseUIPanelByName("EndlessChallengeEnd", true, false)
    local above = math.min(step + 1, Trials.LastStep()) -- whoever gets to the last one climbs it again and again
    setStepBelow(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(above))
    TavDaemon.Daemon.BattleManager:StartNextEndlessBattle(above)
end

-- Whoever has lost the connection gets the account anew, and in it the step that he has won last.
ClientEvents:On(TavNotification.Events.LUA_EVENT_REENTER_GAME, function()
    local battle = TavDaemon.Daemon.BattleManager
    if battle.CurrentBattleModule == modules.PVE_ENDLESS_CHALLENGE and battle.CurrentMapLevelItem then
        setStepBelow(battle.CurrentMapLevelItem)
    end
end)

-- From the panel that ended a fight to the window of another, where the player sees who can still go.
function Battle.GoOn(level)
    local function open()
        if Trials.listLeft then -- it comes back first, for the way back
            require("ui.Home").Await(open)
            return
        end
        local list = UIManager.GetUI(PanelName.LevelMap)
        if IsAlive(list) and list.gameObject.activeSelf then -- it gives way, and the map with it, as to any of its levels
            UIManager.CloseUIPanel(false, true)
            UIManager.CloseUIPanelByName("LevelMap", false, true)
        end
        UIManager.ShowUIPanel("MapLevelInfoPanel", true, { level.ItemID })
    end
    Battle.Leave()
    require("ui.Home").Await(open)
end

-- The same fight once more, from the panel that ended it. Whether anybody can still go on a crusade is seen in its window.
function Battle.Again(panel)
    local battle = TavDaemon.Daemon.BattleManager
    local level = battle.CurrentMapLevelItem
    if battle:IsClientBattle() and level and require("ui.Crusade").Is(level) then
        Battle.GoOn(level)
    elseif battle:IsClientBattle() then
        UIManager.CloseTipPanel("PlayerLevelUpPanel")
        UIManager.CloseUIPanelByName(panel, true, false)
        battle:PlayAgain()
        if level and Carts.Is(level) then
            Carts.Prepare(level) -- the last fight may have won what was missing
        end
    else
        require("ui.TeamBattle").Again(3 - TavDaemon.Daemon.BattleManagerServer.MyCamp) -- fair is fair
    end
end

-- What was won can be had again at once, but for a crusade, which wears the heroes down.
local function isRepeatable(level)
    local battle = TavDaemon.Daemon.BattleManager
    return level ~= nil and battle:IsClientBattle() and battle.CurrentBattleModule ~= modules.PVE_Guide and not require("ui.Crusade").Is(level)
        and not Account.Obstacle(level) and Account.Player().Energy >= level.Energy
end

-- The buttons "Home" and "Repeat" of a panel that tells of a win.
function Battle.PrepareWaysOn(view)
    view:OnClick("Home", Battle.Leave)
    view:OnClick("Repeat", function()
        Battle.Again(view.panel)
    end)
end

function Battle.ShowWaysOn(view, isOn, level)
    local isRepeated, place = isOn and isRepeatable(level), view:Node("Repeat").localPosition
    view:Show("Home", isOn)
    view:Show("Repeat", isRepeated)
    view:Node("Home").localPosition = Vector3(isRepeated and -place.x or 0, place.y, 0)
end

-- The stars that were won, a bit for each, on the panel that ends the fight.
function Battle.ShowStars(view, mask)
    local stars = Account.CountStars(mask)
    for i = 1, 3 do
        for _, part in ipairs({ "Won", "Flash" }) do
            view:Show("Stars/" .. i .. "/" .. part, false) -- they land anew
            view:Show("Stars/" .. i .. "/" .. part, i <= stars)
        end
    end
end

-- Players of a battle that the server decides, as it has named them: who they are and whom they lead.
function Battle.ShowHeroes(view, path, player)
    local heroes = Known(player.heros, function(hero)
        local records = StaticConfigManager.GetInstance()
        return { icon = records:GetHeroCharacterItemByItemID(records:GetHeroItemByItemID(hero.heroId).ItemCID).Icon, level = hero.level }
    end)
    view:Row(path, heroes, function(card, hero)
        card:Picture("Picture", hero.icon)
        card:Text("Corner/Number", hero.level)
    end)
end

-- Both teams of a duel, the own one on the left. False for any other fight.
local function showDuel(view)
    local daemon = TavDaemon.Daemon
    local players = daemon.BattleManager.CurrentBattleType == TavGamePlay.BattleTypes.RPVP
        and Known(daemon.BattleManagerServer.CurrentBattlePlayers, function(player) return player.heros and player end) or {}
    view:Show("Duel", #players == 2)
    for _, player in ipairs(#players == 2 and players or {}) do
        local side = player.uid == daemon.Player.UID and "Own" or "Rival"
        view:Text("Duel/" .. side .. "Name", player.roleName)
        Battle.ShowHeroes(view, "Duel/" .. side, player)
    end
    return #players == 2
end

-- The faces of those who fought, on the panel that ends the fight. Some levels lend their own heroes.
function Battle.ShowTeam(view)
    local daemon = TavDaemon.Daemon
    local isDuel = view.node:Find("Duel") and showDuel(view)
    view:Show("Team", not isDuel)
    if isDuel then
        return
    end
    local isOurs = daemon.BattleManager:IsClientBattle()
    local heroes = isOurs and daemon.BattleManagerClient:GetPlayerHeros() or Account.HeroesOf(daemon.Player.PlayerTeamIds)
    view:Row("Team", heroes, function(card, hero)
        card:Picture("Picture", hero.CharacterItem.Icon)
        card:Text("Corner/Number", hero.Level)
    end)
end

-- Where a win has paid nothing: when the next one does, as a text. Nothing while the server is still to pay.
function Battle.SayReturn(level, items)
    local isPaying = not level or #(items or {}) > 0 or #(Trials.Pay(level.ItemID) or {}) > 0
    local text = isPaying and "" or require("ui.Pay").SayReturn(level)
    return text ~= "" and text or nil
end

-- What was won, on the same panel.
function Battle.ShowItems(view, items)
    local rewards = Known(require("ui.Pay").Sum(items), function(item)
        return { record = StaticConfigManager.GetInstance():GetItemItemByItemID(item.itemId), count = item.count }
    end)
    view:Row("Rewards", rewards, function(card, reward)
        card:Picture("Picture", reward.record.Icon)
        card:Text("Corner/Number", reward.count)
        card:Text("Name", reward.record.Name)
    end)
end

Battle.isGivenUp = false -- until the panel at the fight's end has been there

-- Nothing about a lesson, which says itself what is missing, or to whoever knows it best.
function Battle.WhyLost()
    local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
    if not battle:IsClientBattle() then
        return require("ui.TeamBattle").WhyLost()
    end
    local isKnown = Battle.isGivenUp
    Battle.isGivenUp = false
    local why = client:PlayerTeamAllDead() and "end_fallen" or battle.BattleLeftTime <= 0 and "end_late"
        or battle.CurrentBattleModule ~= modules.PVE_Teach and "end_lost"
    return not isKnown and why and Say(why) or ""
end

-- In the middle of a fight. Where fallen heroes were brought back it is lost, and its revivals are paid for with the result.
function Battle.GiveUp()
    local daemon = TavDaemon.Daemon
    if not daemon.BattleManager:IsClientBattle() then
        require("ui.TeamBattle").LeaveRoom()
    elseif daemon.BattleManager.ReviveCount > 0 then
        Battle.isGivenUp = true
        daemon.BattleManagerClient:MissionAccomplished(true)
        return
    end
    Battle.Leave()
end

function Battle.Leave()
    require("ui.TeamBattle").StopWaiting()
    TavDaemon.Daemon.BattleManager:EndBattle()
end

return Battle
