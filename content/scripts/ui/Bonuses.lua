-- What a kind of battle gives to a side, beside the heroes' own strength, as lines to read before it.
local Account = require("ui.Account")

local Bonuses = {}

local kinds = TavGamePlay.MapLevelTypes

local function records()
    return StaticConfigManager.GetInstance()
end

local data = Account.Data

local function crusade()
    local lines = {}
    for id in pairs(data("crusadeData&&buffs") or {}) do
        local magic = records():GetCrusadeMagicItemByItemId(tonumber(id))
        lines[#lines + 1] = magic.Name .. ": " .. magic.Desc
    end
    return lines
end

local function recommended(ids)
    local lines = {}
    for _, id in ipairs(ids or {}) do
        local item = records():GetRecommendHeroItemByItemID(id)
        lines[#lines + 1] = records():GetHeroCharacterItemByItemID(item.CID).Name .. ": " .. item.Desc
    end
    return lines
end

local OF_KIND = {
    [kinds.Map_Crusade_Monster] = crusade,
    [kinds.Map_Crusade_Hero] = crusade,
    [kinds.Map_Secret] = function()
        local lines = {}
        for _, id in ipairs({ records():GetSecretFloorItemByItemId(1).NormalAuraId, 501 }) do
            local aura = records():GetDifficultyAuraItemByItemId(id)
            lines[#lines + 1] = aura.Name .. ": " .. aura.Des
        end
        return lines
    end,
    [kinds.Map_Race] = function(level)
        local lines = recommended(level.RecommendHeros)
        local buff = records():GetRaceBuffItemByItemID(data("race_mission").buff or 1)
        table.insert(lines, 1, buff.Name .. ": " .. buff.Desc)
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
