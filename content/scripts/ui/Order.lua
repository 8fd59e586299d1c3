-- Orders that cost the player something go out one at a time: a second tap before the answer is none.
local Order = {}

local isOpen = false

-- Calls `done` with the answer as a table, unless the server refuses. What was paid for is done also where that says nothing.
function Order.Send(route, body, done)
    if isOpen then
        return
    end
    isOpen = true
    TavDaemon.Daemon.NetWorkConnection:Request("connector." .. route, body, function(isDone, answer)
        isOpen = false
        if isDone then
            done(type(answer) == "userdata" and answer:ToTable() or {})
        end
    end)
end

ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
    isOpen = false
end)

return Order
