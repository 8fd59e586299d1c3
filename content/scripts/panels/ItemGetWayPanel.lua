-- Where an item comes from: trials, the shop, levels, whom one recruits. A tap leads there. Parameters: the item's id, and those of
-- others that do as well.
local Account = require("ui.Account")
local Known = require("ui.Known")
local Pay = require("ui.Pay")
local Shop = require("ui.Shop")
local Trials = require("ui.Trials")
local View = require("ui.View")

local ItemGetWayPanel = {}

local function records()
    return StaticConfigManager.GetInstance()
end

local function levelsWith(item)
    return Known(item.DropLevel, function(id)
        local level = records():GetMapLevelItemByItemID(id)
        return #Trials.Offer(id) == 0 and { name = level.Name, problem = Account.Obstacle(level), panel = "MapLevelInfoPanel", parameters = { id } } or nil
    end)
end

-- A trial's window, or the cave that one goes through to it, and how much it pays: without a server nothing.
local function trialsWith(item)
    return Known(Pay.Sources(item.ItemID), function(source)
        local isOnFoot = source.level.MapType == TavGamePlay.MapLevelTypes.Map_Secret
        local note = NetWorkConnection.HasServer() and View.Say(source.isDaily and "way_daily" or "way_count", source.count) or nil
        return { name = source.level.Name, problem = source.problem, isDaily = source.isDaily, note = note,
                 panel = isOnFoot and "BigSecretMissionMapPanel" or "MapLevelInfoPanel", parameters = { source.level.ItemID } }
    end)
end

local function waysTo(item)
    local id, ways = item.ItemID, trialsWith(item)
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
    return ways
end

-- Those to all of the items, each once: first what is open, and of that what pays every day.
local function allWays(items)
    local ways, sorted, found = {}, {}, {}
    for number, item in ipairs(items) do
        for _, way in ipairs(waysTo(item)) do
            way.note = number > 1 and way.note and item.Name .. " " .. way.note or way.note
            ways[#ways + 1] = way
        end
    end
    for _, rank in ipairs({ { true, true }, { true, false }, { false, true }, { false, false } }) do
        for _, way in ipairs(ways) do
            local key = way.panel .. (way.parameters[1] or "")
            if rank[1] == not way.problem and rank[2] == (way.isDaily or false) and not found[key] then
                found[key] = true
                sorted[#sorted + 1] = way
            end
        end
    end
    return sorted
end

function ItemGetWayPanel.OnNew(view)
    require("ui.Today").Watch(view, function()
        ItemGetWayPanel.OnShow(view, view.asked)
    end)
    view:OnClick("Close", function()
        view:Close()
    end)
end

function ItemGetWayPanel.OnShow(view, parameters)
    local isNew = parameters ~= view.asked -- else it is only another day
    view.asked = parameters
    local items = Known(parameters, function(id)
        return records():GetItemItemByItemID(id)
    end)
    local item = items[1]
    view:Node("Frame/Picture").parent:SetActive(item ~= nil) -- the window has a frame, too
    if item then
        view:Picture("Frame/Picture", item.Icon)
    end
    view:Text("Name", item and item.Name or "")
    view:Text("Text", item and item.Desc or "")
    view.ways = allWays(items)
    view:Text("Nowhere", #view.ways == 0 and View.Say("way_none") or "")
    view:List("Ways", view.ways, function(row, way)
        row:Text("Name", way.name)
        row:Text("Problem", way.problem or way.note or "")
        row:Get("Name", Label).alpha = way.problem and 0.6 or 1
    end, function(i)
        local way = view.ways[i]
        if way.problem then
            UIManager.ShowTipPanel("TextTipsPanel", { way.problem })
        else
            view:Close()
            UIManager.CloseUIPanel(false, true) -- whatever the player came from gives way
            UIManager.ShowUIPanel(way.panel, true, way.parameters)
        end
    end)
    if isNew then
        view:Reveal("Ways", 1)
    end
end

return ItemGetWayPanel
