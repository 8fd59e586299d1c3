-- Orders that cost the player something go out one at a time: a second tap before the answer is none.
local Order = {}

local isOpen = false

-- Calls `done` with the answer, unless the server refuses.
function Order.Send(route, body, done)
    if isOpen then
        return
    end
    isOpen = true
    TavDaemon.Daemon.NetWorkConnection:Request("connector." .. route, body, function(isDone, answer)
        isOpen = false
        if isDone then
            done(answer)
        end
    end)
end

ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
    isOpen = false
end)

return Order
