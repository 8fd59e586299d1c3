-- What fights take from the player. It comes back by itself, up to what his level holds.
local Account = require("ui.Account")
local Known = require("ui.Known")
local Say = require("ui.View").Say

local Energy = {}

function Energy.IsFull()
    local player = Account.Player()
    local cap = Known({ player.Level }, function(level)
        return StaticConfigManager.GetInstance():GetUserLevelItemByItemID(level).EnergyCap
    end)[1]
    return cap ~= nil and player.Energy >= cap
end

-- How fast, as a text. Without a server none comes.
local function sayPace()
    local seconds = math.floor(TavAux.GlobalSetting.GetValueByName("energyRegenerationRate"))
    if seconds < 1 or not NetWorkConnection.HasServer() then
        return ""
    elseif seconds < 120 or seconds % 60 > 0 then
        return Say("energy_seconds", seconds)
    end
    return Say("energy_minutes", seconds / 60)
end

-- The same behind another text, after a space unless told.
function Energy.AddPace(text, between)
    local pace = sayPace()
    return pace ~= "" and text .. (between or " ") .. pace or text
end

return Energy
