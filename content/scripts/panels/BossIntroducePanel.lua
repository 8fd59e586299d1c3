-- A boss has come, and the fight waits until he is introduced. Parameters: his id, and false when the player only looks him up.
local Enemies = require("ui.Enemies")

local BossIntroducePanel = { ComesUnasked = true }

local LEAST = 3 -- seconds, or until a tap

-- Its panel goes with it.
local function isFightOver()
    local panel = TavDaemon.Daemon.BattleManager.BattleUI
    return not (IsAlive(panel) and panel.gameObject.activeInHierarchy)
end

local function close()
    UIManager.CloseTipPanel("BossIntroducePanel")
end

function BossIntroducePanel.OnNew(view)
    view:OnClick("Band", close)
end

function BossIntroducePanel.OnShow(view, parameters)
    EachFrame:Remove(view.countDown) -- the player may look him up once more, or while he comes
    view.isIntroduction = view.isIntroduction or parameters[2] ~= false
    local records = StaticConfigManager.GetInstance()
    local boss = records:GetMapEnemyItemByItemID(parameters[1])
    view:Text("Band/Name", boss.Name ~= "" and boss.Name or records:GetHeroItemByItemID(boss.AvatarId).ItemName)
    view:Text("Band/Tip", boss.TechniqueTip)
    view:Text("Band/Face/Corner/Number", boss.Level)
    view:Picture("Band/Face/Picture", Enemies.Face(boss.ItemID))
    local left = math.max(LEAST, #boss.TechniqueTip / 20) -- at 20 letters a second everybody has read it
    view.countDown = function(_, unscaled)
        left = left - unscaled
        if left <= 0 or not view.isIntroduction and isFightOver() then
            close()
        end
    end
    EachFrame:Add(view.countDown)
    InterfaceCamera.selectedObject = view:Node("Band") -- Return puts it away, too
end

function BossIntroducePanel.OnClose(view)
    EachFrame:Remove(view.countDown)
    if view.isIntroduction then
        view.isIntroduction = false
        TavNotification.NotificationCenter.GetInstance():PostNotification("boss_introduce_end")
    end
end

return BossIntroducePanel
