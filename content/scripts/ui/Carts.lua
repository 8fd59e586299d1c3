-- Carts whose guards grow with the player: of each kind there are several, and he meets those whom his team can just beat.
local Account = require("ui.Account")

local Carts = {}

local ID_COLUMN = 0
local ALL_STARS = 7

local function records()
    return StaticConfigManager.GetInstance()
end

function Carts.Is(level)
    return level.MapType == TavGamePlay.MapLevelTypes.Map_Resources
end

local kinds -- the carts of each, the weakest guards first

local function allOf(kind)
    if not kinds then
        kinds = {}
        for _, id in ipairs(BinLoader.Instance:GetIdsByConfigTableIndex(Configs.MapResources, ID_COLUMN)) do
            local type = records():GetMapResourcesItemByItemID(id).Type
            kinds[type] = kinds[type] or {}
            table.insert(kinds[type], records():GetMapLevelItemByItemID(id))
        end
        for _, carts in pairs(kinds) do
            table.sort(carts, function(a, b) return a.RecommendPoint < b.RecommendPoint end)
        end
    end
    return kinds[kind]
end

local function kindOf(level)
    return records():GetMapResourcesItemByItemID(level.ItemID).Type
end

function Carts.Next(level)
    local strength, next = require("ui.Crusade").Strength(level, Account.Team()), nil
    for _, cart in ipairs(allOf(kindOf(level))) do
        next = (not next or cart.RecommendPoint <= strength) and cart or next
    end
    return next
end

local function recordOf(level)
    local won = Account.Data("user_mission&&resourcesMission&&" .. kindOf(level)) or {}
    return tonumber(won.record) or 0, won.starLevel or {}, won.isKnown ~= nil
end

-- A bit for each star. Only carts that still lack one are listed.
function Carts.StarMask(level)
    local record, stars = recordOf(level)
    return tonumber(stars[tostring(level.ItemID)]) or level.ItemID <= record and ALL_STARS or 0
end

-- All stars were won there, whatever guards it had: the server remembers that when stronger ones have come.
function Carts.IsKnownByHeart(level)
    local record, stars, isKnown = recordOf(level)
    return isKnown or record > 0 and (tonumber(stars[tostring(record)]) or ALL_STARS) == ALL_STARS
end

-- Then the fight has the switch that the campaign has: heroes may use their skills by themselves.
local function showSwitch()
    local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
    local panel = battle.BattleUI
    if battle.CurrentBattleType == TavGamePlay.BattleTypes.None then
        EachFrame:Remove(showSwitch)
    elseif IsAlive(panel) and client.CurrentState >= TavGamePlay.BattleStates.Patrolling and not panel.AutoBattleContainer.activeSelf then
        panel.AutoBattleContainer:SetActive(true)
        panel.AutoBattleContainer:Find("TimeScale"):SetActive(false)
        panel.AutoBattleContainer:Find("Checkbox/Lock"):SetActive(false)
        panel.AutoBattleContainer:Find("Checkbox"):GetComponent(Toggle).value = battle.AutoBattleOnDisk
    end
end

function Carts.Prepare(level)
    EachFrame:Remove(showSwitch)
    if Carts.IsKnownByHeart(level) then
        EachFrame:Add(showSwitch)
    end
end

return Carts
