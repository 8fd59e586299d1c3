-- The server is gone: once more, or back to the log-in.
local View = require("ui.View")

local ReConnectNetWorkPanel = {}

function ReConnectNetWorkPanel.OnNew(view)
    local function answer(button, method)
        view:OnClick(button, function()
            UIManager.CloseTipPanel("ReConnectNetWorkPanel")
            local connection = TavDaemon.Daemon.NetWorkConnection
            connection[method](connection)
        end)
    end
    answer("Again", "ReConnectNetWork")
    answer("Leave", "LogoutGame")
end

function ReConnectNetWorkPanel.OnShow(view)
    view:Text("Text", View.Say("notice_lost"))
end

function ReConnectNetWorkPanel.OnBackKey() -- whoever waits for the server hears of it through one of the buttons
end

return ReConnectNetWorkPanel
