-- Parameters: what the server answered, and the stars, a bit for each.
local View = require("ui.View")

local BattleVictoryPanel = {}

function BattleVictoryPanel.OnNew(view)
    view:OnClick("Home", require("ui.Battle").Leave)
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
    local sample = view:Node("Rewards/Reward")
    for i, item in ipairs(result and result.items or {}) do
        local node = view.node:Find("Rewards/" .. i) or sample:Clone()
        node.name = tostring(i)
        node:SetActive(true)
        local card = view:At("Rewards/" .. i)
        local record = StaticConfigManager.GetInstance():GetItemItemByItemID(item.itemId)
        card:Picture("Picture", record.Icon)
        card:Text("Corner/Number", item.count)
        card:Text("Name", record.Name)
    end
    view:Get("Rewards", Grid):Reposition()
end

BattleVictoryPanel.OnBackKey = require("ui.Battle").Leave

return BattleVictoryPanel
