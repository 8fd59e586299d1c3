-- The player has reached a new level: what it brings, on a card beside the stars and rewards of the fight. A tap puts it away.
local Account = require("ui.Account")
local View = require("ui.View")

local PlayerLevelUpPanel = {}

function PlayerLevelUpPanel.OnNew(view)
    view:OnClick("Card", function()
        view:Close()
    end)
end

function PlayerLevelUpPanel.OnShow(view)
    DataCenterManager.GetInstance().IsPlayerLevelUp = false -- told once
    local level = Account.Player().Level
    local brings = StaticConfigManager.GetInstance():GetUserLevelItemByItemID(level)
    view:Text("Card/List", table.concat({
        View.Say("levelUp_level", level),
        "",
        View.Say("levelUp_energy", brings.AddEnergy),
        View.Say("levelUp_energyCap", brings.EnergyCap),
    }, "\n"))
    InterfaceCamera.selectedObject = view:Node("Card") -- Return puts it away, too
end

return PlayerLevelUpPanel
