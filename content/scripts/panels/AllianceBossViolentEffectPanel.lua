-- A boss loses his temper: the edges of the screen glow for a moment.
local AllianceBossViolentEffectPanel = {}

function AllianceBossViolentEffectPanel.OnNew(view)
    view:Get("Glow", AlphaTween):SetOnFinished(function()
        UIManager.CloseTipPanel("AllianceBossViolentEffectPanel")
    end)
end

function AllianceBossViolentEffectPanel.OnBackKey()
    return false
end

return AllianceBossViolentEffectPanel
