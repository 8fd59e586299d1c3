-- Over a battle of several players: their last words.
local Chat = require("ui.Chat")

local TeamChatPanel = {}

function TeamChatPanel.OnNew(view)
    view:Text("Line", "")
    view:Hear(TavNotification.Events.LUA_EVENT_ONCHAT, function(message)
        view:Text("Line", Chat.Write(message))
    end)
end

function TeamChatPanel.OnBackKey()
    return false
end

return TeamChatPanel
