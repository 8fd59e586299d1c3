-- Wares of the shop, which the server sells.
local Account = require("ui.Account")
local Order = require("ui.Order")
local Today = require("ui.Today")
local View = require("ui.View")

local Shop = {}

Shop.ENERGY = 6 -- the ware that gives energy

local COINS = 1
local SHARD = 4 -- of the types of items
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

-- With its discount; the server rounds as here.
function Shop.Price(ware)
    return ware.Discount > 0 and math.floor(ware.Price * ware.Discount + 0.5) or ware.Price
end

-- Shards of a hero who isn't there yet are of no use.
local function isForNobody(id)
    return StaticConfigManager.GetInstance():GetItemItemByItemID(id).Type == SHARD and not Account.HeroOf(id)
end

-- Nor are those of a hero who has all his stars.
local function isForLastStar(id)
    local hero = Account.HeroOf(id)
    return hero ~= nil and not require("ui.Raising").Shards(hero)
end

-- What keeps the player from a ware, however much he has: some wait for a level or a hero, some are sold only so often a day.
function Shop.Obstacle(ware)
    if ware.RequireLevel > Account.Player().Level then
        return View.Say("raise_fromLevel", ware.RequireLevel)
    elseif isForNobody(ware.ShopItemID) then
        return View.Say("shop_noHero")
    elseif isForLastStar(ware.ShopItemID) then
        return View.Say("shop_allStars")
    elseif ware.BuyCount > 0 and Today.Count("bought", ware.ItemID) >= ware.BuyCount then
        return View.Say("shop_tomorrow")
    end
end

-- A ware for coins that brings so many of an item today, and what they cost together.
local function find(item, count)
    for _, ware in ipairs(Shop.Wares()) do
        local times = math.ceil(count / ware.Count)
        local isLeft = ware.BuyCount == 0 or Today.Count("bought", ware.ItemID) + times <= ware.BuyCount
        if ware.ShopItemID == item and Shop.IsForCoins(ware) and isLeft and not Shop.Obstacle(ware) then
            return ware, times * Shop.Price(ware)
        end
    end
end

-- Wares that bring so many of each of these items, by their numbers, where the player can pay for all, and has so many coins left.
function Shop.Find(items, left)
    local wares, price = {}, left
    for item, count in pairs(items) do
        local ware, cost = find(item, count)
        if not ware then
            return {}
        end
        wares[#wares + 1], price = ware, price + cost
    end
    return price <= Account.Player().Coin and wares or {}
end

-- Costs more than a quarter of what the player has, and he can pay it.
local function isDear(ware)
    local player = Account.Player()
    local owned = Shop.IsForCoins(ware) and player.Coin or player.Diamonds
    return Shop.Price(ware) <= owned and Shop.Price(ware) * 4 > owned
end

-- As Buy does; what is dear takes a second word.
function Shop.Choose(ware, done)
    local function buy()
        Shop.Buy(ware, done)
    end
    if not NetWorkConnection.HasServer() or Shop.Obstacle(ware) or not isDear(ware) then
        buy()
        return
    end
    local name = StaticConfigManager.GetInstance():GetItemItemByItemID(ware.ShopItemID).Name
    local question = Shop.IsForCoins(ware) and "shop_sureCoins" or "shop_sureGems"
    UIManager.ShowConfirCancelPanel({ View.Say(question, View.Say("trial_item", name, ware.Count), Shop.Price(ware)), buy })
end

-- Calls `done` once the player has it. Gives back false where his tap was meant for something else.
function Shop.Buy(ware, done)
    local player = Account.Player()
    local missing = Shop.Price(ware) - (Shop.IsForCoins(ware) and player.Coin or player.Diamonds)
    if not NetWorkConnection.HasServer() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("shop_alone") })
    elseif Shop.Obstacle(ware) then
        UIManager.ShowTipPanel("TextTipsPanel", { Shop.Obstacle(ware) })
    elseif missing > 0 then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say(Shop.IsForCoins(ware) and "shop_noCoins" or "shop_noGems", missing) })
    else
        return Order.Send("shopHandler.buy", { id = ware.ItemID }, done)
    end
end

return Shop
