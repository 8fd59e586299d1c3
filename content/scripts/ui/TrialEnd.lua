-- The end of a battle that has no screen of its own yet: a few lines, and the way home.
-- The given function makes the lines of the panel's parameters.
local View = require("ui.View")

return function(describe)
    local TrialEnd = { OnBackKey = require("ui.Battle").Leave }

    function TrialEnd.OnNew(view, name)
        view:Text("Title", View.Say("panel_title_" .. name))
        for _, button in ipairs({ "Close", "Leave" }) do
            view:OnClick(button, TrialEnd.OnBackKey)
        end
        view:Show("Leave", true)
    end

    function TrialEnd.OnShow(view, parameters)
        local lines, level = describe(parameters or {}), TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
        if level then
            table.insert(lines, 1, "[FFD978]" .. level.Name .. "[-]")
        end
        view:Text("List", table.concat(lines, "\n"))
    end

    return TrialEnd
end
