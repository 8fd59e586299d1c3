-- Lies over the home scene and gives way to screens that need its room.
local Account = require("ui.Account")
local Ahead = require("ui.Ahead")
local Greeting = require("ui.Greeting")
local Home = require("ui.Home")
local Known = require("ui.Known")
local Raising = require("ui.Raising")
local Today = require("ui.Today")
local View = require("ui.View")

local MainScenePanel = {}

-- The experience that leads from the player's level to the next one, nil where this build doesn't know the level.
local function needOf(player)
    return Known({ player.Level }, function(id)
        return StaticConfigManager.GetInstance():GetUserLevelItemByItemID(id).Xp
    end)[1]
end

local function refresh(view)
    if not Account.IsThere() or not view.node.activeInHierarchy then
        return
    end
    local player = Account.Player()
    local avatar = Known({ player.Avatar, 1 }, function(id)
        return StaticConfigManager.GetInstance():GetUserIconItemByItemId(id).Icon
    end)[1]
    view:Text("Player/Name", player.Name)
    view:Text("Player/Avatar/Corner/Number", player.Level)
    view:Picture("Player/Avatar/Picture", avatar)
    view:Get("Player/Experience", ProgressBar).value = Ahead.IsAtTop() and 1 or player.XP / math.max(needOf(player) or 1, 1)
    view:Text("Player/Ahead", Ahead.Say())
    local heroes, wares = Raising.Possible()
    view:Show("Dock/Heroes/News", next(heroes))
    view:Show("Dock/Shop/News", next(wares))
    view:Show("Adventure/News", require("ui.StarChests").IsAnyReady() or require("ui.Pay").IsAnyWaiting() or require("ui.Cave").IsAnyWaiting())
    local canCall = NetWorkConnection.HasServer() and player.Diamonds >= TavAux.GlobalSetting.GetValueByName("recruitPrice")
    view:Show("Dock/Recruit/News", canCall and Raising.IsAnybodyWanted())
end

-- Somebody of the team says what is new today. It is in nobody's way, and goes with a tap, or with the home screen.
local function greet(view)
    local speaker = Greeting.IsDue() and Greeting.Speaker()
    if speaker then
        view:Show("Greeting", true)
        Today.Note("greeted", 0)
        view:Picture("Greeting/Face/Picture", speaker.CharacterItem.Icon)
        view:Text("Greeting/Name", speaker.CharacterItem.Name)
        view:Text("Greeting/Text", Greeting.Say())
        view:Text("Greeting/Ahead", Ahead.Tell())
        InterfaceCamera.selectedObject = view:Node("Greeting") -- Return puts it away, too
    end
end

local function endGreeting(view)
    view:Show("Greeting", false)
    InterfaceCamera.selectedObject = view:Node("Adventure")
end

function MainScenePanel.OnNew(view)
    view:OnClick("Greeting", function()
        endGreeting(view)
    end)
    for button, panel in pairs({ Heroes = "HeroDisplayPanel", Recruit = "RecruitPanel", Shop = "ShoppingMallPanel" }) do
        view:OnClick("Dock/" .. button, function()
            UIManager.ShowUIPanel(panel, true, {})
        end)
    end
    for _, way in ipairs({ "Dock/Heroes", "Dock/Recruit", "Dock/Shop", "Purses/Coin", "Purses/Diamond", "Adventure" }) do
        view:OnClick(way, function()
            view.left = view:Node(way)
        end)
    end
    view:OnClick("Dock/Settings", function()
        UIManager.ShowTipPanel("BattleSettingPanel", {})
    end)
    for _, part in ipairs({ "Player/Avatar", "Player/Ahead" }) do
        view:OnClick(part, function()
            local player = Account.Player()
            local need = needOf(player)
            if Ahead.IsAtTop() then
                UIManager.ShowTipPanel("TextTipsPanel", { View.Say("home_lastLevel", player.Level) })
            elseif need then
                UIManager.ShowTipPanel("TextTipsPanel", { View.Say("home_experience", player.Level, player.XP, need, Ahead.Way()) })
            end
        end)
    end
    view:OnClick("Adventure", function()
        UIManager.ShowUIPanel("LevelMapPanel", false, {})
    end)
    local function showAnew()
        refresh(view)
    end
    view:Hear(TavNotification.Events.REFRESH_HEADER_ASSETS, showAnew)
    require("ui.Strength").Watch(view, showAnew)
end

function MainScenePanel.OnShow(view)
    refresh(view)
    LumoplayChannel.ChannelManager.GetInstance():ToggleFloatingMenu(true)
    Home.PlaceTeam()
    endGreeting(view)
    if view.left then -- keys go on where they left it
        InterfaceCamera.selectedObject = view.left
        view.left = nil
    end
    greet(view)
end

return MainScenePanel
