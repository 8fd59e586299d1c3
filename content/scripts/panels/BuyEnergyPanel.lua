-- Somebody is tired: energy for gems.
local Energy = require("ui.Energy")
local Known = require("ui.Known")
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
    local ware = Known({ Shop.ENERGY }, Shop.Ware)[1]
    local text = ware and View.Say("shop_energy", ware.Count, Shop.Price(ware)) or View.Say("shop_noEnergy")
    view:Text("Text", Energy.IsFull() and text or text .. "\n" .. Energy.SayPace())
    view:Show("Buy", ware)
end

return BuyEnergyPanel
