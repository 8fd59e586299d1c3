-- Orders that cost the player something go out one at a time: a second tap before the answer is none.
local View = require("ui.View")

local Order = {}

local isOpen = false

-- Calls `done` with the answer as a table, unless the server refuses. What was paid for is done also where that says nothing.
-- Gives back whether the order went out.
function Order.Send(route, body, done)
    if isOpen or not View.IsMeant(Order) then
        return false
    end
    isOpen = true
    TavDaemon.Daemon.NetWorkConnection:Request("connector." .. route, body, function(isDone, answer)
        isOpen = false
        if isDone then
            done(type(answer) == "userdata" and answer:ToTable() or {})
        end
    end)
    return true
end

-- A button that pays has come by itself, or what lay over it has gone: what is pressed just then was meant for something else.
function Order.Guard()
    View.Guard(Order)
end

ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
    isOpen = false
end)

return Order
