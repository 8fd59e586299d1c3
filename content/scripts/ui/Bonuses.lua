-- What a kind of battle gives to a side, beside the heroes' own strength, as lines to read before it.
local Account = require("ui.Account")
local Known = require("ui.Known")

local Bonuses = {}

local kinds = TavGamePlay.MapLevelTypes

local function records()
    return StaticConfigManager.GetInstance()
end

local data = Account.Data

local function crusade()
    local ids = {}
    for id in pairs(data("crusadeData&&buffs") or {}) do
        ids[#ids + 1] = tonumber(id)
    end
    return Known(ids, function(id)
        local magic = records():GetCrusadeMagicItemByItemId(id)
        return magic.Name .. ": " .. magic.Desc
    end)
end

local function recommended(ids)
    return Known(ids, function(id)
        local item = records():GetRecommendHeroItemByItemID(id)
        return records():GetHeroCharacterItemByItemID(item.CID).Name .. ": " .. item.Desc
    end)
end

local OF_KIND = {
    [kinds.Map_Crusade_Monster] = crusade,
    [kinds.Map_Crusade_Hero] = crusade,
    [kinds.Map_Secret] = function()
        return Known({ records():GetSecretFloorItemByItemId(1).NormalAuraId, 501 }, function(id)
            local aura = records():GetDifficultyAuraItemByItemId(id)
            return aura.Name .. ": " .. aura.Des
        end)
    end,
    [kinds.Map_Race] = function(level)
        local lines = Known({ data("race_mission").buff or 1 }, function(id)
            local buff = records():GetRaceBuffItemByItemID(id)
            return buff.Name .. ": " .. buff.Desc
        end)
        for _, line in ipairs(recommended(level.RecommendHeros)) do
            lines[#lines + 1] = line
        end
        return lines
    end,
    [kinds.Map_World_Boss] = function()
        return recommended(data("WorldBossData&&recommendHeros"))
    end,
}

function Bonuses.Of(level)
    local lines = OF_KIND[level.MapType]
    return lines and lines(level) or {}
end

return Bonuses
