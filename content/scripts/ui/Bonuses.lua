-- What a kind of battle gives to a side, beside the heroes' own strength, as lines to read before it.
local Account = require("ui.Account")
local Crusade = require("ui.Crusade")
local Known = require("ui.Known")
local Say = require("ui.View").Say

local Bonuses = {}

local kinds = TavGamePlay.MapLevelTypes

local function records()
    return StaticConfigManager.GetInstance()
end

local data = Account.Data

local function crusade(level)
    local ids, last = {}, level
    while Crusade.After(last) do
        last = Crusade.After(last)
    end
    for id in pairs(data("crusadeData&&buffs") or {}) do
        ids[#ids + 1] = tonumber(id)
    end
    local lines = Known(ids, function(id)
        local magic = records():GetCrusadeMagicItemByItemId(id)
        return Say("list_named", magic.Name, magic.Desc)
    end)
    local prize = require("ui.Trials").SayGoods(last.ItemID)
    if last.ItemID ~= level.ItemID and prize ~= "" then
        table.insert(lines, 1, Say("crusade_prize", last.Name, prize))
    end
    return lines
end

local function recommended(ids)
    return Known(ids, function(id)
        local item = records():GetRecommendHeroItemByItemID(id)
        return Say("list_named", records():GetHeroCharacterItemByItemID(item.CID).Name, item.Desc)
    end)
end

local OF_KIND = {
    [kinds.Map_Crusade_Monster] = crusade,
    [kinds.Map_Crusade_Hero] = crusade,
    [kinds.Map_EndlessChallenge] = function()
        return { require("ui.Trials").SayPrize() }
    end,
    [kinds.Map_Resources] = function(level)
        return { not require("ui.Carts").IsKnownByHeart(level) and Say("cart_auto") or nil }
    end,
    [kinds.Map_Secret] = function()
        return Known({ records():GetSecretFloorItemByItemId(1).NormalAuraId, 501 }, function(id)
            local aura = records():GetDifficultyAuraItemByItemId(id)
            return Say("list_named", aura.Name, aura.Des)
        end)
    end,
    [kinds.Map_Race] = function(level)
        local lines = Known({ data("race_mission").buff or 1 }, function(id)
            local buff = records():GetRaceBuffItemByItemID(id)
            return Say("list_named", buff.Name, buff.Desc)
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
