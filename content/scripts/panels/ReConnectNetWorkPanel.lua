-- The server is gone: once more, or back to the log-in. Parameter: the key of the text that says why, if it is known.
local View = require("ui.View")

local ReConnectNetWorkPanel = {}

function ReConnectNetWorkPanel.OnNew(view)
    local connection = TavDaemon.Daemon.NetWorkConnection
    view:OnClick("Again", function()
        UIManager.CloseTipPanel("ReConnectNetWorkPanel")
        if TavDaemon.AsyncLoadSceneManager.Instance.CurrentAsyncLoadScene == "LoginScene" then
            require("ui.Login").Again()
        else
            connection:ReConnectNetWork()
        end
    end)
    view:OnClick("Leave", function()
        UIManager.CloseTipPanel("ReConnectNetWorkPanel")
        connection:LogoutGame()
    end)
end

function ReConnectNetWorkPanel.OnShow(view, parameters)
    view:Text("Text", View.Say(parameters[1] or "notice_lost"))
end

function ReConnectNetWorkPanel.OnBackKey() -- whoever waits for the server hears of it through one of the buttons
end

return ReConnectNetWorkPanel
