-- A request was refused. Parameters: the code, and what the server says.
local RequestErrorPanel = { ComesUnasked = true }

local TOLD = 1012 -- with this code the server gives a reason for players: the key of a text, or the words themselves

local unread -- its parameters: a change of scene takes it off the screen, and the next scene shows it again

local function reason(code, said)
    local texts = DescriptionFormatter.Instance
    local own = texts:DescFormat(code == TOLD and tostring(said) or "request_error_" .. tostring(code))
    own = own == "" and code == TOLD and said or own
    return own ~= "" and own or texts:DescFormat("request_error_common")
end

local function close()
    UIManager.CloseTipPanel("RequestErrorPanel")
end

function RequestErrorPanel.OnNew(view)
    view:OnClick("Close", close)
end

function RequestErrorPanel.OnShow(view, parameters)
    unread = parameters
    view:Text("Text", reason(parameters[1], parameters[2]))
end

RequestErrorPanel.OnBackKey = close -- only that or its button: a tap beside it may be meant for a fight

function RequestErrorPanel.OnClose(view)
    if not view.node.activeSelf then -- else the scene ends, and takes what is still seen
        unread = nil
    end
end

TavNotification.NotificationCenter.GetInstance():AddEventHandler("close_loading_panel", function()
    if unread then
        UIManager.ShowTipPanel("RequestErrorPanel", unread)
    end
end)
ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
    unread = nil
end)

return RequestErrorPanel
