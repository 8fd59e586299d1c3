#pragma once

#include "client/actors/ActorEnums.h"
#include "client/actors/body/ActorBody.h"
#include "client/battle/ActorList.h"
#include "client/records/HeroEnums.h"
#include "engine/core/Describe.h"
#include "engine/core/Event.h"

namespace Client
{
class Hero;
class Skill;
enum class BuffEffectType;
} // namespace Client

namespace AILocomotion
{
class ActorMovement;
class FollowPath;
class Movable;
} // namespace AILocomotion

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

class ActorShow;
class ActorSkillManager;
class AttackMotion;
class Battle;
class BuffManager;
class CircleWalk;
class FindAttackTargetsAI;
struct ActorNews;
class SkillBehaviour;
class SkillEffectManager;
class ForcedMotion;

/// A fighter: an object of a battle's scene that embodies a hero's data, wears a model and has a life. Who
/// decides for it is a matter of the classes derived from this one: ClientActor where the device simulates
/// the battle, ServerActor where it plays back a report.
///
/// Its siblings on the same node do the rest: movers, buffs, running effects, target finder, skills. So do
/// objects of its own, one for a subject: AttackMotion, CircleWalk, ForcedMotion, ActorShow. Sources go by
/// theme: ActorModel, ActorDamage, ActorStates, ActorSkills.
class Actor : public ActorBody
{
    DESCRIBED; // in ActorForScripts.cpp

public:
    enum class States
    {
        None,
        Born,
        StandBy,
        Patrolling,
        InCheckPointBattle,
        Dying,
        Dead,
        Pose
    };

    /// Bits: what it is doing within a fight.
    enum class InCheckPointBattleState
    {
        None = 0,
        Idle = 1,
        FindTarget = 2,
        MovingTowardTarget = 4,
        MovingAroundTarget = 8,
        StopAroundTarget = 16,
        GoToBattlePosition = 32,
        NormalAttacking = 64,
        SkillAttacking = 128,
        InAttackinterval = 256,
        StrategyMoving = 512,
        MovingToTargetPosition = 1024
    };

    using Callback = std::function<void(Actor*)>;

    Actor();
    ~Actor() override;

    // Who it is.
    int ActorId = 0; // of one battle
    Client::BattleSide Side = Client::BattleSide::AllSide;
    TavGamePlay::ActorType ActorType = TavGamePlay::ActorType::None;
    std::shared_ptr<Client::Hero> Hero;
    Engine::Ref<Actor> Owner; // of a summoned one
    bool IsMyActor = false;   // the local player's
    bool IsAlliance = false;  // another player's, on the same side
    bool CanBeChoosed = false;
    bool CanNotCastSkill = false;  // by the player's hand
    std::string FormationSequence; // its row: Tags::FrontRow and so on

    // Siblings; none on a marker.
    AILocomotion::ActorMovement* GetMovement() const { return movement; }
    AILocomotion::Movable* GetMovable() const { return movable; }
    AILocomotion::FollowPath* GetFollowPath() const { return followPath; }
    BuffManager* GetBuffManager() const { return buffManager; }
    SkillEffectManager* GetSkillEffectManager() const { return skillEffectManager; }
    FindAttackTargetsAI* GetFindAttackTargetsAI() const { return findAttackTargetsAI; }
    ActorSkillManager* GetActorSkillManager() const { return actorSkillManager; }

    // Its own objects.
    AttackMotion& GetAttack() const { return *attack; }
    CircleWalk& GetCircling() const { return *circling; } // round a boss
    ForcedMotion& GetForcedMotion() const { return *forcedMotion; }
    ActorShow& GetShow() const { return *show; }

    /// The one that it fights in.
    Battle& GetBattle() const;

    /// With its hero and with all siblings that its kind needs.
    virtual bool IsComplete() const;

    // Life.
    States GetState() const { return state; }
    virtual void SetActorState(States newState) { state = newState; }
    /// From the moment death begins until it is born again.
    bool IsDead() const { return life.isDead; }
    bool IsTurnedOn(InCheckPointBattleState bits) const;
    virtual void TurnOnBattleState(InCheckPointBattleState bits);
    virtual void TurnOffBattleState(InCheckPointBattleState bits);
    /// Each through its exit; the excepted one is entered again.
    void TurnOffAllBattleState(InCheckPointBattleState exceptState);
    void StartStandby();
    void StartStandByForTeach();
    void Move(Engine::Vector3 place, std::function<void()> callBack);
    virtual void StartPatrolling(int pathIndex, int posIndex, std::function<void()> callBack,
                                 int wayPointIndex);
    virtual void StartCheckPointBattle() {}
    virtual void ResetState(Callback callBack);
    virtual void OnActorBirth() { life.isBirth = true; }
    /// Tells the battle that it is there, or there again.
    void AnnounceBirth() const;

    // Model and widgets.
    /// Model, bar and skills of the hero record; -1 only loads the skills. Calls back once, when all is there
    /// or has turned out to be missing.
    void InstantiateAvatar(int itemId, bool needRefreshRadius, Callback callBack, bool needBirthParticleFX);
    void ChangeAvatar(const std::string& url, bool needRefreshRadius, Callback callBack);
    /// Whoever waits for it out of sight comes, whether he was introduced or not.
    void EndIntroduction();
    bool CanBeRenderer() const;
    /// Everything back to the pools, then its nodes are destroyed.
    void DestorySelf();

    /// For whoever shows it. They change nothing here.
    Engine::Event<const ActorNews&> onNews;
    /// A fighter has something to tell, and nobody listens yet.
    static Engine::Event<Actor&>& OnFirstNews();
    Engine::Ref<Engine::Component> statusInfoBar; // scripts ask the fighter for it

    // Targets.
    const ActorList& GetLockedTargets() const { return lockedTargets; }
    void SetLockedTargets(const ActorList& targets);
    Actor* GetDefaultAttackTarget() const { return doing.defaultAttackTarget.Get(); }
    void SetActorDefaultTarget(Actor* target) { doing.defaultAttackTarget = target; }
    /// The default target is chosen anew when this one is no foe.
    void TurnAgainst(Actor* target);
    void ConfirmDefaultAttackTarget();
    void ForcetRefreshDefaultAttackTarget();
    Client::BattleSide GetOppositeSide() const;
    void SetCanBeChoosedState(bool canBeChoosed, bool refreshSelectFlag);

    // Skills.
    Engine::Ref<Client::Skill> CurrentSkill;
    Engine::Ref<SkillBehaviour> CurrentSkillBehaviour;
    Client::Skill* GetSkillByID(int id) const;
    virtual void StopSkillAttack();
    /// Gives the skill that was only being prepared, if any: its charge is not spent.
    Client::Skill* BreakOffAttack();
    virtual void ReleaseSkillToChoosedTarget(Actor& target);
    /// It need not come any closer. Melee fighters go by the range, the others by their row's reach.
    bool IsInAttackRange(const Actor* target, float range);
    /// Of a walk that others wait for: nobody stands still on it, whatever slows him.
    float GetRouteSpeed() const;
    /// On the ground, from edge to edge; below 0 when they overlap.
    float DistanceTo(const Actor& other) const;
    float GetSelf2EnemyDistance() const;
    float GetSkillReleaseRate(const Client::Skill& skill) const;

    // Damage and death.
    bool IsSummoned() const
    {
        return ActorType == TavGamePlay::ActorType::Summon || ActorType == TavGamePlay::ActorType::Trap;
    }
    /// A summoned one with a limit: nobody aims at it, and it has no bar.
    bool IsShortLived() const { return ActorType == TavGamePlay::ActorType::Summon && survivalTime > 0; }
    /// Above 0 it hurts, below 0 it heals. What is left after the shields comes back in `damage`.
    virtual void GetDamage(float& damage, Actor* attacker, DamageResultTypes result,
                           Client::BuffEffectType effect);
    void SetActorCanBeAttack(bool canBeAttack) { life.canBeAttack = canBeAttack; }
    void CheckActorDeadState();
    void SetActorToDead();
    void SetActorDrop();
    void OnActorDead();
    virtual void HandleActorDeadVerification();

    // What buffs do to it.
    virtual void AddAbnormalState(const std::string& actionName);
    virtual void RemoveAbnormalState();
    virtual void GetSkillInterrupted();
    virtual void GetSkillInterruptedForce();
    void ChangeActorToSheep(int heroId);
    void OnChangeSheepEnd();
    void ChangeActorAvatar(const std::string& url);
    /// Its buffs show themselves on the new model, and who is dying lies on in it.
    void ChangeHeroAvatarCallBack(Actor*);
    void SetAvatarStage(int stage) { avatarStage = stage; }
    void SetAnimatorSpeed();
    virtual void StartStrategyMoving(StrategyMovingModes) {}
    virtual void SetActorToTeleSport(float /*value*/, Actor& /*target*/) {}
    virtual void SetActorBeatBackState(float /*distance*/) {}
    virtual void SetActorResetNormalAttack() {}
    virtual void SetActorToCharge(int /*buffKey*/) {}

    // Around a boss.
    virtual void StartAroundTarget(float direction);
    virtual void StartSlideMoveAroundTarget(float direction);
    Engine::Ref<Engine::Node> PositionLocator; // where it belongs
    Engine::Ref<Engine::Node> MoveTransform;   // where it walks to
    float MoveAroundBuffDirection = 0;
    Engine::Vector3 MoveToTargetPos;
    int RotateTargetUID = 0;
    bool IsInBattlePostion() const { return doing.isInBattlePosition; }
    bool IsInTeamFormation() const { return doing.isInTeamFormation; }
    void LeaveTeamFormation() { doing.isInTeamFormation = false; }
    /// Back from a jump: somebody else may be nearer.
    virtual void SetInTeamFormation() {}
    virtual bool IsGoingToBattlePosition() const { return false; }

    /// Little by little, until it almost looks there.
    void TurnTo(const Actor* target);
    void RotationToDefault();
    /// Whom a skill that turns him follows.
    virtual Engine::Vector3 GetRotateTargetPos() const;
    void StopSimpleMove();

    /// The one way to have numbers, words and bars over it: News::Damaged, News::Speaking …
    void Tell(const ActorNews& news);

    // Free for scripts.
    float SortDataForFloat = 0; // to sort by; whoever looks for targets does that too
    Engine::Ref<Engine::Node> NextReadyLocator;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    /// Each physics step.
    virtual void Step();
    virtual void CheckActorState();
    virtual void RefreshPositionLocator();
    virtual void OnSkillRelease(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    /// Nothing of the fight stays with it.
    void OnBattleModeQuit(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    static constexpr auto sinking = "sinking"; // the routine that buries it
    static constexpr float FrontRowReach = 4.5f;
    float GetRowReach() const;

    void InitAvatarData();
    /// Of whoever walks by himself.
    void StopWalk();
    /// For a new leg of the way or a new life.
    void InitActorData();
    void StartAbnormalAction();

    /// From birth to birth.
    struct Life
    {
        bool isBirth = false; // its birth animation has played
        bool isDead = false;
        bool isDeathBegun = false;
        bool isDying = false;
        bool isDissolving = false;
        bool isCurrentBattleEnd = false;
        bool canBeAttack = true;
    };
    /// Forgotten whenever a leg of the way or a life begins.
    struct Doing
    {
        Engine::Ref<Actor> defaultAttackTarget;
        bool isInBattlePosition = false;
        bool isInTeamFormation = true;
        bool isBeHitting = false;
    };

    Engine::Ref<Battle> battle;
    Life life;
    Doing doing;
    ActorList lockedTargets;
    std::string abnormalActionName;
    float intervalTime = 0;       // of the running attack interval
    float self2EnemyDistance = 0; // as last measured
    float survivalTime = 0;       // of a summoned one; 0: no limit
    float leftSurvivalTime = 0;
    int avatarStage = 0;

    /// What the model wears: its size and colours.
    virtual Look GetLook() const;

private:
    void OnFixedStep() override { Step(); }
    void OnRetargetDefaultTarget(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnChangeAllianceRenderState(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    /// At once in a battle of the device. A call for a model that has been overtaken by another gets null.
    void LoadModel(const std::string& url, std::function<void(Engine::Node*)> callBack);
    void PutOn(Engine::Node& model, const Look& look, bool needRefreshRadius);
    void InitMovers();
    void WaitForIntroduction();
    void BeHit();
    void LeaveBattle();
    void ActorIsDying();
    void ActorIsDead();
    Engine::Routine Sink();

    const std::unique_ptr<AttackMotion> attack;
    const std::unique_ptr<CircleWalk> circling;
    const std::unique_ptr<ForcedMotion> forcedMotion;
    const std::unique_ptr<ActorShow> show;

    int modelRequest = 0; // counts them
    States state = States::None;
    InCheckPointBattleState battleState = InCheckPointBattleState::None;

    AILocomotion::ActorMovement* movement = nullptr;
    AILocomotion::Movable* movable = nullptr;
    AILocomotion::FollowPath* followPath = nullptr;
    BuffManager* buffManager = nullptr;
    SkillEffectManager* skillEffectManager = nullptr;
    FindAttackTargetsAI* findAttackTargetsAI = nullptr;
    ActorSkillManager* actorSkillManager = nullptr;
};

constexpr Actor::InCheckPointBattleState operator|(Actor::InCheckPointBattleState a,
                                                   Actor::InCheckPointBattleState b)
{
    return static_cast<Actor::InCheckPointBattleState>(static_cast<int>(a) | static_cast<int>(b));
}

} // namespace TavGamePlay
