-- The way into a battle with other players, in place of the usual loading screen.
local View = require("ui.View")

local BattleLoading = {}

function BattleLoading.OnNew(view, name)
    view:Text("Title", View.Say("panel_title_" .. name))
    TavNotification.NotificationCenter.GetInstance():AddEventHandler("close_loading_panel", function()
        if IsAlive(view.node) and view.node.activeSelf then
            UIManager.CloseUIPanelByName(name, true, false)
        end
    end)
end

function BattleLoading.OnShow(view)
    -- One frame later: the old scene goes once this covers it.
    local function leave()
        EachFrame:Remove(leave)
        LumoplayChannel.ChannelManager.GetInstance():ToggleFloatingMenu(false) -- nobody wants the publisher in a fight
        UIManager.ClearCameraUI(false)
        TavDaemon.AsyncLoadSceneManager.Instance:LoadLoadingScene(false)
    end
    EachFrame:Add(leave)
end

function BattleLoading.OnBackKey()
end

return BattleLoading
