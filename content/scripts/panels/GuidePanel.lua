-- Points at something on the screen. Parameters: its node, and what to say.
local GuidePanel = {}

local PLACE = Vector3(-700, 170, 0) -- of the words, from the mark: over the buttons beside it

function GuidePanel.OnShow(view, parameters)
    local mark = view:Node("Mark")
    mark.position = parameters[1].position
    view:Node("Says").localPosition = mark.localPosition + PLACE
    view:Text("Says/Text", parameters[2])
end

function GuidePanel.OnBackKey()
    return false
end

return GuidePanel
