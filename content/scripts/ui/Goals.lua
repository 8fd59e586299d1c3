-- What a level's stars are for, in their order: a text each, and whether it was reached. `mask` has a bit for each star.
return function(level, mask)
    local goals = {}
    for i, rule in ipairs(level and level.StarRules or {}) do
        local isKnown, text = pcall(function()
            return StaticConfigManager.GetInstance():GetBattleStarRuleItemByItemID(rule).Desc
        end)
        if isKnown then -- one that this build doesn't know leaves the others their bits
            goals[#goals + 1] = { text = text, isMet = math.floor(mask / 2 ^ (i - 1)) % 2 == 1 }
        end
    end
    return goals
end
