-- What heroes are worth. Whoever has grown is reckoned anew, once the player is at home, and the server hears of it.
local Strength = {}

local RECKONED = TavNotification.Events.REFRESH_HERO_ATTRIBUTES

-- His strength, were he as `change` makes him.
function Strength.After(hero, change)
    change(hero)
    local strength = hero.FutureBattlePoint
    hero:RefreshFutureAttributes()
    return strength
end

function Strength.Refresh()
    local changed = {}
    for _, hero in pairs(InstanceDataManager.GetInstance().AllHeros) do
        hero:RefreshHeroAttributes()
        hero:RefreshFutureAttributes()
        if hero.BattlePoint ~= hero.FutureBattlePoint then
            hero.BattlePoint = hero.FutureBattlePoint
            local attributes = {}
            for i = 0, BattleAttributeManager.GetInstance().AttributesCount - 1 do
                attributes[i + 1] = hero.Attributes[i]
            end
            changed[#changed + 1] = { cid = hero.InstanceID, battlePoint = hero.BattlePoint, attrs = attributes }
        end
    end
    if #changed > 0 and NetWorkConnection.HasServer() then
        TavDaemon.Daemon.NetWorkConnection:Request("connector.heroHandler.commitStrength", { heros = changed })
    end
end

local function refresh()
    local account = BattleAttributeManager.GetInstance()
    account:CalculateAllArtifactAttributes() -- a crusade may have made one brighter
    account:RefreshPanelTeamAttributes()
    Strength.Refresh()
    TavNotification.NotificationCenter.GetInstance():PostNotification(RECKONED)
end

-- What was on the screen already when the player came home is said anew then.
function Strength.Watch(view, say)
    view:Hear(RECKONED, function()
        if view.node.activeInHierarchy then
            say()
        end
    end)
end

function Strength.RefreshLater()
    require("ui.Home").Await(refresh) -- battles have bonuses of their own
end

DataEvents:On(TavNotification.Events.IGB_EVENT_HERO_LEVEL_UP, Strength.RefreshLater)
DataEvents:On(TavNotification.Events.IGB_EVENT_HERO_QUALITY_UP, Strength.RefreshLater)

return Strength
