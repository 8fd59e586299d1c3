-- Sound and music; in a fight also the way out of it. Parameter: true when it comes by itself.
local Settings = require("ui.Settings")
local View = require("ui.View")

local BattleSettingPanel = {}

local function battle()
    local manager = TavDaemon.Daemon.BattleManager
    return manager.CurrentBattleType ~= TavGamePlay.BattleTypes.None and manager or nil
end

-- One with others goes on meanwhile, and so does its picture.
local function standsStill()
    local kind, types = TavDaemon.Daemon.BattleManager.CurrentBattleType, TavGamePlay.BattleTypes
    return battle() ~= nil and kind ~= types.MPVE and kind ~= types.RPVP
end

local function close()
    UIManager.CloseTipPanel("BattleSettingPanel")
end

function BattleSettingPanel.OnNew(view)
    local audio = TavDaemon.Daemon.Audio
    local switches = {
        Music = { "isBgMusicOn", audio.TurnOnMusic, audio.TurnOffMusic },
        Sound = { "isSoundOn", audio.TurnOnSound, audio.TurnOffSound },
    }
    for name, switch in pairs(switches) do
        local toggle = view:Get(name, Toggle)
        toggle.value = Settings.Get(switch[1]) ~= false
        toggle:SetOnChange(function()
            (toggle.value and switch[2] or switch[3])(audio)
        end)
    end
    view:OnClick("Close", close)
    view:OnClick("Resume", close)
    view:OnClick("LogOut", function()
        close()
        TavDaemon.Daemon.NetWorkConnection:LogoutGame()
    end)
    view:OnClick("Leave", function()
        close()
        require("ui.Battle").GiveUp()
    end)
end

function BattleSettingPanel.OnShow(view, parameters)
    if parameters[1] then
        View.Guard(view.panel)
    end
    view:Show("LogOut", battle() == nil)
    view:Show("Leave", battle() ~= nil)
    view:Show("Resume", battle() ~= nil)
    if battle() then
        InterfaceCamera.selectedObject = view:Node("Resume") -- Return goes on
    end
    if standsStill() then
        battle():PauseBattle()
    end
end

function BattleSettingPanel.OnClose()
    if standsStill() then
        battle():ResumeBattle()
    end
end

return BattleSettingPanel
