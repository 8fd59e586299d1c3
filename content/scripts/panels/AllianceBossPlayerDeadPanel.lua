-- The player's hero has fallen before the alliance's boss. He may come again, or leave it to others.
local View = require("ui.View")

local AllianceBossPlayerDeadPanel = { ComesUnasked = true }

local function close()
    UIManager.CloseTipPanel("AllianceBossPlayerDeadPanel")
end

function AllianceBossPlayerDeadPanel.OnBackKey()
    close()
    require("ui.Battle").Leave()
end

function AllianceBossPlayerDeadPanel.OnNew(view, name)
    view:Text("Title", View.Say("panel_title_" .. name))
    view:Text("List", View.Say("alliance_again"))
    view:Show("Leave", true)
    view:Text("Leave/Label", View.Say("end_again"))
    view:OnClick("Leave", function()
        close()
        local server = TavDaemon.Daemon.BattleManagerServer
        server.IsJoinAllianceBossBattle = false
        server:RequestEnterAllianceBattle()
    end)
    view:OnClick("Close", AllianceBossPlayerDeadPanel.OnBackKey)
end

return AllianceBossPlayerDeadPanel
