-- Why a fight was lost, and what may help.
local View = require("ui.View")

local BattleDefeatPanel = {}

function BattleDefeatPanel.OnNew(view)
    view:OnClick("Again", function()
        require("ui.Battle").Again("BattleDefeatPanel")
    end)
    view:OnClick("Home", require("ui.Battle").Leave)
end

function BattleDefeatPanel.OnShow(view)
    view:Text("Reason", require("ui.Battle").WhyLost())
    local tips = require("ui.Advice")(TavDaemon.Daemon.BattleManager.CurrentMapLevelItem)
    view:Show("Advice", #tips > 0)
    view:Text("Advice/Tips", table.concat(tips, "\n"))
    require("ui.Battle").ShowTeam(view)
end

BattleDefeatPanel.OnBackKey = require("ui.Battle").Leave

return BattleDefeatPanel
