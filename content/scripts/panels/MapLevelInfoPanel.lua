-- A level before the fight: who waits there, what a star takes, and who goes. Parameters: the level's id.
local Account = require("ui.Account")
local Chapters = require("ui.Chapters")
local Crusade = require("ui.Crusade")
local Enemies = require("ui.Enemies")
local Energy = require("ui.Energy")
local Pay = require("ui.Pay")
local Tales = require("ui.Tales")
local Trials = require("ui.Trials")
local View = require("ui.View")

local MapLevelInfoPanel = {}

local PLACES = 5
local SCENES = "Atlas/LoadingScenePanel/loading_scene_bg_%d.png"

-- Some levels bring their own heroes, and some are only watched: they ask for no team.
local function hasOwnHeroes(level)
    return #(level.PlayerTeam or {}) > 0 or require("ui.TeamBattle").IsReplay(level)
end

-- `health`: in percent.
local function showHero(card, hero, health)
    card:Show("", true)
    card:Show("Picture", hero ~= nil)
    card:Show("Corner", hero ~= nil)
    card:Show("Health", hero and health < 100)
    if hero then
        card:Get("Health", ProgressBar).value = health / 100
        card:Picture("Picture", hero.CharacterItem.Icon)
        card:Text("Corner/Number", hero.Level)
    end
end

local function indexOf(list, wanted)
    for i, item in ipairs(list) do
        if item == wanted then
            return i
        end
    end
end

local function showTeam(view)
    for i = 1, PLACES do
        local hero = InstanceDataManager.GetInstance():GetHeroByInstanceID(view.team[i] or 0)
        local health = hero and Crusade.Health(view.level, view.team, hero.InstanceID) or 0
        showHero(view:At("Team/" .. i), hero, health)
        view:Get("Team/" .. i .. "/Picture", Picture).alpha = health > 0 and 1 or 0.3
        view:Get("Team/" .. i, TouchBox).enabled = hero ~= nil -- an empty place does nothing
    end
    for i, hero in ipairs(view.heroes) do
        local card = view:At("Heroes/" .. i)
        showHero(card, hero, Crusade.Health(view.level, view.team, hero.InstanceID))
        card:Get("Picture", Picture).alpha = indexOf(view.team, hero.InstanceID) and 0.3 or 1
    end
    local power, wanted = Crusade.Strength(view.level, view.team), view.level.RecommendPoint
    local text = View.Say(power < wanted and "level_powerLow" or "level_power", math.floor(power), wanted)
    view:Text("Power", wanted > 0 and not hasOwnHeroes(view.level) and text or "")
end

local function showPay(view)
    local pay = Pay.Of(view.level)
    Pay.Show(view, pay, 680, true)
    view:Text("Again", #pay == 0 and Pay.SayReturn(view.level) or "")
end

local function change(view)
    require("ui.TeamBattle").Regroup(view.level, view.team)
    showTeam(view)
end

local function toggle(view, hero)
    local place = indexOf(view.team, hero.InstanceID)
    if place then
        table.remove(view.team, place)
    elseif #view.team < PLACES then
        view.team[#view.team + 1] = hero.InstanceID
    else
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("level_teamFull") })
        return
    end
    change(view)
end

-- The story of a level that was won is told again to who wants it.
local function showWish(view)
    view:Get("Tale/Icon", Sprite).alpha = Tales.isWanted and 1 or 0.4
end

-- What is only watched has nothing but its story, and a picture: that of the loading screen before it.
local function place(view, isWatched)
    view.places = view.places or { Story = view:Node("Story").localPosition, Fight = view:Node("Fight").localPosition }
    view:Show("Middle", not isWatched)
    local picture = isWatched and (view.level.LoadingBGs or {})[1]
    view:Show("Scene", picture)
    if picture then
        view:Picture("Scene", SCENES:format(picture))
    end
    view:Node("Story").localPosition = isWatched and Vector3(0, picture and -210 or 40, 0) or view.places.Story
    view:Node("Fight").localPosition = isWatched and Vector3(0, view.places.Fight.y, 0) or view.places.Fight
end

function MapLevelInfoPanel.OnNew(view)
    local function showAnew()
        local team = view.team -- as the player has just put it together
        MapLevelInfoPanel.OnShow(view)
        view.team = team
        showTeam(view)
    end
    require("ui.Today").Watch(view, showAnew)
    require("ui.Strength").Watch(view, showAnew)
    view:OnClick("Close", function()
        UIManager.BackUIPanel()
    end)
    for i = 1, PLACES do
        view:OnClick("Team/" .. i, function()
            table.remove(view.team, i)
            change(view)
        end)
    end
    view:OnClick("Tale", function()
        Tales.isWanted = not Tales.isWanted
        showWish(view)
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say(Tales.isWanted and "level_tellAgain" or "level_tellNot") })
    end)
    view:OnClick("Fight", function()
        local isFree = not hasOwnHeroes(view.level)
        if isFree and #view.team == 0 then
            UIManager.ShowTipPanel("TextTipsPanel", { View.Say("level_teamEmpty") })
        elseif Account.Player().Energy < view.level.Energy then
            UIManager.ShowTipPanel("TextTipsPanel", { Energy.AddPace(View.Say("level_energy", view.level.Energy)) })
        else
            if isFree then
                Account.SetTeam(view.team)
            end
            require("ui.Battle").Start(view.level)
        end
    end)
end

function MapLevelInfoPanel.OnShow(view, parameters)
    local isNew = parameters and parameters[1] -- the way back leads here without parameters
    if isNew then
        view.level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(parameters[1])
    end
    local level = view.level
    local kinds = TavGamePlay.MapLevelTypes
    local isInCave = level.MapType == kinds.Map_Secret
    view:Show("Ground", isInCave or Trials.listLeft) -- the list has closed the map that it lay on
    view:Picture("Ground/Map", isInCave and "maps/Cavern.png" or "maps/Chapter" .. Chapters.land .. ".png")
    local isStair = level.MapType == kinds.Map_EndlessChallenge
    view:Text("Title", isStair and View.Say("level_step", level.Name, level.EndlessChallengeCeil) or level.Name)
    local keepsEnemies = Crusade.Is(level) and NetWorkConnection.HasServer()
    view:Text("Story", keepsEnemies and level.Desc .. "\n" .. View.Say("level_enemyWounds") or level.Desc)
    showPay(view)
    view:Show("Tale", Tales.Has(level) and Tales.AreOld(level))
    Tales.isWanted = false
    showWish(view)
    local enemies, isWatched = Enemies.Of(level), require("ui.TeamBattle").IsReplay(level)
    place(view, isWatched)
    view:Show("EnemiesTitle", #enemies > 0)
    view:List("Enemies", enemies, function(card, enemy)
        card:Picture("Picture", Enemies.Face(enemy))
        card:Text("Corner/Number", StaticConfigManager.GetInstance():GetMapEnemyItemByItemID(enemy).Level)
    end)
    view:Show("Fight/Energy", level.Energy > 0)
    view:Text("Fight/Energy/Amount", level.Energy)
    view:Text("Fight/Label", View.Say(isWatched and "level_watch" or "level_fight"))
    view:Node("Fight/Label").localPosition = Vector3(level.Energy > 0 and -50 or 0, 3, 0)
    local lines = require("ui.Goals")(level, Account.StarMask(level)) -- what else there is to know follows them
    -- Nobody is hurried in a lesson, and the alliance's boss has a time of his own.
    if not isWatched and level.BattleDuration > 0 and level.MapType ~= kinds.Map_Teach and level.MapType ~= kinds.Map_AllianceBoss then
        lines[#lines + 1] = { text = View.Say("level_time", math.floor(level.BattleDuration)) }
    end
    local fallen = Crusade.Fallen(level)
    if fallen ~= "" then
        table.insert(lines, 1, { text = View.Say("level_fallen", fallen) })
    end
    if Crusade.Is(level) then
        table.insert(lines, 1, { text = View.Say("level_fresh") })
        table.insert(lines, 1, { text = View.Say("level_wounds") })
    end
    if require("ui.Battle").IsByHand(level) then
        table.insert(lines, 1, { text = View.Say("level_byHand") })
    end
    for _, line in ipairs(require("ui.Bonuses").Of(level)) do
        lines[#lines + 1] = { text = line }
    end
    view:List("Rules", lines, function(rule, line)
        rule:Show("Star", line.isMet ~= nil)
        rule:Get("Star", Sprite).alpha = line.isMet and 1 or 0.2
        rule:Text("Text", line.text)
    end)
    local isFree = not hasOwnHeroes(level)
    for _, part in ipairs({ "Team", "Heroes", "HeroesTitle" }) do
        view:Show(part, isFree)
    end
    view:Text("TeamTitle", isWatched and "" or View.Say(isFree and "level_team" or "level_ownHeroes"))
    view.heroes = isFree and Account.Heroes() or {}
    view:List("Heroes", view.heroes, function() end, function(i) -- they are shown with the team
        toggle(view, view.heroes[i])
    end)
    for _, list in ipairs(isNew and { "Enemies", "Rules", "Heroes" } or {}) do
        view:Reveal(list, 1)
    end
    view.team = Account.Team()
    showTeam(view)
    InterfaceCamera.selectedObject = view:Node("Fight")
end

return MapLevelInfoPanel
