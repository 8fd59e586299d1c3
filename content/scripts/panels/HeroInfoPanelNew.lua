-- One hero, who stands beside the panel, and how he is raised; arrows lead to the others. Parameters: the hero's instance id.
local Account = require("ui.Account")
local Growth = require("ui.Growth")
local Home = require("ui.Home")
local Known = require("ui.Known")
local Raising = require("ui.Raising")
local View = require("ui.View")

local HeroInfoPanelNew = {}

-- By their numbers: greatest HP, damage, ability, armour, resistance, critical hits.
local ATTRIBUTES = { 5, 1, 2, 3, 4, 17 }

local PAGES = { Raise = Raising.Ways, Skills = Growth.Skills, Growth = Growth.OfHero, Account = Growth.OfAccount }

local function showWays(view, ways)
    view.ways = ways
    for i = 1, 3 do
        local way, place = ways[i], view:At("Pane/Way" .. (i - 1))
        place:Show("", way ~= nil)
        if way then
            place:Picture("Frame/Picture", way.icon)
            place:Text("Name", way.name)
            place:Text("Text", way.text)
            place:Show("Go", not way.isLast)
            place:Text("Go/Label", way.label)
            place:Get("Go", Sprite).alpha = way.isReady and 1 or 0.45
        end
    end
end

-- The lower half: what raises the hero, what he can do, or where his strength comes from.
local function turnTo(view, page)
    local rows = PAGES[page](view.hero)
    if #rows == 0 then -- the one before him has what this hero lacks
        page = "Raise"
        rows = PAGES[page](view.hero)
    end
    view.page = page
    showWays(view, page == "Raise" and rows or {})
    rows = page == "Raise" and {} or rows
    for i = 1, 4 do
        local row, place = rows[i], view:At("Pane/Skill" .. (i - 1))
        place:Show("", row ~= nil)
        if row then
            place:Picture("Frame/Picture", row.icon)
            place:Text("Name", row.name)
            place:Text("Text", row.text)
            place:Get("Frame/Picture", Picture).alpha = row.isThere and 1 or 0.35
        end
    end
    for name in pairs(PAGES) do
        view:Show(name, #PAGES[name](view.hero) > 0)
        view:Get(name .. "/Icon", Sprite).alpha = name == page and 1 or 0.4
    end
end

-- `gained` is what his strength has just risen by.
local function show(view, hero, gained)
    view.hero = hero
    local pane, character = view:At("Pane"), hero.CharacterItem
    pane:Text("Name", character.Name)
    pane:Text("Title", character.CharacterName)
    pane:Stars("Stars", hero.Item.StarLevel)
    pane:Text("Level", View.Say("hero_level", hero.Level))
    local power = View.Say("hero_power", math.floor(hero.BattlePoint))
    pane:Text("Power", gained and gained > 0 and "[5FD07A]+" .. gained .. "[-]  " .. power or power)
    pane:Text("Story", View.Say("hero_character_story_" .. character.ItemID))
    local need = Known({ hero.Level }, function(level)
        return StaticConfigManager.GetInstance():GetHeroLevelItemByItemID(level).XpValue[1]
    end)[1]
    pane:Get("Experience", ProgressBar).value = Raising.CanLearn({ hero }) and hero.XP / math.max(need or 1, 1) or 1
    for i, attribute in ipairs(ATTRIBUTES) do
        pane:Text("Value" .. (i - 1), string.format("[A9B8D8]%s[-]  %s", View.Say("hero_attribute_shortName_" .. attribute),
                                                    Growth.Value(attribute, hero.Attributes[attribute])))
    end
    turnTo(view, view.page or "Raise")
    Home.ShowAlone(hero)
end

-- The next one in the list of all, or the one before: in the order in which they stood there, though one is raised past another.
local function turn(view, step)
    local heroes = Account.HeroesOf(view.order)
    for i, hero in ipairs(heroes) do
        if hero.InstanceID == view.hero.InstanceID then
            show(view, heroes[(i - 1 + step) % #heroes + 1])
            return
        end
    end
end

function HeroInfoPanelNew.OnNew(view)
    for page in pairs(PAGES) do
        view:OnClick(page, function()
            turnTo(view, page)
        end)
    end
    for i = 1, 3 do
        view:OnClick("Pane/Way" .. (i - 1) .. "/Frame", function()
            Raising.TellOfMissing(view.ways[i])
        end)
        view:OnClick("Pane/Way" .. (i - 1) .. "/Go", function()
            local hero = view.hero
            Raising.Go(hero, view.ways[i], function(gained, reached)
                if IsAlive(view.node) and view.hero == hero then
                    show(view, hero, gained)
                    Home.Celebrate(reached)
                end
            end)
        end)
    end
    view:OnClick("Close_Button", function()
        UIManager.BackUIPanel()
    end)
    view:OnClick("Before", function()
        turn(view, -1)
    end)
    view:OnClick("After", function()
        turn(view, 1)
    end)
    EventListener.Get(view:Node("Stand")).onDrag:Add(function(_, way)
        Home.Turn(way)
    end)
end

function HeroInfoPanelNew.OnShow(view, parameters)
    view.order = {}
    for i, hero in ipairs(Account.Heroes()) do
        view.order[i] = hero.InstanceID
    end
    local id = parameters and parameters[1] or view.hero.InstanceID
    if Raising.Possible()[id] then
        view.page = "Raise" -- that is where his red dot leads
    end
    show(view, InstanceDataManager.GetInstance():GetHeroByInstanceID(id))
end

function HeroInfoPanelNew.OnClose()
    Home.ShowTeam()
end

return HeroInfoPanelNew
