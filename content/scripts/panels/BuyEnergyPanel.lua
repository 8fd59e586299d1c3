-- Somebody is tired: energy for gems.
local Shop = require("ui.Shop")
local View = require("ui.View")

local BuyEnergyPanel = {}

function BuyEnergyPanel.OnNew(view)
    view:OnClick("Close", function()
        view:Close()
    end)
    view:OnClick("Buy", function()
        Shop.Buy(Shop.Ware(Shop.ENERGY), function() end)
        view:Close()
    end)
end

function BuyEnergyPanel.OnShow(view)
    local ware = Shop.Ware(Shop.ENERGY)
    view:Text("Text", View.Say("shop_energy", ware.Count, Shop.Price(ware)))
end

return BuyEnergyPanel
