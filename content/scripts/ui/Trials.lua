-- What the levels beside the campaign pay when they are first won: server/trials.json, as the development server does.
local Account = require("ui.Account")
local Known = require("ui.Known")
local View = require("ui.View")

-- `listLeft`: how far the list of trials was scrolled down when one of its levels was opened; else false.
local Trials = { listLeft = false }

local pay

function Trials.IsDone(id)
    return Account.Data("trials&&" .. id) ~= nil
end

-- A list of items and their counts, the coins first; nothing for a level that pays otherwise, or has paid.
function Trials.Pay(id)
    pay = pay or require("cjson").decode(Engine.Resources.Load("server/trials").text)
    return not Trials.IsDone(id) and pay[tostring(id)] or nil
end

function Trials.Describe(items)
    local parts = Known(items, function(item)
        return View.Say("trial_item", StaticConfigManager.GetInstance():GetItemItemByItemID(item.itemId).Name, item.count)
    end)
    return table.concat(parts, ", ")
end

-- After a win: `show` gets what came of it for the panel, if there is one, unless the level has paid already or nobody is there who pays.
function Trials.Claim(level, view, show)
    if not level or not Trials.Pay(level.ItemID) or not NetWorkConnection.HasServer() then
        return
    end
    TavDaemon.Daemon.NetWorkConnection:Request("connector.missionHandler.endTrial", { missionId = level.ItemID }, function(isDone, answer)
        if isDone then
            DataCenterManager.GetInstance():UpdateUserDataByKey("trials&&" .. level.ItemID, 1)
            if view and IsAlive(view.node) then
                show(answer.items)
            end
        end
    end)
end

return Trials
