-- Whoever knows the tale already may go.
local PlotScenePanel = {}

function PlotScenePanel.OnNew(view)
    view:OnClick("Skip", function()
        require("ui.Plots").Leave()
    end)
end

return PlotScenePanel
