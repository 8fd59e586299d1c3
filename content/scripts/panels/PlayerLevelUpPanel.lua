-- The player has reached a new level: what it brings.
local Account = require("ui.Account")
local View = require("ui.View")

local PlayerLevelUpPanel = {}

function PlayerLevelUpPanel.OnNew(view, name)
    view:Text("Title", View.Say("panel_title_" .. name))
    for _, button in ipairs({ "Close", "Leave" }) do
        view:OnClick(button, function()
            view:Close()
        end)
    end
    view:Show("Leave", true)
end

function PlayerLevelUpPanel.OnShow(view)
    DataCenterManager.GetInstance().IsPlayerLevelUp = false -- told once
    local level = Account.Player().Level
    local brings = StaticConfigManager.GetInstance():GetUserLevelItemByItemID(level)
    view:Text("List", table.concat({
        View.Say("levelUp_level", level),
        "",
        View.Say("levelUp_energy", brings.AddEnergy),
        View.Say("levelUp_energyCap", brings.EnergyCap),
    }, "\n"))
end

return PlayerLevelUpPanel
