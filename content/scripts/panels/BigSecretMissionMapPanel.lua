-- The cave under the mountains. The marker goes where the player points, over the ways that he knows; what it has reached, and
-- beaten, shows the ways on. The fog clears around it by itself. Whoever comes back begins where he has won last.
local Account = require("ui.Account")
local Cave = require("ui.Cave")
local View = require("ui.View")

local BigSecretMissionMapPanel = { IsOfAccount = true }

local SPEED = 620
local WIDTH, HEIGHT = 4443, 2500
local WATCHED = 7 -- the point that a guard goes round

local Fog = Lumoplay_FogOfWar.FogOfWarController
local system -- makes the fog, and outlives scenes as the panel does

local function distance(a, b)
    return math.sqrt((a.x - b.x) ^ 2 + (a.y - b.y) ^ 2)
end

-- The marker stays in the middle of the view, as far as the map reaches, and as long as no finger pushes the map elsewhere.
local function follow(view)
    local size = TavDaemon.Daemon.UIRoot.size
    local place, pushed = view.hero.localPosition, view.pushed
    local half = Vector3(size.x / 2, (size.y - 114) / 2, 0)
    local x = math.max(math.min(pushed.x - place.x, -half.x), half.x - WIDTH)
    local y = math.min(math.max(pushed.y - place.y, half.y), HEIGHT - half.y)
    view.pushed = Vector3(x + place.x, y + place.y, 0) -- no further than the map goes
    view.map.localPosition = Vector3(x, y, 0)
    Fog.SetMapCurrentWorldPosition(view.map.position)
end

local function push(view, way)
    local unit = TavDaemon.Daemon.UIRoot.size.y / Engine.Display.height
    view.pushed = Vector3(view.pushed.x + way.x * unit, view.pushed.y + way.y * unit, 0)
end

local function isSeen(point)
    return point.gameObject.activeSelf
end

-- Who still stands in the way there.
local function levelAt(point)
    return not Cave.IsWon(point.Id) and Cave.LevelAt(point.Id) or nil
end

local function isFree(point)
    return levelAt(point) == nil
end

-- The shortest way over such points.
local function findWay(from, to, isOpen)
    local before, queue = { [from] = from }, { from }
    for _, point in ipairs(queue) do
        for _, next in ipairs(point.Neighbours) do
            if not before[next] and isOpen(next) then
                before[next] = point
                queue[#queue + 1] = next
            end
        end
    end
    local way = {}
    while before[to] and to ~= from do
        table.insert(way, 1, to)
        to = before[to]
    end
    return way
end

local function meet(view, level)
    if level then
        view.way = {}
        UIManager.ShowUIPanel("MapLevelInfoPanel", true, { level })
    end
end

local function stay(view, point)
    local level = Cave.LevelAt(point.Id)
    if level then
        meet(view, level) -- also who was beaten fights again
    else
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("panel_darkAreaDesc_BigSecretMissionMapPanel") })
    end
end

local function arrive(view, point)
    view.before, view.at = view.at, point
    meet(view, levelAt(point))
end

-- One step; its end tells the point that somebody was there, if nobody holds it.
local function walk(view)
    local point = table.remove(view.way, 1)
    if not point then
        view.goal = nil
        return
    end
    local target = point.gameObject.localPosition
    local seconds = math.max(distance(view.hero.localPosition, target) / SPEED, 0.1) -- one that takes no time tells nobody
    local tween = PositionTween.Begin(view.hero, seconds, target)
    tween.onFinished = levelAt(point) and {} or { { target = point.gameObject, method = "SetState_P1" } }
    view.goal = point
end

-- A point where the player has been shows the ways on, and lies in the fog no more.
local function learn(view, point)
    local node = point.gameObject
    view.known[point] = true
    node:SetActive(true)
    PositionTween.Begin(node, 0.1, node.localPosition).onFinished = { { target = node, method = "SetState_P1" } }
    view.revealer:Clone(node).localPosition = Vector3(0, 0, 0)
    if Cave.LevelAt(point.Id) then
        View.Of(node):Get("Icon", Sprite).spriteName = "check"
    end
end

-- What was won since the panel was shown last, with the way there.
local function recall(view)
    local last, isNew = view.points[1], false
    for _, number in ipairs(Cave.Won()) do
        local point = view.points[number]
        local way = point and findWay(last, point, isFree) or {}
        table.insert(way, 1, last)
        for _, passed in ipairs(way) do
            if not view.known[passed] then
                learn(view, passed)
                isNew = true
            end
        end
        last = point or last
    end
    view:Show("View/Map/Watch", not Cave.IsWon(WATCHED))
    if isNew and Cave.IsAllWon() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("cave_allWon") })
    end
    return last
end

local function showLeader(view)
    local leader = InstanceDataManager.GetInstance():GetHeroByInstanceID(Account.Team()[1] or 0)
    if leader then
        view:Picture("View/Map/Hero/Face", leader.CharacterItem.RoundIcon)
    end
end

-- The cave as it is before the player has been anywhere.
local function makeMap(view)
    view.map = view.unknown:Clone(view:Node("View"))
    view.map.name = "Map"
    view.map:SetActive(true)
    view.hero, view.pushed = view:Node("View/Map/Hero"), Vector3(0, 0, 0)
    view.points = view:Get("View/Map", SecretMapPointManager).PointList
    for _, point in ipairs(view.points) do
        EventListener.Get(point.gameObject).onClick:Add(function()
            if view.at == point and not view.goal then
                stay(view, point)
            elseif view.at then
                view.way = findWay(view.goal or view.at, point, isSeen)
                if not view.goal then
                    walk(view)
                end
            end
        end)
    end
    view.way, view.known, view.at, view.before, view.goal = {}, {}, nil, nil, nil
end

-- On some days everybody whom the player has beaten is back.
local function forget(view)
    for point in pairs(view.known) do
        if levelAt(point) then
            local old = view.map
            old.name = "Old"
            makeMap(view)
            view.revealer.parent = view.hero
            view.revealer.localPosition = Vector3(0, 0, 0)
            old:Destroy()
            showLeader(view)
            Fog.InitFogOfWarMap()
            return
        end
    end
end

-- The marker comes in by itself the first time.
local function enter(view, point)
    if view.known[point] then
        view.hero.localPosition, view.pushed = point.gameObject.localPosition, Vector3(0, 0, 0)
        view.at = point
    else
        view.way = { point }
        walk(view)
    end
end

local function update(view)
    if view.isBack then
        view.isBack = false
        forget(view)
        local last = recall(view)
        if not view.at and not view.goal then
            enter(view, last)
        elseif view.before and not view.goal and levelAt(view.at) then -- the marker lies over whoever is still there
            view.way = { view.before }
            walk(view)
        end
    end
    if view.goal then
        view.pushed = Vector3(view.pushed.x * 0.92, view.pushed.y * 0.92, 0)
    end
    if view.goal and distance(view.hero.localPosition, view.goal.gameObject.localPosition) < 1 then
        arrive(view, view.goal)
        walk(view)
    end
    follow(view)
end

-- Whoever leaves on his way to somebody doesn't meet him by coming back: he stands where he was last.
local function rest(view)
    EachFrame:Remove(view.frame)
    if system and IsAlive(system) then
        system:SetActive(false)
    end
    if view.at and view.goal and IsAlive(view.node) then
        view.way, view.goal = {}, nil
        PositionTween.Begin(view.hero, 0, view.at.gameObject.localPosition)
    end
end

-- The fog and its revealer come with the first frame.
local function begin(view)
    local revealer = Engine.Node.FindActive("Revealer")
    if not revealer then
        return false
    end
    view.revealer = revealer
    revealer.parent = view.hero
    revealer.localPosition = Vector3(0, 0, 0)
    system = Engine.Node.FindActive("FogOfWarSystem")
    Fog.InitSelf()
    follow(view)
    Fog.SetMapOriginalWorldPosition(view.map.position)
    Fog.InitFogOfWarMap()
    return true
end

function BigSecretMissionMapPanel.OnNew(view)
    view:OnClick("Header/Close_Button", function()
        UIManager.BackUIPanel()
    end)
    EventListener.Get(view:Node("Ground")).onDrag:Add(function(_, way)
        push(view, way)
    end)
    view.unknown = view:Node("View/Map")
    view.unknown.name = "Unknown"
    view.unknown:SetActive(false)
    makeMap(view)
    require("ui.Today").Watch(view, function()
        view.isBack = true
    end)
    view.frame = function()
        if not IsAlive(view.node) or not view.node.activeInHierarchy then
            rest(view) -- a change of scene hides the panel without a word
        elseif system or begin(view) then
            update(view)
        end
    end
end

function BigSecretMissionMapPanel.OnShow(view)
    showLeader(view)
    if system then
        system:SetActive(true)
    end
    view.isBack = true
    EachFrame:Add(view.frame)
end

BigSecretMissionMapPanel.OnClose = rest

function BigSecretMissionMapPanel.OnUnload()
    if system and IsAlive(system) then
        system:Destroy()
    end
    system = nil
end

return BigSecretMissionMapPanel
