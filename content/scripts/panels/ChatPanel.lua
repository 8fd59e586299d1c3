-- The zone's chat.
local Chat = require("ui.Chat")
local View = require("ui.View")

local ChatPanel = {}

local function add(view, lines)
    local list = view:Get("Said", TextList)
    for _, line in ipairs(lines) do
        list:AddText(line)
    end
    Chat.MarkNews(false)
end

local function fill(view)
    local lines = Chat.Lines()
    view.isEmpty = #lines == 0
    view:Get("Said", TextList):Clear()
    add(view, view.isEmpty and { View.Say("chat_empty") } or lines)
end

-- Also letters that an input method is still putting together are some to send. Without a server the button tells why nobody hears.
local function showSend(view)
    local isEmpty = view:Get("Field/Label", Label).text == view:Get("Field", TextInput).hint
    view:Get("Send", Sprite).alpha = isEmpty and NetWorkConnection.HasServer() and 0.45 or 1
end

local function send(view)
    local field = view:Get("Field", TextInput)
    if not NetWorkConnection.HasServer() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("chat_alone") })
    elseif field.value ~= "" then
        Chat.Send(field.value)
        field.value = ""
        view:Get("Said", TextList).scroll = 0 -- where it will stand
    end
    field.isSelected = true -- for the next line
end

function ChatPanel.OnNew(view)
    view:Get("Field", TextInput).hint = View.Say("chat_hint")
    view:OnClick("Close", function()
        view:Close()
    end)
    view:OnClick("Send", function()
        send(view)
    end)
    EventListener.Get(view:Node("Field")).onSubmit:Add(function()
        send(view)
    end)
    view.look = function()
        if IsAlive(view.node) then
            showSend(view)
        else
            EachFrame:Remove(view.look)
        end
    end
    view.hear = function(message)
        if view.isEmpty then
            fill(view)
        else
            add(view, Chat.News(message)) -- whoever reads older lines stays there
        end
    end
end

function ChatPanel.OnShow(view)
    fill(view)
    view:Get("Field", TextInput).isSelected = true
    EachFrame:Add(view.look)
    ClientEvents:On(TavNotification.Events.LUA_EVENT_ONCHAT, view.hear)
end

function ChatPanel.OnClose(view)
    EachFrame:Remove(view.look)
    ClientEvents:Off(TavNotification.Events.LUA_EVENT_ONCHAT, view.hear)
end

return ChatPanel
