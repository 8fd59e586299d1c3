-- A panel that has no script of its own: as much as its template has of a "Title", a "List" with its text "panel_text_NAME", and a
-- way out, "Close".
local View = require("ui.View")

local Plain = {}

function Plain.OnNew(view, name)
    local key = "panel_text_" .. name
    local text = View.Say(key)
    local words = { Title = View.Say("panel_title_" .. name), List = text ~= key and text or View.Say("panel_notOpen") }
    for path, word in pairs(words) do
        if view.node:Find(path) then
            view:Text(path, word)
        end
    end
    if view.node:Find("Close") then
        view:OnClick("Close", function()
            view:Close()
        end)
    end
end

return Plain
