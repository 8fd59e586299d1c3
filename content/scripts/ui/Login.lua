-- From the log-in panel to the village.
local View = require("ui.View")

local Login = {}

-- Without a server the game is played with the heroes that a new player gets, and forgets what was won.
local function playAlone(name)
    local data = Engine.Json.Parse(Engine.Resources.Load("server/enterGame").text)
    data.player_info.roleName = name
    DataCenterManager.GetInstance():InitGameData(data)
    TavDaemon.AsyncLoadSceneManager.Instance:AsyncLoadScene("MainScene")
end

function Login.Enter(name)
    name = name:match("^%s*(.-)%s*$")
    if name == "" then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("login_noName") })
        return
    end
    if not NetWorkConnection.HasServer() then
        playAlone(name)
        return
    end
    local connection = TavDaemon.Daemon.NetWorkConnection
    connection.UserId = name
    connection.Zone = 1
    connection:InitPlarformInfo("api/enter_game_debug", name, 0)
end

return Login
