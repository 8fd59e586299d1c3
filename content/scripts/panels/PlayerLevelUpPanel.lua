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
    local level = Account.Player().Level
    local brings = Known({ level }, function(id)
        local record = StaticConfigManager.GetInstance():GetUserLevelItemByItemID(id)
        return "\n\n" .. View.Say("levelUp_energy", record.AddEnergy) .. "\n" .. View.Say("levelUp_energyCap", record.EnergyCap)
    end)
    local opened = Ahead.Opened()
    view:Text("Card/List", View.Say("levelUp_level", level) .. (opened and "\n" .. View.Say("levelUp_opens", opened.Name) or "") .. (brings[1] or ""))
    InterfaceCamera.selectedObject = view:Node("Card") -- Return puts it away, too
end

return PlayerLevelUpPanel
