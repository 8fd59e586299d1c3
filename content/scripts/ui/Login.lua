-- From the log-in panel to the village.
local View = require("ui.View")

local Login = {}

local again -- the last log-in once more

-- Where the connection was lost before the village: `ReConnectNetWork` mends it only from there on.
function Login.Again()
    if again then
        again()
    end
end

-- Without a server the game is played with heroes who have come far, and forgets what was won.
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
    again = function()
        Login.Enter(name)
    end
    local connection = TavDaemon.Daemon.NetWorkConnection
    connection.UserId = name
    connection.Zone = 1
    connection:InitPlarformInfo("api/enter_game_debug", name, 0)
end

-- The publisher's accounts: his page asks who it is.
local channel = LumoplayChannel.ChannelManager.GetInstance()

function Login.HasPublisher()
    return channel.IsSDKUsed
end

local function enterAs(userId, token)
    again = function()
        enterAs(userId, token)
    end
    local connection = TavDaemon.Daemon.NetWorkConnection
    connection.UserId, connection.Token, connection.Zone = userId, token, 1
    local ts, sig
    repeat -- both are of the same second
        ts, sig = NetWorkConnection.TimeStap, connection.Sig
    until ts == NetWorkConnection.TimeStap
    local body = { channel = connection.Channel, uuid = connection.UUID, userid = userId, zone = 1, token = token, sig = sig, ts = ts }
    connection:RequestLogIn("api/enter_game", require("cjson").encode(body), function(ok, data)
        connection:EnterGameDebugCallBack(ok, data)
        if ok then
            channel:AnalyticsLoginInfo(nil) -- who plays: the publisher's menu needs it too
        end
    end, 2)
end

function Login.WithPublisher()
    channel:StartLogin(enterAs)
end

return Login
