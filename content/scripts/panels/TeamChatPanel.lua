-- Over a battle of several players: their last words.
local TeamChatPanel = {}

local CHAT = 1

function TeamChatPanel.OnNew(view)
    view:Text("Line", "")
    ClientEvents:On(CHAT, function(message)
        if IsAlive(view.node) then
            view:Text("Line", message.text or "")
        end
    end)
end

function TeamChatPanel.OnBackKey()
    return false
end

return TeamChatPanel
