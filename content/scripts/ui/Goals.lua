-- What a level's stars are for, in their order: a text each, and whether it was reached. `mask` has a bit for each star.
local Known = require("ui.Known")

return function(level, mask)
    local stars = {}
    for i, rule in ipairs(level and level.StarRules or {}) do
        stars[i] = { bit = 2 ^ (i - 1), rule = rule } -- a rule that this build doesn't know leaves the others their bits
    end
    return Known(stars, function(star)
        return { text = StaticConfigManager.GetInstance():GetBattleStarRuleItemByItemID(star.rule).Desc,
                 isMet = math.floor(mask / star.bit) % 2 == 1 }
    end)
end
