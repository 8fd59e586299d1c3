/*
 * Walks a fixed table of member names and, for each one the reply has, runs the function that
 * brings its value into the player's data. The table's order is the order of merging: new_data
 * comes first, the clock next, and dailyScore before task. Each part has a guard of its own, named
 * after it. The reply to entering the game bypasses the table and goes straight to the clock.
 */
#include "client/net/ReplyMerge.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/battle/BattleManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/FunctionRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Client
{

using Engine::Json;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

void MergeNewData(const Json& members)
{
    for (const auto& [name, value] : members.Members())
    {
        Engine::GuardOutside(name, [&name = name, &value = value]
                             { DataCenterManager::GetInstance().DoUpdateGameDataJob(name, value); });
    }
}

void MergePlayerInfo(const Json& info)
{
    // Stored first, so that whoever hears the two announcements below already reads the new data.
    DataCenterManager::GetInstance().UpdatePlayerInfo(info);
    auto& bus = NotificationCenter::GetInstance();
    bus.Announce(Events::REFRESH_HEADER_ASSETS);
    bus.Announce(Events::LUA_EVENT_PLAYER_INFO_CHANGE, NotificationCenter::Array(info));
}

void MergeHeroes(const Json& heroes)
{
    auto& registry = InstanceDataManager::GetInstance();
    for (const Json& hero : heroes.Items())
    {
        if (registry.MergeHero(hero))
        {
            registry.AddTempNewHero(hero);
        }
    }
}

/// What the day's tasks bring counts for the camp too, once the player has one.
void MergeDailyScore(const Json& score)
{
    constexpr int camp = 78;
    auto& data = DataCenterManager::GetInstance();
    Json tasks = data.GetUserDataByKey("user_task");
    // Taken before Set replaces the old score: going from 40 to 55 is a gain of 15, and a camp
    // score of 100 becomes 115. A lower total takes points away.
    const double gained = score.AsNumber() - tasks["dailyScore"].AsNumber();
    if (tasks.IsObject())
    {
        tasks.Set("dailyScore", score);
    }
    const auto module = StaticConfigManager::GetInstance().GetModuleListItemByItemID(camp);
    // Both the mission progress and the level must be reached. Until then the gain is not added to
    // the camp, nor kept for later.
    if (data.GetUserDataByKey("user_mission&&progress").AsNumber() >= module->MissionId &&
        Services::player->GetLevel() >= module->Level)
    {
        const double had = data.GetUserDataByKey("user_camp&&score").AsNumber();
        data.UpdateUserDataByKey("user_camp&&score", static_cast<int>(had + gained));
    }
}

void MergeDarkAreaTime(const Json& time)
{
    auto& data = DataCenterManager::GetInstance();
    data.UpdateUserDataByKey("user_mission&&darkAreaTime", time);
    data.IsDarkAreaComing = 1;
}

void MergeStone(const Json& change)
{
    auto& data = DataCenterManager::GetInstance();
    Json stones = data.GetUserDataByKey("user_stone");
    if (!stones.IsObject())
    {
        stones = Json::Object();
    }
    // Stones named in the update replace those with the same id or join the rest; the others stay.
    for (const auto& [id, stone] : change["update"].Members())
    {
        stones.Set(id, stone);
    }
    data.UpdateUserDataByKey("user_stone", stones);
    if (stones.Size() > 0)
    {
        // The last of the merged object, so index 2 of three, even when the update itself brought
        // none.
        data.LastHolyStoneId = stones.At(stones.Size() - 1)["id"].AsInt();
    }
}

/// Without a usable stamp the clock goes on as it was.
void SetClock(const Json& time, bool isEnteringGame)
{
    auto& clock = *Services::timeManager;
    const double stamp = time.AsNumber();
    // The upper bound keeps the stamp within an int, and a NaN fails both comparisons. 0.5 is
    // refused; 1.9 passes and is cut to 1.
    const bool isUsable = stamp >= 1 && stamp <= std::numeric_limits<int>::max();
    if (!isUsable)
    {
        Engine::Log::Warning(Engine::Concat("the server's clock reads ", time.Write()));
    }
    // An unusable stamp is replaced by the clock's own server time. The call is made all the same,
    // so isEnteringGame reaches the clock either way.
    clock.SetServerTimeStamp(isUsable ? static_cast<int64_t>(stamp) : clock.GetServerTime(), isEnteringGame);
}

struct Part
{
    const char* name;
    void (*merge)(const Json&);
};
// The plus sign turns a lambda without captures into the plain function pointer that Part holds.
const Part Parts[] = {
    {"new_data", &MergeNewData},
    {"ts", +[](const Json& time) { SetClock(time, false); }},
    {"items", +[](const Json& items) { DataCenterManager::GetInstance().UpdateInventory(items); }},
    {"player_info", &MergePlayerInfo},
    {"heros", &MergeHeroes},
    {"dailyScore", &MergeDailyScore},
    {"task", +[](const Json& task) { DataCenterManager::GetInstance().UpdateTask(task); }},
    {"heroBattleAttributes",
     +[](const Json& attributes) { Services::battleManager->SetHeroBattleAttributes(attributes); }},
    {"suit", +[](const Json& suit) { DataCenterManager::GetInstance().UpdateSuit(suit); }},
    {"alliance", +[](const Json& alliance) { DataCenterManager::GetInstance().UpdateAlliance(alliance); }},
    {"darkAreaTime", &MergeDarkAreaTime},
    {"stone", &MergeStone},
};

} // namespace

void ReplyMerge::Merge(const Json& reply, bool isEnteringGame)
{
    if (isEnteringGame)
    {
        SetClock(reply["ts"], true);
        return;
    }
    for (const Part& part : Parts)
    {
        if (reply.Has(part.name))
        {
            Engine::GuardOutside(part.name, [&] { part.merge(reply[part.name]); });
        }
    }
}

} // namespace Client
