-- How every lost fight ends: why, who fought, what may help, and the same once more.
local Battle = require("ui.Battle")

local Defeat = {}

-- For a new panel, whose template has the node "Lost".
function Defeat.Prepare(view)
    view:OnClick("Lost/Again", function()
        Battle.Again(view.panel)
    end)
    view:OnClick("Lost/Home", Battle.Leave)
end

-- `told`: what else there is to say about it.
function Defeat.Show(view, told)
    local lost, level = view:At("Lost"), TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
    local lines = {}
    for _, line in ipairs({ Battle.WhyLost(), unpack(told or {}) }) do
        lines[#lines + 1] = line ~= "" and line or nil
    end
    lost:Text("Reason", table.concat(lines, "   "))
    local tips = require("ui.Advice")(level)
    lost:Show("Advice", #tips > 0)
    lost:Text("Advice/Tips", table.concat(tips, "\n"))
    Battle.ShowTeam(lost)
end

return Defeat
