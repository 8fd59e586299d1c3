-- What the player has done so often today, as the server counts it. Whoever plays through midnight has a new day then, too.
local Account = require("ui.Account")
local Order = require("ui.Order")

local Today = {}

local DAY, EVENING = 24, 22 -- hours
local WAY = 10 -- seconds: whoever sets out later finds nobody there
local isWaiting = false

-- `what` is "paid", by the kind of a cart, or "bought", by a ware's id; or what the client has noted.
function Today.Count(what, id)
    return tonumber(Account.Data("today&&" .. what .. "&&" .. id)) or 0
end

-- Of what only this client can know: that the player was "greeted" (0).
function Today.Note(what, id)
    DataCenterManager.GetInstance():UpdateUserDataByKey("today&&" .. what .. "&&" .. id, Today.Count(what, id) + 1)
    if NetWorkConnection.HasServer() then
        TavDaemon.Daemon.NetWorkConnection:Notify("connector.playerHandler.noteToday", { what = what, id = id })
    end
end

-- Of a level of the map that can't be won as often as one likes.
function Today.Wins(level)
    return tonumber(Account.Data("user_mission&&attackCount&&" .. level)) or 0
end

-- Then an alliance's boss leaves, in the middle of a fight, too.
function Today.IsEvening()
    local time = TavDaemon.Daemon.TimeManager
    return time:GetServerTimeStamp() >= time:GetTimeStampWithPointBaseOnToday(EVENING, 0) - WAY
end

-- What an open panel says of today is said anew once midnight has passed.
function Today.Watch(view, say)
    local shown = Account.Data("today&&day")
    view:Hear(TavNotification.Events.REFRESH_HEADER_ASSETS, function()
        local before = shown
        shown = Account.Data("today&&day")
        if shown ~= before and view.node.activeInHierarchy then
            Order.Guard()
            say()
        end
    end)
end

local function begin()
    isWaiting = false
    Today.Wait()
    if NetWorkConnection.HasServer() then -- the answer brings what the new day offers
        TavDaemon.Daemon.NetWorkConnection:Request("connector.playerHandler.hearDay", {})
    end
end

-- For the next midnight of the server, whose clock is known once the game is entered.
function Today.Wait()
    if not isWaiting then
        isWaiting = true
        TavDaemon.Daemon.TimingActionManager:AddTimingActionWithTimeInterval(begin, DAY, {})
    end
end

return Today
