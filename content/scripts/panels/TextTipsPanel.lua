-- A line that rises and fades. Parameters: the text.
local TextTipsPanel = {}

local function screen()
    local stack = UIManager.ShowingPanelStack
    return stack.Count > 0 and stack:Peek() or ""
end

local tip, seen, place

-- It belongs to the screen that it came with, which may still be opening or closing then: with the next one it goes.
local SETTLING = 0.4 -- seconds
local function watch(_, unscaled)
    if not IsAlive(tip) or not tip.gameObject.activeInHierarchy then
        EachFrame:Remove(watch)
        return
    end
    seen = seen + math.min(unscaled, 0.1) -- that takes a few frames, however slow
    if seen < SETTLING then
        place = screen()
    elseif screen() ~= place then
        tip:OnFinish()
    end
end

function TextTipsPanel.OnShow(view, parameters)
    view:Text("Tip/Label", parameters[1])
    -- Whoever reads slowly has read it: 20 letters a second.
    local seconds = math.max(1.6, #parameters[1] / 20)
    view:Get("Tip", AlphaTween).delay = seconds
    view:Get("Tip", PositionTween).delay = seconds
    tip, seen, place = view:Get("Tip", TavGameUI.TextTips), 0, screen()
    tip:PlayTextTips()
    EachFrame:Remove(watch)
    EachFrame:Add(watch)
end

function TextTipsPanel.OnBackKey()
    return false
end

return TextTipsPanel
