#include "client/serverbattle/ServerBattleManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/battle/InputManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/playerdata/Player.h"
#include "client/records/Record.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/skills/warheads/WarHead.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Clock.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Client
{

using ServerBattleData::BattleActionTypes;
using TavGamePlay::BattleTypes;
using TavNotification::Events;
using TavNotification::NotificationCenter;

ServerBattleManager::ServerBattleManager() : timeLine([this](const Json& record, int) { Execute(record); }) {}

void ServerBattleManager::OnCreated()
{
    battle = Services::battleManager;
    ServerBattleUDPClient::GetInstance().Handle = [self = Engine::Ref(this)](auto action, const Json& message)
    {
        if (self)
        {
            self->HandleMessage(static_cast<int>(action), message);
        }
    };
}

void ServerBattleManager::InitBattleData()
{
    ++battleNumber;
    StopAllRoutines();
    skillEffects.Clear();
    for (const auto& [uid, soul] : TeamSoulActors)
    {
        if (soul)
        {
            soul->SleepSoul();
        }
    }
    static_cast<ServedBattleData&>(*this) = {};
    timeLine.Reset();
    ending.Reset();
    battle->phase.Enter(TavGamePlay::BattleStates::None);
}

void ServerBattleManager::EndBattle()
{
    EndCatchUp();
    InitBattleData();
    _sceneIsLoaded = _prepareBattleLoadDataColpleted = false;
    _preloadResourcesCallBack = nullptr;
    _battleStage = BattleStage::None;
    _serverBattleReport = _reportsData = {};
    ServerBattleUDPClient::GetInstance().ExpectNothing();
    battle->GetClock().Stop();
}

void ServerBattleManager::OnFrame()
{
    // With nobody to fight the server may have nothing to say.
    const bool isFighting =
        IsBattleStart && (std::ranges::any_of(battle->fighters.players, TavGamePlay::IsLiving) ||
                          std::ranges::any_of(battle->fighters.allies, TavGamePlay::IsLiving));
    // A run may make its own time, a test too; the server lives in the real one.
    const auto now = std::chrono::steady_clock::now();
    const float passed = std::chrono::duration<float>(now - std::exchange(lastLook, now)).count();
    ServerBattleUDPClient::GetInstance().CheckSilence(passed, isFighting || ending.IsWaitingForLastBlows());
    WaitForField(passed);
    ending.WaitForLastBlows(passed);
    if (isCountDownDue && _battleStage == BattleStage::LoadingStage &&
        TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentProgress >= 1)
    {
        StartBattleCountDown();
    }
}

/// Nothing else ends a loading screen that waits for a word that never comes.
void ServerBattleManager::WaitForField(float seconds)
{
    constexpr float longest = 30;
    constexpr float longestFrame = 1; // beyond it the game was away
    untoldField = _preloadResourcesCallBack ? untoldField + std::min(seconds, longestFrame) : 0;
    if (untoldField >= longest)
    {
        Engine::Log::Error("nobody tells how the battle begins");
        ServerBattleUDPClient::GetInstance().GiveUp();
    }
}

/// The link outlives the world: left open, it would call the next one's fights off.
void ServerBattleManager::OnDestroyed()
{
    ServerBattleUDPClient::GetInstance().DisConnect();
}

void ServerBattleManager::OnFixedStep()
{
    const BattleTypes type = battle->type;
    if (!IsBattleStart || (type != BattleTypes::MPVE && type != BattleTypes::RPVP))
    {
        return;
    }
    if (timeLine.RefreshBattleTickTimer(Engine::Time::FixedDelta * 1000))
    {
        EndCatchUp();
        if (battle->Is(TavGamePlay::BattleModules::MPVE_ALLIANCEBOSS) && !ending.IsOver())
        {
            RequestEnterAllianceBattle();
        }
    }
    if (IsBattleStart && type == BattleTypes::MPVE && battle->circle.boss)
    {
        Teams.RefreshCenterLocatorPos(battle->circle.boss->GetNode().GetPosition(), battle->circle.Radius);
        PlaceTeamLocator();
    }
}

// What the battle server says.

void ServerBattleManager::HandleMessage(int action, const Json& message)
{
    using Action = ServerBattleUDPClient::BattleAction;
    const auto tell = [&message](int event)
    { NotificationCenter::GetInstance().PostNotificationToLUA(event, NotificationCenter::Array(message)); };
    switch (static_cast<Action>(action))
    {
    case Action::StartupConnect:
        EnterRoom(message);
        break;
    case Action::LoadingProgress:
        tell(Events::LUA_EVENT_REFRESH_LOADING_PROGRESS);
        break;
    case Action::CountDown:
        isCountDownDue = true;
        break;
    case Action::BattleReport:
        HandleBattleReports(message);
        break;
    case Action::UpdateBossHP:
        tell(Events::LUA_EVENT_REFRESH_BOSS_INFO);
        break;
    case Action::AllianceBossMsg:
        tell(Events::LUA_EVENT_ALLIANCE_BOSS_MSG);
        break;
    case Action::PrepareInitialData:
        HandlePrepareInitialData(message);
        break;
    default:
        break;
    }
}

/// Into a battle of which this build doesn't know the level nobody comes, and he is told.
void ServerBattleManager::EnterRoom(const Json& message)
{
    const bool isIdle = battle->type == BattleTypes::None;
    if (!Engine::Guard("a battle's room", [&] { HandleStartupConnectCallBack(message); }) && isIdle)
    {
        ServerBattleUDPClient::GetInstance().GiveUp();
    }
}

void ServerBattleManager::HandleStartupConnectCallBack(const Json& message)
{
    constexpr int lastRefusal = 4; // what any later one is, too
    const int result = message["res"].AsInt();
    if (result != 0)
    {
        const int reason = result > 0 && result < lastRefusal ? result : lastRefusal;
        UIManager::ShowTextTip(DescriptionFormatter::GetInstance().DescFormat(
            Engine::Concat("startupConnectUDPResult", reason)));
        return;
    }
    const auto stage = static_cast<BattleStage>(message["areaStage"].AsInt());
    if (_serverBattleReport.IsNull())
    {
        _serverBattleReport = message;
    }
    else if (message.Has("startPlayTime"))
    {
        _serverBattleReport.Set("startPlayTime", message["startPlayTime"]);
    }
    stage == BattleStage::LoadingStage ? ReadyToLoadScene() : ReconnectToLoadScene();
}

void ServerBattleManager::HandlePrepareInitialData(const Json& message)
{
    const Json report = message["report"];
    if (_serverBattleReport.IsNull())
    {
        _serverBattleReport = Json::Object();
    }
    if (!_serverBattleReport["report"].IsObject())
    {
        _serverBattleReport.Set("report", Json::Object());
    }
    Json stored = _serverBattleReport["report"];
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
        isComplete |=
            records.At(0).At(1) == Json(static_cast<int>(BattleActionTypes::PrepareInitialDataComplete));
    }
    if (!isComplete || std::exchange(_prepareBattleLoadDataColpleted, true))
    {
        return;
    }
    if (_sceneIsLoaded)
    {
        PreparePreloadResourcesNext();
    }
}

void ServerBattleManager::HandleBattleReports(const Json& message)
{
    const Json report = message["report"];
    const int now = battleNumber;
    timeLine.ManagermentBattleReports(report);
    isCountDownDue |= _battleStage == BattleStage::LoadingStage; // if nobody has told, it is over
    for (const auto& [key, records] : report.Members())
    {
        const auto time = Engine::ParseInt(key);
        if (time && now == battleNumber)
        {
            HandleBattleInfoEvents(static_cast<float>(*time));
        }
    }
}

void ServerBattleManager::SyncServerDelayTime(const Json& data)
{
    serverDelayTime = static_cast<float>(data["delay"].AsNumber());
}

// Who takes part.

int ServerBattleManager::GetCampByUid(int uid) const
{
    for (const auto* camp : {&AttackCamp, &DefenseCamp})
    {
        const auto found = std::ranges::find(*camp, uid, &MemberCamp::UID);
        if (found != camp->end())
        {
            return found->Camp;
        }
    }
    return 0;
}

int ServerBattleManager::GetTeamNumberByUID(int uid) const
{
    const int* const number = FindKey(TeamNumberDic, uid);
    return number != nullptr ? *number : 0;
}

int ServerBattleManager::GetTeamNumber(const Actor& actor) const
{
    const auto* const fighter = dynamic_cast<const TavGamePlay::ServerActor*>(&actor);
    return fighter != nullptr ? GetTeamNumberByUID(fighter->OwnerUID()) : 0;
}

std::string ServerBattleManager::GetPlayerName(int teamNumber) const
{
    const Json name = CurrentBattlePlayers.At(static_cast<size_t>(std::max(teamNumber, 1) - 1))["roleName"];
    return name.IsText() ? name.AsText() : "";
}

TavGamePlay::ServerTeamSoulActor* ServerBattleManager::GetOwnSoul() const
{
    const auto found = TeamSoulActors.find(Player::GetOwnUid());
    return found != TeamSoulActors.end() ? found->second.Get() : nullptr;
}

float ServerBattleManager::GetDragSpeed() const
{
    const auto& input = TavDaemon::InputManager::Instance;
    return input ? input->TeamMoveSpeed : 0;
}

} // namespace Client

DESCRIBE_ENUM(Client::BattleStage, None, LoadingStage, BattlingStage)

DESCRIBE_ENUM(Client::BattleResult, None, Attack_Win, Defense_Win, Time_Out)

DESCRIBE(Client::MemberCamp)
{
    Field("UID", &Self::UID);
    Field("Camp", &Self::Camp);
}

DESCRIBE(Client::ServerBattleManager, Engine::Component)
{
    Property(
        "BattleStage", &Self::GetBattleStage,
        +[](Self& self, Client::BattleStage stage) { self._battleStage = stage; });
    Property(
        "BattleResult", +[](Self& self) { return self.ending.GetResult(); },
        +[](Self& self, Client::BattleResult result) { self.ending.SetResult(result); });
    Field("AttackCamp", &Self::AttackCamp);
    Field("DefenseCamp", &Self::DefenseCamp);
    Property(
        "Enemies", +[](Self& self) { return self.Enemies; });
    Property(
        "MirrorFlag", +[](Self& self) { return self.MirrorFlag; });
    Field("MissionId", &Self::MissionId);
    Field("IsBattleStart", &Self::IsBattleStart);
    Field("CurrentBattlePlayers", &Self::CurrentBattlePlayers);
    Field("MyCamp", &Self::MyCamp);
    Field("AODFlag", &Self::AODFlag);
    Field("IsInRevivingState", &Self::IsInRevivingState);
    Field("AllianceBossJoinBattleResult", &Self::AllianceBossJoinBattleResult);
    Field("IsJoinAllianceBossBattle", &Self::IsJoinAllianceBossBattle);
    Property("IsReconnecting", &Self::IsReconnecting);
    Method("InitBattleData", &Self::InitBattleData);
    Method("CreatBattleUDPClient", &Self::CreatBattleUDPClient);
    Method("ReadyToLoadScene", &Self::ReadyToLoadScene);
    Method("ReconnectToLoadScene", &Self::ReconnectToLoadScene);
    Method("StartBattleCountDown", &Self::StartBattleCountDown);
    Method("StartBattleImmediate", &Self::StartBattleImmediate);
    Method("ReadyToPVPBattle", &Self::ReadyToPVPBattle);
    Method("BattleResumeEnterForeground", &Self::BattleResumeEnterForeground);
    Method("SyncServerDelayTime", &Self::SyncServerDelayTime);
    Method(
        "ExcuteBattleEndReport", +[](Self& self, const Engine::Json& record) { self.ending.End(record); });
    Method("HandleBattleInfoEvents", &Self::HandleBattleInfoEvents);
    Method(
        "ManagermentBattleReports",
        +[](Self& self, const Engine::Json& report) { self.GetTimeLine().ManagermentBattleReports(report); });
    Method(
        "AnalysisBattleReport", +[](Self& self, int key) { self.GetTimeLine().AnalysisBattleReport(key); });
    Method(
        "ArrangementReportKey",
        +[](Self& self, int key) { return self.GetTimeLine().ArrangementReportKey(key); });
    Method(
        "DeleteInvalidMoveEvents", +[](Self& self, int key, const Engine::Json& records)
                                   { self.GetTimeLine().DeleteInvalidMoveEvents(key, records); });
    Method("MoveTeamInBattleModeB", &Self::TurnTeam);
    Method("StopMoveTeamInModeB", &Self::StopTeam);
    Method("StopAroundByTeamUID", &Self::StopAroundByTeamUID);
    Method("AdjustActorPosition", &Self::AdjustActorPosition);
    Method(
        "ReviveActor",
        +[](Self& self, int cid)
        {
            if (auto* const actor = self.battle->fighters.Find(cid))
            {
                self.ReviveActor(*actor);
            }
        });
    Method(
        "AllianceBossEnd", +[](Self& self) { self.ending.Leave(true); });
    Method("RequestEnterAllianceBattle", &Self::RequestEnterAllianceBattle);
    Method("RecieveReportData", &Self::RecieveReportData);
    Method("SkipPVPBattle", &Self::SkipPVPBattle);
    Method("EndBattle", &Self::EndBattle);
    Method("ChatInAllianceBossBattle", &Self::ChatInAllianceBossBattle);
    Method("OnClickActorRequest", &Self::OnClickActorRequest);
    Method("GetCampByUid", &Self::GetCampByUid);
    Method("GetTeamNumberByUID", &Self::GetTeamNumberByUID);
    Method("CurrentAnalysisReportKey", &Self::CurrentAnalysisReportKey);
    Method(
        "QuitAllianceBossBattle", +[](Self& self, bool needRequest) { self.ending.Leave(needRequest); });
    Method("CreatBattleUDPClientForAllianceBoss", &Self::CreatBattleUDPClientForAllianceBoss);

    // How the battle stands.
    Field("ServerBattleReport", &Self::_serverBattleReport);
    Field("TeamNumberDic", &Self::TeamNumberDic);
    Field("TeamSoulActors", &Self::TeamSoulActors);
    Field("NeedControlBullets", &Self::NeedControlBullets);
    Property(
        "AllianceMovingState", +[](Self& self) { return self.Teams.GetAll(); });
    Property(
        "AllActorsData",
        +[](Self& self)
        {
            std::map<int, Client::ServerBattleData::ActorBirthData> births;
            for (const auto& [id, actor] : self.battle->fighters.all)
            {
                if (const auto* fighter = dynamic_cast<const TavGamePlay::ServerActor*>(actor.Get()))
                {
                    births[id] = fighter->GetBirthData();
                }
            }
            return births;
        });
    Property(
        "BattleReports", +[](Self& self) { return self.timeLine.GetReport(); });
    Property(
        "NeedControlEffects", +[](Self& self) { return self.skillEffects.GetAwaitingControls(); });
    Method(
        "StartAroundByTeamUID", +[](Self& self, int uid, const Client::ServerBattleData::TeamMoveData& state)
                                { self.StartAroundByTeamUID(uid, state); });
    Method(
        "SetTeamLocatorMoveState",
        +[](Self& self, int uid, bool isMoving, float speed) { self.Teams.SetMoving(uid, isMoving, speed); });

    // The road into a battle.
    Method("PreparePreloadResources", &Self::PreparePreloadResources);
    Method("SetupBattleField", &Self::SetupBattleField);
    Method(
        "RefreshMultiPlayersLoadingProgress",
        +[](Self& self, const Engine::Json& message)
        {
            self.HandleMessage(static_cast<int>(Client::ServerBattleUDPClient::BattleAction::LoadingProgress),
                               message);
        });
    // The battle's field does by itself what these two were for.
    Method(
        "InitMPVEAllianceBossReport", +[](Self&) {});
    Method(
        "PreloadAllianceBoss", +[](Self&) {});

    // The end, and what the player does.
    Method(
        "ShowEndBattlePanel", +[](Self& self) { self.ending.ShowPanel(); });
    Method(
        "ReadyToShowEndBattlePanel", +[](Self& self) { self.ending.ReadyToShowPanel(); });
    Method(
        "RequestQuitAllianceBossBattle", +[](Self& self) { self.ending.RequestToLeave(); });
    Method("ExcutePVPReport", &Self::ExcutePVPReport);
    Method(
        "PlayerTeamStopAround", +[](Self& self) { self.StopAround(self.battle->fighters.players); });
    Method("AllActorsStopMoveAround", &Self::StopTeams);
}
