-- Why a fight was lost, and what may help: what the player could do at home, then what the level's table advises.
local Account = require("ui.Account")
local View = require("ui.View")

local BattleDefeatPanel = {}

local PLACES, MOST_TIPS = 5, 3
local FILL_PLACES = 1 -- of the table's tips

function BattleDefeatPanel.OnNew(view)
    view:OnClick("Again", function()
        require("ui.Battle").Again("BattleDefeatPanel")
    end)
    view:OnClick("Home", require("ui.Battle").Leave)
end

-- Nothing about battles that the server decides.
local function reason()
    local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
    if not battle:IsClientBattle() then
        return ""
    end
    return View.Say(client:PlayerTeamAllDead() and "end_fallen" or battle.BattleLeftTime <= 0 and "end_late" or "end_lost")
end

local function advise(level)
    local tips = {}
    local isFull = #Account.Team() >= PLACES
    if not isFull and #Account.Heroes() <= #Account.Team() and Account.Player().Diamonds >= TavAux.GlobalSetting.GetValueByName("recruitPrice") then
        tips[1] = View.Say("end_recruit")
    end
    local strength = 0
    for _, hero in ipairs(Account.HeroesOf(Account.Team())) do
        strength = strength + hero.BattlePoint
    end
    if level and strength < level.RecommendPoint then
        tips[#tips + 1] = View.Say("end_weak", math.floor(strength), level.RecommendPoint)
    end
    if require("ui.Raising").IsPossible() then
        tips[#tips + 1] = View.Say("end_raise")
    end
    for _, id in ipairs(level and level.DefeatTips or {}) do
        if id ~= FILL_PLACES or not isFull and #Account.Heroes() > #Account.Team() then
            tips[#tips + 1] = View.Say("ui_battle_defeatTips_" .. id)
        end
    end
    return { unpack(tips, 1, MOST_TIPS) }
end

function BattleDefeatPanel.OnShow(view)
    view:Text("Reason", reason())
    local tips = advise(TavDaemon.Daemon.BattleManager.CurrentMapLevelItem)
    view:Show("Advice", #tips > 0)
    view:Text("Advice/Tips", table.concat(tips, "\n"))
    require("ui.Battle").ShowTeam(view)
end

BattleDefeatPanel.OnBackKey = require("ui.Battle").Leave

return BattleDefeatPanel
