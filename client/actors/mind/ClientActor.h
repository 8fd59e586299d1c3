#pragma once

#include "client/actors/Actor.h"

namespace AILocomotion
{
class ActorSeparation;
}

namespace TavGamePlay
{

class ActorBehaviourAI;

/// A fighter that thinks for itself, in battles that the device simulates: it walks up, finds targets,
/// attacks, rests and asks its behaviour for the next order.
///
/// What it is doing are bits with an entry and an exit each, in the table in ClientActor.cpp; what moves it
/// is in ClientActorMovement.cpp.
class ClientActor : public Actor
{
public:
    /// Makes its two marker nodes and its model. Calls back when that is there.
    void Birth(Client::BattleSide side, int actorId, std::shared_ptr<Client::Hero> hero,
               bool needBirthParticleFX, Callback callBack);

    bool IsComplete() const override;
    void SetActorState(States newState) override;
    void TurnOnBattleState(InCheckPointBattleState bit) override;
    void TurnOffBattleState(InCheckPointBattleState bit) override;
    void StartPatrolling(int pathIndex, int posIndex, std::function<void()> callBack,
                         int wayPointIndex) override;
    void StartCheckPointBattle() override;
    void ResetState(Callback callBack) override;
    void ReleaseSkillToChoosedTarget(Actor& target) override;
    void StopSkillAttack() override;

    void AddAbnormalState(const std::string& actionName) override;
    void RemoveAbnormalState() override;
    void GetSkillInterrupted() override;
    void GetSkillInterruptedForce() override;
    void StartStrategyMoving(StrategyMovingModes mode) override;
    void SetActorToTeleSport(float value, Actor& target) override;
    void SetActorBeatBackState(float distance) override;
    void SetActorResetNormalAttack() override;
    void SetActorToCharge(int buffKey) override;

    void StartAroundTarget(float direction) override;
    void SetInTeamFormation() override;
    bool IsGoingToBattlePosition() const override { return isGoingToBattlePosition; }
    void StartAroundTargetBySpeed(float speed) { StartAroundTarget(speed); }

    /// Asks for the next order, while it fights. Who is being pushed gets his when the push is over.
    void AdjustActorBehaviour();

protected:
    void OnCreated() override;
    void OnEnabled() override;

    void Step() override;
    void CheckActorState() override;
    void OnSkillRelease(Engine::Object* sender, TavNotification::TavEventArgs* arguments) override;
    Look GetLook() const override;
    void InitBirthData(Client::BattleSide side, int actorId, Callback callBack, bool needBirthParticleFX);

    // What summoned ones do in their own way.
    virtual Engine::Node* FindWalkGoal();
    virtual void GoToBattlePosition();
    virtual void OnBattleWin(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    virtual void OnBattleEnd(Engine::Object*, TavNotification::TavEventArgs*) {}
    /// Somebody on his way has no ear for them.
    virtual bool TakesOrders() const { return true; }

    bool isGoingToBattlePosition = false;

private:
    using State = InCheckPointBattleState;
    using Action = void (ClientActor::*)();
    /// One of the things that it can be doing.
    struct Activity
    {
        State bit;
        State endsFirst; // bits that it puts an end to, lowest first
        Action enter;
        Action exit;
    };
    static const Activity Activities[];
    static const Activity* Find(State bit);

    void OnFrame() override;

    // Entries and exits.
    void EnterIdle();
    void ExitIdle() { StopRoutine(idleWait); }
    void EnterFindTarget();
    void EnterMovingTowardTarget();
    void ExitMovingTowardTarget();
    void ExitMovingAroundTarget();
    void EnterGoToBattlePosition() { GoToBattlePosition(); }
    void ExitGoToBattlePosition();
    void EnterNormalAttacking();
    void EnterSkillAttacking();
    void ExitAttacking() { StopRoutine(attackWait); }
    void EnterInAttackinterval();
    void ExitInAttackinterval();
    void EnterStrategyMoving();
    void ExitStrategyMoving();
    void EnterMovingToTargetPosition() { isMovingToTargetPos = false; }
    void ExitMovingToTargetPosition();

    // Their ends.
    void OnIdleEnd();
    void OnNormalAttackEnd() { TurnOnBattleState(State::InAttackinterval); }
    void OnSkillAttackEnd();
    void OnAttackIntervalEnd();
    Engine::Routine WaitFor(float seconds, Action end);

    /// What fails is logged once: the next order comes all the same.
    void Try(Action action);
    void TakeOrder();
    /// Whatever has ended what it did, and however: a fighter who could act gets an order again.
    void KeepGoing();
    /// Something runs that ends in an order.
    bool IsBusy() const;

    void InCheckPointBattle();
    void Walk();
    void GoOnWaiting();
    bool IsFighting() const { return GetState() == States::InCheckPointBattle && !IsDead(); }
    void GetInterrupted(bool byForce);
    bool NeedStopSkillAttack() const;

    bool CastOnTheWay();
    void MovingTowardTarget();
    void MovingToTargetPosition();
    void MovingAroundTarget();
    void PlaceAnchor();
    void CheckCharge();
    void OnChargeEnd();
    void StopCharge();
    void InBeatBack();
    bool HasPlaceRoundBoss() const;
    bool IsHeldUpAtPlace() const;
    /// Whoever is still on his way sets out again.
    void BreakOffWalk();

    void AnyOneIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnActorIsBirth(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    ActorBehaviourAI* behaviour = nullptr;
    AILocomotion::ActorSeparation* separation = nullptr;
    Engine::RoutineHandle idleWait;
    Engine::RoutineHandle attackWait; // normal or skill: there is one at a time
    Engine::RoutineHandle intervalWait;
    double intervalEnd = 0;       // when that is over
    float slowedInterval = 0;     // what it waits for, if something makes that longer
    bool isCheckedBattle = false; // its skills have had their first cool-downs in this life
    bool isMovingToTargetPos = false;
    bool isCharging = false;
    int chargeBuffKey = 0;
    struct Push
    {
        Engine::Vector3 goal;
        float left = std::numeric_limits<float>::max(); // metres
    };
    std::optional<Push> push;
    bool hasToRest = false;  // it has attacked since its last interval
    std::string lastFailure; // of an order
};

} // namespace TavGamePlay
