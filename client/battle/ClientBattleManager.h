#pragma once

#include "client/battle/BattleRunner.h"
#include "client/battle/ClientBattleData.h"
#include "client/records/BattleTypes.h"
#include "client/records/HeroEnums.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"

namespace Client
{
class Hero;
struct WayPoint;
} // namespace Client

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

class Battle;
class BattleCourse;
class BattleField;
class BattleManager;
class BattleReport;
class CirclingTeam;
class FighterBirths;
class HeroRoster;
class MapTasks;
class ResultSender;
class WaveDirector;
struct BaseTemplates;

/// Runs the battles that are simulated on the device: sections in which the team walks a path and then fights
/// what waits at its end.
///
/// The work is done by parts, which are thrown away with the battle: BattleField, FighterBirths,
/// WaveDirector, BattleCourse, CirclingTeam, MapTasks, ResultSender, BattleReport. What is left of it here
/// goes by theme: TeachMode.
class ClientBattleManager : public BattleRunner, public ClientBattleData
{
    DESCRIBED; // in forscripts/BattleManager.cpp

public:
    using Side = Client::BattleSide;

    ClientBattleManager();
    ~ClientBattleManager() override;

    // What scripts say of the coming battle; no reset takes it away.
    int CurrentLevelId = 0;
    void InitMapLevelInfo(int levelId) { CurrentLevelId = levelId; }
    int CrusadeGridID = 0;
    BattleModules CrusadeModule{};
    int BigSecretNodeID = 0;
    Engine::Json ArenaEnemyData;
    std::vector<int> PVPSimulatorEnemyIds;
    std::vector<int> PVPSimulatorHostageCids;
    std::vector<std::vector<int>> PVPSimulatorPlayerPositionCIds = std::vector<std::vector<int>>(4);
    std::vector<std::vector<int>> PVPSimulatorEnemyPositionCIds = std::vector<std::vector<int>>(4);
    /// Monsters that fight in the place of the player's team, once.
    void SetExperienceCards(std::vector<int> monsterIds) { experienceCards = std::move(monsterIds); }

    bool IsInTeachGuide = false;

    // Preparation, by the BattleManager.
    void PreparePreloadResources(std::function<void()> callBackFunc) override;
    void SetupBattleField() override;
    void SetupBattleFieldPlayAgain();
    void EndBattle() override;
    void ClearBattleData(bool isPlayAgain);
    /// The loading panel has closed: everybody lands, and the battle takes its course.
    void ReadyToBattle();

    // Course.
    BattleStatus GetBattleStatus() const { return status; }
    void SetCurrentBattleStatus(BattleStatus value);
    /// Over, whatever the status says. An escape is a defeat.
    void MissionAccomplished(bool isEscape);
    void BattleTimeOut() override;
    void Lose();
    /// For scripts that have held the end of a guided fight back, and are done now.
    void EndBattleRequest();
    int GetBattleSectionsCount() const;
    int GetCurrentBattleSection() const; // from 1
    bool IsLastSection() const;          // or already behind it
    bool PlayerTeamAllDead() const;      // whatever became of the hostages
    bool EnemyAllDead() const;           // and nobody else will come in this section
    int PlayerAliveCount() const;        // with the hostages
    int EnemyAliveCount() const;
    int EnemyDeathCount() const; // of the whole level
    int EnemyTotalCount() const;
    int HostageHPpercent() const;
    Actor* GetPlayerByCId(int id) const;
    Actor* GetEnemyByMonsterId(int id) const;
    const ActorList& GetCurrentSectionEnemies() const;
    /// Those who are placed round a boss, once it is his turn. In earlier sections they are nobody's
    /// business.
    const ActorList& GetBossFriends() const;
    const ActorList& GetEnemies() const override { return GetCurrentSectionEnemies(); }
    void SetPlayerTeamStandBy();
    void SetEnemyTeamStandBy();
    static int GetBattleStarCountByStarLevel(int starLevel);
    static std::vector<int> GetBattleStarState(int starLevel);

    // For stories.
    bool HasStoryLine(const std::string& storyKey) const;
    /// The escorted stand still meanwhile.
    void ExcuteStoryLine(int storyId, std::function<void()> callBack);
    /// By the level's own name for it; false, without a call, when the level has none.
    bool ExcuteStoryLine(const std::string& storyKey, std::function<void()> callBack);
    void TerminateBattleByPlot();
    void SetStratagemPauseMove();
    void SetStratagemResumeMove();

    // Lessons and revivals.
    void ReviveActor(Actor& actor) override;
    bool CanReviveNow() const override;
    void JudgeLesson();
    /// Somebody died in a lesson.
    void OnActorDead();
    /// The section's fight anew, on the spot.
    void ResetBattleStateForTeach();
    void ResetPosition();
    const std::vector<std::shared_ptr<Client::Hero>>& GetPlayerHeros() const;

    // Paths and places.
    const Client::WayPoint* GetWayPointByIndex(int index) const; // of the current section
    Engine::Vector3 GetSummonActorPosition(const Actor& owner) const;
    int GetStratagemHeroesCount() const;
    float GetPlayerThroughPathDistance() const;

    void AddEscapeThiefCount();
    int GetEscapeThiefCount() const { return escapedThieves; }

    // Round a boss.
    bool CanTurnTeam() const override;
    void TurnTeam(float angle) override;
    void StopTeam() override;

    Battle& GetBattle() const; // that it runs
    /// From now on, what he deals and takes is counted.
    void InsertBattleDamageStatistics(int characterId);

    // Its parts, for each other.
    const HeroRoster& GetHeroes() const { return *heroes; }
    BattleField& GetField() const { return *field; }
    FighterBirths& GetBirths() const { return *attempt->births; }
    WaveDirector& GetWaves() const { return *attempt->waves; }
    BattleCourse& GetCourse() const { return *attempt->course; }
    BattleReport& GetReport() const { return *attempt->report; }
    CirclingTeam& GetCirclingTeam() const { return *attempt->circling; }
    MapTasks& GetTasks() const { return *attempt->tasks; }

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnActorIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnBossIntroduceEnd(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    void PreloadActorBaseAsset(std::function<void()> callBack);
    void BeginAttempt();

    /// Of one attempt at the level; a replay gets new ones.
    struct Attempt
    {
        std::unique_ptr<FighterBirths> births;
        std::unique_ptr<WaveDirector> waves;
        std::unique_ptr<BattleCourse> course;
        std::unique_ptr<ResultSender> result;
        std::unique_ptr<BattleReport> report;
        std::unique_ptr<CirclingTeam> circling;
        std::unique_ptr<MapTasks> tasks;
    };

    Engine::Ref<BattleManager> battle;
    const std::unique_ptr<BaseTemplates> baseTemplates;
    std::vector<int> experienceCards;
    std::unique_ptr<HeroRoster> heroes; // a replay keeps these two
    std::unique_ptr<BattleField> field;
    std::unique_ptr<Attempt> attempt;
    std::unique_ptr<Attempt> lastAttempt; // one of its parts may have asked for the end
    BattleStatus status{};
    int escapedThieves = 0;
    bool isTeachDefeated = false;
};

} // namespace TavGamePlay
