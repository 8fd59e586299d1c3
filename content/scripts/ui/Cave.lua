-- The cave under the mountains: who waits at its points, and who was beaten there. The server keeps that, too.
local Account = require("ui.Account")
local Known = require("ui.Known")

local Cave = {}

local CAVE = 1 -- of the table `secret_instance`, whose points are pairs: the level of who waits there, and a number on the map
local WON = "iz_room_info&&nodes"

local function places()
    return Known({ CAVE }, function(id)
        return StaticConfigManager.GetInstance():GetSecretInstanceItemByItemId(id).Point
    end)[1] or {}
end

-- Nothing where nobody waits.
function Cave.LevelAt(point)
    for _, place in ipairs(places()) do
        if place[2] == point then
            return place[1]
        end
    end
end

-- Whoever may fight there may go in, and anybody where nobody waits.
function Cave.Obstacle()
    local first = places()[1]
    return first and Account.Obstacle(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(first[1]))
end

-- The others are reached from there.
function Cave.IsEntrance(level)
    local first = places()[1]
    return first ~= nil and first[1] == level.ItemID
end

function Cave.PointOf(level)
    for _, place in ipairs(places()) do
        if place[1] == level then
            return place[2]
        end
    end
end

function Cave.IsWon(point)
    return Account.Data(WON .. "&&" .. point) ~= nil
end

-- Who stands in the way is worth a fight.
function Cave.IsAnyWaiting()
    for _, place in ipairs(places()) do
        if not Cave.IsWon(place[2]) then
            return require("ui.Pay").IsWaiting(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(place[1]))
        end
    end
    return false
end

function Cave.IsAllWon()
    for _, place in ipairs(places()) do
        if not Cave.IsWon(place[2]) then
            return false
        end
    end
    return #places() > 0
end

-- The points where the player has won, in that order.
function Cave.Won()
    local won, turns = {}, {}
    for _, place in ipairs(places()) do
        local turn = Account.Data(WON .. "&&" .. place[2])
        if turn then
            won[#won + 1], turns[place[2]] = place[2], turn
        end
    end
    table.sort(won, function(a, b) return turns[a] < turns[b] end)
    return won
end

-- The server comes to the same, and says so a little later.
function Cave.Win(level)
    local point = Cave.PointOf(level)
    if point and not Cave.IsWon(point) then
        DataCenterManager.GetInstance():UpdateUserDataByKey(WON .. "&&" .. point, #Cave.Won() + 1)
    end
end

return Cave
