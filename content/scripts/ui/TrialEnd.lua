-- The end of a battle that has no screen of its own yet: a few lines, what it paid, and the way on.
-- The given function makes the lines of the panel's parameters; `goOn` is what the large button does in place of leading home, for
-- as long as it gives a text for it.
local View = require("ui.View")

local LOST = 3 -- of BattleStatus; a lesson is neither lost nor won

return function(describe, goOn)
    local leave = require("ui.Battle").Leave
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
        local title
        if goOn and level then
            title, view.onward = goOn(level, parameters or {})
        end
        view:Text("Leave/Label", title or View.Say("end_on"))
        if TavDaemon.Daemon.BattleManagerClient:GetBattleStatus() ~= LOST then
            local Trials = require("ui.Trials")
            Trials.Claim(level, view, function(items)
                lines[#lines + 1] = View.Say("trial_paid", Trials.Describe(items))
                view:Text("List", table.concat(lines, "\n"))
            end)
        end
    end

    return TrialEnd
end
