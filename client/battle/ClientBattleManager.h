#pragma once

#include "client/battle/BattleRunner.h"
#include "client/battle/BattleTypes.h"
#include "client/records/HeroEnums.h"
#include "engine/core/Json.h"
#include "engine/core/Math.h"

namespace Engine
{
class Template;
}

namespace Client
{
class Skill;
class StratagemWayPointsBehaviour;
class ThiefWayPointsBehaviour;
struct WayPoint;
} // namespace Client

namespace TavGamePlay
{

class BattleReport;
class HeroRoster;
enum class StrategyMovingModes;

/// What a battle of the device changes. Every reset throws it away as a whole.
struct ClientBattleData
{
    BattleStates CurrentState{};
    bool IsMovingTeam = false;                 // round a boss
    Engine::Ref<Engine::Node> BattleDirection; // its forward axis: where the team advances to

    Engine::Ref<Actor> TeamSoulActor;
    ActorList SummonTeam; // creatures and traps of both sides
    ActorList HostageTeam;
    ActorList BossBattleHostageTeam;
    ActorList Stratagem;
    ActorList TeachModeNPC;

    /// Whom a running effect sticks to, by its id.
    std::vector<std::pair<int, ActorList>> LockedSkillEffectTargets;
    /// Damage dealt, healing done and damage taken, by character id. Only who has an entry is counted.
    std::vector<std::pair<int, std::array<int64_t, 3>>> BattleDamageStatistics;
    int PlayerHeroDieCount = 0;
    int LeftReviveTimes = 0; // by themselves, in a race challenge
};

/// Runs the battles that are simulated on the device: sections in which the team walks a path and then fights
/// what waits at its end.
class ClientBattleManager : public BattleRunner, public ClientBattleData
{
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

    OperationModes CurrentOperationMode = OperationModes::Manually;
    bool IsPlayAgain = false;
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
    void SetCurrentBattleStatus(BattleStatus value) { status = value; }
    void SetBattleState(BattleStates state) { CurrentState = state; }
    /// Over, whatever the status says. An escape is a defeat.
    void MissionAccomplished(bool isEscape);
    void BattleTimeOut();
    int GetBattleSectionsCount() const;
    int GetCurrentBattleSection() const; // from 1
    bool IsLastSection() const;          // or already behind it
    int PlayerAliveCount() const;        // with the hostages
    const ActorList& GetCurrentSectionEnemies() const;
    const ActorList& GetEnemies() const override { return GetCurrentSectionEnemies(); }
    void ReviveActor(Actor& actor) override;
    /// A story of the level's; the escorted stand still meanwhile.
    void ExcuteStoryLine(int storyId, std::function<void()> callBack);
    void ResetBattleStateForTeach();

    // Paths and places; null where the level has none.
    /// A place of the team's formation at a way point of a path, tagged with its row. -1: the way point's
    /// own.
    Engine::Node* GetPlayerPositionGuide(int pathIndex, int wayPointIndex, int posIndex, Side side) const;
    int GetWayPointCount(int pathIndex) const;
    const Client::WayPoint* GetWayPointByIndex(int index) const; // of the current section
    Client::ThiefWayPointsBehaviour* GetBattleThiefPath(int index) const;
    Client::StratagemWayPointsBehaviour* GetBattleStratagemPath() const;
    Engine::Vector3 GetSummonActorPosition(const Actor& owner) const;
    int GetStratagemHeroesCount() const;
    float GetPlayerThroughPathDistance() const;

    // Fighters who join. A row is that of the buff's effect.
    void InstantiateSummonTeam(Actor& attacker, Actor& target, const std::vector<double>& row,
                               Engine::Vector3 position, int skillLevel);
    void InstantiateSummonTrap(Actor& attacker, Engine::Vector3 position, const std::vector<double>& row);
    void AddEscapeThiefCount();

    // Round a boss.
    /// Gives the heroes their places on the arc.
    void ConfigPlayerPosInModeB();
    /// Ignored while a hero still walks to his place.
    void MoveTeamInBattleModeB(float angle) override;
    void StopMoveTeamInModeB() override;
    void SetPlayerTeamStrategyMoving(StrategyMovingModes mode);
    /// By a buff, without a finger.
    bool IsTeamSliding() const;

    // The level's tasks.
    void AddInterruptCount(const Client::Skill& skill);
    void AddStartSkillCount(const Client::Skill& skill);
    /// Somebody died in a lesson.
    void OnActorDead();

    // The report that the server checks. Whoever builds a detail for it asks first.
    bool NeedPVEVerify() const;
    /// The owner: of a summoned one its owner's actor id, else a code (0, or below it for helpers).
    void HandleActorBirthVerification(const Actor& actor, int ownerId);
    void HandleActorDeadVerification(int targetId);
    void HandleHPVerification(int targetId, int attackerId, int skillId, int buffId, int effectIndex,
                              Engine::Json detail, int layerCount);
    void HandleBuffAddVerification(int targetId, int attackerId, int skillId, int buffId, int effectIndex,
                                   int layerCount);
    void HandleBuffDeleteVerification(int targetId, int attackerId, int skillId, int buffId, int effectIndex,
                                      int layerCount);
    void HandleAttrVerification(int targetId, int attrIndex, float attrValue);
    void InsertBattleDamageStatistics(int characterId);

private:
    void OnFixedStep() override;
    void GatherAt(const Engine::Node& centre) const;

    /// What fighters are made from, before they wear a model.
    struct BaseTemplates
    {
        std::shared_ptr<Engine::Template> hero;
        std::shared_ptr<Engine::Template> thief;
        std::shared_ptr<Engine::Template> stratagem;
        std::shared_ptr<Engine::Template> teamSoul;
    };
    void PreloadActorBaseAsset(std::function<void()> callBack);
    void BeginAttempt();

    BattleStatus status{};
    BaseTemplates baseTemplates;
    std::vector<int> experienceCards;
    std::unique_ptr<HeroRoster> heroes; // a replay keeps it
    std::unique_ptr<BattleReport> report;
};

} // namespace TavGamePlay
