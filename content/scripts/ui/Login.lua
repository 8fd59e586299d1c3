-- From the log-in panel to the village, and back into it after a pause.
local View = require("ui.View")

local Login = {}

local ENTERED = 6

function Login.Enter(name)
    name = name:match("^%s*(.-)%s*$")
    if name == "" then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("login_noName") })
        return
    end
    local connection = TavDaemon.Daemon.NetWorkConnection
    connection.UserId = name
    connection.Zone = 1
    connection:InitPlarformInfo("api/enter_game_debug", name, 0)
end

-- The village comes up unseen and bare, until the server has let the player in.
ClientEvents:On(ENTERED, function()
    local function watch()
        if TavDaemon.Daemon.NetWorkConnection.IsInGame then
            EachFrame:Remove(watch)
            TavDaemon.Daemon.RenderMasterControlAgent:ToggleSceneContentRendering(true)
            UIManager.ShowHeader()
        end
    end
    EachFrame:Add(watch)
end)

return Login
