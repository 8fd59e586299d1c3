/*
 * Keeps a list of actions with server times and, while the player is in the game, looks about once
 * a second at what is due. OnFrame gathers unscaled frame time and then hands one and the same
 * server time to RunDue, CheckHour and CheckEnergy. Repeated actions are no special case: they are
 * entered as several single ones.
 */
#include "client/net/TimingActionManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/config/GlobalSetting.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "engine/core/Describe.h"
#include "engine/scene/Time.h"

namespace Client
{

using TavNotification::Events;
using TavNotification::NotificationCenter;

void TimingActionManager::AddTimingActionWithTimeTemp(TimingAction action, int64_t timeStamp,
                                                      const Engine::Json& data)
{
    actions.push_back({timeStamp, data, std::move(action)});
}

void TimingActionManager::AddTimingActionWithTimeInterval(TimingAction action, int hour,
                                                          const Engine::Json& data)
{
    // With 0 the loop below would never advance, and with a negative step it would run away from
    // its end.
    if (hour < 1)
    {
        return;
    }
    const int64_t now = Services::timeManager->GetServerTime();
    // For 5 the slots are 5, 10, 15 and 20 o'clock; at noon just 15 and 20 are entered. Nothing is
    // carried over to the next day.
    for (int slot = hour; slot <= 24; slot += hour)
    {
        const int64_t due = Services::timeManager->GetTimeStampWithPointBaseOnToday(slot, 0);
        if (due > now)
        {
            AddTimingActionWithTimeTemp(action, due, data);
        }
    }
}

void TimingActionManager::OnFrame()
{
    if (!Services::netWorkConnection || !Services::netWorkConnection->IsInGame)
    {
        return;
    }
    sinceLastCheck += Engine::Time::UnscaledDelta();
    if (sinceLastCheck < 1)
    {
        return;
    }
    // Keeps the fraction so that the looks don't drift: 1.02 leaves 0.02. A frame of 3.4 seconds
    // leaves 0.4 and brings one look, not three.
    sinceLastCheck = std::fmod(sinceLastCheck, 1);
    const int64_t now = Services::timeManager->GetServerTime();
    RunDue(now);
    CheckHour(now);
    CheckEnergy(now);
}

/// The latest first. What an action adds lies behind the place of the walk and waits for the next look.
void TimingActionManager::RunDue(int64_t now)
{
    for (size_t i = actions.size(); i-- > 0;)
    {
        // An entry whose action is gone leaves the list even before its time.
        if (actions[i].timestamp > now && !actions[i].action.IsGone())
        {
            continue;
        }
        // Off the list first: one that fails must not come back every second.
        const TimingActionItem item = std::move(actions[i]);
        actions.erase(actions.begin() + static_cast<ptrdiff_t>(i));
        Engine::Guard("timed action", [&] { item.action(now, item.data); });
    }
}

void TimingActionManager::CheckHour(int64_t now)
{
    const int64_t hour = now / 3600;
    // The first look rings just on the full hour: 7200 does, 7201 merely notes hour 2, and the
    // next ring comes at 10800.
    const bool isNew = lastHour ? hour > *lastHour : now % 3600 == 0;
    // A server stamp may set the clock back by a second or two: that must not ring the same hour twice.
    if (!lastHour || isNew || hour < *lastHour - 1)
    {
        lastHour = hour;
    }
    if (isNew)
    {
        NotificationCenter::GetInstance().Announce(Events::LUA_EVENT_HOURLY_AlARM,
                                                   NotificationCenter::Array());
    }
}

void TimingActionManager::CheckEnergy(int64_t now)
{
    const Engine::Json since = DataCenterManager::GetInstance().GetUserDataByKey("player_info&&energyCTS");
    // Once the span is reached this announces at each look, until energyCTS or the rate changes.
    if (since.IsNumber() && static_cast<double>(now) - since.AsNumber() >=
                                TavAux::GlobalSetting::GetIntByName("energyRegenerationRate"))
    {
        NotificationCenter::GetInstance().Announce(Events::REFRESH_PLAYER_ENERGY);
    }
}

} // namespace Client

DESCRIBE(Client::TimingActionManager, Engine::Component)
{
    Method("AddTimingActionWithTimeTemp", &Self::AddTimingActionWithTimeTemp);
    Method("AddTimingActionWithTimeInterval", &Self::AddTimingActionWithTimeInterval);
}
