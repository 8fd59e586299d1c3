-- Beside the battle of a race: how often the fallen still get up by themselves.
local RaceChallengeBattleUI = {}

local follow

function RaceChallengeBattleUI.OnShow(view)
    RaceChallengeBattleUI.OnClose()
    local shown
    follow = function()
        local left = TavDaemon.Daemon.BattleManagerClient.LeftReviveTimes
        if IsAlive(view.node) and left ~= shown then
            shown = left
            view:Text("Revivals/Count", left)
        end
    end
    EachFrame:Add(follow)
end

function RaceChallengeBattleUI.OnClose()
    if follow then
        EachFrame:Remove(follow)
        follow = nil
    end
end

function RaceChallengeBattleUI.OnBackKey()
    return false
end

return RaceChallengeBattleUI
