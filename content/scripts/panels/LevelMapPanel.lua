-- The country of a chapter: its levels along the road, from the first to the one that waits. Arrows lead to the other chapters.
local Account = require("ui.Account")
local Ahead = require("ui.Ahead")
local Chapters = require("ui.Chapters")
local Enemies = require("ui.Enemies")
local Pay = require("ui.Pay")
local Plots = require("ui.Plots")
local StarChests = require("ui.StarChests")
local Trials = require("ui.Trials")
local View = require("ui.View")

local LevelMapPanel = { IsOfAccount = true }

local BEFORE_STAIR = 10010 -- the level behind which the endless stair begins; in a game without it, it is the road's last
local STORY_PLACE, STAIR_PLACE = Vector3(190, 170, 0), Vector3(190, 130, 0) -- from the level's mark

local function chapterOf(number)
    return Chapters.All()[number]
end

-- The place of the chapter in which something is left to win.
local function current()
    local chapters = Chapters.All()
    for number, chapter in ipairs(chapters) do
        local levels = chapter.NormalLevel
        if levels[#levels] > Account.Progress() then
            return number
        end
    end
    return #chapters
end

-- The road goes on in a later chapter.
local function isAhead(number)
    local levels = chapterOf(current()).NormalLevel
    return number < current() and levels[#levels] > Account.Progress()
end

-- A tap on a locked level says what is missing.
local function lock(node, problem)
    EventListener.Get(node):SetOnClick(function()
        UIManager.ShowTipPanel("TextTipsPanel", { problem })
    end)
end

-- The list of trials, while it lies over the map.
local function openList()
    local list = UIManager.GetUI(PanelName.LevelMap)
    return IsAlive(list) and list.gameObject.activeSelf and list or nil
end

local function scrollOf(list)
    return View.Of(list.gameObject):Get("Map_Panel", ScrollView)
end

-- Those that are open come first, then the others as they open.
local function arrange(cards)
    local places = {}
    for i, card in ipairs(cards) do
        places[i] = card.node.localPosition
    end
    table.sort(places, function(a, b)
        return a.y > b.y + 1 or a.y > b.y - 1 and a.x < b.x
    end)
    table.sort(cards, function(a, b)
        return a.opening < b.opening or a.opening == b.opening and a.number < b.number
    end)
    for i, card in ipairs(cards) do
        card.node.localPosition = places[i]
    end
end

-- `place`: how far down the list it is shown.
local function fillList(panel, place)
    local view = View.Of(panel.gameObject)
    local group = view:Node("Map_Panel/Grid/Trials")
    local levels, scenes, open, cards = group:GetComponent(GameLevelsBehaviour), {}, {}, {}
    for i, id in ipairs(levels.Scenes) do
        local node = group:Find("Level_" .. i - 1)
        local card = View.Of(node, panel.gameObject.name)
        local level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id)
        local problem = Account.Obstacle(level)
        local step = Trials.Next(level)
        scenes[i] = step.ItemID
        local pay = not problem and Pay.Of(step) or {}
        cards[i] = { node = node, number = i, opening = problem and math.max(require("ui.Opening")(level), 1) or 0 }
        card:Show("Done", #pay == 0 and (Trials.IsDone(step.ItemID) or Pay.IsOverToday(step))) -- a cart comes again
        card:Text("Problem", problem or #pay == 0 and Pay.SayReturn(step) or "")
        Pay.Show(card, pay, 400)
        card:Show("News", Pay.IsWaiting(step))
        card:Get("Frame/Picture", Picture).alpha = problem and 0.35 or 1
        if problem then
            lock(node, problem)
        else
            open[#open + 1] = node
        end
    end
    arrange(cards)
    levels.Scenes = scenes
    levels.LevelBtns = open
    levels:Init()
    scrollOf(panel).position = place or Vector2(0, 0) -- the bar learns how much there is, too
    EventListener.Get(view:Node("Header/Close_Button")):SetOnClick(function()
        panel:Close(false)
    end)
end

-- `left`: as Trials.listLeft.
local function showTrials(view, left)
    UIManager.ShowUIPanel(PanelName.LevelMap, function()
        local list = UIManager.GetUI(PanelName.LevelMap)
        if not view.node.activeSelf then -- a second finger has left the map
            list:Close(false)
            return
        end
        fillList(list, left and left.place)
        if left then -- keys go on at the trial that was opened
            InterfaceCamera.selectedObject = list.gameObject:Find("Map_Panel/Grid/Trials/" .. left.card)
        end
        Trials.listLeft = false
    end, AssetUnloadMode.Normal, {})
end

local function fill(mark, number, entry, problem)
    local level = entry.level
    local isBoss = entry.behaviour.Type == ChapterNodeType.Boss
    local isWon = level.ItemID <= Account.Progress()
    mark:Text("Name", level.Name)
    mark:Text("Number", isBoss and "" or number)
    mark:Show("Number", problem == nil)
    mark:Show("Lock", problem ~= nil)
    mark:Get("Ring", Sprite).alpha = problem and 0.25 or 1
    mark:Get("Name", Label).alpha = problem and 0.7 or 1
    mark:Show("Next", problem == nil and not isWon)
    mark:Show("Face", isBoss and problem == nil)
    if isBoss then
        mark:Picture("Face", Enemies.Face(Enemies.Of(level)[1], true))
    end
    mark:Show("Stars", isWon)
    for i = 1, 3 do
        mark:Get("Stars/" .. i, Sprite).alpha = i <= Account.Stars(level.ItemID) and 1 or 0.25
    end
end

-- The mark of the level with that number, made when the first chapter needs it.
local function markOf(view, number)
    local marks = view:Node("Map/Levels")
    local node = marks:Find(tostring(number))
    if not node then
        node = view:Node("Map/Node"):Clone(marks)
        node.name = tostring(number)
    end
    return node
end

-- Levels are spread along the whole road; where there are more of them than places, they stand between these, too.
local function placeOf(view, number, count)
    local places = view:Node("Map/Places")
    local at = 1 + (count > 1 and (places.childCount - 1) / (count - 1) * (number - 1) or 0)
    if count <= places.childCount then
        return places:Find(tostring(math.floor(at + 0.5))).localPosition
    end
    local last = math.min(math.floor(at + 0.001), places.childCount - 1)
    local from, to = places:Find(tostring(last)).localPosition, places:Find(tostring(last + 1)).localPosition
    return from + (to - from) * (at - last)
end

-- A name has the room up to those beside it.
local function widthOf(view, number, count)
    local here, width = placeOf(view, number, count).x, 330
    for _, other in ipairs({ number - 1, number + 1 }) do
        if other >= 1 and other <= count then
            width = math.min(width, math.abs(placeOf(view, other, count).x - here) - 6)
        end
    end
    return math.floor(math.max(width, 120))
end

local function showChests(view)
    local chapter = chapterOf(view.chapter)
    local won = StarChests.Stars(chapter)
    view:Show("Before/News", StarChests.IsAnyReady(1, view.chapter - 1))
    view:Show("Next/News", isAhead(view.chapter) or StarChests.IsAnyReady(view.chapter + 1))
    view:Text("Chests/Count", View.Say("chest_stars", won, 3 * #chapter.NormalLevel))
    for i = 1, StarChests.COUNT do
        local chest, isOpened = view:At("Chests/" .. i), StarChests.IsOpened(chapter, i)
        chest:Text("Number", chapter.Star[i])
        chest:Show("News", StarChests.IsReady(chapter, i))
        chest:Show("Done", isOpened)
        chest:Get("Picture", Picture).alpha = (isOpened or won < chapter.Star[i]) and 0.45 or 1
    end
end

-- Something of its own beside the mark of a level.
local function markBeside(view, name, number, way, title)
    local node = view:Node("Map"):Find(name) or view:Node("Map/Node"):Clone(view:Node("Map"))
    node.name = name
    node.localPosition = view:Node("Map/Levels/" .. number).localPosition + way
    node.localScale = Vector3(0.8, 0.8, 0.8)
    node:SetActive(true)
    local card = View.Of(node, view.panel)
    for _, part in ipairs({ "Number", "Lock", "Stars", "Face" }) do
        card:Show(part, false)
    end
    card:Text("Name", title)
    return card
end

local function behaviourOf(card, level)
    local behaviour = card.node:GetComponent(ChapterNodeBehaviour)
    behaviour.SceneId = level
    behaviour.Type = ChapterNodeType.Normal
    return behaviour
end

local function hide(view, name)
    local node = view:Node("Map"):Find(name)
    if node then
        node:SetActive(false)
    end
end

-- What only tells something waits beside the level after which its time has come, and beats until it was seen.
local function showStory(view, levels)
    hide(view, "Story")
    for number, level in ipairs(levels) do
        local id = level <= Account.Progress() and Plots.After(level)
        if id then
            local card = markBeside(view, "Story", number, STORY_PLACE, StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id).Name)
            card:Show("Face", true)
            card:Picture("Face", "Png/Skills/Morning.png")
            card:Node("Face").localScale = Vector3(0.68, 0.68, 1) -- it is square
            card:Show("Next", not Trials.IsDone(id))
            return behaviourOf(card, id)
        end
    end
end

local function levelBeforeStair()
    local chapters = Chapters.All()
    local last = chapters[#chapters].NormalLevel
    return Chapters.Of(BEFORE_STAIR) and BEFORE_STAIR or last[#last]
end

-- The endless stair, beside the level that leads to it: its next step, or what opens it.
local function showStair(view, levels)
    hide(view, "Stair")
    local before, place = levelBeforeStair(), nil
    for number, level in ipairs(levels) do
        place = level == before and number or place
    end
    local step, height = Trials.NextStep()
    if not place or before > Account.Progress() or not step then
        return nil
    end
    local problem = Account.Obstacle(step)
    local card = markBeside(view, "Stair", place, STAIR_PLACE, step.Name)
    card:Get("Name", Label).width = 220 -- up to the edge
    card:Text("Number", height)
    card:Show("Number", problem == nil)
    card:Show("Lock", problem ~= nil)
    card:Show("Next", problem == nil)
    if problem then
        lock(card.node, problem .. " " .. Ahead.Way())
        return nil
    end
    return behaviourOf(card, step.ItemID)
end

-- Gives back the mark of the last level that is open: the next to be won.
local function turnTo(view, number)
    local chapters, open, latest = Chapters.All(), {}, nil
    local chapter = chapters[number]
    view.chapter = number
    view:Text("Header/Title", chapter.Name)
    view:Show("Before", number > 1)
    view:Show("Next", number < #chapters)
    local lands = view:Node("Map/Lands").childCount
    Chapters.land = (number - 1) % lands + 1 -- later chapters lie in the same countries again
    for i = 1, lands do
        view:Show("Map/Lands/" .. i, i == Chapters.land)
    end
    for i, id in ipairs(chapter.NormalLevel) do
        local node = markOf(view, i)
        local entry = { behaviour = node:GetComponent(ChapterNodeBehaviour),
                        level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id) }
        node.localPosition = placeOf(view, i, #chapter.NormalLevel)
        node:Find("Name"):GetComponent(Label).width = widthOf(view, i, #chapter.NormalLevel)
        node:SetActive(true)
        entry.behaviour.SceneId = id
        entry.behaviour.Type = ChapterNodeType.Normal
        for _, boss in ipairs(chapter.BossLevel) do
            if boss == id then
                entry.behaviour.Type = ChapterNodeType.Boss
            end
        end
        local problem = Account.Obstacle(entry.level)
        fill(View.Of(node, view.panel), i, entry, problem)
        if problem then
            lock(node, problem)
        else
            open[#open + 1] = entry.behaviour
            latest = node
        end
    end
    local marks = view:Node("Map/Levels")
    for i = #chapter.NormalLevel + 1, marks.childCount do
        marks:Find(tostring(i)):SetActive(false)
    end
    open[#open + 1] = showStory(view, chapter.NormalLevel)
    open[#open + 1] = showStair(view, chapter.NormalLevel)
    view.map.Nodes = open
    view.map:Init()
    showChests(view)
    view:Show("Header/List/News", Pay.IsAnyWaiting())
    view:Show("Map/Cave/News", require("ui.Cave").IsAnyWaiting())
    return latest
end

function LevelMapPanel.OnNew(view)
    Trials.listLeft = false -- by whoever played before
    local function fillAnew()
        local list = openList()
        turnTo(view, view.chapter)
        if list then
            fillList(list, scrollOf(list).position)
        end
    end
    require("ui.Today").Watch(view, fillAnew)
    require("ui.Strength").Watch(view, fillAnew)
    view.map = view:Get("Map", ChapterLevelBehaviour)
    view:OnClick("Header/Close_Button", function()
        UIManager.BackUIPanel()
        Trials.listLeft = false -- a second finger had opened it
    end)
    view:Hear(TavNotification.Events.LUA_EVENT_ONCLICK_HERDER_MAIN, function()
        Trials.listLeft = false -- he has gone home from there
    end)
    view:OnClick("Header/List", function()
        UIManager.CloseTipPanel("TextTipsPanel") -- it told of the map
        showTrials(view)
    end)
    view:OnClick("Before", function()
        turnTo(view, view.chapter - 1)
    end)
    view:OnClick("Next", function()
        turnTo(view, view.chapter + 1)
    end)
    for i = 1, StarChests.COUNT do
        view:OnClick("Chests/" .. i, function()
            StarChests.Open(chapterOf(view.chapter), i, function()
                if IsAlive(view.node) then
                    showChests(view)
                end
            end)
        end)
    end
    view:OnClick("Map/Cave", function()
        local problem = require("ui.Cave").Obstacle()
        if problem then
            UIManager.ShowTipPanel("TextTipsPanel", { problem })
            return
        end
        UIManager.CloseUIPanel(false, true) -- gives way to it
        UIManager.ShowUIPanel("BigSecretMissionMapPanel", false, {})
    end)
end

local MAP_PANELS = { LevelMapPanel = true, MapLevelInfoPanel = true, BigSecretMissionMapPanel = true } -- the map, and what its marks lead to

local function isInMapPanel(node)
    while node and not MAP_PANELS[node.name] do
        node = node.parent
    end
    return node ~= nil
end

function LevelMapPanel.OnShow(view)
    local isNew = view.progress ~= Account.Progress() -- something was won, or somebody else plays
    if isNew then
        local before = view.progress and view.progress < Account.Progress() and view.chapter
        view.progress = Account.Progress()
        view.chapter = current()
        if before and before < view.chapter then
            local text = view.progress == levelBeforeStair() and "level_stairFound" or "level_chapterWon"
            UIManager.ShowTipPanel("TextTipsPanel", { View.Say(text, chapterOf(before).Name, chapterOf(view.chapter).Name) })
        end
        local story = Plots.After(view.progress)
        if story and not Trials.IsDone(story) then
            local name = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(story).Name
            UIManager.ShowTipPanel("TextTipsPanel", { View.Say("level_story", name) })
        end
        local levels = chapterOf(view.chapter).NormalLevel
        if levels[#levels] <= Account.Progress() then
            UIManager.ShowTipPanel("TextTipsPanel", { View.Say("level_allWon", Ahead.Way()) })
        end
    end
    local latest = turnTo(view, math.min(view.chapter, current())) -- who only looked ahead goes on where he can
    local isFromFight = TavDaemon.LevelFinishedLoading.IsWaitingPanelLoading
    if isNew or not isFromFight and not isInMapPanel(InterfaceCamera.selectedObject) then -- else keys go on where they were before
        InterfaceCamera.selectedObject = latest
    end
    if Trials.listLeft then
        showTrials(view, Trials.listLeft)
    end
end

function LevelMapPanel.OnClose(view)
    local list = openList()
    local card = InterfaceCamera.selectedObject
    -- For one of its levels, from which the way back leads to it.
    Trials.listLeft = list ~= nil and { place = scrollOf(list).position, card = card and card.name or "" }
    if list then
        list:Close(false)
    end
end

function LevelMapPanel.OnBackKey()
    local list = openList()
    if list then
        list:Close(false)
    else
        UIManager.BackUIPanel()
    end
end

return LevelMapPanel
