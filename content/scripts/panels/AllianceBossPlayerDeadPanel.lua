-- The player's hero has fallen before the alliance's boss, and may come again.
local View = require("ui.View")

local AllianceBossPlayerDeadPanel = {}

function AllianceBossPlayerDeadPanel.OnBackKey()
    UIManager.CloseTipPanel("AllianceBossPlayerDeadPanel")
    local server = TavDaemon.Daemon.BattleManagerServer
    server.IsJoinAllianceBossBattle = false
    server:RequestEnterAllianceBattle()
end

function AllianceBossPlayerDeadPanel.OnNew(view, name)
    view:Text("Title", View.Say("panel_title_" .. name))
    view:Text("List", View.Say("alliance_again"))
    view:OnClick("Close", AllianceBossPlayerDeadPanel.OnBackKey)
end

return AllianceBossPlayerDeadPanel
