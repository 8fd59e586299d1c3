-- The end of a battle that has no screen of its own yet: a few lines, what it paid, and the way on.
-- The given function makes the lines of the panel's parameters; `goOn` is what the large button does in place of leading home, for
-- as long as it gives a text for it.
local Battle = require("ui.Battle")
local View = require("ui.View")

local ABOVE_ITEMS = 130 -- where the lines go
local LOST = 3 -- of BattleStatus; a lesson is neither lost nor won

return function(describe, goOn)
    local leave = Battle.Leave
    local TrialEnd = { OnBackKey = leave }

    function TrialEnd.OnNew(view, name)
        view:Text("Title", View.Say("panel_title_" .. name))
        view:OnClick("Close", leave)
        view:OnClick("Leave", function()
            if view.onward then
                view.onward()
            else
                leave()
            end
        end)
        view:Show("Leave", true)
    end

    function TrialEnd.OnShow(view, parameters)
        local lines, level = describe(parameters or {}), TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
        if level then
            table.insert(lines, 1, "[FFD978]" .. level.Name .. "[-]")
        end
        view:Text("List", table.concat(lines, "\n"))
        view:Node("List").localPosition = Vector3(0, 0, 0)
        Battle.ShowItems(view, {})
        local title
        if goOn and level then
            title, view.onward = goOn(level, parameters or {})
        end
        view:Text("Leave/Label", title or View.Say("end_on"))
        if TavDaemon.Daemon.BattleManagerClient:GetBattleStatus() ~= LOST then
            require("ui.Trials").Claim(level, view, function(items)
                view:Node("List").localPosition = Vector3(0, #items > 0 and ABOVE_ITEMS or 0, 0)
                Battle.ShowItems(view, items)
            end)
        end
    end

    return TrialEnd
end
