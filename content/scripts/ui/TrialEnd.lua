-- The end of a battle that has no screen of its own yet: a few lines, and the way home.
-- The given function makes the lines of the panel's parameters.
local View = require("ui.View")

return function(describe)
    local TrialEnd = {}

    function TrialEnd.OnNew(view, name)
        view:Text("Title", View.Say("panel_title_" .. name))
        view:OnClick("Close", function()
            require("ui.Battle").Leave()
        end)
    end

    function TrialEnd.OnShow(view, parameters)
        view:Text("List", table.concat(describe(parameters or {}), "\n"))
    end

    return TrialEnd
end
