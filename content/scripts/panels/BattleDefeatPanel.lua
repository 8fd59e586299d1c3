-- Why a fight was lost, and what may help.
local View = require("ui.View")

local BattleDefeatPanel = {}

function BattleDefeatPanel.OnNew(view)
    view:OnClick("Again", function()
        require("ui.Battle").Again("BattleDefeatPanel")
    end)
    view:OnClick("Home", require("ui.Battle").Leave)
end

-- Nothing about battles that the server decides, or to whoever knows it best.
local function reason()
    local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
    if not battle:IsClientBattle() or require("ui.Battle").isGivenUp then
        return ""
    end
    return View.Say(client:PlayerTeamAllDead() and "end_fallen" or battle.BattleLeftTime <= 0 and "end_late" or "end_lost")
end

function BattleDefeatPanel.OnShow(view)
    view:Text("Reason", reason())
    require("ui.Battle").isGivenUp = false
    local tips = require("ui.Advice")(TavDaemon.Daemon.BattleManager.CurrentMapLevelItem)
    view:Show("Advice", #tips > 0)
    view:Text("Advice/Tips", table.concat(tips, "\n"))
    require("ui.Battle").ShowTeam(view)
end

BattleDefeatPanel.OnBackKey = require("ui.Battle").Leave

return BattleDefeatPanel
