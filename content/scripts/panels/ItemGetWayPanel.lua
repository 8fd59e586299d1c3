-- Where an item comes from: the shop, levels, whom one recruits. A tap leads there. Parameters: the item's id.
local Account = require("ui.Account")
local Known = require("ui.Known")
local Shop = require("ui.Shop")
local View = require("ui.View")

local ItemGetWayPanel = {}

local function records()
    return StaticConfigManager.GetInstance()
end

local function levelsWith(item)
    return Known(item.DropLevel, function(id)
        local level = records():GetMapLevelItemByItemID(id)
        return { name = level.Name, problem = Account.Obstacle(level), panel = "MapLevelInfoPanel", parameters = { id } }
    end)
end

local function waysTo(item)
    local id, ways = item.ItemID, {}
    for _, ware in ipairs(Shop.Wares()) do
        if ware.ShopItemID == id then
            ways[#ways + 1] = { name = View.Say("panel_title_ShoppingMallPanel"), problem = Shop.Obstacle(ware),
                                panel = "ShoppingMallPanel", parameters = {} }
        end
    end
    for _, level in ipairs(levelsWith(item)) do
        ways[#ways + 1] = level
    end
    if Account.HeroOf(id) then -- who is called again gives shards
        ways[#ways + 1] = { name = View.Say("home_recruit"), panel = "RecruitPanel", parameters = {} }
    end
    local sorted = {} -- first what is open
    for _, isOpen in ipairs({ true, false }) do
        for _, way in ipairs(ways) do
            sorted[#sorted + 1] = isOpen == not way.problem and way or nil
        end
    end
    return sorted
end

function ItemGetWayPanel.OnNew(view)
    view:OnClick("Close", function()
        view:Close()
    end)
end

function ItemGetWayPanel.OnShow(view, parameters)
    local item = Known(parameters, function(id)
        return records():GetItemItemByItemID(id)
    end)[1]
    view:Show("Frame", item)
    if item then
        view:Picture("Frame/Picture", item.Icon)
    end
    view:Text("Name", item and item.Name or "")
    view:Text("Text", item and item.Desc or "")
    view.ways = item and waysTo(item) or {}
    view:Text("Nowhere", #view.ways == 0 and View.Say("way_none") or "")
    view:List("Ways", view.ways, function(row, way)
        row:Text("Name", way.name)
        row:Text("Problem", way.problem or "")
        row:Get("Name", Label).alpha = way.problem and 0.6 or 1
    end, function(i)
        local way = view.ways[i]
        if way.problem then
            UIManager.ShowTipPanel("TextTipsPanel", { way.problem })
        else
            view:Close()
            UIManager.ShowUIPanel(way.panel, true, way.parameters)
        end
    end)
end

return ItemGetWayPanel
