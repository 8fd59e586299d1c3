-- How the player raises a hero: by draughts to the next level, by shards to the next star, by gear to the next quality.
-- Each way tells what it takes and brings, whether there is enough, which item is `missing`, and how much it `lacks` of each.
local Account = require("ui.Account")
local Known = require("ui.Known")
local Order = require("ui.Order")
local Shop = require("ui.Shop")
local Strength = require("ui.Strength")
local View = require("ui.View")

local Raising = {}

local Say = View.Say
local COINS = 1
local ID_COLUMN = 0

local function records()
    return StaticConfigManager.GetInstance()
end

-- Items that teach a hero something, the weakest first.
local draughts
local function allDraughts()
    if not draughts then
        draughts = {}
        for _, id in ipairs(BinLoader.Instance:GetIdsByConfigTableIndex(Configs.ItemConsumable, ID_COLUMN)) do
            local one = records():GetConsumableItemByItemID(id)
            if one.Type == ConsumableType.Exp then
                draughts[#draughts + 1] = one
            end
        end
        table.sort(draughts, function(a, b) return a.Value < b.Value end)
    end
    return draughts
end

local function held(item)
    return item == COINS and Account.Player().Coin or InstanceDataManager.GetInstance():GetInventoryCount(item)
end

local function red(text)
    return "[FF8A80]" .. text .. "[-]"
end

-- "River Iron 5"; what the way misses is red, and tells how much is there: "3/5".
local function price(way, item, count)
    local name, owned = records():GetItemItemByItemID(item).Name, held(item)
    if owned >= count then
        return name .. " " .. count, true
    end
    way.missing = way.missing or item
    way.lacks = way.lacks or {}
    way.lacks[item] = count - owned
    return red(Say("raise_price", name, owned, count)), false
end

local function gain(hero, change)
    return Say("raise_gain", math.max(Strength.After(hero, change) - hero.BattlePoint, 0))
end

-- The level that so much experience leads to, and what was missing to the next one.
local function learn(hero, experience)
    local function needOf(level)
        return records():GetHeroLevelItemByItemID(level).XpValue[1]
    end
    local last = TavAux.GlobalSetting.GetValueByName("playerLevelCap")
    local reached, xp = hero.Level, hero.XP + experience
    while reached < last and xp >= needOf(reached) do
        xp = xp - needOf(reached)
        reached = reached + 1
    end
    return reached, math.max(needOf(hero.Level) - hero.XP, 0)
end

-- Whether any of these heroes has a level above him.
function Raising.CanLearn(heroes)
    for _, hero in ipairs(heroes) do
        if hero.Level < TavAux.GlobalSetting.GetValueByName("playerLevelCap") then
            return true
        end
    end
    return false
end

local function level(hero)
    local way = { icon = "Png/Items/Money/Experience.png", name = Say("raise_level", hero.Level), label = Say("raise_drink") }
    if not Raising.CanLearn({ hero }) then
        way.text, way.isLast = Say("raise_last"), true
        return way
    end
    local draught
    for _, one in ipairs(allDraughts()) do
        draught = draught or held(one.ItemID) > 0 and one or nil
    end
    way.isReady = draught ~= nil
    draught = draught or allDraughts()[1]
    way.missing = not way.isReady and draught.ItemID or nil
    way.others = Known({ unpack(allDraughts(), 2) }, function(one) return one.ItemID end) -- any will do
    local reached, need = learn(hero, draught.Value)
    if reached > hero.Level then
        way.name = Say("raise_levelNext", hero.Level, reached)
        way.text = gain(hero, function() hero:CalculateNextLevelAttributes(reached) end)
    else
        way.text = Say("raise_learn", draught.Value, need)
    end
    local item = records():GetItemItemByItemID(draught.ItemID)
    way.text = way.text .. "\n" .. (way.isReady and Say("list_named", item.Name, held(draught.ItemID)) or Say("raise_noDraught"))
    way.icon = item.Icon
    way.route, way.order = "drink", { cid = hero.InstanceID, item = draught.ItemID }
    return way
end

-- What his next star costs, or the one after another of his; nothing where it is the last.
function Raising.Shards(hero, star)
    local item = star or hero.Item
    return item.NextStarId ~= 0 and records():GetHeroQualityItemByItemID(hero.CharacterItem.Quality).StarPiece[item.StarLevel] or nil
end

local MOST_STARS = 20 -- a table may lead in a circle

-- Whether more of his shards lead to a star: those in the bag may be enough for all that he lacks.
local function needsShards(hero)
    local missing, star = -held(hero.CharacterItem.PieceId), hero.Item
    for _ = 1, MOST_STARS do
        local price = missing <= 0 and Raising.Shards(hero, star)
        if not price then
            break
        end
        missing, star = missing + price, records():GetHeroItemByItemID(star.NextStarId)
    end
    return missing > 0
end

local function star(hero)
    local item = hero.Item
    local piece = hero.CharacterItem.PieceId
    local way = { icon = hero.CharacterItem.Icon, name = Say("raise_star", item.StarLevel), label = Say("raise_go") }
    local shards = Raising.Shards(hero)
    if not shards then
        way.text, way.isLast = Say("raise_last"), true
        return way
    end
    local text
    text, way.isReady = price(way, piece, shards)
    way.name = Say("raise_starNext", item.StarLevel, item.StarLevel + 1)
    way.text = gain(hero, function() hero:CalculateNextStarAttributes(item.NextStarId) end) .. "\n" .. text
    way.route, way.order = "raiseStar", { cid = hero.InstanceID }
    return way
end

-- Whether one of those who can be called is new, or a friend whose shards lead to another star. The server decides by the same.
function Raising.IsAnybodyWanted()
    return #Known(require("server.recruits"), function(recruit)
        local character = records():GetHeroItemByItemID(recruit.heroId).ItemCID
        local own = Account.HeroOf(records():GetHeroCharacterItemByItemID(character).PieceId)
        return (not own or needsShards(own)) or nil
    end) > 0
end

local function quality(hero)
    local step = hero.QualityItem
    local grade = Say("hero_upgrade_name_" .. step.ItemID)
    local way = { icon = "Png/Items/Materials/Iron.png", name = Say("raise_quality", grade), label = Say("raise_go") }
    if step.NextId == 0 then
        way.text, way.isLast = Say("raise_last"), true
        return way
    end
    way.name = Say("raise_qualityNext", grade, Say("hero_upgrade_name_" .. step.NextId))
    local parts, missing = {}, {}
    if hero.Level < step.UpgradeLevel then
        way.obstacle = Say("raise_fromLevel", step.UpgradeLevel)
        missing[1] = red(way.obstacle)
    end
    local prices = { { COINS, step.Coin } }
    way.coins = step.Coin
    for item, count in pairs(step.Material) do
        prices[#prices + 1] = { tonumber(item), count }
    end
    table.sort(prices, function(a, b) return a[1] < b[1] end)
    for _, each in ipairs(prices) do
        local text, isThere = price(way, each[1], each[2])
        table.insert(isThere and parts or missing, text)
    end
    way.isReady = #missing == 0
    way.icon = way.missing and records():GetItemItemByItemID(way.missing).Icon or way.icon
    parts = way.isReady and parts or missing -- there is no room for everything
    way.text = gain(hero, function() hero:CalculateNextQualityAttributes(step.NextId) end) .. "\n" .. View.Join(parts)
    way.route, way.order = "raiseQuality", { cid = hero.InstanceID }
    return way
end

function Raising.Ways(hero)
    return Known({ level, star, quality }, function(way)
        return way(hero)
    end)
end

-- What the player could do for his team right now: the heroes whom he can raise, by their instance ids, and the wares of the shop that
-- make a star or gear possible, by theirs. Without a server nobody rises.
function Raising.Possible()
    local heroes, wares = {}, {}
    for _, hero in ipairs(NetWorkConnection.HasServer() and Account.HeroesOf(Account.Team()) or {}) do
        for _, way in ipairs(Raising.Ways(hero)) do
            heroes[hero.InstanceID] = heroes[hero.InstanceID] or way.isReady or nil
            for _, ware in ipairs(way.lacks and not way.obstacle and Shop.Find(way.lacks, way.coins or 0) or {}) do
                wares[ware.ItemID] = true
            end
        end
    end
    return heroes, wares
end

-- Where the item comes from that a way lacks; false for any other way.
function Raising.TellOfMissing(way)
    if way.missing then
        UIManager.ShowTipPanel("ItemGetWayPanel", { way.missing, unpack(way.others or {}) })
    end
    return way.missing ~= nil
end

-- Calls `done` with what his strength has gained, and what he has reached by it: a new "Level", "Star" or "Gear", or nothing yet.
function Raising.Go(hero, way, done)
    if way.isLast then
        return
    end
    if not NetWorkConnection.HasServer() then
        UIManager.ShowTipPanel("TextTipsPanel", { Say("raise_alone") })
        return
    end
    if not way.isReady then
        if not Raising.TellOfMissing(way) then
            UIManager.ShowTipPanel("TextTipsPanel", { way.obstacle })
        end
        return
    end
    Order.Send("heroHandler." .. way.route, way.order, function(answer)
        local before, reached = hero.BattlePoint, nil
        local changes = { { "SetXP", answer.xp, hero.XP }, { "SetItem", answer.heroId, hero.ItemID, "Star" },
                          { "SetHeroQuality", answer.qualityId, hero.QualityItem.ItemID, "Gear" },
                          { "SetLevel", answer.level, hero.Level, "Level" } }
        Known(changes, function(change)
            if change[2] ~= nil and change[2] ~= change[3] then
                hero[change[1]](hero, change[2])
                reached = change[4] or reached
            end
        end)
        Strength.Refresh()
        done(hero.BattlePoint - before, reached)
    end)
end

return Raising
