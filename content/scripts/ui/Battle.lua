-- The way into a fight and back.
local Account = require("ui.Account")

local Battle = {}

function Battle.Start(level)
    local battle = TavDaemon.Daemon.BattleManager
    battle.CurrentBattleType = TavGamePlay.BattleTypes.PVE
    battle.CurrentBattleModule = TavGamePlay.BattleModules.PVE_Normal
    TavDaemon.Daemon.Player.PlayerTeamIds = Account.Team()
    TavDaemon.AsyncLoadSceneManager.Instance:AsyncLoadScene(level.ItemID)
end

function Battle.Leave()
    TavDaemon.Daemon.BattleManager:EndBattle()
end

return Battle
