-- The server is gone: once more, or back to the log-in. Parameter: the key of the text that says why, if it is known.
local View = require("ui.View")

local ReConnectNetWorkPanel = { ComesUnasked = true }

local REPLACED = "request_error_401" -- only a new log-in leads back

function ReConnectNetWorkPanel.OnNew(view)
    local connection = TavDaemon.Daemon.NetWorkConnection
    view:OnClick("Again", function()
        if TavDaemon.AsyncLoadSceneManager.Instance.CurrentAsyncLoadScene == "LoginScene" then
            UIManager.CloseTipPanel("ReConnectNetWorkPanel")
            require("ui.Login").Again()
        else
            connection:ReConnectNetWork() -- closes it
        end
    end)
    view:OnClick("Leave", function()
        UIManager.CloseTipPanel("ReConnectNetWorkPanel")
        connection:LogoutGame()
    end)
end

function ReConnectNetWorkPanel.OnShow(view, parameters)
    local isReplaced, place = parameters[1] == REPLACED, view:Node("Again").localPosition
    view:Text("Text", View.Say(parameters[1] or "notice_lost"))
    view:Show("Again", not isReplaced)
    view:Node("Leave").localPosition = Vector3(isReplaced and 0 or -place.x, place.y, 0)
end

function ReConnectNetWorkPanel.OnBackKey() -- whoever waits for the server hears of it through one of the buttons
end

return ReConnectNetWorkPanel
