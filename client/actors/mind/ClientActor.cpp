/*
 * Runs a fighter in battle as a set of activity bits, several of which can be on at once.
 * Activities says what each bit ends and what runs on entering and leaving it; TurnOnBattleState
 * and TurnOffBattleState apply that. A usual round goes from Idle through an order of
 * ActorBehaviourAI to FindTarget, an attack, InAttackinterval and the next order, with routines as
 * the waits between. InCheckPointBattle does the steady work of each step, and KeepGoing restarts
 * a fighter that has nothing left to wait for. Birth must come before any battle, since it sets
 * Hero.
 */
#include "client/actors/mind/ClientActor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/body/ActorSeparation.h"
#include "client/actors/body/AttackMotion.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/body/Movable.h"
#include "client/actors/mind/ActorBehaviourAI.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/MapTasks.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/EnemyHero.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::Services;
using Client::SkillReleaseTypes;
using Client::SkillTriggerCondition;
using TavNotification::Events;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

// Seconds until a fighter with nothing to do asks for an order again.
constexpr float IdleTime = 0.1f;
constexpr int RedGlow = 1; // of the special effects that a look can have

} // namespace

using State = Actor::InCheckPointBattleState;

// The columns are the bit, what it ends, and what runs on entering and on leaving. Attacks do not
// list MovingAroundTarget, so a fighter can strike while it circles, but the two kinds of attack
// and the interval end each other. A bit without a row is ignored by both turning functions.
const ClientActor::Activity ClientActor::Activities[]{
    {State::Idle, State::None, &ClientActor::EnterIdle, &ClientActor::ExitIdle},
    {State::FindTarget, State::Idle, &ClientActor::EnterFindTarget, nullptr},
    {State::MovingTowardTarget, State::Idle, &ClientActor::EnterMovingTowardTarget,
     &ClientActor::ExitMovingTowardTarget},
    {State::MovingAroundTarget, State::Idle | State::StopAroundTarget, nullptr,
     &ClientActor::ExitMovingAroundTarget},
    {State::StopAroundTarget, State::Idle | State::MovingAroundTarget, nullptr, nullptr},
    {State::GoToBattlePosition, State::Idle, &ClientActor::EnterGoToBattlePosition,
     &ClientActor::ExitGoToBattlePosition},
    {State::NormalAttacking,
     State::Idle | State::SkillAttacking | State::InAttackinterval | State::MovingTowardTarget,
     &ClientActor::EnterNormalAttacking, &ClientActor::ExitAttacking},
    {State::SkillAttacking,
     State::Idle | State::NormalAttacking | State::InAttackinterval | State::MovingTowardTarget,
     &ClientActor::EnterSkillAttacking, &ClientActor::ExitAttacking},
    {State::InAttackinterval, State::Idle | State::NormalAttacking | State::SkillAttacking,
     &ClientActor::EnterInAttackinterval, &ClientActor::ExitInAttackinterval},
    {State::StrategyMoving, State::Idle | State::MovingAroundTarget, &ClientActor::EnterStrategyMoving,
     &ClientActor::ExitStrategyMoving},
    {State::MovingToTargetPosition, State::Idle, &ClientActor::EnterMovingToTargetPosition,
     &ClientActor::ExitMovingToTargetPosition},
};

const ClientActor::Activity* ClientActor::Find(State bit)
{
    // Compares for equality, so it takes a single bit: a combination such as Idle | FindTarget has
    // no row, though IsTurnedOn accepts one.
    const auto found = std::find_if(std::begin(Activities), std::end(Activities),
                                    [bit](const Activity& one) { return one.bit == bit; });
    return found != std::end(Activities) ? found : nullptr;
}

/// A rival looks like the own hero of that name, and is told apart at a glance.
ClientActor::Look ClientActor::GetLook() const
{
    Look look = Actor::GetLook();
    if (Side == Client::BattleSide::Enemy && Client::BattleTerms::Of(GetBattle()).IsHeroesAgainstHeroes())
    {
        look.specialEffect = RedGlow;
    }
    return look;
}

void ClientActor::OnCreated()
{
    Actor::OnCreated();
    behaviour = Get<ActorBehaviourAI>();
    separation = Get<AILocomotion::ActorSeparation>();
}

bool ClientActor::IsComplete() const
{
    return Actor::IsComplete() && GetMovement() != nullptr && GetMovable() != nullptr &&
           GetFollowPath() != nullptr && behaviour != nullptr && separation != nullptr;
}

void ClientActor::OnEnabled()
{
    Actor::OnEnabled();
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&ClientActor::AnyOneIsDead>(Events::ACTOR_IS_DEAD, *this);
    bus.AddWhileOn<&ClientActor::OnActorIsBirth>(Events::ACTOR_IS_BIRTH, *this);
    bus.AddWhileOn<&ClientActor::OnBattleWin>(Events::BATTLE_IS_WIN, *this);
    bus.AddWhileOn<&ClientActor::OnBattleEnd>(Events::BATTLE_IS_END, *this);
    bus.AddWhileOn<&ClientActor::OnBattleModeQuit>(Events::BATTLE_MODE_QUIT, *this);
}

// Birth and life.

void ClientActor::Birth(Client::BattleSide side, int actorId, std::shared_ptr<Client::Hero> hero,
                        bool needBirthParticleFX, Callback callBack)
{
    Hero = std::move(hero);
    ActorType = TavGamePlay::ActorType::Actor;
    PositionLocator = Engine::Node::Create(Engine::Concat(actorId, "_PositionLocator"));
    PositionLocator->SetPosition(GetNode().GetPosition()); // a boss has no other place than this
    MoveTransform = Engine::Node::Create(Engine::Concat("actor_move_", actorId));
    InitBirthData(side, actorId, std::move(callBack), needBirthParticleFX);
}

void ClientActor::InitBirthData(Client::BattleSide side, int actorId, Callback callBack,
                                bool needBirthParticleFX)
{
    Side = side;
    ActorId = actorId;
    SetActorState(States::Born);
    InstantiateAvatar(Hero->ItemID, true, std::move(callBack), needBirthParticleFX);
    // Comes as soon as InstantiateAvatar returns, whether or not callBack has been called by then.
    AnnounceBirth();
}

void ClientActor::SetActorState(States newState)
{
    // The activities end while the old state still holds, so their exit functions run before it
    // changes. Starting a battle again from within one clears them too.
    if (GetState() == States::InCheckPointBattle || newState == States::Dying)
    {
        TurnOffAllBattleState(State::None);
    }
    Actor::SetActorState(newState);
}

void ClientActor::StartCheckPointBattle()
{
    if (IsDead())
    {
        return;
    }
    EndIntroduction();
    SetActorState(States::InCheckPointBattle);
    ConfirmDefaultAttackTarget();
    const std::string& tag = GetNode().GetTag();
    // The first cool-downs are started once; further battles skip this until ResetState clears the
    // flag.
    if (!std::exchange(isCheckedBattle, true))
    {
        GetActorSkillManager()->StartUpSkills();
    }
    if (tag == Client::Tags::Player || tag == Client::Tags::Enemy)
    {
        GetActorSkillManager()->EnableAuraSkills();
    }
    GetMovement()->RemoveCallBack();
    // There are three ways to begin: outside BattleMode_B the fighter closes in at once; in it,
    // one that has a place walks there, and one without, such as an enemy, asks for an order.
    if (BattlePhase::Of(GetBattle()).mode != BattleModes::BattleMode_B)
    {
        TurnOnBattleState(State::MovingTowardTarget);
    }
    else if (HasPlaceRoundBoss())
    {
        TurnOnBattleState(State::GoToBattlePosition);
    }
    else
    {
        AdjustActorBehaviour();
    }
    GetActorSkillManager()->RefreshBossSkillTimer();
    GetBuffManager()->StartCheckPointBattle();
}

bool ClientActor::HasPlaceRoundBoss() const
{
    const std::string& tag = GetNode().GetTag();
    return BattlePhase::Of(GetBattle()).mode == BattleModes::BattleMode_B &&
           Side == Client::BattleSide::Player &&
           (tag == Client::Tags::Player || tag == Client::Tags::Hostage);
}

void ClientActor::ResetState(Callback callBack)
{
    StopRoutines(sinking);
    isCheckedBattle = false;
    push.reset();
    GetCircling().isAway = false;
    SetActorDefaultTarget(nullptr);
    GetBuffManager()->ClearAllBuffs();
    // Read before anything sets Born, because the old state decides below whether the model can be
    // kept and whether an attack has to be stopped.
    const States before = GetState();
    const bool hasModel = before != States::None && before != States::Dead && Avatar;
    life = {.canBeAttack = !IsShortLived()};
    if (std::dynamic_pointer_cast<Client::MonsterHero>(Hero)) // whose equipment is a bonus that is added anew
    {
        Hero->EquipmentsAttributes = {};
    }
    Hero->Restart(Side);
    InitAvatarData();
    InitActorData();
    if (!hasModel)
    {
        StoreAvatar(); // a boss keeps his
        InitBirthData(Side, ActorId, std::move(callBack), false);
        return;
    }
    SetActorState(States::Born);
    Tell(News::BarWanted{});
    if (before != States::Dying)
    {
        StopSkillAttack();
    }
    if (Engine::Animator* animator = ActorAnimator())
    {
        animator->SetBool("Isdead", false);
        animator->SetTrigger("Idle");
    }
    isInstantiated = true;
    Avatar->SetLocalPosition(Engine::Vector3(0));
    AddShadow();
    GetActorSkillManager()->EnableAuraSkills();
    AnnounceBirth();
    if (callBack)
    {
        // With the model kept, the caller is answered right here; without one InstantiateAvatar is
        // given the callback instead.
        callBack(this);
    }
}

// What it is doing.

void ClientActor::TurnOnBattleState(State bit)
{
    // There is no test whether the bit is already on: turning it on again runs its enter function
    // again. EnterIdle and EnterInAttackinterval look at their running waits to cope with that.
    const Activity* activity = Find(bit);
    if (activity == nullptr || IsDead())
    {
        return;
    }
    // The new bit is set before the old ones end, so their exit functions already see it. The
    // enter function runs last and may turn on something else, so a caller cannot assume that the
    // bit is still on afterwards: FindTarget may have become NormalAttacking.
    Actor::TurnOnBattleState(bit);
    if (bit == State::StrategyMoving)
    {
        StopSkillAttack();
    }
    for (const Activity& other : Activities)
    {
        if ((static_cast<int>(activity->endsFirst) & static_cast<int>(other.bit)) != 0)
        {
            TurnOffBattleState(other.bit);
        }
    }
    if (activity->enter != nullptr)
    {
        (this->*activity->enter)();
    }
}

void ClientActor::TurnOffBattleState(State bit)
{
    const Activity* activity = Find(bit);
    if (activity == nullptr || !IsTurnedOn(bit))
    {
        return;
    }
    // Cleared before the exit function runs, so an exit that comes back here for the same bit
    // stops at the test above.
    Actor::TurnOffBattleState(bit);
    if (activity->exit != nullptr)
    {
        (this->*activity->exit)();
    }
}

Engine::Routine ClientActor::WaitFor(float seconds, Action end)
{
    co_await Engine::WaitSeconds(seconds);
    Try(end);
}

void ClientActor::Try(Action action)
{
    // A std::exception ends here, so one failed order does not break off the step or routine that
    // gave it. Its message is compared with the previous one: A, A, B, A makes three log entries.
    try
    {
        (this->*action)();
    }
    catch (const std::exception& error)
    {
        if (std::exchange(lastFailure, error.what()) != error.what())
        {
            Engine::LogCurrentException(Engine::Concat("an order of ", GetNode().GetName()));
        }
    }
}

void ClientActor::AdjustActorBehaviour()
{
    if (IsFighting() && TakesOrders() && !push)
    {
        Try(&ClientActor::TakeOrder);
    }
}

void ClientActor::TakeOrder()
{
    // AddAbnormalState sets isAway when a fighter is stopped on the way to its place, and that
    // walk is taken up before any table is asked. The flag is cleared first, or the next order
    // would be the same walk again.
    if (GetCircling().isAway && !GetCircling().isOnTheWay && !GetBuffManager()->CanNotMove())
    {
        GetCircling().isAway = false;
        TurnOnBattleState(State::GoToBattlePosition);
        return;
    }
    behaviour->AssignBehaviourOrder();
}

bool ClientActor::IsBusy() const
{
    // These walks count while there is real movement: GoToBattlePosition left on by a fighter that
    // stands still does not make it busy, so KeepGoing can free it. FindTarget is not counted
    // either, as KeepGoing turns it off.
    const bool walks = GetMovement()->IsMoving();
    return idleWait.IsRunning() || attackWait.IsRunning() || intervalWait.IsRunning() || push ||
           behaviour->IsWaiting() || IsTurnedOn(State::MovingTowardTarget | State::StopAroundTarget) ||
           (walks && (isCharging || IsTurnedOn(State::GoToBattlePosition | State::MovingToTargetPosition)));
}

void ClientActor::KeepGoing()
{
    if (TakesOrders() && !GetBuffManager()->CanNotAttack() && !IsBusy())
    {
        TurnOffBattleState(State::FindTarget); // an order that failed has left it on
        TurnOffBattleState(State::GoToBattlePosition);
        // After an attack that ended without its interval hasToRest is still set, and the fighter
        // rests now. Otherwise Idle leads it to a new order.
        TurnOnBattleState(hasToRest ? State::InAttackinterval : State::Idle);
    }
}

/// Circling has put an end to its idle wait.
void ClientActor::GoOnWaiting()
{
    if (IsFighting() && !IsTurnedOn(State::FindTarget | State::NormalAttacking | State::SkillAttacking |
                                    State::InAttackinterval))
    {
        TurnOnBattleState(State::Idle);
    }
}

void ClientActor::EnterIdle()
{
    if (!idleWait.IsRunning())
    {
        idleWait = StartRoutine(WaitFor(IdleTime, &ClientActor::OnIdleEnd));
    }
}

void ClientActor::OnIdleEnd()
{
    // This still runs inside the routine that idleWait names. If the handle were kept, an order
    // for Idle below would find it running in EnterIdle and start no new wait.
    idleWait = {};
    TurnOffBattleState(State::Idle);
    const Actor* target = GetDefaultAttackTarget();
    if (target == nullptr || target->IsDead())
    {
        ConfirmDefaultAttackTarget();
    }
    AdjustActorBehaviour();
}

void ClientActor::EnterFindTarget()
{
    if (!CurrentSkill)
    {
        TurnOffBattleState(State::FindTarget);
        TurnOnBattleState(State::Idle);
        return;
    }
    // Reads CurrentSkill when it is called, so the second call below searches with the job skill.
    const auto find = [this]
    {
        GetFindAttackTargetsAI()->FindAttackTargets(lockedTargets, *CurrentSkill->Item,
                                                    CurrentSkill->TargetCount);
    };
    find();
    const auto& job = GetActorSkillManager()->GetJobSkill();
    if (lockedTargets.empty() && HasPlaceRoundBoss() && job && CurrentSkill != job.get())
    {
        CurrentSkill = job.get(); // he would wait for ever there: nobody comes nearer
        find();
    }
    if (GetState() != States::InCheckPointBattle)
    {
        return;
    }
    if (lockedTargets.empty())
    {
        TurnOffAllBattleState(State::MovingAroundTarget);
        TurnOnBattleState(State::Idle);
        return;
    }
    // Turned off by hand, because neither attack lists FindTarget among what it ends.
    TurnOffBattleState(State::FindTarget);
    TurnOnBattleState(CurrentSkill->Item->ReleaseType == SkillReleaseTypes::JobSkill ? State::NormalAttacking
                                                                                     : State::SkillAttacking);
}

void ClientActor::EnterNormalAttacking()
{
    // Set at the start of an attack and cleared on entering the interval: an attack broken off in
    // between still owes its rest, and KeepGoing sees to it.
    hasToRest = true;
    CurrentSkill = GetActorSkillManager()->GetJobSkill().get();
    if (!CurrentSkill)
    {
        TurnOnBattleState(State::InAttackinterval);
        return;
    }
    GetAttack().BeginNormalAttack();
    if (!IsTurnedOn(State::NormalAttacking) || !CurrentSkill) // something has already ended it
    {
        return;
    }
    attackWait = StartRoutine(WaitFor(GetSkillReleaseRate(*CurrentSkill), &ClientActor::OnNormalAttackEnd));
}

void ClientActor::EnterSkillAttacking()
{
    hasToRest = true;
    if (!CurrentSkill)
    {
        TurnOnBattleState(State::InAttackinterval);
        return;
    }
    GetAttack().TurnToTarget();
    GetAttack().Begin(0);
    if (!IsTurnedOn(State::SkillAttacking) || !CurrentSkill)
    {
        return;
    }
    attackWait = StartRoutine(WaitFor(CurrentSkill->ActionDuration, &ClientActor::OnSkillAttackEnd));
    GetActorSkillManager()->RefreshBossSkillTimer(CurrentSkill.Get());
    const SkillReleaseTypes type = CurrentSkill->Item->ReleaseType;
    if (type == SkillReleaseTypes::BigSkill || type == SkillReleaseTypes::SmallSkill)
    {
        GetBuffManager()->CheckBuffByTriggerCondition(SkillTriggerCondition::Trigger_By_CastSkill);
    }
}

/// A skill that wants several casts in a row looks for targets again.
void ClientActor::OnSkillAttackEnd()
{
    if (!IsFighting())
    {
        return;
    }
    // The count starts at 1. With a CastCount of 3 the first cast makes it 2 and the second 3, and
    // both search for targets again; the third makes it 4 and the interval begins, so there are
    // three casts in all.
    const int casts = ++GetActorSkillManager()->SkillCastCount;
    const bool goesOn = CurrentSkill && CurrentSkill->CastCount >= casts;
    TurnOnBattleState(goesOn ? State::FindTarget : State::InAttackinterval);
}

void ClientActor::EnterInAttackinterval()
{
    hasToRest = false;
    if (BattlePhase::Of(GetBattle()).mode == BattleModes::BattleMode_A)
    {
        const Actor* target = GetDefaultAttackTarget();
        if (target != nullptr && !target->IsDead() && Hero->CharacterItem->CanMove)
        {
            separation->EnableSeperation();
        }
        // MovingTowardTarget ends Idle alone, so the fighter walks and rests at the same time.
        if (!GetBuffManager()->CanNotMove() && !IsInAttackRange(target, Hero->GetAttackRange()))
        {
            TurnOnBattleState(State::MovingTowardTarget);
        }
    }
    GetAttack().End();
    const float interval = Hero->GetAttackInterval();
    // Entering again while the wait runs compares the two ends. An interval of 2 s begun at 10
    // ends at 12; entering at 10.5 with 1 s gives 11.5 and a new wait, while with 2 s it gives
    // 12.5 and the old wait stays.
    const double end = Engine::Time::Now() + interval;
    if (!intervalWait.IsRunning())
    {
        intervalTime = 0;
        // Holds the full interval if the fighter is slowed as its rest begins, else 0;
        // InCheckPointBattle uses it to end the rest early.
        slowedInterval = Hero->GetAttackIntervalPercent() < 0 ? interval : 0;
    }
    else if (end < intervalEnd) // he has been hastened meanwhile
    {
        StopRoutine(intervalWait);
    }
    else // it goes on, or whoever is dragged about would never attack
    {
        return;
    }
    intervalEnd = end;
    intervalWait = StartRoutine(WaitFor(interval, &ClientActor::OnAttackIntervalEnd));
}

void ClientActor::ExitInAttackinterval()
{
    StopRoutine(intervalWait);
    intervalWait = {};
    separation->DisableSeperation();
    doing.isBeHitting = false;
}

void ClientActor::OnAttackIntervalEnd()
{
    // Cleared first, because ExitInAttackinterval stops whatever intervalWait names, and that may
    // be the routine that is running this.
    intervalWait = {};
    TurnOffBattleState(State::InAttackinterval);
    AdjustActorBehaviour();
}

void ClientActor::ExitMovingAroundTarget()
{
    GetCircling().isOnTheWay = false;
    GetCircling().TellAreas();
}

// Each step and frame.

void ClientActor::Step()
{
    if (GetState() == States::None)
    {
        return;
    }
    Actor::Step();
    CheckCharge();
    InBeatBack();
    GetCircling().TellAreasInTime();
}

void ClientActor::CheckActorState()
{
    Actor::CheckActorState();
    if (IsFighting() && BattlePhase::Of(GetBattle()).GetState() == BattleStates::CheckPointBattle)
    {
        InCheckPointBattle();
    }
}

void ClientActor::Walk()
{
    // The walk is started while isGoingToBattlePosition is unset. In other steps the fighter is
    // watched, and if it is held up it gives up the place for a new order.
    if (IsTurnedOn(State::GoToBattlePosition) && !isGoingToBattlePosition)
    {
        GoToBattlePosition();
    }
    else if (IsTurnedOn(State::GoToBattlePosition) && IsHeldUpAtPlace())
    {
        TurnOffBattleState(State::GoToBattlePosition);
        AdjustActorBehaviour();
    }
    if (IsTurnedOn(State::MovingTowardTarget) && !CastOnTheWay())
    {
        MovingTowardTarget();
    }
    if (IsTurnedOn(State::MovingToTargetPosition))
    {
        MovingToTargetPosition();
    }
}

void ClientActor::InCheckPointBattle()
{
    // While it is pushed it takes no steps of its own, and AdjustActorBehaviour gives it no orders
    // either.
    if (!push)
    {
        Walk();
    }
    if (IsTurnedOn(State::NormalAttacking | State::SkillAttacking))
    {
        GetAttack().TurnToTarget();
    }
    if (IsTurnedOn(State::InAttackinterval))
    {
        intervalTime += Engine::Time::FixedDelta;
        // With slowedInterval at 0 both numbers are 0 and nothing happens. If the rest began with
        // 3 s and the slowing has gone, leaving 2 s, it ends in the first step where intervalTime
        // has reached 2. The routine is stopped first, or it would end the rest a second time.
        const float interval = slowedInterval > 0 ? Hero->GetAttackInterval() : slowedInterval;
        if (interval < slowedInterval && intervalTime >= interval) // he is not as slow any more
        {
            StopRoutine(intervalWait);
            Try(&ClientActor::OnAttackIntervalEnd);
        }
        if (GetNode().GetTag() == Client::Tags::Boss)
        {
            RotationToDefault();
        }
    }
    if (IsTurnedOn(State::MovingAroundTarget))
    {
        MovingAroundTarget();
    }
    else if (GetCircling().isSliding)
    {
        GetCircling().Slide();
    }
    if (IsTurnedOn(State::StopAroundTarget))
    {
        GetCircling().WaitAfterHalt();
        if (!IsTurnedOn(State::StopAroundTarget))
        {
            GoOnWaiting();
        }
    }
    // Last in the step, when everything above has had its chance to start or end something.
    Try(&ClientActor::KeepGoing);
}

void ClientActor::OnFrame()
{
    if (IsFighting())
    {
        GetActorSkillManager()->ActivateBuffSkills(SkillTriggerCondition::None);
    }
}

// What others make it do.

void ClientActor::OnSkillRelease(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    if (arguments->Data.Get(EventKeys::ActorId) != ActorId || IsDead())
    {
        return;
    }
    const int id = arguments->Data.Get(EventKeys::SkillId).value_or(0);
    Client::Skill* skill = ActorSkillManager::Find(GetActorSkillManager()->GetSkills(), id);
    if (skill == nullptr || skill->ReleaseCount < 1)
    {
        return;
    }
    // The old attack is ended before CurrentSkill is replaced, so its end does not run with the
    // new skill in place.
    StopSkillAttack();
    CurrentSkill = skill;
    if (GetState() == States::InCheckPointBattle)
    {
        GetActorSkillManager()->SkillCastCount = 1;
        TurnOnBattleState(State::FindTarget);
    }
}

void ClientActor::ReleaseSkillToChoosedTarget(Actor& target)
{
    const auto& skill = TargetChoice::Of(GetBattle()).skill;
    if (!IsFighting() || !skill || skill->ReleaseCount < 1)
    {
        return;
    }
    StopSkillAttack();
    // The target is given, so FindTarget, which would search for others, is passed over.
    lockedTargets = {Engine::Ref<Actor>(target)};
    CurrentSkill = skill;
    GetActorSkillManager()->SkillCastCount = 1;
    TurnOnBattleState(State::SkillAttacking);
}

void ClientActor::StopSkillAttack()
{
    Actor::StopSkillAttack();
    StopCharge();
    if (CurrentSkillBehaviour)
    {
        TurnOffBattleState(State::NormalAttacking);
        TurnOffBattleState(State::SkillAttacking);
    }
    CurrentSkillBehaviour = nullptr;
}

void ClientActor::GetSkillInterrupted()
{
    GetInterrupted(false);
}

void ClientActor::GetSkillInterruptedForce()
{
    GetInterrupted(true);
}

void ClientActor::GetInterrupted(bool byForce)
{
    if (!IsTurnedOn(State::SkillAttacking | State::NormalAttacking) || !CurrentSkill)
    {
        return;
    }
    // Worked out before the base class is called, so it rests on the skill as it was when the
    // interruption came. Force overrides CanBeInterrupt but not the interrupt count.
    const bool gives =
        CurrentSkill->CanbeInterruptByInterruptCount() && (byForce || CurrentSkill->Item->CanBeInterrupt);
    if (byForce)
    {
        Actor::GetSkillInterruptedForce();
    }
    else
    {
        Actor::GetSkillInterrupted();
    }
    if (gives)
    {
        GetBuffManager()->CheckBuffByTriggerCondition(SkillTriggerCondition::Trigger_By_Skill_Interrupt);
        OnSkillAttackEnd();
    }
}

bool ClientActor::NeedStopSkillAttack() const
{
    // A ban on casting ends a skill but lets a normal attack go on; a ban on attacking ends both.
    return GetBuffManager()->CanNotAttack() ||
           (GetBuffManager()->CanNotCast() && IsTurnedOn(State::SkillAttacking));
}

void ClientActor::AddAbnormalState(const std::string& actionName)
{
    Actor::AddAbnormalState(actionName);
    const BuffManager& buffs = *GetBuffManager();
    if (NeedStopSkillAttack())
    {
        // Has to come before StopSkillAttack, which can turn SkillAttacking off; after it the
        // interruption would go unreported.
        if (CurrentSkill && IsTurnedOn(State::SkillAttacking))
        {
            GetBuffManager()->CheckBuffByTriggerCondition(SkillTriggerCondition::Trigger_By_Skill_Interrupt);
            MapTasks::Of(GetBattle()).OnInterrupted(*CurrentSkill);
        }
        StopSkillAttack();
        StartAbnormalAction();
    }
    if (buffs.CanNotMove())
    {
        if (BattlePhase::Of(GetBattle()).mode == BattleModes::BattleMode_B)
        {
            GetMovable()->StopSimpleMove();
        }
        else
        {
            TurnOffBattleState(State::MovingTowardTarget);
        }
        if (buffs.CanNotAttack())
        {
            // Noted before the activities end, since GoToBattlePosition is one of them; TakeOrder
            // resumes the walk once the fighter can move.
            GetCircling().isAway = GetCircling().isAway || IsTurnedOn(State::GoToBattlePosition);
            TurnOffAllBattleState(State::None);
        }
    }
}

void ClientActor::RemoveAbnormalState()
{
    Actor::RemoveAbnormalState();
    if (IsDead())
    {
        return;
    }
    // Other buffs may still hold the fighter, so its ability to move is asked for anew.
    if (GetBuffManager()->IsMovingAroundTarget() && !GetBuffManager()->CanNotMove())
    {
        behaviour->CheckActorAroundState(MoveAroundBuffDirection);
    }
    AdjustActorBehaviour();
}

// What happens around it.

void ClientActor::AnyOneIsDead(Engine::Object*, TavNotification::TavEventArgs*)
{
    const Actor* target = GetDefaultAttackTarget();
    if (!IsFighting() || (target != nullptr && !target->IsDead()))
    {
        return;
    }
    ConfirmDefaultAttackTarget();
    // An attack under way is left to finish; its end leads to a new order by way of the interval.
    if (!IsTurnedOn(State::NormalAttacking | State::SkillAttacking))
    {
        AdjustActorBehaviour();
    }
}

void ClientActor::OnActorIsBirth(Engine::Object*, TavNotification::TavEventArgs*)
{
    // A newcomer matters to a fighter without a target; one that has a target keeps it.
    if (IsFighting() && GetDefaultAttackTarget() == nullptr)
    {
        ConfirmDefaultAttackTarget();
    }
}

void ClientActor::OnBattleWin(Engine::Object*, TavNotification::TavEventArgs*)
{
    StopSkillAttack();
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ClientActor, TavGamePlay::Actor) {}
