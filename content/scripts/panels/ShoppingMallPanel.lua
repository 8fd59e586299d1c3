-- What can be bought for coins and gems. Parameters: 9 for whoever looks for gems, which are only won.
local Account = require("ui.Account")
local Energy = require("ui.Energy")
local Known = require("ui.Known")
local Raising = require("ui.Raising")
local Shop = require("ui.Shop")
local View = require("ui.View")

local ShoppingMallPanel = {}

local GEMS = 9
local ENERGY = 3 -- of the items

-- Of an item in the bag, or of the player's energy.
local function held(item)
    local owned = InstanceDataManager.GetInstance():GetInventoryByInstanceID(item)
    local count = item == ENERGY and Account.Player().Energy or owned and owned.Count or 0
    local hero = Account.HeroOf(item)
    local shards = hero and Raising.Shards(hero) -- what they are saved for
    return shards and View.Say("shop_saved", count, shards) or View.Say("shop_held", count)
end

-- Gives back the place of the first ware that helps somebody now.
local function fill(view)
    local wares = Known(Shop.Wares(), function(ware)
        return { ware = ware, item = StaticConfigManager.GetInstance():GetItemItemByItemID(ware.ShopItemID) }
    end)
    local _, helpful = Raising.Possible()
    view:List("Wares", wares, function(card, entry)
        local ware, item = entry.ware, entry.item
        card:Show("News", helpful[ware.ItemID])
        card:Picture("Frame/Picture", item.Icon)
        card:Text("Name", View.Say("trial_item", item.Name, ware.Count))
        card:Text("Text", item.ItemID == ENERGY and Energy.AddPace(item.Desc) or item.Desc)
        card:Text("Held", held(ware.ShopItemID))
        local obstacle = Shop.Obstacle(ware)
        card:Text("Buy/Label", obstacle or Shop.Price(ware))
        card:Get("Buy", Sprite).alpha = obstacle and 0.45 or 1
        card:Show("coin", not obstacle and Shop.IsForCoins(ware))
        card:Show("gem", not obstacle and not Shop.IsForCoins(ware))
        EventListener.Get(card:Node("Buy")):SetOnClick(function()
            Shop.Choose(ware, function()
                if IsAlive(view.node) then
                    fill(view)
                end
            end)
        end)
    end)
    for i, entry in ipairs(wares) do
        if helpful[entry.ware.ItemID] then
            return i
        end
    end
end

function ShoppingMallPanel.OnNew(view)
    require("ui.Today").Watch(view, function()
        fill(view)
    end)
    view:OnClick("Close", function()
        view:Close()
    end)
end

function ShoppingMallPanel.OnShow(view, parameters)
    view:Reveal("Wares", fill(view) or 1)
    if parameters and parameters[1] == GEMS then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("shop_gems") })
    end
end

return ShoppingMallPanel
