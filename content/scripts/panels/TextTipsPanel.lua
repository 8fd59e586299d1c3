-- A line that rises and fades. Parameters: the text.
local TextTipsPanel = {}

function TextTipsPanel.OnShow(view, parameters)
    view:Text("Tip/Label", parameters[1])
    -- Whoever reads slowly has read it: 20 letters a second.
    local seconds = math.max(1.6, #parameters[1] / 20)
    view:Get("Tip", AlphaTween).delay = seconds
    view:Get("Tip", PositionTween).delay = seconds
    view:Get("Tip", TavGameUI.TextTips):PlayTextTips()
end

function TextTipsPanel.OnBackKey()
    return false
end

return TextTipsPanel
