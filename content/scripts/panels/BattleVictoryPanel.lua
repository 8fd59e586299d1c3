-- Parameters: what the server answered, and the stars, a bit for each.
local Account = require("ui.Account")
local Battle = require("ui.Battle")
local View = require("ui.View")

local BattleVictoryPanel = { ComesUnasked = true }

function BattleVictoryPanel.OnNew(view)
    Battle.PrepareWaysOn(view)
    view:OnClick("Leave", Battle.Leave)
    view:OnClick("Again", function()
        Battle.Again("BattleVictoryPanel")
    end)
end

-- What the stars were for; what was missed is dim.
local function showGoals(view, level, mask)
    view:Row("Goals", require("ui.Goals")(level, mask), function(goal, entry)
        goal:Text("Text", entry.text)
        goal:Get("Text", Label).alpha = entry.isMet and 1 or 0.65
        goal:Get("Star", Sprite).alpha = entry.isMet and 1 or 0.2
    end)
end

function BattleVictoryPanel.OnShow(view, parameters)
    local mask = parameters[2] or 7
    local result = parameters[1]
    Battle.ShowStars(view, mask)
    local level = TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
    view:Text("Level", level and level.Name or "")
    showGoals(view, level, mask)
    local lessons = NetWorkConnection.HasServer() and level and level.HeroXP or 0
    local learned = result and tonumber(result.lessons) or lessons -- a first win teaches more
    local lines = { learned > 0 and require("ui.Raising").CanLearn(Account.Heroes()) and View.Say("end_experience", math.floor(learned)) or nil }
    local risen = {}
    for _, taught in ipairs(result and result.heros or {}) do
        if (taught.risen or 0) > 0 then
            for _, hero in ipairs(Account.HeroesOf({ taught.cid })) do
                risen[#risen + 1] = hero.CharacterItem.Name
            end
        end
    end
    if #risen > 0 then
        lines[#lines + 1] = "[8CEBA5]" .. View.Say("end_risen", View.Join(risen)) .. "[-]"
    end
    lines[#lines + 1] = Battle.SayReturn(level, result and result.items)
    view:Text("Lines", table.concat(lines, "   "))
    Battle.ShowItems(view, result and result.items or {})
    Battle.ShowTeam(view)
    local isDuel = TavDaemon.Daemon.BattleManager.CurrentBattleType == TavGamePlay.BattleTypes.RPVP
    Battle.ShowWaysOn(view, not isDuel, level)
    view:Show("Leave", isDuel)
    view:Show("Again", isDuel)
    require("ui.Trials").Claim(level, view, function(items)
        Battle.ShowItems(view, items and #items > 0 and items or result and result.items or {})
    end, parameters[2])
end

BattleVictoryPanel.OnBackKey = Battle.Leave

return BattleVictoryPanel
