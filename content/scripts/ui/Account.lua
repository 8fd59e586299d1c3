-- What the panels ask about the player. Nothing is remembered here: the server's data is the truth.
local Account = {}

function Account.Data(path)
    return DataCenterManager.GetInstance():GetUserDataByKey(path)
end
local read = Account.Data

function Account.IsThere()
    return read("player_info") ~= nil
end

function Account.Player()
    return TavDaemon.Daemon.Player
end

-- The heroes that the player has, the strongest first.
function Account.Heroes()
    local heroes = {}
    for _, hero in pairs(InstanceDataManager.GetInstance().AllHeros) do
        heroes[#heroes + 1] = hero
    end
    table.sort(heroes, function(a, b)
        if a.BattlePoint ~= b.BattlePoint then
            return a.BattlePoint > b.BattlePoint
        end
        return a.InstanceID < b.InstanceID
    end)
    return heroes
end

-- Those of these instance ids whom this build knows.
function Account.HeroesOf(ids)
    local heroes = {}
    for _, id in ipairs(ids) do
        heroes[#heroes + 1] = InstanceDataManager.GetInstance():GetHeroByInstanceID(id)
    end
    return heroes
end

-- Whose shard the item is, if he is there.
function Account.HeroOf(piece)
    for _, hero in ipairs(Account.Heroes()) do
        if hero.CharacterItem.PieceId == piece then
            return hero
        end
    end
end

-- Instance ids, in the order of their places.
function Account.Team()
    local team = {}
    for _, id in ipairs(read("user_formation&&d1&&heros") or {}) do
        team[#team + 1] = tonumber(id) -- a server may have anything there
    end
    return team
end

function Account.SetTeam(team)
    DataCenterManager.GetInstance():UpdateUserDataByKey("user_formation&&d1&&heros", team)
    TavDaemon.Daemon.NetWorkConnection:Request("connector.heroHandler.setFormation", { name = "d1", heros = team })
end

-- The last level that was won.
function Account.Progress()
    return tonumber(read("user_mission&&progress")) or 0
end

-- The server and the fight have a bit for each star.
function Account.CountStars(mask)
    return mask % 2 + math.floor(mask / 2) % 2 + math.floor(mask / 4) % 2
end

-- Levels that were won with all three are not listed.
local function starMaskOf(id)
    local isWon = id <= Account.Progress() or require("ui.Trials").IsDone(id)
    return read("user_mission&&starLevel&&" .. id) or isWon and 7 or 0
end

-- A bit for each star of a level.
function Account.StarMask(level)
    local Carts = require("ui.Carts")
    return Carts.Is(level) and Carts.StarMask(level) or starMaskOf(level.ItemID)
end

-- 0 to 3, of a level of the campaign by its number.
function Account.Stars(id)
    return Account.CountStars(starMaskOf(id))
end

-- What keeps the player out of a level, as a text; nothing when it is open.
function Account.Obstacle(level)
    local Say = require("ui.View").Say
    local told = require("ui.Plots").Before(level.ItemID)
    for _, before in ipairs(told and { told } or level.PreLevelID or {}) do
        if before > Account.Progress() then
            return Say("level_lockedTip", StaticConfigManager.GetInstance():GetMapLevelItemByItemID(before).Name)
        end
    end
    if not NetWorkConnection.HasServer() and require("ui.TeamBattle").NeedsServer(level) then
        return Say("level_alone")
    end
    local chapter = require("ui.Chapters").Of(level.ItemID)
    local needed = math.max(require("ui.Opening")(level), chapter and chapter.UnlockLevel or 0)
    if needed > Account.Player().Level then
        return Say("level_lockedLevelTip", needed)
    end
    if level.MapType == TavGamePlay.MapLevelTypes.Map_AllianceBoss and require("ui.Today").IsEvening() then
        return Say("level_bossGone")
    end
    if level.AttackCountLimit > 0 and require("ui.Today").Wins(level.ItemID) >= level.AttackCountLimit then
        return Say("level_tomorrow")
    end
end

return Account
