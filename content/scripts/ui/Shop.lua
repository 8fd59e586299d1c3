-- Wares of the shop, which the server sells.
local Account = require("ui.Account")
local Order = require("ui.Order")
local View = require("ui.View")

local Shop = {}

Shop.ENERGY = 6 -- the ware that gives energy

local COINS = 1
local ID_COLUMN = 0

-- All that stands in the table, in its order.
function Shop.Wares()
    local wares = {}
    for _, id in ipairs(BinLoader.Instance:GetIdsByConfigTableIndex(Configs.ShopItem, ID_COLUMN)) do
        wares[#wares + 1] = Shop.Ware(id)
    end
    return wares
end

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
