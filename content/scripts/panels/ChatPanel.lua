-- The zone's chat.
local Chat = require("ui.Chat")
local View = require("ui.View")

local ChatPanel = {}

local function fill(view)
    local lines = Chat.Lines()
    local list = view:Get("Said", TextList)
    list:Clear()
    for _, line in ipairs(#lines > 0 and lines or { View.Say("chat_empty") }) do
        list:AddText(line)
    end
    Chat.MarkNews(false)
end

local function send(view)
    local field = view:Get("Field", TextInput)
    if not NetWorkConnection.HasServer() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("chat_alone") })
    elseif field.value ~= "" then
        Chat.Send(field.value)
        field.value = ""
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
    view.hear = function()
        fill(view)
    end
end

function ChatPanel.OnShow(view)
    fill(view)
    view:Get("Field", TextInput).isSelected = true
    ClientEvents:Off(TavNotification.Events.LUA_EVENT_ONCHAT, view.hear) -- it may be open already
    ClientEvents:On(TavNotification.Events.LUA_EVENT_ONCHAT, view.hear)
end

function ChatPanel.OnClose(view)
    ClientEvents:Off(TavNotification.Events.LUA_EVENT_ONCHAT, view.hear)
end

return ChatPanel
