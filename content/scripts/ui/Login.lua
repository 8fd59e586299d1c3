-- From the log-in panel to the village.
local Account = require("ui.Account")
local View = require("ui.View")

local Login = {}

function Login.Enter()
    if not Account.IsThere() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("login_failed") })
        return
    end
    TavDaemon.AsyncLoadSceneManager.Instance:AsyncLoadScene("MainScene")
end

return Login
