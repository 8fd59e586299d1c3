-- What the player has been shown once, by number, as his account keeps it: those named here, and tales of trials by the level's.
local Guides = { SKILL = 1, ARTIFACT = 2 }

local DONE = "extra_data&&clientData&&completedGuideIds"

local function done()
    local ids = {}
    for _, id in ipairs(require("ui.Account").Data(DONE) or {}) do
        ids[#ids + 1] = tonumber(id)
    end
    return ids
end

function Guides.IsDone(guide)
    for _, id in ipairs(done()) do
        if id == guide then
            return true
        end
    end
    return false
end

function Guides.Remember(guide)
    if Guides.IsDone(guide) then
        return
    end
    local ids = done()
    ids[#ids + 1] = guide
    DataCenterManager.GetInstance():UpdateUserDataByKey("extra_data&&clientData", { completedGuideIds = ids })
    if NetWorkConnection.HasServer() then -- in the middle of a fight, whose taps no answer may hold up
        TavDaemon.Daemon.NetWorkConnection:Notify("connector.playerHandler.saveClientData", { clientData = { completedGuideIds = ids } })
    end
end

return Guides
