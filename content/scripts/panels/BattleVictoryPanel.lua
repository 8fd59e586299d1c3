-- Parameters: what the server answered, and the stars, a bit for each.
local View = require("ui.View")

local BattleVictoryPanel = {}

function BattleVictoryPanel.OnNew(view)
    view:OnClick("Home", require("ui.Battle").Leave)
end

local function showItems(view, items)
    local sample = view:Node("Rewards/Reward")
    for i, item in ipairs(items) do
        local node = view.node:Find("Rewards/" .. i) or sample:Clone()
        node.name = tostring(i)
        node:SetActive(true)
        local card = view:At("Rewards/" .. i)
        local record = StaticConfigManager.GetInstance():GetItemItemByItemID(item.itemId)
        card:Picture("Picture", record.Icon)
        card:Text("Corner/Number", item.count)
        card:Text("Name", record.Name)
    end
    for i = #items + 1, view:Node("Rewards").childCount do
        local old = view.node:Find("Rewards/" .. i) -- of the fight before
        if old then
            old:SetActive(false)
        end
    end
    view:Get("Rewards", Grid):Reposition()
end

function BattleVictoryPanel.OnShow(view, parameters)
    local result, stars = parameters[1], require("ui.Account").CountStars(parameters[2] or 7)
    view:Stars("Stars", stars)
    local level = TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
    view:Text("Level", level and level.Name or "")
    local lines = { level and level.HeroXP > 0 and View.Say("end_experience", level.HeroXP) or nil }
    for _, learned in ipairs(result and result.heros or {}) do
        if (learned.risen or 0) > 0 then
            local hero = InstanceDataManager.GetInstance():GetHeroByInstanceID(learned.cid)
            lines[#lines + 1] = "[5FD07A]" .. View.Say("end_risen", hero.CharacterItem.Name, learned.level) .. "[-]"
        end
    end
    view:Text("Experience", table.concat(lines, "   "))
    showItems(view, result and result.items or {})
    require("ui.Trials").Claim(level, view, function(items)
        showItems(view, items)
    end)
end

BattleVictoryPanel.OnBackKey = require("ui.Battle").Leave

return BattleVictoryPanel
