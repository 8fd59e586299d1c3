-- What players say in their zone, and the red point that tells of it.
local Known = require("ui.Known")

local Chat = {}

local events = TavNotification.Events
local ZONE = 2 -- of the channels
local CHAT_POINT = 1 -- of the home scene's side bar
local redPoint

function Chat.Write(message)
    return (message.sname and message.sname .. ": " or "") .. (message.text or "") -- the server itself has no name
end

function Chat.Lines()
    return Known(DataCenterManager.GetInstance():GetUserDataByKey("chat&&zone_chat"), Chat.Write)
end

-- What a message of any channel adds to them: one line or none.
function Chat.News(message)
    return message.channelType == ZONE and Known({ message }, Chat.Write) or {}
end

function Chat.Send(text)
    TavDaemon.Daemon.NetWorkConnection:Request("connector.chatHandler.send", { channelType = ZONE, text = text })
end

function Chat.MarkNews(isOn)
    if redPoint and IsAlive(redPoint) then
        redPoint:SetActive(isOn)
    end
end

ClientEvents:On(events.LUA_EVENT_IGB_INIT, function(id, point)
    if id == CHAT_POINT then
        redPoint = point
    end
end)
ClientEvents:On(events.LUA_EVENT_IGB_UNLOAD, function(id)
    if id == CHAT_POINT then
        redPoint = nil
    end
end)
ClientEvents:On(events.LUA_EVENT_ONCHAT, function(message)
    if #Chat.News(message) > 0 then
        Chat.MarkNews(true)
    end
end)
ClientEvents:On(events.LUA_EVENT_LOGOUT_GAME, function() -- the home scene's panel may stay for the next player
    Chat.MarkNews(false)
end)

return Chat
