-- Battles that the server decides: the way in, and what it gives at the end.
local TeamBattle = {}

local REWARD = 28

function TeamBattle.Start(missionId)
    TavDaemon.Daemon.NetWorkConnection:Request("connector.battleHandler.startTeamBattle", { missionId = missionId })
end

ClientEvents:On(REWARD, function()
    UIManager.ShowUIPanel("BattleVictoryPanel", true, {})
end)

return TeamBattle
