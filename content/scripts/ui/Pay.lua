-- What wins bring, as a list of items and their counts.
local Account = require("ui.Account")
local Known = require("ui.Known")
local Today = require("ui.Today")
local Trials = require("ui.Trials")
local View = require("ui.View")

local Pay = {}

local EXPERIENCE, HERO_EXPERIENCE = 4, 5
local RANKS = { [EXPERIENCE] = math.huge, [HERO_EXPERIENCE] = 1e9 }

-- Coins come first, what he and his heroes learn last.
local function rank(item)
    return RANKS[item.itemId] or item.itemId
end

-- Lists in one, in which each item stands once, and always in the same order.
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
    table.sort(items, function(a, b) return rank(a) < rank(b) end)
    return items
end

-- Of counts by the items' numbers.
function Pay.List(counts)
    local items = {}
    for item, count in pairs(counts or {}) do
        items[#items + 1] = { itemId = tonumber(item), count = count }
    end
    return items
end

-- Without what can't be used any more: experience for whom no level waits, and light for what shines fully. The server leaves out the same.
function Pay.Useful(items)
    local useful = {}
    for _, item in ipairs(items) do
        local isOver = item.itemId == EXPERIENCE and require("ui.Ahead").IsAtTop()
            or item.itemId == HERO_EXPERIENCE and not require("ui.Raising").CanLearn(Account.Heroes())
            or require("ui.Artifacts").IsFull(item.itemId)
        useful[#useful + 1] = not isOver and item or nil
    end
    return useful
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

-- When a level that has paid does so again, as a text.
function Pay.SayReturn(level)
    local days = Pay.IsOverToday(level) and 1 or Trials.IsDone(level.ItemID) and Trials.Return(level.ItemID)
    return days and View.Say(days == 1 and "trial_tomorrow" or "trial_later", days) or ""
end

-- Strong enough by the level's own advice. Some bring their own heroes.
local function isStrongEnough(level)
    return #(level.PlayerTeam or {}) > 0 or require("ui.Crusade").Strength(level, Account.Team()) >= level.RecommendPoint
end

-- Worth a fight now: it pays, and the team is up to it. Red dots lead there, and go once it has paid. Without a server nothing pays.
function Pay.IsWaiting(level)
    local isPaying = cartOf(level) and not Pay.IsOverToday(level) or #Pay.Useful(Trials.Pay(level.ItemID) or {}) > 0
    return isPaying and NetWorkConnection.HasServer() and isStrongEnough(level) and not Account.Obstacle(level)
end

-- Can be chosen from the list of trials; others are reached on foot.
function Pay.IsListed(level)
    return level.MapType ~= TavGamePlay.MapLevelTypes.Map_Secret and (cartOf(level) ~= nil or Trials.Next(level).ItemID == level.ItemID)
end

-- Any of the list of trials, or of those of one kind.
function Pay.IsAnyWaiting(kind)
    for _, level in ipairs(Trials.All()) do
        if Pay.IsListed(level) and (not kind or level.MapType == kind) and Pay.IsWaiting(Trials.Next(level)) then
            return true
        end
    end
    return false
end

local function countOf(item, items)
    for _, paid in ipairs(items) do
        if paid.itemId == item then
            return paid.count
        end
    end
end

-- What keeps a trial from paying now, as a text; false where it has paid for good.
local function problemOf(level)
    local isStair = level.MapType == TavGamePlay.MapLevelTypes.Map_EndlessChallenge
    if isStair and not Trials.IsDone(level.ItemID) and Trials.Next(level).ItemID ~= level.ItemID then
        return Account.Obstacle(level) or View.Say("way_step", level.EndlessChallengeCeil)
    end
    local before = not Trials.IsDone(level.ItemID) and require("ui.Crusade").Before(level)
    if before then
        return Account.Obstacle(level) or View.Say("level_lockedTip", before.Name)
    end
    local isPaid = Pay.IsOverToday(level) or not cartOf(level) and Trials.IsDone(level.ItemID)
    local again = isPaid and Pay.SayReturn(level)
    return again ~= "" and (Account.Obstacle(level) or again or nil)
end

-- Where an item is paid beside the campaign, now or later: `level`, `count`, `isDaily`, and the `problem`, if there is one. Of a kind
-- whose levels follow each other only the next that pays it.
function Pay.Sources(item)
    local sources, found, levels = {}, {}, Trials.All()
    table.sort(levels, function(a, b) return a.ItemID < b.ItemID end)
    for _, listed in ipairs(levels) do
        local level = cartOf(listed) and Trials.Next(listed) or listed
        local daily = cartOf(level) and countOf(item, Pay.List(cartOf(level).Reward))
        local count = daily or countOf(item, Trials.Pay(level.ItemID) or Trials.Return(level.ItemID) and Trials.Offer(level.ItemID) or {})
        local problem = count and problemOf(level)
        local kind = (level.MapType == TavGamePlay.MapLevelTypes.Map_EndlessChallenge or not Pay.IsListed(level)) and level.MapType
        if count and problem ~= false and not (kind and found[kind]) then
            found[kind or 0] = true
            table.insert(sources, daily and 1 or #sources + 1, { level = level, count = count, isDaily = daily ~= nil, problem = problem })
        end
    end
    return sources
end

-- Of the next win: the first one brings more than others, and without a server none brings anything.
function Pay.Of(level)
    if not NetWorkConnection.HasServer() then
        return {}
    end
    local cart, normal = cartOf(level), {}
    for _, reward in ipairs(level.NormalRewards or {}) do
        normal[#normal + 1] = { itemId = reward[1], count = reward[2] }
    end
    normal[#normal + 1] = level.HeroXP > 0 and { itemId = HERO_EXPERIENCE, count = level.HeroXP } or nil
    normal[#normal + 1] = level.PlayerXP > 0 and { itemId = EXPERIENCE, count = level.PlayerXP } or nil
    return Pay.Useful(Pay.Sum(Pay.List(level.ItemID > Account.Progress() and level.FirstWinRewards),
                              Pay.List(cart and not Pay.IsOverToday(level) and cart.Reward), Trials.Pay(level.ItemID) or {}, normal))
end

local CELL = 136

-- All of it, beside each other below "Pay".
function Pay.Show(view, items, room, isCentred)
    local known = Known(items, function(item)
        return { icon = StaticConfigManager.GetInstance():GetItemItemByItemID(item.itemId).Icon, count = item.count }
    end)
    view:Row("Pay", known, function(card, item)
        card:Picture("Picture", item.icon)
        card:Text("Number", item.count)
    end)
    view:Line("Pay", #known, CELL, room, isCentred)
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
