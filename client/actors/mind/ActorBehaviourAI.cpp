/*
 * Picks a fighter's next battle state by looking up a number. AssignBehaviourOrder first serves
 * two kinds of forced movement, then has CheckBehaviourState add up what the fighter can do and
 * its interval, range or circling, and finds the sum in the table of the current battle mode. A
 * row names a state to turn on, or says None, which leads to ActorReadyToAttack: a triggered skill
 * first, then the job skill by way of FindTarget. ClientActor carries the state out and asks again
 * when a wait ends. OnCreated must run first, since it fetches the actor that the orders go to.
 */
#include "client/actors/mind/ActorBehaviourAI.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattlePhase.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Random.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using State = Actor::InCheckPointBattleState;

namespace
{

// What it can do and where it stands, as bits of one number.
enum Situation
{
    // Each value is its own power of two, so every combination has its own sum: unable to move,
    // out of range and between attacks is 2 + 8 + 16 = 26, which has a row in OrdersInModeA.
    CanNotAttack = 1,
    CanNotMove = 2,
    InAttackRange = 4,
    OutAttackRange = 8,
    InAttackInterval = 16,
    OutAttackInterval = 32,
    IsAroundingTarget = 64
};

/// None: it attacks.
struct Order
{
    int situation;
    State state;
};

// Who is in none of these waits for what happens next.
constexpr Order OrdersInModeA[]{
    {CanNotAttack | CanNotMove, State::Idle},
    {CanNotAttack | InAttackRange | InAttackInterval, State::Idle},
    {OutAttackRange | InAttackInterval, State::MovingTowardTarget},
    {CanNotAttack | OutAttackRange | InAttackInterval, State::MovingTowardTarget},
    {CanNotMove | OutAttackRange | InAttackInterval, State::Idle},
    {InAttackRange | OutAttackInterval, State::None},
    {CanNotAttack | InAttackRange | OutAttackInterval, State::Idle},
    {OutAttackRange | OutAttackInterval, State::MovingTowardTarget},
    {CanNotAttack | OutAttackRange | OutAttackInterval, State::MovingTowardTarget},
    {CanNotMove | OutAttackRange | OutAttackInterval, State::Idle},
};

// Range plays no part here, but circling does. A fighter that is free and between attacks without
// circling has 16, for which there is no row, so it goes on with what it is doing.
constexpr Order OrdersInModeB[]{
    {CanNotAttack | CanNotMove, State::Idle},
    {OutAttackInterval, State::None},
    {CanNotMove | OutAttackInterval, State::None},
    {CanNotAttack | InAttackInterval | IsAroundingTarget, State::MovingAroundTarget},
    {OutAttackInterval | IsAroundingTarget, State::None},
    {CanNotAttack | OutAttackInterval | IsAroundingTarget, State::MovingAroundTarget},
};

const Order* FindOrder(std::span<const Order> orders, int situation)
{
    // The whole number has to match, not some of its bits. A new bit in CheckBehaviourState
    // therefore needs new rows, or fighters that have it get null and no order.
    const auto found = std::find_if(orders.begin(), orders.end(),
                                    [situation](const Order& one) { return one.situation == situation; });
    return found != orders.end() ? &*found : nullptr;
}

} // namespace

void ActorBehaviourAI::OnCreated()
{
    actor = Get<ClientActor>();
}

void ActorBehaviourAI::AssignBehaviourOrder()
{
    const BuffManager& buffs = *actor->GetBuffManager();
    if (buffs.IsMovingToTarget() && !buffs.CanNotMove())
    {
        actor->TurnOnBattleState(State::MovingToTargetPosition);
        return;
    }
    const bool isAroundBoss = BattlePhase::Of(actor->GetBattle()).mode == BattleModes::BattleMode_B;
    if (!isAroundBoss && BattlePhase::Of(actor->GetBattle()).mode != BattleModes::BattleMode_A)
    {
        return;
    }
    if (isAroundBoss && actor->IsTurnedOn(State::StrategyMoving) && !buffs.CanNotMove())
    {
        actor->TurnOnBattleState(
            State::StrategyMoving); // he was held when the team gathered, and follows now
        return;
    }
    const Order* order = isAroundBoss ? FindOrder(OrdersInModeB, CheckBehaviourState(true))
                                      : FindOrder(OrdersInModeA, CheckBehaviourState(false));
    if (order == nullptr)
    {
        return;
    }
    if (order->state != State::None)
    {
        actor->TurnOnBattleState(order->state);
    }
    else if (!isAroundBoss && isFirstAttacking && GetNode().GetTag() == Client::Tags::Enemy)
    {
        // Cleared before the wait starts, so an attack order given after the wait goes on to
        // ActorReadyToAttack instead of waiting once more.
        isFirstAttacking = false;
        firstAttack = StartRoutine(WaitForAttack());
    }
    else
    {
        ActorReadyToAttack();
    }
}

int ActorBehaviourAI::CheckBehaviourState(bool isAroundBoss) const
{
    const BuffManager& buffs = *actor->GetBuffManager();
    const int held = (buffs.CanNotAttack() ? CanNotAttack : 0) | (buffs.CanNotMove() ? CanNotMove : 0);
    // Fully held, it returns a bare 1 + 2 = 3. With an interval or range bit added, the first row
    // of either table would no longer match.
    if (held == (CanNotAttack | CanNotMove))
    {
        return held;
    }
    const int interval = actor->IsTurnedOn(State::InAttackinterval) ? InAttackInterval : OutAttackInterval;
    if (isAroundBoss)
    {
        return held | interval | (actor->IsTurnedOn(State::MovingAroundTarget) ? IsAroundingTarget : 0);
    }
    const bool isNear =
        actor->IsInAttackRange(actor->GetDefaultAttackTarget(), actor->Hero->GetAttackRange());
    return held | interval | (isNear ? InAttackRange : OutAttackRange);
}

Engine::Routine ActorBehaviourAI::WaitForAttack()
{
    const float wait = Engine::Random::Value();
    co_await Engine::WaitSeconds(wait);
    // Much can have happened meanwhile: its target may be dead or far away.
    if (!actor->IsTurnedOn(State::NormalAttacking | State::SkillAttacking | State::InAttackinterval))
    {
        actor->AdjustActorBehaviour();
    }
}

void ActorBehaviourAI::ActorReadyToAttack()
{
    ActorSkillManager& skills = *actor->GetActorSkillManager();
    // In battle CheckTriggerSkill sets the skill and turns on FindTarget itself, so nothing is
    // left to do here.
    if (skills.CheckTriggerSkill())
    {
        return;
    }
    Client::Skill* job = skills.GetJobSkill().get();
    if (job == nullptr || (actor->IsTurnedOn(State::MovingAroundTarget) && !job->Item->CanMoveAttack))
    {
        actor->TurnOnBattleState(State::Idle);
        return;
    }
    // Skill and count must be set before FindTarget is turned on: that call runs the target search
    // at once, and without CurrentSkill it would fall back to Idle.
    actor->CurrentSkill = job;
    skills.SkillCastCount = 1;
    actor->TurnOnBattleState(State::FindTarget);
}

void ActorBehaviourAI::CheckActorAroundState(float direction)
{
    actor->StartAroundTarget(direction * 0.5f);
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ActorBehaviourAI, Engine::Component) {}
