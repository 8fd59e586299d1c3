-- Points at something on the screen. Parameters: its node, and what to say.
local GuidePanel = {}

local TO_LEFT, TO_RIGHT = Vector3(-700, 170, 0), Vector3(590, 170, 0) -- of the words, from the mark: over the buttons beside it

function GuidePanel.OnShow(view, parameters)
    local mark = view:Node("Mark")
    mark.position = parameters[1].position
    view:Node("Says").localPosition = mark.localPosition + (mark.localPosition.x > 0 and TO_LEFT or TO_RIGHT)
    view:Text("Says/Text", parameters[2])
end

function GuidePanel.OnBackKey()
    return false
end

return GuidePanel
