-- A line that rises and fades. Parameters: the text.
local View = require("ui.View")

local TextTipsPanel = {}

local function screen()
    local stack = UIManager.ShowingPanelStack
    return stack.Count > 0 and stack:Peek() or ""
end

-- Those that lie over the screen.
local function windows()
    return View.Windows(UIManager.TipPanelDic)
end

local tip, seen, place, around

-- One that wasn't there would have the line over its title.
local function isCovered()
    around = around or windows()
    for name in pairs(windows()) do
        if not around[name] then
            return true
        end
    end
    return false
end

-- Over a fight it stands below what the boss does next, and above the heads.
local LOWER = Vector3(0, -115, 0)

-- It belongs to the screen that it came with, which may still be opening or closing then: with the next one it goes.
local SETTLING = 0.4 -- seconds
local function watch(_, unscaled)
    if not IsAlive(tip) or not tip.gameObject.activeInHierarchy then
        EachFrame:Remove(watch)
        return
    end
    seen = seen + math.min(unscaled, 0.1) -- that takes a few frames, however slow
    if isCovered() then
        tip:OnFinish()
    elseif seen < SETTLING then
        place = screen()
    elseif screen() ~= place then
        tip:OnFinish()
    end
end

function TextTipsPanel.OnShow(view, parameters)
    local isInFight = IsAlive(TavDaemon.Daemon.BattleManager.BattleUI) and screen() == ""
    view.node.localPosition = isInFight and LOWER or Vector3(0, 0, 0)
    view:Text("Tip/Label", parameters[1])
    -- Whoever reads slowly has read it: 20 letters a second.
    local seconds = math.max(1.6, #parameters[1] / 20)
    view:Get("Tip", AlphaTween).delay = seconds
    view:Get("Tip", PositionTween).delay = seconds
    tip, seen, place, around = view:Get("Tip", TavGameUI.TextTips), 0, screen(), nil
    tip:PlayTextTips()
    EachFrame:Add(watch)
end

function TextTipsPanel.OnBackKey()
    return false
end

return TextTipsPanel
