-- What the player hears from his team when he comes home on another day: what has changed overnight.
local Account = require("ui.Account")
local Ahead = require("ui.Ahead")
local Crusade = require("ui.Crusade")
local Energy = require("ui.Energy")
local Known = require("ui.Known")
local Pay = require("ui.Pay")
local Say = require("ui.View").Say
local Today = require("ui.Today")

local Greeting = {}

local WORDS = 4 -- to begin with, in turn
local PLAYED_WELL = 0.8 -- of the strength that a level advises is enough for that

local function day()
    return tonumber(Account.Data("today&&day")) -- a server may have anything there
end

-- Once a day; a player's first one begins with that counted. Without a server there is no other day.
function Greeting.IsDue()
    return NetWorkConnection.HasServer() and day() and Today.Count("greeted", 0) == 0
end

-- What was won before and pays once more today.
local function findAgain()
    return Known(Account.Data("today&&again"), function(id)
        local level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id)
        return Pay.IsWaiting(level) and level.Name or nil
    end)[1]
end

-- The place on the road that he has not seen yet, once his team can reach it.
local function findRoad()
    local road = Ahead.Road()
    local isNew = road and road.ItemID > Account.Progress() and Crusade.Strength(road, Account.Team()) >= PLAYED_WELL * road.RecommendPoint
    return isNew and road.Name or nil
end

-- Everybody has his turn.
function Greeting.Speaker()
    local team = Account.HeroesOf(Account.Team())
    return team[day() % math.max(#team, 1) + 1]
end

-- A few words, and no more than two things that are new.
function Greeting.Say()
    local road, again, news = findRoad(), findAgain(), {}
    news[1] = road and Say("greet_road", road) or nil
    news[#news + 1] = again and Say("greet_again", again) or nil
    news[#news + 1] = Pay.IsAnyWaiting(TavGamePlay.MapLevelTypes.Map_Resources) and Say("greet_carts") or nil
    news[#news + 1] = Energy.IsFull() and Say("greet_rested") or nil
    return table.concat({ Say("greet_" .. (day() % WORDS + 1)), unpack(news, 1, math.min(#news, 2)) }, " ")
end

return Greeting
