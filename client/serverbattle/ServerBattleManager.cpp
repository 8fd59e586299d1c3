/*
 * Turns what the battle server says into the course of one battle and shows that battle to
 * scripts. Messages of the link are sorted by action: some go on as notifications, some to the
 * loading part, and reports go into the time line, whose records the field then carries out. The
 * frame watches the link, the loading and the ending in real time, while the fixed step moves the
 * time line forward. Both lean on flags that are thrown away together when a battle is forgotten,
 * and on a running number by which late work notices that its battle is gone. The rest is the
 * table of names by which scripts reach the manager and its parts.
 */
#include "client/serverbattle/ServerBattleManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/net/NetWorkEventsListener.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/script/Parts.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/skills/warheads/WarHead.h"
#include "engine/core/Clock.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Time.h"

namespace Client
{

using ServerBattleData::BattleActionTypes;
using TavGamePlay::BattleTypes;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

/// Scripts have it from BattleReports, where it is a member's name.
int ToMoment(const std::string& key)
{
    // "1500" becomes the moment 1500. Text that is no whole number throws instead of falling back
    // to 0, because 0 is a real moment: the one whose births are played first.
    const auto moment = Engine::ParseInt(key);
    if (!moment)
    {
        throw std::invalid_argument(Engine::Concat("\"", key, "\" is no moment of a battle"));
    }
    return *moment;
}

} // namespace

// The time line plays a record by handing it to the field. It is built before the field, as the
// order of the members has it, so the function may keep only this and must not be called before
// the constructor is through.
ServerBattleManager::ServerBattleManager()
    : timeLine([this](const Json& record, int) { field.Execute(record); })
{
}

void ServerBattleManager::OnCreated()
{
    battle = Services::battleManager;
    // The link is a singleton and can still speak when this component is gone, so the handler
    // holds a Ref and looks at it before each message.
    ServerBattleUDPClient::GetInstance().Handle = [self = Engine::Ref(this)](auto action, const Json& message)
    {
        if (self)
        {
            self->HandleMessage(static_cast<int>(action), message);
        }
    };
}

// Brings the manager back to the state before any battle. The loading part, MissionId and the link
// are left alone, so a replay can still fetch its report from the loading part afterwards.
void ServerBattleManager::InitBattleData()
{
    // Work that waits, such as a landing or a request to the game server, keeps the number it
    // began with and gives up when the two differ. Counting first makes all of it out of date
    // before anything is reset.
    ++battleNumber;
    // The routine of a replay reads the time line, so it is stopped before the time line is
    // emptied.
    StopAllRoutines();
    field.Reset();
    sides.Reset();
    // Assigns only the base part, so every flag in ServedBattleData returns to its default. A new
    // flag that belongs to one battle needs no line here if it is declared there.
    static_cast<ServedBattleData&>(*this) = {};
    timeLine.Reset();
    ending.Reset();
    battle->phase.Enter(TavGamePlay::BattleStates::None);
}

void ServerBattleManager::EndBattle()
{
    // Must come before the reset: it asks the time line whether a catch-up is running, and only
    // then sets the time scale back to 1 and takes the mask off the interface.
    EndCatchUp();
    InitBattleData();
    loading.End();
    ServerBattleUDPClient::GetInstance().ExpectNothing();
    battle->GetClock().Stop();
}

// Runs the waits that must go on in real time, then starts a count-down that had to wait for the
// scene.
void ServerBattleManager::OnFrame()
{
    // With nobody to fight the server may have nothing to say.
    const bool isFighting =
        IsBattleStart && (std::ranges::any_of(battle->fighters.players, TavGamePlay::IsLiving) ||
                          std::ranges::any_of(battle->fighters.allies, TavGamePlay::IsLiving));
    // A run may make its own time, a test too; the server lives in the real one.
    const auto now = std::chrono::steady_clock::now();
    // The exchange stores this look and gives back the one before: looks at 10.00 and 10.25
    // seconds make 0.25, even while a catch-up runs the game at four times its speed.
    const float passed = std::chrono::duration<float>(now - std::exchange(lastLook, now)).count();
    // Silence is judged while somebody on the player's side lives in a running battle, and also
    // while the last blows are awaited, when the battle's own flag may be down already.
    ServerBattleUDPClient::GetInstance().CheckSilence(passed, isFighting || ending.IsWaitingForLastBlows());
    loading.WaitForField(passed);
    ending.WaitForLastBlows(passed);
    // Until the scene is complete, isCountDownDue simply stays set and is looked at again in the
    // next frame.
    if (TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentProgress < 1)
    {
        return;
    }
    NetWorkEventsListener::ExcuteDelayListener(); // a match that was over before he was there, or home
    // Both conditions are needed: the server may call the count-down before the stage is reached,
    // and StartBattleCountDown leaves the stage and clears the flag, so it runs once.
    if (isCountDownDue && loading.Is(BattleStage::LoadingStage))
    {
        StartBattleCountDown();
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
    // Replays of type PVP are not moved on here; their routine waits from moment to moment by
    // itself.
    if (!IsBattleStart || (type != BattleTypes::MPVE && type != BattleTypes::RPVP))
    {
        return;
    }
    // The time line counts in milliseconds, the engine in seconds: a step of 0.02 would go in as
    // 20. When the answer is true, a running catch-up ends, and in a battle that can be joined the
    // player's heroes are sent in.
    if (timeLine.RefreshBattleTickTimer(Engine::Time::FixedDelta * 1000))
    {
        EndCatchUp();
        if (battle->CanBeJoined() && !ending.IsOver())
        {
            RequestEnterAllianceBattle();
        }
    }
    // Asked a second time because the step above may have ended the battle, and StopFight clears
    // the flag.
    if (IsBattleStart && type == BattleTypes::MPVE)
    {
        field.GoOn();
    }
}

// What the battle server says.

void ServerBattleManager::HandleMessage(int action, const Json& message)
{
    using Action = ServerBattleUDPClient::BattleAction;
    // Listeners get the whole message as the one argument of the event.
    const auto tell = [&message](int event)
    { NotificationCenter::GetInstance().Announce(event, NotificationCenter::Array(message)); };
    switch (static_cast<Action>(action))
    {
    case Action::StartupConnect:
        loading.EnterRoom(message);
        break;
    case Action::LoadingProgress:
        tell(Events::LUA_EVENT_REFRESH_LOADING_PROGRESS);
        break;
    case Action::CountDown:
        // Only noted here. OnFrame starts the count-down once the scene is there, since fighters
        // cannot land in a field that is still loading.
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
        loading.HandlePrepareInitialData(message);
        break;
    // An action without a case is passed over without an error.
    default:
        break;
    }
}

// Files the whole report first and then tells the battle each of its times, so that the records
// are in place when the clock moves.
void ServerBattleManager::HandleBattleReports(const Json& message)
{
    const Json report = message["report"];
    // Handling a time can bring the battle to its end and reset everything. The remaining times of
    // this report would then fall into the next battle, so they are dropped once the number has
    // changed.
    const int now = battleNumber;
    timeLine.ManagermentBattleReports(report);
    isCountDownDue |= loading.Is(BattleStage::LoadingStage); // if nobody has told, it is over
    for (const auto& [key, records] : report.Members())
    {
        // The keys are server times in milliseconds, written as text. One that is no number is
        // skipped here, where ToMoment would throw.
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

} // namespace Client

DESCRIBE_ENUM(Client::BattleStage, None, LoadingStage, BattlingStage)

DESCRIBE_ENUM(Client::BattleResult, None, Attack_Win, Defense_Win, Time_Out)

DESCRIBE(Client::MemberCamp)
{
    Field("UID", &Self::UID);
    Field("Camp", &Self::Camp);
}

// What scripts can read and call. Much of the state lives in the parts, so many entries are small
// functions that pass on to one; the names are what scripts use and may differ from the method
// behind them, as MoveTeamInBattleModeB does from TurnTeam.
DESCRIBE(Client::ServerBattleManager, Engine::Component)
{
    // The plus turns a lambda without captures into a plain function pointer. Such a lambda cannot
    // capture, which is why the manager comes in as self.
    Property(
        "BattleStage", +[](Self& self) { return self.loading.GetStage(); },
        +[](Self& self, Client::BattleStage stage) { self.loading.SetStage(stage); });
    Property(
        "BattleResult", +[](Self& self) { return self.ending.GetResult(); },
        +[](Self& self, Client::BattleResult result) { self.ending.SetResult(result); });
    KEPT_LIST("AttackCamp", sides.GetPlayers().attackers);
    KEPT_LIST("DefenseCamp", sides.GetPlayers().defenders);
    KEPT_LIST("Enemies", field.GetEnemies());
    Property(
        "MirrorFlag", +[](Self& self) { return self.sides.MirrorFlag; });
    Field("MissionId", &Self::MissionId);
    Field("IsBattleStart", &Self::IsBattleStart);
    Property(
        "CurrentBattlePlayers", +[](Self& self) { return self.sides.GetPlayers().players; },
        +[](Self& self, const Engine::Json& players) { self.sides.GetPlayers().players = players; });
    Property(
        "MyCamp", +[](Self& self) { return self.sides.MyCamp; },
        +[](Self& self, int camp) { self.sides.MyCamp = camp; });
    Property(
        "AODFlag", +[](Self& self) { return self.sides.AODFlag; },
        +[](Self& self, int flag) { self.sides.AODFlag = flag; });
    Field("IsInRevivingState", &Self::IsInRevivingState);
    Field("AllianceBossJoinBattleResult", &Self::AllianceBossJoinBattleResult);
    Field("IsJoinAllianceBossBattle", &Self::IsJoinAllianceBossBattle);
    // Has no setter: scripts may ask, but the time line alone decides it.
    Property("IsReconnecting", &Self::IsReconnecting);
    Method("InitBattleData", &Self::InitBattleData);
    Method("CreatBattleUDPClient", &Self::CreatBattleUDPClient);
    Method(
        "ReadyToLoadScene", +[](Self& self) { self.loading.ReadyToLoadScene(); });
    Method(
        "ReconnectToLoadScene", +[](Self& self) { self.loading.ReconnectToLoadScene(); });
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
    // The same call for a moment that comes as text, because scripts walk over the report by its
    // member names. Text that is no number throws.
    Method(
        "AnalysisBattleReport", +[](Self& self, const std::string& key)
                                { self.GetTimeLine().AnalysisBattleReport(Client::ToMoment(key)); });
    Method(
        "ArrangementReportKey",
        +[](Self& self, int key) { return self.GetTimeLine().ArrangementReportKey(key); });
    // Answers in the kind it was asked in: a text key gets text back, so a script can use it as a
    // member's name again.
    Method(
        "ArrangementReportKey",
        +[](Self& self, const std::string& key)
        { return Engine::ToText(self.GetTimeLine().ArrangementReportKey(Client::ToMoment(key))); });
    Method(
        "DeleteInvalidMoveEvents", +[](Self& self, int key, const Engine::Json& records)
                                   { self.GetTimeLine().DeleteInvalidMoveEvents(key, records); });
    Method(
        "DeleteInvalidMoveEvents",
        +[](Self& self, const std::string& key, const Engine::Json& records)
        { self.GetTimeLine().DeleteInvalidMoveEvents(Client::ToMoment(key), records); });
    Method("MoveTeamInBattleModeB", &Self::TurnTeam);
    Method("StopMoveTeamInModeB", &Self::StopTeam);
    Method(
        "StopAroundByTeamUID", +[](Self& self, int uid) { self.field.StopAroundByTeamUID(uid); });
    Method(
        "AdjustActorPosition", +[](Self& self, int uid) { self.field.AdjustActorPosition(uid); });
    Method(
        "ReviveActor",
        +[](Self& self, int cid)
        {
            // An id that belongs to no fighter does nothing.
            if (auto* const actor = self.battle->fighters.Find(cid))
            {
                self.ReviveActor(*actor);
            }
        });
    Method(
        "AllianceBossEnd", +[](Self& self) { self.ending.Leave(true); });
    Method("RequestEnterAllianceBattle", &Self::RequestEnterAllianceBattle);
    Method(
        "RecieveReportData",
        +[](Self& self, const Engine::Json& data) { self.loading.RecieveReportData(data); });
    Method("SkipPVPBattle", &Self::SkipPVPBattle);
    Method("EndBattle", &Self::EndBattle);
    Method("ChatInAllianceBossBattle", &Self::ChatInAllianceBossBattle);
    Method("OnClickActorRequest", &Self::OnClickActorRequest);
    Method(
        "GetCampByUid", +[](Self& self, int uid) { return self.sides.GetCampByUid(uid); });
    Method(
        "GetTeamNumberByUID", +[](Self& self, int uid) { return self.sides.GetTeamNumberByUID(uid); });
    Method("CurrentAnalysisReportKey", &Self::CurrentAnalysisReportKey);
    Method(
        "QuitAllianceBossBattle", +[](Self& self, bool needRequest) { self.ending.Leave(needRequest); });
    Method("CreatBattleUDPClientForAllianceBoss", &Self::CreatBattleUDPClientForAllianceBoss);

    // How the battle stands.
    Property(
        "ServerBattleReport", +[](Self& self) { return self.loading.GetTold(); },
        +[](Self& self, const Engine::Json& told) { self.loading.SetTold(told); });
    KEPT_LIST("TeamNumberDic", sides.GetTeamNumbers());
    KEPT_LIST("TeamSoulActors", field.GetSouls());
    KEPT_LIST("NeedControlBullets", field.GetBullets());
    KEPT_LIST("AllianceMovingState", field.GetTeams().GetAll());
    Property(
        "AllActorsData",
        +[](Self& self)
        {
            // Built anew at each reading, so changing the result changes no fighter. Actors that
            // are not ServerActor are left out, as they have no birth data.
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
    KEPT_LIST("NeedControlEffects", field.GetSkillEffects().GetAwaitingControls());
    Method(
        "StartAroundByTeamUID", +[](Self& self, int uid, const Client::ServerBattleData::TeamMoveData& state)
                                { self.field.StartAroundByTeamUID(uid, state); });
    Method(
        "SetTeamLocatorMoveState", +[](Self& self, int uid, bool isMoving, float speed)
                                   { self.field.GetTeams().SetMoving(uid, isMoving, speed); });

    // The road into a battle.
    Method("PreparePreloadResources", &Self::PreparePreloadResources);
    Method("SetupBattleField", &Self::SetupBattleField);
    Method(
        "RefreshMultiPlayersLoadingProgress",
        +[](Self& self, const Engine::Json& message)
        {
            // Takes the same way as a message from the link, so listeners cannot tell the two
            // apart.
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
        "PlayerTeamStopAround", +[](Self& self) { self.field.StopAround(self.battle->fighters.players); });
    Method(
        "AllActorsStopMoveAround", +[](Self& self) { self.field.StopTeams(); });
}
