-- What the levels beside the campaign pay when they are first won: server/trials.json, as the development server does. `pack` puts it and
-- server/week.json beside the scripts, with which they travel.
local Account = require("ui.Account")
local Carts = require("ui.Carts")
local Known = require("ui.Known")
local View = require("ui.View")

-- `listLeft`: how far the list of trials was scrolled down (`place`) when one of its levels was opened by a `card`; else false. `unread`:
-- levels, by their ids, of battles that may have ended without the player, until anybody asks how.
local Trials = { listLeft = false, unread = {} }

local ID_COLUMN = 0
local GEMS = 2

local allPay, week = require("server.trials"), require("server.week")

-- Their levels, in no order.
function Trials.All()
    local ids = {}
    for id in pairs(allPay) do
        ids[#ids + 1] = tonumber(id)
    end
    return Known(ids, function(id)
        return StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id)
    end)
end

function Trials.IsDone(id)
    return Account.Data("trials&&" .. id) ~= nil
end

-- A list of items and their counts, the coins first.
function Trials.Offer(id)
    return allPay[tostring(id)] or {}
end

-- The same; nothing for a level that pays otherwise, or has paid.
function Trials.Pay(id)
    return not Trials.IsDone(id) and allPay[tostring(id)] or nil
end

local function steps() -- of the endless stair
    return BinLoader.Instance:GetIdsByConfigTableIndex(Configs.MapEndless, ID_COLUMN)
end

function Trials.LastStep()
    return steps()[#steps()]
end

-- The first step that has not paid yet, and its number; nothing once all have.
function Trials.NextStep()
    for number, step in ipairs(steps()) do
        if not Trials.IsDone(step) then
            return StaticConfigManager.GetInstance():GetMapLevelItemByItemID(step), number
        end
    end
end

-- Where a trial goes on: the stair is climbed from the step that was reached, so is a crusade, and a cart's guards grow.
function Trials.Next(level)
    if Carts.Is(level) then
        return Carts.Next(level)
    elseif level.MapType == TavGamePlay.MapLevelTypes.Map_EndlessChallenge then
        return Trials.NextStep() or StaticConfigManager.GetInstance():GetMapLevelItemByItemID(Trials.LastStep())
    end
    return require("ui.Crusade").Next(level)
end

-- What the heroes have learned in a fight beside the campaign.
function Trials.Teach(heroes)
    Known(heroes, function(told)
        local hero = InstanceDataManager.GetInstance():GetHeroByInstanceID(told.cid)
        hero:SetXP(told.xp)
        if hero.Level ~= told.level then
            hero:SetLevel(told.level)
        end
    end)
end

local MONDAY = 3 -- days before the first one that is counted

-- In how many days a trial that has paid does so again: server/week.json has those of each day, from Monday on. Nothing for most steps
-- of the stair.
function Trials.Return(id)
    local today = tonumber(Account.Data("today&&day")) or 0
    for days = 1, #week do
        for _, level in ipairs(week[(today + MONDAY + days) % #week + 1]) do
            if level == id then
                return days
            end
        end
    end
end

function Trials.Describe(items)
    local parts = Known(require("ui.Pay").Sum(items), function(item)
        return View.Say("trial_item", StaticConfigManager.GetInstance():GetItemItemByItemID(item.itemId).Name, item.count)
    end)
    return View.Join(parts)
end

local FIRST_GOOD = 100 -- items below it are money and experience, which each step brings
local PRIZES = 5 -- so many steps lie between what is worth the climb

-- What a level pays beside those; without a server nothing.
function Trials.SayGoods(id)
    local goods = {}
    for _, item in ipairs(NetWorkConnection.HasServer() and allPay[tostring(id)] or {}) do
        goods[#goods + 1] = (item.itemId >= FIRST_GOOD or item.itemId == GEMS) and item or nil
    end
    return Trials.Describe(require("ui.Pay").Useful(goods))
end

-- What the next of the stair's prizes is, as a text; nothing once all are won, or without a server.
function Trials.SayPrize()
    for number, id in ipairs(NetWorkConnection.HasServer() and steps() or {}) do
        if number % PRIZES == 0 and not Trials.IsDone(id) then
            local hasTale = require("ui.Tales").Has(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(id))
            return View.Say(hasTale and "trial_tale" or "trial_prize", number, Trials.SayGoods(id))
        end
    end
end

local function tellLevel()
    if DataCenterManager.GetInstance().IsPlayerLevelUp then
        UIManager.ShowTipPanel("PlayerLevelUpPanel", {})
    end
end

-- For whoever didn't wait for the answer, at home, unless the next fight came first: a new level, and news of the artifacts.
function Trials.TellLater(news)
    local Home = require("ui.Home")
    Home.Await(tellLevel)
    if news ~= "" then
        Home.Await(function()
            UIManager.ShowTipPanel("TextTipsPanel", { news })
        end)
    end
end

function Trials.TellPay(items)
    local pay = Trials.Describe(items)
    if pay ~= "" then
        require("ui.Home").Tell(View.Say("battle_missedPay", pay))
    end
end

-- Of battles that the server decides the answer lists how they went, since the player has read of one last.
local function hasWon(battles)
    for _, battle in ipairs(battles or {}) do
        if battle.isWon then
            return true
        end
    end
    return battles == nil
end

-- What a fight has brought beside its own result; `tell` gets the server's answer, and news of the artifacts as a text. `stars`: a bit
-- for each that was won, if the level has any.
function Trials.Ask(level, stars, tell)
    local Artifacts = require("ui.Artifacts")
    local before = Artifacts.Stars()
    local body = { missionId = level.ItemID, starLevel = stars }
    Trials.unread[level.ItemID] = nil
    TavDaemon.Daemon.NetWorkConnection:Request("connector.missionHandler.endTrial", body, function(isDone, answer)
        if not isDone then
            return
        end
        if not answer.battles then -- else the answer says which trials have paid: since that win it may pay again
            DataCenterManager.GetInstance():UpdateUserDataByKey("trials&&" .. level.ItemID, 1)
        end
        if hasWon(answer.battles) then
            require("ui.Tales").Remember(level)
        end
        if answer.starLevel then
            DataCenterManager.GetInstance():UpdateUserDataByKey("user_mission&&starLevel&&" .. level.ItemID, answer.starLevel)
        end
        Trials.Teach(answer.heros)
        if require("ui.Crusade").Is(level) then -- all heroes fight by the lantern that it may have lit
            require("ui.Strength").RefreshLater()
        end
        tell(answer, Artifacts.SayNews(before))
    end)
end

-- What the server decides it has paid already, and waits until the player reads of it.
local function isToBeTold(level, stars)
    local isBetter = stars ~= nil and Account.CountStars(stars) > Account.CountStars(Account.StarMask(level))
    return Trials.Pay(level.ItemID) ~= nil or require("ui.TeamBattle").IsServed(level) or isBetter and allPay[tostring(level.ItemID)] ~= nil
end

-- After a win: `show` gets what came of it for the panel, if there is one, and news of the artifacts as a text, unless the level has paid
-- already and knows of as many stars, or nobody is there who pays.
function Trials.Claim(level, view, show, stars)
    if not level or not NetWorkConnection.HasServer() or not isToBeTold(level, stars) then
        return
    end
    Trials.Ask(level, not Carts.Is(level) and stars or nil, function(answer, news) -- carts keep stars of their own
        local isLeaving = TavDaemon.Daemon.BattleManager.CurrentBattleType == TavGamePlay.BattleTypes.None
        if view and IsAlive(view.node) and view.node.activeSelf and not isLeaving then
            show(answer.items, news)
            tellLevel()
        else
            Trials.TellLater(news)
            if level.MapType == TavGamePlay.MapLevelTypes.Map_AllianceBoss then -- nobody else has told it
                Trials.TellPay(answer.items)
            end
        end
    end)
end

return Trials
