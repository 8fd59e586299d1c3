-- What the level's table advises after a lost fight.
local View = require("ui.View")

local BattleDefeatPanel = {}

function BattleDefeatPanel.OnNew(view)
    view:OnClick("Again", function()
        require("ui.Battle").Again("BattleDefeatPanel")
    end)
    view:OnClick("Home", require("ui.Battle").Leave)
end

function BattleDefeatPanel.OnShow(view)
    local level = TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
    local tips = {}
    for i, id in ipairs(level and level.DefeatTips or {}) do
        tips[i] = View.Say("ui_battle_defeatTips_" .. id)
    end
    view:Text("Tips", table.concat(tips, "\n"))
end

BattleDefeatPanel.OnBackKey = require("ui.Battle").Leave

return BattleDefeatPanel
