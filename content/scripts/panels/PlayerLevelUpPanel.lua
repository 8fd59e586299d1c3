-- The player has reached a new level: what it brings, on a card beside the stars and rewards of the fight. A tap puts it away.
local Account = require("ui.Account")
local Ahead = require("ui.Ahead")
local Known = require("ui.Known")
local View = require("ui.View")

local PlayerLevelUpPanel = { ComesUnasked = true }

function PlayerLevelUpPanel.OnNew(view)
    view:OnClick("Card", function()
        view:Close()
    end)
end

function PlayerLevelUpPanel.OnShow(view)
    DataCenterManager.GetInstance().IsPlayerLevelUp = false -- told once
    local lines, energy, cap = { View.Say("levelUp_level", Account.Player().Level) }, 0, nil
    Known(Ahead.TakeRisen(), function(level)
        for _, name in ipairs(Ahead.Opened(level)) do
            lines[#lines + 1] = View.Say("levelUp_opens", name)
        end
        local record = StaticConfigManager.GetInstance():GetUserLevelItemByItemID(level)
        energy, cap = energy + record.AddEnergy, record.EnergyCap
    end)
    if cap then
        lines[#lines + 1] = "\n" .. View.Say("levelUp_energy", energy)
        lines[#lines + 1] = View.Say("levelUp_energyCap", cap)
    end
    view:Text("Card/List", table.concat(lines, "\n"))
    InterfaceCamera.selectedObject = view:Node("Card") -- Return puts it away, too
end

return PlayerLevelUpPanel
