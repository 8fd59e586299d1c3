/*
 * Ties a fighter to the components on its node and to its own helper objects, then drives it one
 * physics step at a time. OnCreated looks the siblings up once, and the other methods use the
 * pointers it keeps. Step first moves a death along, then the marker, the turning and the forced
 * motion. What it does in a fight is a set of bits in battleState, while its life phase is the
 * separate value in state. News for whoever shows the fighter goes out through Tell.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/ActorShow.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/body/AttackMotion.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/body/FollowPath.h"
#include "client/actors/body/ForcedMotion.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::Services;
using TavNotification::Events;
using TavNotification::NotificationCenter;

// The helpers receive a reference to a fighter that is still being built: its sibling pointers are
// not set before OnCreated.
Actor::Actor()
    : attack(std::make_unique<AttackMotion>(*this)), circling(std::make_unique<CircleWalk>(*this)),
      forcedMotion(std::make_unique<ForcedMotion>(*this)), show(std::make_unique<ActorShow>(*this))
{
}

// Stands here because the header only forward-declares the helper classes, and unique_ptr needs
// the full types to delete them.
Actor::~Actor() = default;

void Actor::OnCreated()
{
    battle = Services::battle;
    movement = Get<AILocomotion::ActorMovement>();
    movable = Get<AILocomotion::Movable>();
    followPath = Get<AILocomotion::FollowPath>();
    buffManager = Get<BuffManager>();
    skillEffectManager = Get<SkillEffectManager>();
    findAttackTargetsAI = Get<FindAttackTargetsAI>();
    actorSkillManager = Get<ActorSkillManager>();
    lockedTargets.reserve(20);
}

Battle& Actor::GetBattle() const
{
    return *battle;
}

bool Actor::IsComplete() const
{
    // The movers are not asked for, so a fighter without them still counts as complete. That is
    // why Move and StopWalk test their pointers first.
    return Hero && buffManager != nullptr && skillEffectManager != nullptr &&
           findAttackTargetsAI != nullptr && actorSkillManager != nullptr;
}

void Actor::OnEnabled()
{
    auto& bus = NotificationCenter::GetInstance();
    bus.AddWhileOn<&Actor::OnSkillRelease>(Events::SKILL_RELEASED, *this);
    bus.AddWhileOn<&Actor::OnRetargetDefaultTarget>(Events::RETARGET_ACTOR_DEFAULT_TARGET, *this);
    bus.AddWhileOn<&Actor::OnChangeAllianceRenderState>(Events::CHANGE_ALLIANCE_RENDERER_STATE, *this);
}

void Actor::AnnounceBirth() const
{
    NotificationCenter::GetInstance().Announce(
        Events::ACTOR_IS_BIRTH,
        TavNotification::TavEventArgs().Set(TavNotification::EventKeys::ActorId, ActorId));
}

void Actor::OnBattleModeQuit(Engine::Object*, TavNotification::TavEventArgs*)
{
    // A dead one keeps its state: in StandBy, Step would return early and the dying would never
    // reach its end.
    if (!IsDead())
    {
        SetActorState(States::StandBy);
    }
    forcedMotion->Drop();
    if (Hero)
    {
        buffManager->OnBattleModeQuit();
        Hero->ClearBattleData();
    }
}

void Actor::OnDisabled()
{
    forcedMotion->EndSpin();
    // Left at true, it would keep BeHit from playing another hit until doing is reset.
    doing.isBeHitting = false; // nobody waits for its end any more
}

void Actor::Step()
{
    // Dying and Dead pass, since the steps carry the death to its end. The state is read only
    // here, so the rest of the step still runs when CheckActorState sets it to None.
    if (state == States::None || state == States::StandBy)
    {
        return;
    }
    CheckActorState();
    RefreshPositionLocator();
    attack->Turn();
    forcedMotion->OnStep();
}

void Actor::CheckActorState()
{
    if (state == States::Dead)
    {
        ActorIsDead();
    }
    else if (state == States::Dying)
    {
        ActorIsDying();
    }
}

void Actor::RefreshPositionLocator()
{
    circling->MoveMarker();
}

void Actor::StartAroundTarget(float direction)
{
    circling->Begin(direction);
}

void Actor::StartSlideMoveAroundTarget(float direction)
{
    circling->BeginSliding(direction);
}

void Actor::OnSkillRelease(Engine::Object*, TavNotification::TavEventArgs*) {}

// One shared bit is enough: asking for Idle | FindTarget (3) is true in state 2. Asking for None
// is always false.
bool Actor::IsTurnedOn(InCheckPointBattleState bits) const
{
    return (static_cast<int>(battleState) & static_cast<int>(bits)) != 0;
}

void Actor::TurnOnBattleState(InCheckPointBattleState bits)
{
    battleState = battleState | bits;
}

void Actor::TurnOffBattleState(InCheckPointBattleState bits)
{
    // Clears just the given bits: taking NormalAttacking (64) from 68 leaves MovingTowardTarget
    // (4).
    battleState =
        static_cast<InCheckPointBattleState>(static_cast<int>(battleState) & ~static_cast<int>(bits));
}

// Pass a single bit or None. A combination equals none of the single bits in the loop, so all of
// its parts are left, and it comes back whole if one of them was on.
void Actor::TurnOffAllBattleState(InCheckPointBattleState exceptState)
{
    const bool goesOn = IsTurnedOn(exceptState);
    for (int bit = 1; bit <= static_cast<int>(InCheckPointBattleState::MovingToTargetPosition); bit *= 2)
    {
        if (const auto one = static_cast<InCheckPointBattleState>(bit); one != exceptState)
        {
            // Called for bits that are not set as well, so an override must put up with leaving a
            // state it was not in.
            TurnOffBattleState(one);
        }
    }
    battleState = InCheckPointBattleState::None;
    if (goesOn)
    {
        TurnOnBattleState(exceptState);
    }
}

void Actor::StartStandby()
{
    if (!IsDead())
    {
        SetActorState(States::StandBy);
        StopSkillAttack();
        StopWalk();
    }
}

// Unlike StartStandby, it does not ask whether the fighter is dead, and it leaves a running skill
// alone.
void Actor::StartStandByForTeach()
{
    SetActorState(States::StandBy);
    if (movement != nullptr)
    {
        movement->RemoveCallBack();
    }
    StopWalk();
}

void Actor::StopWalk()
{
    if (movable != nullptr)
    {
        movable->StopMove(AILocomotion::MovableBehaviourID::Arrival);
    }
}

void Actor::StopSimpleMove()
{
    if (movable != nullptr)
    {
        movable->StopSimpleMove();
    }
}

void Actor::Move(Engine::Vector3 place, std::function<void()> callBack)
{
    if (movement != nullptr)
    {
        movement->Move(place, AILocomotion::ActorMovement::Normal_Speed, std::move(callBack));
    }
}

float Actor::GetRouteSpeed() const
{
    // Needs a hero. A speed of 0 or less is replaced by Normal_Speed; a slow but positive one is
    // kept.
    const float speed = Hero->GetMoveSpeed();
    return speed > 0 ? speed : AILocomotion::ActorMovement::Normal_Speed;
}

Engine::Event<Actor&>& Actor::OnFirstNews()
{
    // One event for all fighters, built at the first call, so it does not depend on the order in
    // which static objects are set up.
    static Engine::Event<Actor&> event;
    return event;
}

void Actor::Tell(const ActorNews& news)
{
    if (onNews.IsEmpty())
    {
        // The listener gets the fighter and can subscribe to onNews at once, in time for the news
        // sent below. If nobody subscribes, the next news asks again.
        OnFirstNews().CallEach("what shows a fighter", *this);
    }
    onNews.CallEach("news of a fighter", news);
}

void Actor::StartPatrolling(int, int, std::function<void()>, int) {}

void Actor::ResetState(Callback) {}

void Actor::ReleaseSkillToChoosedTarget(Actor&) {}

void Actor::SetLockedTargets(const ActorList& targets)
{
    // GetLockedTargets hands out this very list, and assigning a list from its own range is not
    // allowed.
    if (&targets != &lockedTargets)
    {
        lockedTargets.assign(targets.begin(), targets.end());
    }
}

void Actor::TurnAgainst(Actor* target)
{
    // Charm swaps the sides: a charmed fighter of Player may then aim at Player's fighters, and
    // those of Enemy are refused.
    const Client::BattleSide ownSide = buffManager->IsCharmed() ? GetOppositeSide() : Side;
    if (target == nullptr || target == this || target->Side == ownSide)
    {
        ConfirmDefaultAttackTarget();
        return;
    }
    SetActorDefaultTarget(target);
}

void Actor::ConfirmDefaultAttackTarget()
{
    doing.defaultAttackTarget = nullptr;
    // In the last section the target stays empty. Without a battle manager the search goes ahead.
    if (!Services::clientBattleManager || !Services::clientBattleManager->IsLastSection())
    {
        ForcetRefreshDefaultAttackTarget();
    }
}

void Actor::ForcetRefreshDefaultAttackTarget()
{
    doing.defaultAttackTarget = nullptr;
    if (findAttackTargetsAI != nullptr)
    {
        doing.defaultAttackTarget = findAttackTargetsAI->FindDefaultTarget();
    }
}

/// The last enemy of a wave is there: whoever had nobody to look at but himself looks again.
void Actor::OnRetargetDefaultTarget(Engine::Object*, TavNotification::TavEventArgs*)
{
    if (doing.defaultAttackTarget == this)
    {
        ConfirmDefaultAttackTarget();
    }
}

Client::BattleSide Actor::GetOppositeSide() const
{
    // Whatever is not Player yields Player, AllSide included.
    return Side == Client::BattleSide::Player ? Client::BattleSide::Enemy : Client::BattleSide::Player;
}

void Actor::SetCanBeChoosedState(bool canBeChoosed, bool refreshSelectFlag)
{
    CanBeChoosed = canBeChoosed;
    if (refreshSelectFlag)
    {
        Tell(News::Choosable{canBeChoosed});
    }
}

Client::Skill* Actor::GetSkillByID(int id) const
{
    Client::Skill* skill = ActorSkillManager::Find(actorSkillManager->GetSkills(), id);
    if (skill == nullptr)
    {
        skill = ActorSkillManager::Find(actorSkillManager->GetBuffSkills(), id);
    }
    // An unknown id ends at the job skill, so a result does not prove that the id was found.
    return skill != nullptr ? skill : actorSkillManager->GetJobSkill().get();
}

void Actor::InitActorData()
{
    // Also puts isInTeamFormation back to true. The flags in life stay as they are: this alone
    // wakes no dead fighter.
    doing = {};
    attack->StopTurning();
    lockedTargets.clear();
}

} // namespace TavGamePlay
