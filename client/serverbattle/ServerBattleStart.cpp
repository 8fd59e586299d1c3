#include "client/actors/Actor.h"
#include "client/actors/body/CircleWalk.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/Hero.h"
#include "client/hud/BattleMainUI.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/NetWorkEventsListener.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/camera/MainCameraController.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

/// From the server's word that there is a battle to its first blow.
namespace Client
{

using ServerBattleData::BattleActionTypes;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleTypes;
using TavGamePlay::MapLevelTypes;
using TavRender::CameraUpdateMode;

namespace
{

constexpr auto replay = "replay";
constexpr auto progressReports = "loading progress";
constexpr float CatchUpScale = 4;
constexpr float LongestLag = 5; // seconds of the clock on the screen behind the server's

bool IsBirth(const Engine::Json& record)
{
    return record.At(1) == Engine::Json(static_cast<int>(BattleActionTypes::ActorBirth));
}

TavAux::CameraTriggerBehaviour* FindTrigger(const char* name)
{
    Engine::Node* const node = Engine::Node::Find(name);
    return node != nullptr ? node->Get<TavAux::CameraTriggerBehaviour>() : nullptr;
}

/// To what it follows: until then it glides there.
void FixCamera()
{
    if (Services::mainCameraController)
    {
        Services::mainCameraController->UpdateMode = CameraUpdateMode::Immediate;
    }
}

} // namespace

void ServerBattleManager::OpenLink(const Json& data, const char* room, int linkMission, int missionId)
{
    _serverBattleReport = {};
    _prepareBattleLoadDataColpleted = _sceneIsLoaded = false;
    MissionId = missionId;
    ServerBattleUDPClient::GetInstance().CreatClient(data[room].AsInt(), data["host"].AsText(),
                                                     data["port"].AsInt(), data["secretCode"].AsText(),
                                                     linkMission);
}

void ServerBattleManager::CreatBattleUDPClient(const Json& data)
{
    OpenLink(data, "areaId", 0, data["missionId"].AsInt());
    ConfigBattleCamp(data["players"]);
}

void ServerBattleManager::CreatBattleUDPClientForAllianceBoss(const Json& data, int missionId)
{
    InitBattleData();
    OpenLink(data, "roomId", missionId, missionId);
    ConfigBattleCamp(Json::Array({Json::Object({{"uid", Player::GetOwnUid()}, {"camp", 1}})}));
}

void ServerBattleManager::ConfigBattleCamp(const Json& players)
{
    CurrentBattlePlayers = Json::Array();
    TeamNumberDic.clear();
    for (const Json& player : players.Items())
    {
        CurrentBattlePlayers.Append(player.IsObject() ? player : Json::Object());
        const MemberCamp member{IntOf(player["uid"]), IntOf(player["camp"])};
        if (member.Camp == 1 || member.Camp == 2)
        {
            (member.Camp == 1 ? AttackCamp : DefenseCamp).push_back(member);
        }
        if (member.UID == Player::GetOwnUid())
        {
            MyCamp = member.Camp;
            AODFlag = member.Camp == 1 ? 1 : 0;
        }
        TeamNumberDic.emplace_back(member.UID, static_cast<int>(TeamNumberDic.size()) + 1);
    }
}

void ServerBattleManager::ReadyToLoadScene()
{
    _battleStage = BattleStage::LoadingStage;
    DoLoadSceneJob();
    if (!battle->Is(BattleModules::MPVE_ALLIANCEBOSS))
    {
        StopRoutines(progressReports);
        StartRoutine(SyncLoadingProgressWithServer(), progressReports);
    }
}

void ServerBattleManager::ReconnectToLoadScene()
{
    _battleStage = BattleStage::BattlingStage;
    timeLine.SetReconnecting(true);
    if (_serverBattleReport.Has("startPlayTime"))
    {
        timeLine.SetBattleTime(
            static_cast<float>(_serverBattleReport["startPlayTime"].AsNumber())); // or its text
    }
    DoLoadSceneJob();
}

void ServerBattleManager::DoLoadSceneJob()
{
    using enum MapLevelTypes;
    constexpr std::pair<MapLevelTypes, BattleModules> modules[] = {
        {Map_Team_Instance, BattleModules::MPVE_Team_Instance},
        {Map_Team3p_Instance, BattleModules::MPVE_Random_Instance},
        {Map_Secret, BattleModules::PVE_BIG_SECRET},
        {Map_RPVP, BattleModules::PVP_RealTime},
        {Map_DareArea, BattleModules::MPVE_Dark_Area},
        {Map_AllianceTeam, BattleModules::MPVE_Alliance_Team},
        {Map_HolyTemple, BattleModules::MPVE_Holy_Temple},
        {Map_Festival, BattleModules::MPVE_Festival_Instance}};
    const MapLevelTypes type = StaticConfigManager::GetInstance().GetMapLevelItemByItemID(MissionId)->MapType;
    const auto* const found =
        std::ranges::find(modules, type, &std::pair<MapLevelTypes, BattleModules>::first);
    if (found != std::end(modules))
    {
        battle->module = found->second;
    }
    battle->type = type == Map_RPVP ? BattleTypes::RPVP : BattleTypes::MPVE;
    Services::clientBattleManager->CurrentLevelId = MissionId;
    TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene(MissionId);
}

Engine::Routine ServerBattleManager::SyncLoadingProgressWithServer()
{
    constexpr int all = 100;
    for (int progress = 0; progress < all;)
    {
        co_await Engine::WaitSeconds(0.2);
        if (_battleStage == BattleStage::LoadingStage)
        {
            progress =
                static_cast<int>(TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentProgress * all);
            ServerBattleUDPClient::GetInstance().SendLoadingProgress(progress);
        }
    }
    NetWorkEventsListener::ExcuteDelayListener();
}

void ServerBattleManager::PreparePreloadResources(std::function<void()> callBackFunc)
{
    const bool isReplay = battle->type == BattleTypes::PVP;
    _sceneIsLoaded = true;
    _preloadResourcesCallBack = std::move(callBackFunc);
    if (isReplay ? !_reportsData.IsNull() : _prepareBattleLoadDataColpleted)
    {
        PreparePreloadResourcesNext();
    }
}

void ServerBattleManager::PreparePreloadResourcesNext()
{
    const bool isReplay = battle->type == BattleTypes::PVP;
    ArrangePreloadResourcesData(isReplay ? _reportsData : _serverBattleReport["report"]);
    if (battle->Is(BattleModules::MPVE_ALLIANCEBOSS))
    {
        ArrangeAllianceBossHeroes();
    }
    if (const auto call = std::exchange(_preloadResourcesCallBack, nullptr))
    {
        call();
    }
}

void ServerBattleManager::ArrangePreloadResourcesData(const Json& report)
{
    const auto read = [this](const Json& record)
    {
        const ServerBattleData::ActorBirthData birth(ReportRecord(record, {}));
        const bool isOwn = birth.OwnerUid == Player::GetOwnUid();
        if (birth.ItemId != ServerBattleData::ActorBirthData::TeamSoul)
        {
            battle->Require(battle->PreloadAvatarData,
                            StaticConfigManager::GetInstance().GetHeroItemByItemID(birth.ItemId)->ItemCID,
                            isOwn);
        }
        for (const auto& skill : birth.UsingSkills)
        {
            battle->Require(battle->PreloadSkillData, static_cast<int>(skill[0]), isOwn);
        }
    };
    for (const Json& record : report["0"].Items())
    {
        if (IsBirth(record))
        {
            Engine::Guard("a birth in the battle's beginning", [&] { read(record); });
        }
    }
}

/// They are born only once the player has seen how the fight stands.
void ServerBattleManager::ArrangeAllianceBossHeroes()
{
    for (const int id : Services::player->PlayerTeamIds)
    {
        const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(id);
        if (!hero)
        {
            continue;
        }
        hero->InitHeroInfo(BattleSide::Player);
        battle->Require(battle->PreloadAvatarData, hero->Item->ItemCID, true);
        for (const int skill : hero->UsingSkills)
        {
            battle->Require(battle->PreloadSkillData, skill, true);
        }
    }
}

void ServerBattleManager::SetupBattleField()
{
    const BattleTypes type = battle->type;
    SetCameraState();
    MirrorFlag = type == BattleTypes::MPVE || std::exchange(AODFlag, 1) == 1 ? 1.0f : -1.0f;
    battle->ConfigTeamLocator();
    if (type == BattleTypes::PVP)
    {
        InitPVPReport();
        return;
    }
    if (type == BattleTypes::MPVE)
    {
        battle->SetAllianceRendererState();
        battle->phase.mode = TavGamePlay::BattleModes::BattleMode_B; // before the souls listen to fingers
    }
    InitReport();
}

void ServerBattleManager::InitReport()
{
    startHandleBattleEvents |= _battleStage == BattleStage::LoadingStage;
    const Json report = _serverBattleReport["report"];
    const bool isAllNeeded = IsReconnecting() || battle->Is(BattleModules::MPVE_ALLIANCEBOSS);
    isAllNeeded ? timeLine.ManagermentBattleReports(report) : timeLine.ManagermentInitActorsReport(report);
    const auto* const records = timeLine.Find(0);
    PreloadAvatars(records != nullptr ? *records : std::vector<Json>());
    timeLine.AnalysisBattleReport(0);
}

/// The interface comes once all who are born now have their models.
void ServerBattleManager::PreloadAvatars(const std::vector<Json>& records)
{
    std::set<int> births;
    for (const Json& record : records)
    {
        if (IsBirth(record) && record.At(0).IsInt())
        {
            births.insert(record.At(0).AsInt());
        }
    }
    battle->RegisterAvatarLoadedCallBack([this] { battle->PreloadBattleUI(); });
    battle->Preload_Avatar_Count = static_cast<int>(births.size());
    if (births.empty())
    {
        battle->RefreshAvatarLoadedState();
    }
}

void ServerBattleManager::SetCameraState()
{
    const auto* const trigger = FindTrigger("maincamera_position");
    const auto& camera = Services::mainCameraController;
    if (trigger != nullptr && camera)
    {
        camera->SetEnabled(true);
        camera->OnCameraTriggerEntered(&trigger->GetNode(), trigger->ViewType, trigger->Following,
                                       battle->circle.Centre.Get(), trigger->UpdateMode);
    }
}

void ServerBattleManager::SetMPVECameraState()
{
    const auto& camera = Services::mainCameraController;
    const auto* const trigger = FindTrigger("camera_trigger_1");
    if (!camera)
    {
        return;
    }
    camera->MakeFollowTarget();
    camera->Spring = true;
    if (trigger != nullptr)
    {
        camera->FollowingPosSmoothFactor = trigger->FollowingPosSmoothFactor;
        camera->FollowingRotSmoothFactor = trigger->FollowingRotSmoothFactor;
        camera->OnCameraTriggerEntered(nullptr, trigger->ViewType, trigger->Following,
                                       battle->circle.Centre.Get(), trigger->UpdateMode);
    }
}

void ServerBattleManager::StartBattleCountDown()
{
    constexpr float untilFixed = 3;
    isCountDownDue = false;
    _battleStage = BattleStage::BattlingStage;
    ReadyToMPVEBattle();
    if (battle->type == BattleTypes::RPVP)
    {
        UIManager::ShowUIPanel(PanelName::CountDownPanel);
    }
    else
    {
        SetMPVECameraState();
        if (BattleMainUI* ui = BattleMainUI::current.Get())
        {
            ui->PlayNemesisIncomingEffect({});
        }
    }
    CallLater(untilFixed, &FixCamera);
}

void ServerBattleManager::ReadyToMPVEBattle()
{
    if (std::exchange(isMPVEBattleReady, true))
    {
        return;
    }
    const BattleTypes type = battle->type;
    battle->ActorsStartLanding(battle->fighters.players, {}, true);
    battle->ActorsStartLanding(battle->fighters.allies, {}, false);
    if (type == BattleTypes::RPVP)
    {
        battle->ActorsStartLanding(Enemies, {}, false);
    }
    TavNotification::NotificationCenter::GetInstance().PostNotificationToLUA(
        TavNotification::Events::LUA_EVENT_CLOSE_LOADINGPANEL, TavNotification::NotificationCenter::Array());
    BattleMainUI::current = dynamic_cast<BattleMainUI*>(UIManager::GetUI(PanelName::BattleMainUI));
    if (BattleMainUI* ui = BattleMainUI::current.Get())
    {
        ui->RefreshBattleMainUI(type, TavGamePlay::BattleStates::None, false);
        ui->SetSkillButtonsStatus(SkillButton::SkillStatus::None);
    }
    battle->ConfigBattleCampTargetsBySide();
    if (type != BattleTypes::MPVE)
    {
        return;
    }
    battle->PlaceTeamCentre();
    PlaceTeamLocator();
    for (const auto* team : {&battle->fighters.players, &battle->fighters.allies})
    {
        for (const auto& actor : *team)
        {
            const auto* const fighter = dynamic_cast<TavGamePlay::ServerActor*>(actor.Get());
            const auto* const state = fighter != nullptr ? Teams.Find(fighter->OwnerUID()) : nullptr;
            if (state != nullptr)
            {
                actor->GetCircling().TakePlace(state->Pos);
            }
        }
    }
}

void ServerBattleManager::HandleBattleInfoEvents(float serverTime)
{
    if (startHandleBattleEvents)
    {
        if (!IsBattleStart)
        {
            HandleBattleStartJob();
        }
        timeLine.Synchronize(serverTime);
        float& used = battle->GetClock().used;
        if (IsBattleStart && serverTime / 1000 > used + LongestLag &&
            !battle->Is(BattleModules::MPVE_ALLIANCEBOSS)) // that one counts on
        {
            used = serverTime / 1000; // the device has slept, or was late
        }
    }
}

void ServerBattleManager::HandleBattleStartJob()
{
    IsBattleStart = true;
    if (IsReconnecting())
    {
        FollowServersClock();
    }
    battle->GetClock().Start();
    for (const auto& actor : battle->fighters.players)
    {
        if (auto* const fighter = dynamic_cast<TavGamePlay::ServerActor*>(actor.Get());
            fighter != nullptr && !fighter->IsDead())
        {
            fighter->StartUpSkills();
        }
    }
    if (auto* const soul = GetOwnSoul())
    {
        soul->StartUpSkills();
    }
}

void ServerBattleManager::RequestEnterAllianceBattle()
{
    if (IsJoinAllianceBossBattle)
    {
        return;
    }
    const auto& team = Services::player->PlayerTeamIds;
    const auto answered = [self = Engine::Ref(this), now = battleNumber](bool isOk, const Json& data)
    {
        if (!self || self->battleNumber != now)
        {
            return;
        }
        const bool isAccepted = isOk && data["success"] == Json(1);
        self->AllianceBossJoinBattleResult = self->IsJoinAllianceBossBattle = isAccepted;
        TavDaemon::AsyncLoadSceneManager::GetInstance().EndingResourcesLoaded();
        if (!isAccepted)
        {
            // Without an answer nobody knows whether it is over.
            const char* const text = isOk ? "startupConnectUDPResult1" : "reconnect_battle_lost";
            UIManager::Ask({.text = DescriptionFormatter::GetInstance().DescFormat(text),
                            .confirm = [self] { self ? self->ending.Leave(true) : void(); },
                            .hasOneButton = true});
        }
    };
    Services::netWorkConnection->Request(
        "connector.allianceHandler.joinBossBattle",
        Json::Object({{"cid", team.empty() ? 0 : team[0]}, {"missionId", MissionId}, {"diamondRevive", 0}}),
        answered);
}

// Back in a battle that has gone on.

void ServerBattleManager::StartBattleImmediate()
{
    startHandleBattleEvents = true;
    _battleStage = BattleStage::BattlingStage;
    ReadyToMPVEBattle();
    if (battle->type == BattleTypes::MPVE)
    {
        SetMPVECameraState();
        FixCamera();
    }
    HandleBattleInfoEvents(timeLine.GetBattleTime());
    AdjustReconnectingTimeScale();
    NetWorkEventsListener::ExcuteDelayListener();
}

void ServerBattleManager::BattleResumeEnterForeground()
{
    const BattleTypes type = battle->type;
    if (_battleStage != BattleStage::BattlingStage || ending.IsOver() ||
        (type != BattleTypes::MPVE && type != BattleTypes::RPVP))
    {
        return;
    }
    const float away =
        timeLine.GetLeftTimeScaleDuration() + Services::netWorkConnection->GameInBackendDuration * 1000;
    timeLine.StartCatchUp(away, away / 4);
    startHandleBattleEvents = true;
    AdjustReconnectingTimeScale();
}

void ServerBattleManager::AdjustReconnectingTimeScale()
{
    Engine::Time::SetScale(CatchUpScale);
    if (BattleMainUI* ui = BattleMainUI::current.Get())
    {
        ui->SetMaskState(true);
    }
}

/// The others have fought on, for a while that only the server knows.
void ServerBattleManager::FollowServersClock()
{
    if (!battle->Is(BattleModules::MPVE_ALLIANCEBOSS)) // that one counts on
    {
        battle->GetClock().used = timeLine.GetBattleTime() / 1000;
    }
}

void ServerBattleManager::EndCatchUp()
{
    if (IsReconnecting())
    {
        timeLine.EndCatchUp();
        FollowServersClock();
        Engine::Time::SetScale(1);
        if (BattleMainUI* ui = BattleMainUI::current.Get())
        {
            ui->SetMaskState(false);
        }
    }
}

// A replay between players.

void ServerBattleManager::RecieveReportData(const Json& data)
{
    _reportsData = data;
    if (_sceneIsLoaded && _preloadResourcesCallBack)
    {
        PreparePreloadResourcesNext();
    }
}

void ServerBattleManager::InitPVPReport()
{
    MyCamp = 1;
    InitBattleData();
    timeLine.ManagermentBattleReports(_reportsData);
    const int first = timeLine.IsEmpty() ? 0 : timeLine.GetFirstKey();
    const auto* const records = timeLine.Find(first);
    PreloadAvatars(records != nullptr ? *records : std::vector<Json>());
    timeLine.AnalysisBattleReport(first);
}

void ServerBattleManager::ReadyToPVPBattle()
{
    BattleMainUI::current = dynamic_cast<BattleMainUI*>(UIManager::GetUI(PanelName::BattleMainUI));
    if (BattleMainUI* ui = BattleMainUI::current.Get())
    {
        ui->PlayBattleStartEffect({});
    }
    TavGamePlay::ActorList all = battle->fighters.players;
    all.insert(all.end(), Enemies.begin(), Enemies.end());
    const auto start = [this, now = battleNumber](Actor*)
    {
        if (now != battleNumber)
        {
            return;
        }
        battle->GetClock().Start();
        ExcutePVPReport();
        if (BattleMainUI* shown = BattleMainUI::current.Get())
        {
            shown->ShowPVPContaier();
        }
    };
    battle->ActorsStartLanding(all, start, true);
}

void ServerBattleManager::ExcutePVPReport()
{
    StopRoutines(replay);
    StartRoutine(WaitForPlayReport(), replay);
}

Engine::Routine ServerBattleManager::WaitForPlayReport()
{
    constexpr double early = 0.03;
    int last = timeLine.CurrentAnalysisReportKey();
    while (!timeLine.IsEmpty())
    {
        const int next = timeLine.GetFirstKey();
        co_await Engine::WaitSeconds((next - last) * 0.001 - early);
        last = next;
        timeLine.AnalysisBattleReport(next);
    }
    if (!ending.IsOver())
    {
        battle->EndBattle();
    }
}

void ServerBattleManager::SkipPVPBattle()
{
    if (ending.GetResult() != BattleResult::None || ending.IsOver())
    {
        return;
    }
    ending.Hurry();
    StopRoutines(replay);
    if (!timeLine.IsEmpty())
    {
        timeLine.AnalysisBattleReport(timeLine.GetLastKey());
    }
    if (!ending.IsOver())
    {
        battle->EndBattle();
    }
}

} // namespace Client
