#pragma once

#include "client/battle/BattleRunner.h"
#include "client/serverbattle/BattleEnding.h"
#include "client/serverbattle/ReportTimeLine.h"
#include "client/serverbattle/ShownSkillEffects.h"
#include "client/serverbattle/TeamCircling.h"
#include "client/serverbattle/UnfinishedBattle.h"
#include "engine/core/Describe.h"

namespace TavGamePlay
{
class BattleManager;
class ServerTeamSoulActor;
class WarHead;
} // namespace TavGamePlay

namespace Client
{

enum class BattleStage
{
    None,
    LoadingStage,
    BattlingStage
};

struct MemberCamp
{
    int UID = 0;
    int Camp = 0; // 1 attacks, 2 defends
};

/// What one battle changes, thrown away as a whole.
struct ServedBattleData
{
    bool IsBattleStart = false; // its clock runs
    bool IsInRevivingState = false;
    bool startHandleBattleEvents = false;
    bool isMPVEBattleReady = false;
    bool isCountDownDue = false; // told before all was loaded
    float serverDelayTime = 0;   // of the battle's link, as the game server has measured it
    Engine::Json CurrentBattlePlayers;
    std::vector<MemberCamp> AttackCamp;
    std::vector<MemberCamp> DefenseCamp;
    TavGamePlay::ActorList Enemies;
    TeamCircling Teams;
    std::map<int, TavGamePlay::ActorList> teamActors; // by player, like the next
    std::map<int, Engine::Ref<TavGamePlay::ServerTeamSoulActor>> TeamSoulActors;
    std::map<int, Engine::Ref<TavGamePlay::WarHead>> NeedControlBullets;
    /// The game server lets the player's heroes fight the alliance's boss, or they are there already.
    bool AllianceBossJoinBattleResult = false;
    bool IsJoinAllianceBossBattle = false;
};

/// Plays the battles that a battle server decides: from the push that opens one, through loading, count-down
/// and its records, to the end. It computes no outcome; what the player does it only passes on.
///
/// Sources: ServerBattleStart, PlayerCommands, ActorReports (what the records do).
class ServerBattleManager : public TavGamePlay::BattleRunner, public ServedBattleData
{
    DESCRIBED;

public:
    using Json = Engine::Json;
    using Actor = TavGamePlay::Actor;

    ServerBattleManager();

    // The road into a battle.
    void InitBattleData();
    void CreatBattleUDPClient(const Json& data);
    void CreatBattleUDPClientForAllianceBoss(const Json& data, int missionId);
    void ReadyToLoadScene();
    void ReconnectToLoadScene();
    void PreparePreloadResources(std::function<void()> callBackFunc) override;
    void SetupBattleField() override;
    /// Once a frame, with its length in real seconds: who stands there has to be told some time.
    void WaitForField(float seconds);
    void StartBattleCountDown();
    void StartBattleImmediate();
    void BattleResumeEnterForeground();
    void HandleBattleInfoEvents(float serverTime);
    void SyncServerDelayTime(const Json& data);
    /// The player's heroes go to the alliance's boss, unless they are there.
    void RequestEnterAllianceBattle();

    // A replay.
    void RecieveReportData(const Json& data);
    void ReadyToPVPBattle();
    void SkipPVPBattle();
    /// It goes on from where it stands.
    void ExcutePVPReport();

    BattleEnding& GetEnding() { return ending; }
    void EndBattle() override;
    void BattleTimeOut() override { ending.Leave(false); }
    /// Nothing is fought any more.
    void StopFight() { startHandleBattleEvents = IsBattleStart = false; }
    void StopTeams();

    // What the player does.
    void TurnTeam(float angle) override;
    void StopTeam() override;
    bool CanTurnTeam() const override;
    void ReviveActor(Actor& actor) override;
    bool CanReviveNow() const override { return IsBattleStart; }
    void OnClickActorRequest(int actorId) override;
    void ControlBullet(int key, TavGamePlay::WarHead& bullet) override;
    void ChatInAllianceBossBattle(int type);
    /// A player's whole team is put elsewhere.
    void TransferTeam(int uid, float x, float z);

    const TavGamePlay::ActorList& GetEnemies() const override { return Enemies; }
    bool IsReconnecting() const { return timeLine.IsReconnecting(); }
    int GetCampByUid(int uid) const;
    int GetTeamNumberByUID(int uid) const;
    int GetTeamNumber(const Actor& actor) const; // of his player, from 1; 0 for who belongs to none
    std::string GetPlayerName(int teamNumber) const;
    TavGamePlay::ServerTeamSoulActor* GetOwnSoul() const;
    float GetDragSpeed() const;
    int CurrentAnalysisReportKey() const { return timeLine.CurrentAnalysisReportKey(); }
    ReportTimeLine& GetTimeLine() { return timeLine; }
    UnfinishedBattle& GetUnfinished() { return unfinished; }
    BattleStage GetBattleStage() const { return _battleStage; }
    /// The player's, or another one's.
    void StopAroundByTeamUID(int uid) { StopAround(teamActors[uid]); }
    void AdjustActorPosition(int uid);

    int MissionId = 0;
    int MyCamp = 1;
    int AODFlag = 1; // 0: he stands on the other side, and sees the next field mirrored
    float MirrorFlag = 1;

private:
    struct Handler
    {
        const char* name;
        void (ServerBattleManager::*run)(const ReportRecord&);
    };
    static const Handler* FindHandler(int type);

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnFixedStep() override;
    void Execute(const Json& record);
    void HandleMessage(int action, const Json& message);
    void HandleStartupConnectCallBack(const Json& message);
    void HandlePrepareInitialData(const Json& message);
    void HandleBattleReports(const Json& message);
    void OpenLink(const Json& data, const char* room, int linkMission, int missionId);

    void ConfigBattleCamp(const Json& players);
    void DoLoadSceneJob();
    Engine::Routine SyncLoadingProgressWithServer();
    void PreparePreloadResourcesNext();
    void ArrangePreloadResourcesData(const Json& report);
    void ArrangeAllianceBossHeroes();
    void PreloadAvatars(const std::vector<Json>& records);
    void InitReport();
    void InitPVPReport();
    void SetCameraState();
    void SetMPVECameraState();
    void ReadyToMPVEBattle();
    void HandleBattleStartJob();
    void AdjustReconnectingTimeScale();
    void FollowServersClock();
    void EndCatchUp();
    void EnterRoom(const Json& message);
    Engine::Routine WaitForPlayReport();
    void PlaceTeamLocator();
    void StopAround(const TavGamePlay::ActorList& team);

    // Records.
    void InstantiateActor(const ReportRecord& record);
    void Birth(const ServerBattleData::ActorBirthData& birth);
    void BirthTeamSoul(const ServerBattleData::ActorBirthData& birth);
    void ActorDead(const ReportRecord& record);
    void ActorMove(const ReportRecord& record);
    void ActorSimpleMove(const ReportRecord& record);
    void ActorStopMove(const ReportRecord& record);
    void SummonMove(const ReportRecord& record);
    void ActorAroundMove(const ReportRecord& record);
    void ConfigTeamsCenterPos(const ReportRecord& record);
    void ActorReleaseSkill(const ReportRecord& record);
    void ConfirmDefaultTarget(const ReportRecord& record);
    void InstantiateBullets(const ReportRecord& record);
    void ChangeSkillTarget(const ReportRecord& record);
    void ChangeBulletTarget(const ReportRecord& record);
    void ActorStopAttack(const ReportRecord& record);
    void ShowSkillEffect(const ReportRecord& record);
    void HideSkillEffect(const ReportRecord& record);
    void ControlSkillEffect(const ReportRecord& record);
    void ActorAddBuff(const ReportRecord& record);
    void ActorEffectBuff(const ReportRecord& record);
    void ActorDeleteBuff(const ReportRecord& record);
    void UpdateActorHP(const ReportRecord& record);
    void UpdateActorShieldValue(const ReportRecord& record);
    void UpdateCKL(const ReportRecord& record);
    void ImmuneBuff(const ReportRecord& record);
    void EndByRecord(const ReportRecord& record);

    void StartAroundByTeamUID(int uid, const TeamCircling::TeamMoveData& state);

    UnfinishedBattle unfinished;
    ReportTimeLine timeLine;
    BattleEnding ending{*this};
    ShownSkillEffects skillEffects;
    BattleStage _battleStage{};
    Json _serverBattleReport; // what the server has told of the beginning
    Json _reportsData;        // a replay
    bool _sceneIsLoaded = false;
    bool _prepareBattleLoadDataColpleted = false;
    std::function<void()> _preloadResourcesCallBack;
    float untoldField = 0; // seconds for which that has waited
    std::vector<std::pair<int, int>> TeamNumberDic;
    int battleNumber = 0; // counts them
    Engine::Ref<TavGamePlay::BattleManager> battle;
    std::chrono::steady_clock::time_point lastLook; // at the link
};

} // namespace Client
