-- A line that rises and fades. Parameters: the text.
local TextTipsPanel = {}

function TextTipsPanel.OnShow(view, parameters)
    view:Text("Tip/Label", parameters[1])
    view:Get("Tip", TavGameUI.TextTips):PlayTextTips()
end

function TextTipsPanel.OnBackKey()
    return false
end

return TextTipsPanel
