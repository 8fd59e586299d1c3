#pragma once

#include "client/battle/BattleRunner.h"
#include "client/serverbattle/BattleEnding.h"
#include "client/serverbattle/BattleSides.h"
#include "client/serverbattle/ReportTimeLine.h"
#include "client/serverbattle/ServedField.h"
#include "client/serverbattle/ServedLoading.h"
#include "client/serverbattle/UnfinishedBattle.h"
#include "engine/core/Describe.h"

namespace TavGamePlay
{
class BattleManager;
} // namespace TavGamePlay

namespace Client
{

/// What one battle changes, thrown away as a whole.
struct ServedBattleData
{
    bool IsBattleStart = false; // its clock runs
    bool IsInRevivingState = false;
    bool startHandleBattleEvents = false;
    bool isMPVEBattleReady = false;
    bool isCountDownDue = false; // told before all was loaded
    float serverDelayTime = 0;   // of the battle's link, as the game server has measured it
    /// The game server lets the player's heroes fight the alliance's boss, or they are there already.
    bool AllianceBossJoinBattleResult = false;
    bool IsJoinAllianceBossBattle = false;
};

/// Plays the battles that a battle server decides: from the push that opens one, through loading, count-down
/// and its records, to the end. It computes no outcome; what the player does it only passes on. Each subject
/// has a part of its own.
///
/// Sources: ServerBattleStart (from the count-down on, with returns and replays), PlayerCommands.
class ServerBattleManager : public TavGamePlay::BattleRunner, public ServedBattleData
{
    DESCRIBED;

public:
    using Json = Engine::Json;
    using Actor = TavGamePlay::Actor;

    ServerBattleManager();

    // Its parts.
    BattleSides& GetSides() { return sides; }       // who plays, and where
    ServedLoading& GetLoading() { return loading; } // until everybody can be born
    ReportTimeLine& GetTimeLine() { return timeLine; }
    ServedField& GetField() { return field; } // who fights, and what the records do
    BattleEnding& GetEnding() { return ending; }
    UnfinishedBattle& GetUnfinished() { return unfinished; }

    // The road into a battle.
    void InitBattleData();
    void CreatBattleUDPClient(const Json& data);
    void CreatBattleUDPClientForAllianceBoss(const Json& data, int missionId);
    void PreparePreloadResources(std::function<void()> callBackFunc) override
    {
        loading.PreparePreloadResources(std::move(callBackFunc));
    }
    void SetupBattleField() override;
    void StartBattleCountDown();
    void StartBattleImmediate();
    void BattleResumeEnterForeground();
    void HandleBattleInfoEvents(float serverTime);
    void SyncServerDelayTime(const Json& data);
    /// The player's heroes go to the alliance's boss, unless they are there.
    void RequestEnterAllianceBattle();

    // A replay.
    void ReadyToPVPBattle();
    void SkipPVPBattle();
    /// It goes on from where it stands.
    void ExcutePVPReport();

    void EndBattle() override;
    void BattleTimeOut() override { ending.Leave(false); }
    /// Nothing is fought any more.
    void StopFight() { startHandleBattleEvents = IsBattleStart = false; }

    // What the player does.
    void TurnTeam(float angle) override;
    void StopTeam() override;
    bool CanTurnTeam() const override;
    void ReviveActor(Actor& actor) override;
    bool CanReviveNow() const override { return IsBattleStart; }
    void OnClickActorRequest(int actorId) override;
    void ControlBullet(int key, TavGamePlay::WarHead& bullet) override;
    void ChatInAllianceBossBattle(int type);

    const TavGamePlay::ActorList& GetEnemies() const override { return field.GetEnemies(); }
    bool IsReconnecting() const { return timeLine.IsReconnecting(); }
    int CurrentAnalysisReportKey() const { return timeLine.CurrentAnalysisReportKey(); }

    // For whoever shows it.
    int GetTeamNumber(const Actor& actor) const { return field.GetTeamNumber(actor); }
    std::string GetPlayerName(int teamNumber) const { return sides.GetPlayerName(teamNumber); }
    TavGamePlay::ServerTeamSoulActor* GetOwnSoul() const { return field.GetOwnSoul(); }

    int MissionId = 0;

private:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnFixedStep() override;
    void HandleMessage(int action, const Json& message);
    void HandleBattleReports(const Json& message);
    void OpenLink(const Json& data, const char* room, int linkMission, int missionId);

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
    Engine::Routine WaitForPlayReport();

    BattleSides sides;
    ServedLoading loading{*this};
    ReportTimeLine timeLine;
    BattleEnding ending{*this};
    ServedField field{sides, ending};
    UnfinishedBattle unfinished;
    int battleNumber = 0; // counts them
    Engine::Ref<TavGamePlay::BattleManager> battle;
    std::chrono::steady_clock::time_point lastLook; // at the link
};

} // namespace Client
