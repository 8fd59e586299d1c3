-- A panel that has no script of its own yet: a title, a list of lines, and a way out.
local View = require("ui.View")

local Plain = {}

function Plain.OnNew(view, name)
    view:Text("Title", View.Say("panel_title_" .. name))
    view:OnClick("Close", function()
        view:Close()
    end)
end

function Plain.OnShow(view, parameters)
    view:Text("List", View.Say("panel_notOpen"))
end

return Plain
