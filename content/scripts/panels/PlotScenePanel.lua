-- Whoever knows the tale already may go.
local PlotScenePanel = {}

function PlotScenePanel.OnBackKey()
    require("ui.Plots").Leave()
end

function PlotScenePanel.OnNew(view)
    view:OnClick("Skip", PlotScenePanel.OnBackKey)
end

return PlotScenePanel
