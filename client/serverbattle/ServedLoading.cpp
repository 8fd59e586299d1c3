/*
 * Brings together two things that arrive independently, the loaded scene and the server's account
 * of the opening, and queues the first fighters' avatars and skills for preloading. The startup
 * message goes into now.told and starts the scene load; prepare messages append their records to
 * its "report" until a completion record arrives. Whichever side finishes last calls
 * PreparePreloadResourcesNext, which then runs the stored callback. A replay takes the same path
 * but reads now.replay.
 */
#include "client/serverbattle/ServedLoading.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/Hero.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Client
{

using ServerBattleData::BattleActionTypes;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleTypes;
using TavGamePlay::MapLevelTypes;

namespace
{

constexpr auto progressReports = "loading progress";

} // namespace

void ServedLoading::Begin()
{
    // The stage, a replay, a waiting callback and the waiting time survive this; End clears those
    // too.
    now.told = {};
    now.isAllTold = now.isSceneLoaded = false;
}

void ServedLoading::HandleStartupConnectCallBack(const Json& message)
{
    if (Services::battleManager->IsAlone()) // he hasn't waited for it
    {
        ServerBattleUDPClient::GetInstance().DisConnect();
        return;
    }
    constexpr int lastRefusal = 4; // what any later one is, too
    const int result = message["res"].AsInt();
    if (result != 0)
    {
        // Results 1 to 3 keep their own text; anything else that isn't 0, such as 7 or -2, becomes
        // 4.
        const int reason = result > 0 && result < lastRefusal ? result : lastRefusal;
        UIManager::ShowTextTip(DescriptionFormatter::GetInstance().DescFormat(
            Engine::Concat("startupConnectUDPResult", reason)));
        return;
    }
    const auto stage = static_cast<BattleStage>(message["areaStage"].AsInt());
    // Only a first message is stored whole. Later ones change nothing but startPlayTime, since
    // replacing told would lose the report records already appended. The same holds when those
    // records came before this message.
    if (now.told.IsNull())
    {
        now.told = message;
    }
    else if (message.Has("startPlayTime"))
    {
        now.told.Set("startPlayTime", message["startPlayTime"]);
    }
    if (stage == BattleStage::LoadingStage)
    {
        ReadyToLoadScene();
    }
    else
    {
        ReconnectToLoadScene();
    }
}

void ServedLoading::HandlePrepareInitialData(const Json& message)
{
    const Json report = message["report"];
    // Records may come before the startup message, so the containers are made on demand.
    if (now.told.IsNull())
    {
        now.told = Json::Object();
    }
    if (!now.told["report"].IsObject())
    {
        now.told.Set("report", Json::Object());
    }
    // Nothing writes stored back, yet the records are later read from now.told, so this relies on
    // a Json copy sharing its contents.
    Json stored = now.told["report"];
    bool isComplete = false;
    for (const auto& [key, records] : report.Members())
    {
        if (!stored[key].IsArray())
        {
            stored.Set(key, Json::Array());
        }
        for (const Json& record : records.Items())
        {
            stored[key].Append(record);
        }
        // Completion is looked for in the second field of each list's first record. The |= keeps a
        // later list from undoing it.
        isComplete |=
            records.At(0).At(1) == Json(static_cast<int>(BattleActionTypes::PrepareInitialDataComplete));
    }
    // A repeated completion stops here, so preloading isn't started again, though its records have
    // been appended.
    if (!isComplete || std::exchange(now.isAllTold, true))
    {
        return;
    }
    if (now.isSceneLoaded)
    {
        PreparePreloadResourcesNext();
    }
}

/// Nothing else ends a loading screen that waits for a word that never comes.
void ServedLoading::WaitForField(float seconds)
{
    constexpr float longest = 30;
    constexpr float longestFrame = 1; // beyond it the game was away
    // Time counts only while a callback is waiting, and starts again from 0 afterwards. A frame of
    // 40 seconds adds just 1.
    now.untold = now.loaded ? now.untold + std::min(seconds, longestFrame) : 0;
    if (now.untold >= longest)
    {
        Engine::Log::Error("nobody tells how the battle begins");
        ServerBattleUDPClient::GetInstance().GiveUp();
    }
}

/// A battle on a level that this build doesn't know can't be entered: the player is told.
void ServedLoading::EnterRoom(const Json& message)
{
    // Read beforehand, because the guarded call itself sets the type. A message that fails during
    // a running battle therefore doesn't give that battle up.
    const bool isIdle = Services::battleManager->type == BattleTypes::None;
    if (!Engine::GuardOutside("a battle's room", [&] { HandleStartupConnectCallBack(message); }) && isIdle)
    {
        ServerBattleUDPClient::GetInstance().GiveUp();
    }
}

void ServedLoading::ReadyToLoadScene()
{
    now.stage = BattleStage::LoadingStage;
    DoLoadSceneJob();
    if (!Services::battleManager->CanBeJoined())
    {
        // A second startup message would otherwise leave two routines reporting side by side.
        served.StopRoutines(progressReports);
        served.StartRoutine(SyncLoadingProgressWithServer(), progressReports);
    }
}

void ServedLoading::ReconnectToLoadScene()
{
    now.stage = BattleStage::BattlingStage;
    served.GetTimeLine().SetReconnecting(true);
    if (now.told.Has("startPlayTime"))
    {
        served.GetTimeLine().SetBattleTime(
            static_cast<float>(now.told["startPlayTime"].AsNumber())); // a number, or one in a text
    }
    DoLoadSceneJob();
}

void ServedLoading::DoLoadSceneJob()
{
    const MapLevelTypes type =
        StaticConfigManager::GetInstance().GetMapLevelItemByItemID(served.MissionId)->MapType;
    // A level without a served module leaves the current one in place.
    if (const BattleModules module = TavGamePlay::GetBattles(type).served; module != BattleModules::None)
    {
        Services::battleManager->module = module;
    }
    // PVP never comes from here; in this class that type marks a replay.
    Services::battleManager->type = type == MapLevelTypes::Map_RPVP ? BattleTypes::RPVP : BattleTypes::MPVE;
    Services::clientBattleManager->CurrentLevelId = served.MissionId;
    TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene(served.MissionId);
}

Engine::Routine ServedLoading::SyncLoadingProgressWithServer()
{
    constexpr int all = 100;
    // Ends after 100 has been sent. The fraction is cut, so 0.999 is reported as 99 and the loop
    // goes on. In another stage it keeps waiting without sending.
    for (int progress = 0; progress < all;)
    {
        co_await Engine::WaitSeconds(0.2);
        if (Is(BattleStage::LoadingStage))
        {
            progress =
                static_cast<int>(TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentProgress * all);
            ServerBattleUDPClient::GetInstance().SendLoadingProgress(progress);
        }
    }
}

void ServedLoading::PreparePreloadResources(std::function<void()> callBackFunc)
{
    const bool isReplay = Services::battleManager->type == BattleTypes::PVP;
    // Both fields are set before the check, since PreparePreloadResourcesNext takes the callback
    // from now.loaded. If the data isn't there yet, HandlePrepareInitialData or RecieveReportData
    // goes on from here.
    now.isSceneLoaded = true;
    now.loaded = std::move(callBackFunc);
    if (isReplay ? !now.replay.IsNull() : now.isAllTold)
    {
        PreparePreloadResourcesNext();
    }
}

void ServedLoading::PreparePreloadResourcesNext()
{
    const bool isReplay = Services::battleManager->type == BattleTypes::PVP;
    ArrangePreloadResourcesData(isReplay ? now.replay : now.told["report"]);
    if (Services::battleManager->CanBeJoined())
    {
        ArrangeAllianceBossHeroes();
    }
    // Emptied before the call, so the callback runs once and may register another. It also ends
    // the count in WaitForField.
    if (const auto call = std::exchange(now.loaded, nullptr))
    {
        call();
    }
}

void ServedLoading::ArrangePreloadResourcesData(const Json& report)
{
    const auto read = [](const Json& record)
    {
        const ServerBattleData::ActorBirthData birth(ReportRecord(record, {}));
        const bool isOwn = birth.OwnerUid == Player::GetOwnUid();
        // A team's soul has no avatar to load, but its skills are still required below.
        if (birth.ItemId != ServerBattleData::ActorBirthData::TeamSoul)
        {
            Services::battleManager->Require(
                Services::battleManager->PreloadAvatarData,
                StaticConfigManager::GetInstance().GetHeroItemByItemID(birth.ItemId)->ItemCID, isOwn);
        }
        for (const auto& skill : birth.UsingSkills)
        {
            Services::battleManager->Require(Services::battleManager->PreloadSkillData,
                                             static_cast<int>(skill[0]), isOwn);
        }
    };
    for (const Json& record : report["0"].Items())
    {
        if (ServerBattleData::IsBirth(record))
        {
            // Guarded one by one, so a birth that can't be read doesn't hold back the others.
            Engine::GuardOutside("a birth in the battle's beginning", [&] { read(record); });
        }
    }
}

/// They are born only once the player has seen how the fight stands.
void ServedLoading::ArrangeAllianceBossHeroes()
{
    for (const int id : Services::player->PlayerTeamIds)
    {
        const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(id);
        if (!hero)
        {
            continue;
        }
        hero->InitHeroInfo(BattleSide::Player);
        Services::battleManager->Require(Services::battleManager->PreloadAvatarData, hero->Item->ItemCID,
                                         true);
        for (const int skill : hero->UsingSkills)
        {
            Services::battleManager->Require(Services::battleManager->PreloadSkillData, skill, true);
        }
    }
}

void ServedLoading::RecieveReportData(const Json& data)
{
    now.replay = data;
    // Data that comes before the scene just waits in now.replay. Once the callback has been taken,
    // new data doesn't start preloading again.
    if (now.isSceneLoaded && now.loaded)
    {
        PreparePreloadResourcesNext();
    }
}

} // namespace Client
