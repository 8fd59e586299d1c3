-- Over the fight with an alliance's boss: what other players call.
local View = require("ui.View")

local AllianceBossBattleUI = {}

local CALL = 84

function AllianceBossBattleUI.OnNew(view)
    view:Text("Line", "")
    ClientEvents:On(CALL, function(message)
        if IsAlive(view.node) then
            view:Text("Line", View.Say("alliance_call_" .. (message.type or 1)))
        end
    end)
end

return AllianceBossBattleUI
