-- Points at something on the screen. Parameters: its node, and what to say.
local GuidePanel = {}

local BESIDE = 700 -- the mark, where there is room for the words

function GuidePanel.OnShow(view, parameters)
    local mark = view:Node("Mark")
    mark.position = parameters[1].position
    view:Node("Says").localPosition = mark.localPosition - Vector3(BESIDE, 0, 0)
    view:Text("Says/Text", parameters[2])
end

function GuidePanel.OnBackKey()
    return false
end

return GuidePanel
