-- The country of a chapter: its levels along the road, from the first to the one that waits.
local Account = require("ui.Account")
local Enemies = require("ui.Enemies")
local View = require("ui.View")

local LevelMapPanel = { IsOfAccount = true }

local CHAPTER = 1

-- A tap on a locked level says what is missing.
local function lock(node, problem)
    EventListener.Get(node):SetOnClick(function()
        UIManager.ShowTipPanel("TextTipsPanel", { problem })
    end)
end

-- The list of all levels, while it lies over the map.
local function openList()
    local list = UIManager.GetUI(PanelName.LevelMap)
    return IsAlive(list) and list.gameObject.activeSelf and list or nil
end

local function showAllLevels()
    UIManager.ShowUIPanel(PanelName.LevelMap, function()
        local panel = UIManager.GetUI(PanelName.LevelMap)
        local view = View.Of(panel.gameObject)
        local grid = view:Node("Map_Panel/Grid")
        for i = 0, grid.childCount - 1 do
            local group = grid:GetChild(i)
            local levels, open = group:GetComponent(GameLevelsBehaviour), {}
            for k, id in ipairs(levels.Scenes) do
                local node = group:Find("Level_" .. k - 1)
                local problem = Account.Obstacle(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id))
                node:GetComponent(Sprite).alpha = problem and 0.35 or 1
                if problem then
                    lock(node, problem)
                else
                    open[#open + 1] = node
                end
            end
            levels.LevelBtns = open
            levels:Init()
        end
        EventListener.Get(view:Node("Header/Close_Button")):SetOnClick(function()
            panel:Close(false)
        end)
    end, AssetUnloadMode.Normal, {})
end

function LevelMapPanel.OnNew(view)
    local chapter = StaticConfigManager.GetInstance():GetMapChapterItemByItemId(CHAPTER)
    view:Text("Header/Title", chapter.Name)
    view:OnClick("Header/Close_Button", function()
        UIManager.BackUIPanel()
    end)
    view:OnClick("Header/List", showAllLevels)
    view:OnClick("Map/Cave", function()
        UIManager.CloseUIPanel(false, true) -- gives way to it
        UIManager.ShowUIPanel("BigSecretMissionMapPanel", false, {})
    end)
    view.map = view:Get("Map", ChapterLevelBehaviour)
    view.levels = {}
    for i, id in ipairs(chapter.NormalLevel) do
        local node = view:Node("Map/Node"):Clone(view:Node("Map/Levels"))
        node.name = tostring(i)
        node.localPosition = view:Node("Map/Places/" .. i).localPosition
        node:SetActive(true)
        local behaviour = node:GetComponent(ChapterNodeBehaviour)
        behaviour.SceneId = id
        for _, boss in ipairs(chapter.BossLevel) do
            if boss == id then
                behaviour.Type = ChapterNodeType.Boss
            end
        end
        view.levels[i] = { mark = view:At("Map/Levels/" .. i), behaviour = behaviour,
                           level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id) }
    end
end

local function fill(mark, number, entry, problem)
    local level = entry.level
    local isBoss = entry.behaviour.Type == ChapterNodeType.Boss
    local isWon = level.ItemID <= Account.Progress()
    mark:Text("Name", level.Name)
    mark:Text("Number", isBoss and "" or number)
    mark:Show("Number", problem == nil)
    mark:Show("Lock", problem ~= nil)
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

function LevelMapPanel.OnShow(view)
    local open = {}
    for i, entry in ipairs(view.levels) do
        local problem = Account.Obstacle(entry.level)
        fill(entry.mark, i, entry, problem)
        if problem then
            lock(entry.mark.node, problem)
        else
            open[#open + 1] = entry.behaviour
        end
    end
    view.map.Nodes = open
    view.map:Init()
    if view.isListLeft then
        view.isListLeft = false
        showAllLevels()
    end
end

function LevelMapPanel.OnClose(view)
    view.isListLeft = openList() ~= nil -- for one of its levels, from which the way back leads to it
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
