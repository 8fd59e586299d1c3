-- What the player can aim at: the trial that opens next as he rises, and then the endless stair; and what brings him there.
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

-- The trial, and the player's level that opens it; nothing once all are open.
local function findOpening()
    local next, opening
    for _, level in ipairs(Trials.All()) do
        local at = require("ui.Opening")(level)
        if at > Account.Player().Level and (not opening or at < opening or at == opening and level.ItemID < next.ItemID) then
            next, opening = level, at
        end
    end
    return next, opening
end

-- What the player's present level has opened: the trial that the home screen has promised, or nothing.
function Ahead.Opened()
    local opened
    for _, level in ipairs(Trials.All()) do
        if require("ui.Opening")(level) == Account.Player().Level and (not opened or level.ItemID < opened.ItemID) then
            opened = level
        end
    end
    return opened
end

-- In a few words, for the home screen.
function Ahead.Say()
    local next, opening = findOpening()
    if next then
        return Say("ahead_opens", opening, next.Name)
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
    local _, opening = findOpening()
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
