-- Whoever knows the tale already may go, but only by the button: a key pressed by mistake would end it, and it counts as seen.
local PlotScenePanel = {}

function PlotScenePanel.OnBackKey() end

function PlotScenePanel.OnNew(view)
    view:OnClick("Skip", require("ui.Plots").Leave)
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
