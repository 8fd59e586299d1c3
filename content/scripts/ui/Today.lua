-- What the player has done so often today, as the server counts it. Whoever plays through midnight has a new day then, too.
local Account = require("ui.Account")

local Today = {}

local DAY = 24 -- hours
local isWaiting = false

-- `what` is "paid", by the kind of a cart, or "bought", by a ware's id.
function Today.Count(what, id)
    return tonumber(Account.Data("today&&" .. what .. "&&" .. id)) or 0
end

-- Of a level of the map that can't be won as often as one likes.
function Today.Wins(level)
    return tonumber(Account.Data("user_mission&&attackCount&&" .. level)) or 0
end

local function begin(now)
    isWaiting = false
    Today.Wait()
    if Account.Data("today&&day") ~= math.floor(now / (DAY * 3600)) then -- who has just come back has got the new one already
        DataCenterManager.GetInstance():UpdateUserDataByKey("today", {})
        DataCenterManager.GetInstance():UpdateUserDataByKey("user_mission&&attackCount", {})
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
