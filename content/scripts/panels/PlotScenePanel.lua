-- Whoever knows the tale already may go.
local PlotScenePanel = {}

function PlotScenePanel.OnBackKey()
    require("ui.Plots").Leave()
end

function PlotScenePanel.OnNew(view)
    view:OnClick("Skip", PlotScenePanel.OnBackKey)
    -- Return reads on. Where nothing is selected it would choose the only button there is, and end the tale.
    local function hold()
        if not IsAlive(view.node) then
            EachFrame:Remove(hold)
        elseif view.node.activeInHierarchy and not InterfaceCamera.selectedObject then
            InterfaceCamera.selectedObject = view.node
        end
    end
    EachFrame:Add(hold)
end

return PlotScenePanel
