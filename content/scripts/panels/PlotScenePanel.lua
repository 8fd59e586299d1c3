-- Whoever knows the tale already may go, but only by the button: a key pressed by mistake would end it, and it counts as seen.
local Stories = require("ui.Stories")

local PlotScenePanel = {}

function PlotScenePanel.OnBackKey() end

function PlotScenePanel.OnNew(view)
    view:OnClick("Skip", require("ui.Plots").Leave)
    local function hold() -- Return reads on
        if IsAlive(view.node) then
            Stories.HoldSelection(view.node, view.node.activeInHierarchy and not Stories.IsCovered())
        else
            EachFrame:Remove(hold)
        end
    end
    EachFrame:Add(hold)
end

return PlotScenePanel
