-- What wins bring, as a list of items and their counts.
local Account = require("ui.Account")
local Today = require("ui.Today")
local Trials = require("ui.Trials")

local Pay = {}

-- Lists in one, in which each item stands once.
function Pay.Sum(...)
    local items, places = {}, {}
    for _, list in ipairs({ ... }) do
        for _, item in ipairs(list) do
            local known = items[places[item.itemId]]
            if known then
                known.count = known.count + item.count
            else
                items[#items + 1] = { itemId = item.itemId, count = item.count }
                places[item.itemId] = #items
            end
        end
    end
    return items
end

local function listOf(counts) -- by the items' numbers
    local items = {}
    for item, count in pairs(counts or {}) do
        items[#items + 1] = { itemId = tonumber(item), count = count }
    end
    table.sort(items, function(a, b) return a.itemId < b.itemId end)
    return items
end

-- The cart that is guarded there, if there is one.
local function cartOf(level)
    if level.MapType == TavGamePlay.MapLevelTypes.Map_Resources then
        return StaticConfigManager.GetInstance():GetMapResourcesItemByItemID(level.ItemID)
    end
end

-- Carts pay each day anew, until they have been won so often.
function Pay.IsOverToday(level)
    local cart = cartOf(level)
    return cart ~= nil and Today.Count("paid", cart.Type) >= TavAux.GlobalSetting.GetValueByName("resMissionDailyCount" .. cart.Type)
end

-- Strong enough by the level's own advice. Some bring their own heroes.
local function isStrongEnough(level)
    return #(level.PlayerTeam or {}) > 0 or require("ui.Crusade").Strength(level, Account.Team()) >= level.RecommendPoint
end

-- Worth a fight now: it pays, and the team is up to it. Red dots lead there, and go once it has paid. Without a server nothing pays.
function Pay.IsWaiting(level)
    local isPaying = cartOf(level) and not Pay.IsOverToday(level) or #(Trials.Pay(level.ItemID) or {}) > 0
    return isPaying and NetWorkConnection.HasServer() and isStrongEnough(level) and not Account.Obstacle(level)
end

-- Can be chosen from the list of trials; others are reached on foot.
function Pay.IsListed(level)
    return level.MapType ~= TavGamePlay.MapLevelTypes.Map_Secret and Trials.Next(level).ItemID == level.ItemID
end

-- Any of the list of trials, or of those of one kind.
function Pay.IsAnyWaiting(kind)
    for _, level in ipairs(Trials.All()) do
        if Pay.IsListed(level) and (not kind or level.MapType == kind) and Pay.IsWaiting(level) then
            return true
        end
    end
    return false
end

local EXPERIENCE = 4 -- the player's own

-- Coins come first, what he learns last.
local function rank(item)
    return item.itemId == EXPERIENCE and math.huge or item.itemId
end

-- Of the next win: the first one brings more than others.
function Pay.Of(level)
    local cart, normal = cartOf(level), {}
    for _, reward in ipairs(level.NormalRewards or {}) do
        normal[#normal + 1] = { itemId = reward[1], count = reward[2] }
    end
    normal[#normal + 1] = level.PlayerXP > 0 and { itemId = EXPERIENCE, count = level.PlayerXP } or nil
    local items = Pay.Sum(listOf(level.ItemID > Account.Progress() and level.FirstWinRewards),
                          listOf(cart and not Pay.IsOverToday(level) and cart.Reward), Trials.Pay(level.ItemID) or {}, normal)
    table.sort(items, function(a, b) return rank(a) < rank(b) end)
    return items
end

function Pay.Experience(level)
    for _, item in ipairs(Pay.Of(level)) do
        if item.itemId == EXPERIENCE then
            return item.count
        end
    end
    return 0
end

return Pay
