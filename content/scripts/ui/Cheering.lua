-- Heroes who have won a fight of their own raise their weapons, once whom they have beaten lies there.
local Cheering = {}

local FALLING, APART = 0.85, 0.09 -- seconds of the game, which runs slowly over the last blow

local left, waiting = 0, {}

local function lift()
    left = left - Engine.Time.deltaTime
    while #waiting > 0 and left <= 0 do
        local hero = table.remove(waiting, 1)
        left = left + APART
        if IsAlive(hero) and not hero:IsDead() and hero:ActorAnimator() then
            hero:ActorAnimator():SetTrigger("Cheer")
        end
    end
    if #waiting == 0 then
        EachFrame:Remove(lift)
    end
end

function Cheering.Listen()
    TavNotification.NotificationCenter.GetInstance():AddEventHandler("battle_is_end", function()
        local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
        if #waiting > 0 or not battle:IsClientBattle() or client:GetBattleStatus() ~= TavGamePlay.BattleStatus.Win then
            return
        end
        for _, hero in ipairs(battle.PlayerTeam) do
            waiting[#waiting + 1] = hero
        end
        left = FALLING
        EachFrame:Add(lift)
    end)
end

return Cheering
