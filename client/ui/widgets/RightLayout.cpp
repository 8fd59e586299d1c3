/*
 * Shows the quality of the connection and the battery's charge, and passes on the clicks for chat
 * and main screen. Both displays are filled at the start and then polled in OnFrame, each with its
 * own timer and period. Two events with IGBId tell others when the component is enabled and when
 * it is destroyed.
 */
#include "client/ui/widgets/RightLayout.h"
#include "client/base/NotificationCenter.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/device/Device.h"
#include "engine/scene/Time.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

constexpr float WifiRefreshTime = 5;
constexpr float ElectricRefreshTime = 60;

// Adds the frame's time to the caller's timer and restarts it when the period is full. It restarts
// from 0 and drops the excess, so one very long frame causes one refresh and not several.
bool IsDue(float& timer, float period)
{
    timer += Engine::Time::Delta();
    const bool isDue = timer >= period;
    timer = isDue ? 0 : timer;
    return isDue;
}

} // namespace

const char* RightLayout::GetSignalSprite(int ping)
{
    // The limits belong to the worse step: 59 is still "wifi1", 60 is "wifi2", and 150 is "wifi3".
    return ping < 60 ? "wifi1" : ping < 150 ? "wifi2" : "wifi3";
}

void RightLayout::ShowSignal()
{
    NetworkSignal->SetSpriteName(GetSignalSprite(TavAux::DeviceStatusMonitor::GetInstance().PingValue));
}

void RightLayout::ShowBattery()
{
    const float level = Engine::Device::GetBatteryLevel();
    // A negative level is no share that could be drawn, so the bar is shown full.
    Electric->SetValue(level < 0 ? 1 : level);
}

void RightLayout::OnEnabled()
{
    // Goes out at each enabling, while the counterpart waits for destruction, so a receiver may
    // get this several times before one unload.
    NotificationCenter::GetInstance().Announce(Events::LUA_EVENT_IGB_INIT,
                                               NotificationCenter::Array(IGBId, RedPoint.Get()));
}

void RightLayout::OnStarted()
{
    ShowSignal();
    ShowBattery();
}

void RightLayout::OnFrame()
{
    if (IsDue(wifiTimer, WifiRefreshTime))
    {
        ShowSignal();
    }
    if (IsDue(electricTimer, ElectricRefreshTime))
    {
        ShowBattery();
    }
}

void RightLayout::OnDestroyed()
{
    NotificationCenter::GetInstance().Announce(Events::LUA_EVENT_IGB_UNLOAD,
                                               NotificationCenter::Array(IGBId));
}

void RightLayout::OnChat()
{
    UIManager::ShowTipPanel("ChatPanel", {Engine::ToValue(1), Engine::ToValue(2)});
}

void RightLayout::OnMain()
{
    UIManager::CloseAllScreens(); // a second finger may have opened one over another
    // Announced after the call that closes the screens, so receivers do not act ahead of it.
    NotificationCenter::GetInstance().Announce(Events::LUA_EVENT_ONCLICK_HERDER_MAIN,
                                               NotificationCenter::Array());
}

} // namespace Client

DESCRIBE(Client::RightLayout, Engine::Component)
{
    Field("NetworkSignal", &Self::NetworkSignal);
    Field("Electric", &Self::Electric);
    Field("RedPoint", &Self::RedPoint);
    Field("IGBId", &Self::IGBId);
    Method("OnChat", &Self::OnChat);
    Method("OnMain", &Self::OnMain);
}
