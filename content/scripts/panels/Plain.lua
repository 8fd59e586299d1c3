-- A panel that has no script of its own yet: a title, its text "panel_text_NAME" if there is one, and a way out.
local View = require("ui.View")

local Plain = {}

function Plain.OnNew(view, name)
    view:Text("Title", View.Say("panel_title_" .. name))
    local key = "panel_text_" .. name
    local text = View.Say(key)
    view:Text("List", text ~= key and text or View.Say("panel_notOpen"))
    view:OnClick("Close", function()
        view:Close()
    end)
end

return Plain
