-- The levels of the chapter, from the first to the one that waits.
local Account = require("ui.Account")
local Enemies = require("ui.Enemies")
local View = require("ui.View")

local LevelMapPanel = {}

local CHAPTER = 1

-- What keeps the player out of a level, as a text; nothing when it is open.
local function obstacle(level)
    for _, before in ipairs(level.PreLevelID or {}) do
        if before > Account.Progress() then
            return View.Say("level_lockedTip", StaticConfigManager.GetInstance():GetMapLevelItemByItemID(before).Name)
        end
    end
    if level.UnlockLevel > Account.Player().Level then
        return View.Say("level_lockedLevelTip", level.UnlockLevel)
    end
end

local function fill(card, level)
    local problem = obstacle(level)
    local isWon = level.ItemID <= Account.Progress()
    card:Text("Name", level.Name)
    card:Text("State", View.Say(problem and "level_locked" or isWon and "level_done" or "level_open"))
    card:Show("Lock", problem ~= nil)
    card:Show("Stars", problem == nil)
    for i = 1, 3 do
        card:Get("Stars/" .. i, Sprite).alpha = i <= Account.Stars(level.ItemID) and 1 or 0.2
    end
    card:Show("Enemy/Corner", false)
    card:Picture("Enemy/Picture", Enemies.Face(Enemies.Of(level)[1]))
end

function LevelMapPanel.OnNew(view)
    local chapter = StaticConfigManager.GetInstance():GetMapChapterItemByItemId(CHAPTER)
    view:Text("Header/Title", chapter.Name)
    view:OnClick("Header/Close_Button", function()
        UIManager.BackUIPanel()
    end)
    view.cards = {}
    for i, id in ipairs(chapter.NormalLevel) do
        local node = view:Node("View/Levels/Level"):Clone()
        node.name = tostring(i)
        node:SetActive(true)
        local level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id)
        local card = view:At("View/Levels/" .. i)
        view.cards[i] = { card = card, level = level }
        EventListener.Get(node).onClick:Add(function()
            local problem = obstacle(level)
            if problem then
                UIManager.ShowTipPanel("TextTipsPanel", { problem })
            else
                UIManager.ShowUIPanel("MapLevelInfoPanel", true, { id })
            end
        end)
    end
    view:Get("View/Levels", Grid):Reposition()
end

function LevelMapPanel.OnShow(view)
    for _, entry in ipairs(view.cards) do
        fill(entry.card, entry.level)
    end
end

return LevelMapPanel
