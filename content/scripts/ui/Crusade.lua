-- A crusade wears heroes down until the next day: who was wounded stays so, and the fallen stay at home. Once nobody of a team is left,
-- all are fresh again.
local Account = require("ui.Account")
local View = require("ui.View")

local Crusade = {}

local kinds = TavGamePlay.MapLevelTypes
local WOUNDS, ARTIFACTS = "crusadeData&&herosInfo", "crusadeData&&artifactInfo"

local lastDay -- on which somebody asked how the heroes are

-- At midnight a server ends all wounds. Without one that is done here, for whoever plays on.
local function beginDay()
    local today = not NetWorkConnection.HasServer() and os.date("%x", TavDaemon.Daemon.TimeManager:GetServerTimeStamp())
    if lastDay and today and today ~= lastDay then
        DataCenterManager.GetInstance():UpdateUserDataByKey(WOUNDS, {})
        DataCenterManager.GetInstance():UpdateUserDataByKey(ARTIFACTS, {})
    end
    lastDay = today
end

local function healthOf(id)
    beginDay()
    return tonumber(Account.Data(WOUNDS .. "&&" .. id .. "&&HP")) or 100
end

local function standingOf(team)
    local standing = {}
    for _, id in ipairs(team) do
        if healthOf(id) > 0 then
            standing[#standing + 1] = id
        end
    end
    return standing
end

function Crusade.Is(level)
    return level.MapType == kinds.Map_Crusade_Monster or level.MapType == kinds.Map_Crusade_Hero
end

-- In percent, of one of a team that is about to go there. In any other fight everybody begins fresh.
function Crusade.Health(level, team, id)
    return Crusade.Is(level) and #standingOf(team) > 0 and healthOf(id) or 100
end

-- Of those of a team who would go there, together. An alliance's boss is fought by the first of them.
function Crusade.Strength(level, team)
    local strength = 0
    for _, hero in ipairs(Account.HeroesOf(level.MapType == kinds.Map_AllianceBoss and { team[1] } or team)) do
        strength = strength + (Crusade.Health(level, team, hero.InstanceID) > 0 and hero.BattlePoint or 0)
    end
    return strength
end

-- The names of those who would stay at home.
function Crusade.Fallen(level)
    local names, team = {}, Account.Team()
    for _, hero in ipairs(Account.Heroes()) do
        if Crusade.Health(level, team, hero.InstanceID) <= 0 then
            names[#names + 1] = hero.CharacterItem.Name
        end
    end
    return View.Join(names)
end

-- Some are several fights, one after the other, with what the one before has left of the heroes. Each has its place on the crusade's map,
-- where the server keeps how those are who wait there.
local FIGHTS = { { 20301, 20311, 20312 }, { 20302 } }
local PLACES = { [20301] = 1, [20302] = 2, [20311] = 3, [20312] = 4 }

function Crusade.PlaceOf(level)
    return PLACES[level.ItemID]
end

-- The fight after that one; nothing after the last.
function Crusade.After(level)
    for _, fights in ipairs(FIGHTS) do
        for i, id in ipairs(fights) do
            if id == level.ItemID and fights[i + 1] then
                return StaticConfigManager.GetInstance():GetMapLevelItemByItemID(fights[i + 1])
            end
        end
    end
end

-- The first fight before that one that hasn't paid, and so has to be won; nothing where the heroes may go on.
function Crusade.Before(level)
    for _, fights in ipairs(FIGHTS) do
        local first
        for _, id in ipairs(fights) do
            if id == level.ItemID then
                return first and StaticConfigManager.GetInstance():GetMapLevelItemByItemID(first)
            end
            first = first or not require("ui.Trials").IsDone(id) and id or nil
        end
    end
end

-- Where a crusade goes on that was begun: at the first fight that hasn't paid.
function Crusade.Next(level)
    local next = level
    while next and require("ui.Trials").IsDone(next.ItemID) do
        next = Crusade.After(next)
    end
    return next or level
end

-- Those who go.
function Crusade.Muster(team)
    local standing = standingOf(team)
    if #standing == 0 then
        DataCenterManager.GetInstance():UpdateUserDataByKey(WOUNDS, {})
        return team
    end
    return standing
end

return Crusade
