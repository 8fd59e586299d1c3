-- What the player can aim at: the trials that open next as he rises, and then the endless stair; and what brings him there.
local Account = require("ui.Account")
local Chapters = require("ui.Chapters")
local Known = require("ui.Known")
local Pay = require("ui.Pay")
local Say = require("ui.View").Say
local Trials = require("ui.Trials")

local Ahead = {}

local ID_COLUMN = 0

-- No level waits above the player's.
function Ahead.IsAtTop()
    local levels = BinLoader.Instance:GetIdsByConfigTableIndex(Configs.UserLevel, ID_COLUMN)
    return Account.Player().Level == levels[#levels]
end

-- All trials by the player's level that opens them. Those that are reached from another one come with it.
local function openings()
    local openings, levels = {}, Trials.All()
    table.sort(levels, function(a, b) return a.ItemID < b.ItemID end)
    for _, level in ipairs(levels) do
        if Pay.IsListed(level) and not require("ui.Crusade").Before(level) or require("ui.Cave").IsEntrance(level) then
            local at = require("ui.Opening")(level)
            openings[at] = openings[at] or {}
            table.insert(openings[at], level.Name)
        end
    end
    return openings
end

-- The names of those that a level of the player's opens.
function Ahead.Opened(at)
    return openings()[at] or {}
end

-- The next level that opens any, and their names; nothing once all are open.
local function findOpening()
    local next, names
    for at, opened in pairs(openings()) do
        if at > Account.Player().Level and at < (next or math.huge) then
            next, names = at, opened
        end
    end
    return next, names
end

local levelBefore -- the one of which he was told last, if he has risen since

ClientEvents:On(TavNotification.Events.LUA_EVENT_LEVEL_UP, function(before)
    levelBefore = levelBefore or before
end)
ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
    levelBefore = nil
end)

-- The levels that he has reached since he was last told: a good win may bring two.
function Ahead.TakeRisen()
    local levels, now = {}, Account.Player().Level
    for level = math.min(levelBefore or now, now - 1) + 1, now do
        levels[#levels + 1] = level
    end
    levelBefore = nil
    return levels
end

-- In a few words, for the home screen.
function Ahead.Say()
    local opening, names = findOpening()
    if opening then
        return Say("ahead_opens", opening, require("ui.View").Join(names))
    end
    local step, number = Trials.NextStep()
    return step and Say("ahead_step", step.Name, number, step.RecommendPoint) or ""
end

-- The furthest level that the player may enter on the road.
function Ahead.Road()
    local road
    for _, chapter in ipairs(Chapters.All()) do
        for _, id in ipairs(chapter.NormalLevel) do
            local level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id)
            road = not Account.Obstacle(level) and level or road
        end
    end
    return road
end

-- The trial that pays most experience today.
local function findTrial()
    local best, most = nil, 0
    for _, level in ipairs(Trials.All()) do
        local next = Pay.IsListed(level) and Trials.Next(level)
        local experience = next and Pay.IsWaiting(next) and Pay.Experience(next) or 0
        if experience > most then
            best, most = next, experience
        end
    end
    return best, most
end

-- Where experience comes from now: energy buys it on the road, trials give some each day. Nothing for whoever needs none any more, or
-- plays without a server.
function Ahead.Way()
    if Ahead.IsAtTop() or not NetWorkConnection.HasServer() then
        return ""
    end
    local road, trial, pay = Ahead.Road(), findTrial()
    if trial and (not road or Account.Player().Energy < road.Energy) then
        return Say("ahead_trial", trial.Name, pay)
    end
    return road and Say(trial and "ahead_both" or "ahead_road", road.Name, Pay.Experience(road), road.Energy, trial and trial.Name, pay) or ""
end

-- The same with the way there, for whoever has a moment.
function Ahead.Tell()
    local opening = findOpening()
    if not opening then
        return table.concat({ Ahead.Say(), Trials.SayPrize() }, "\n")
    end
    local levels = {}
    for level = Account.Player().Level, opening - 1 do
        levels[#levels + 1] = level
    end
    local missing = -Account.Player().XP
    for _, need in ipairs(Known(levels, function(level) return StaticConfigManager.GetInstance():GetUserLevelItemByItemID(level).Xp end)) do
        missing = missing + need
    end
    return Say("ahead_missing", Ahead.Say(), math.max(missing, 0), Ahead.Way())
end

return Ahead
