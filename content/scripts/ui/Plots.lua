-- What the plots of a scene hear of: that it is there, that the battle in it begins, and that it is won.
local Stories = require("ui.Stories")
local Tales = require("ui.Tales")

local Plots = {}

-- Scenes that only tell something, and the level after which their time has come.
local AFTER = { [30001] = 10002 }

local bus = TavNotification.NotificationCenter.GetInstance()
local types, states = TavGamePlay.BattleTypes, TavGamePlay.BattleStates

local function post(name, values)
    local arguments = TavNotification.TavEventArgs()
    arguments.Data = values
    bus:PostNotification(name, nil, arguments)
end

function Plots.Before(scene)
    return AFTER[scene]
end

function Plots.After(level)
    for scene, before in pairs(AFTER) do
        if before == level then
            return scene
        end
    end
end

-- Once, when the team sets out. A fight that is repeated has no plots any more.
local function waitForStart()
    local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
    if battle.CurrentBattleType ~= types.PVE then
        EachFrame:Remove(waitForStart)
    elseif client.CurrentState == states.Patrolling then
        EachFrame:Remove(waitForStart)
        if not Tales.AreKnown() then
            post("battle_is_start", { battleId = client.CurrentLevelId })
        end
    end
end

-- Where a plot leaves a step to the player, it shows the place "player_goal". A touch, or a key that reads on, and its first actor
-- runs there.
local function leadPlayer()
    if TavDaemon.Daemon.BattleManager.CurrentBattleType ~= types.PLOT then
        EachFrame:Remove(leadPlayer)
        return
    end
    local goal = Engine.Node.FindActive("player_goal")
    local player = TavDaemon.Daemon.PlotManager:FindAvatar(1)
    local isCovered = Stories.IsCovered()
    if goal and player and not isCovered and (Engine.Input.WentButtonDown(0) or Stories.IsKeyPressed()) then
        player:GetComponent(TavGamePlay.Actor):Move(goal.position, function()
            post("plot_move_released", {})
        end)
        goal:SetActive(false)
    end
end

-- From a scene that only tells something.
function Plots.Leave()
    UIManager.CloseTipPanel("PlotScenePanel")
    require("ui.Battle").Leave()
end

function Plots.Listen()
    bus:AddEventHandler("close_loading_panel", function()
        local type = TavDaemon.Daemon.BattleManager.CurrentBattleType
        if type == types.PVE then
            EachFrame:Add(waitForStart)
        elseif type == types.PLOT then
            EachFrame:Add(leadPlayer)
            UIManager.ShowTipPanel("PlotScenePanel")
        end
        if type == types.PVE or type == types.PLOT then
            post("battle_scene_loaded", {})
        end
    end)
    -- The battle itself only says that it is over.
    bus:AddEventHandler("battle_is_end", function(_, arguments)
        local client = TavDaemon.Daemon.BattleManagerClient
        if not Tales.AreKnown() and not (arguments and arguments.Data.battleId) and client:GetBattleStatus() == TavGamePlay.BattleStatus.Win then
            post("battle_is_end", { battleId = client.CurrentLevelId })
        end
    end)
    -- A scene that only tells something leads home when it has told it.
    bus:AddEventHandler("plot_is_end", function(_, arguments)
        if TavDaemon.Daemon.BattleManager.CurrentBattleType == types.PLOT and arguments.Data.flag == "battle_scene_loaded" then
            Plots.Leave()
        end
    end)
end

return Plots
