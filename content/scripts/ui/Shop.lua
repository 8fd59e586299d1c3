-- Wares of the shop, which the server sells.
local Account = require("ui.Account")
local Order = require("ui.Order")
local View = require("ui.View")

local Shop = {}

Shop.COUNT = 6
Shop.ENERGY = 6 -- the ware that gives energy

local COINS = 1

function Shop.Ware(id)
    return StaticConfigManager.GetInstance():GetShopItemByItemID(id)
end

function Shop.IsForCoins(ware)
    return ware.CurrencyType == COINS
end

-- Calls `done` once the player has it.
function Shop.Buy(ware, done)
    local player = Account.Player()
    local missing = ware.Price - (Shop.IsForCoins(ware) and player.Coin or player.Diamonds)
    if not NetWorkConnection.HasServer() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("shop_alone") })
    elseif missing > 0 then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say(Shop.IsForCoins(ware) and "shop_noCoins" or "shop_noGems", missing) })
    else
        Order.Send("shopHandler.buy", { id = ware.ItemID }, done)
    end
end

return Shop
