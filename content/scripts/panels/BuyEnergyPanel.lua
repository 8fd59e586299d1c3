-- Somebody is tired: energy for gems.
local Energy = require("ui.Energy")
local Known = require("ui.Known")
local Shop = require("ui.Shop")
local View = require("ui.View")

local BuyEnergyPanel = {}

-- What the player can buy now, or why he can't, as a text.
local function describe(ware)
    local obstacle = ware and Shop.Obstacle(ware)
    if not NetWorkConnection.HasServer() then
        return View.Say("shop_alone"), false
    elseif obstacle then
        return View.Say("list_named", StaticConfigManager.GetInstance():GetItemItemByItemID(ware.ShopItemID).Name, obstacle), false
    end
    return ware and View.Say("shop_energy", ware.Count, Shop.Price(ware)) or View.Say("shop_noEnergy"), ware ~= nil
end

function BuyEnergyPanel.OnNew(view)
    require("ui.Today").Watch(view, function()
        BuyEnergyPanel.OnShow(view)
    end)
    view:OnClick("Close", function()
        view:Close()
    end)
    view:OnClick("Buy", function()
        if Shop.Buy(Shop.Ware(Shop.ENERGY), function() end) ~= false then
            view:Close()
        end
    end)
end

function BuyEnergyPanel.OnShow(view)
    local text, isForSale = describe(Known({ Shop.ENERGY }, Shop.Ware)[1])
    view:Text("Text", Energy.IsFull() and text or Energy.AddPace(text, "\n"))
    view:Show("Buy", isForSale)
    view.place = view.place or view:Node("Close").localPosition
    view:Node("Close").localPosition = Vector3(isForSale and view.place.x or 0, view.place.y, 0)
end

return BuyEnergyPanel
