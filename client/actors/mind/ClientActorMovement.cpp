/*
 * Moves a fighter: on foot to a target, to his place or along a route, round a boss, and by force
 * in a charge, a push or a teleport. Longer walks run in the movement classes and report back
 * through callbacks, which switch battle-state bits; the exits of those bits then clear up what is
 * left of the walk. Flags such as isGoingToBattlePosition and isCharging keep a walk from starting
 * twice and let a late callback see that its walk is over. BreakOffWalk drops the callback before
 * it stops the walk, so an interruption does not pass for an arrival.
 */
#include "client/actors/ActorShow.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/body/ActorSeparation.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/body/FollowPath.h"
#include "client/actors/body/ForcedMotion.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/actors/mind/TriggerSkillAI.h"
#include "client/base/GroundPlane.h"
#include "client/base/Tags.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleData.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using AILocomotion::MovableBehaviourID;
using Client::GroundPlane;
using Engine::Vector3;
using State = Actor::InCheckPointBattleState;

namespace
{

constexpr float ChargeSpeed = 20;

} // namespace

// The dead ignore the call, and callBack is not called for them.
void ClientActor::StartPatrolling(int pathIndex, int posIndex, std::function<void()> callBack,
                                  int wayPointIndex)
{
    if (IsDead())
    {
        return;
    }
    SetActorState(States::Patrolling);
    GetMovement()->SetOut(BattlePhase::Of(GetBattle()).GetStory());
    InitActorData();
    StopSkillAttack();
    GetFollowPath()->SetMovePaths(pathIndex, wayPointIndex, posIndex);
    Engine::Node* guide = BattleField::Of(GetBattle()).GetPlace(Side, pathIndex, wayPointIndex, posIndex);
    // Without a place to walk to, callBack is called at once, so that whoever waits for the end of
    // the patrol can go on.
    if (guide != nullptr)
    {
        GetMovable()->Move(MovableBehaviourID::PathFollowing, *guide, GetRouteSpeed(), std::move(callBack));
    }
    else if (callBack)
    {
        callBack();
    }
}

// Starts no walk: MovingTowardTarget does that once it has found a goal.
void ClientActor::EnterMovingTowardTarget()
{
    separation->DisableSeperation();
}

void ClientActor::ExitMovingTowardTarget()
{
    separation->DisableSeperation();
    GetMovable()->StopMove(MovableBehaviourID::Arrival);
}

/// A skill that casts itself may have become ready while he could not cast, and his way may be long.
bool ClientActor::CastOnTheWay()
{
    const BuffManager& buffs = *GetBuffManager();
    Client::Skill* skill =
        buffs.CanNotCast() || buffs.CanNotAttack() ? nullptr : TriggerSkillAI::GetImmediateSkill(*this);
    if (skill == nullptr)
    {
        return false;
    }
    ScratchActors found;
    GetFindAttackTargetsAI()->FindAttackTargets(*found, *skill->Item, skill->TargetCount);
    // Nothing has been changed up to here, so a skill that reaches nobody leaves the locked
    // targets, the current skill and the walk as they were.
    if (found->empty())
    {
        return false;
    }
    // Targets, skill and cast count are set before the bit goes on, so that its entry finds them
    // in place.
    lockedTargets = *found;
    CurrentSkill = skill;
    GetActorSkillManager()->SkillCastCount = 1;
    TurnOnBattleState(State::SkillAttacking);
    return true;
}

void ClientActor::MovingTowardTarget()
{
    // The walk ends in Idle both when the target is lost and when it has come within the hero's
    // attack range.
    const Actor* target = GetDefaultAttackTarget();
    if (target == nullptr || IsInAttackRange(target, Hero->GetAttackRange()))
    {
        TurnOffBattleState(State::MovingTowardTarget);
        TurnOnBattleState(State::Idle);
        return;
    }
    // A walk that something else has ended, or that leads to somebody else by now, begins anew.
    Engine::Node* const goal = FindWalkGoal();
    if (goal != nullptr && !GetMovement()->IsMovingTo(*goal))
    {
        GetMovable()->Move(MovableBehaviourID::Arrival, *goal, Hero->GetMoveSpeed());
    }
    if (BattlePhase::Of(GetBattle()).mode == BattleModes::BattleMode_A) // others have places of their own
    {
        GetMovement()->KeepAside(separation->FindWayAside(target->GetNode().GetPosition()));
    }
}

/// Melee fighters follow their target; the others walk to an anchor that keeps their row's distance.
Engine::Node* ClientActor::FindWalkGoal()
{
    const bool isLongRange = Hero->CharacterItem->AttackRangeType == Client::AttackRangeType::LongRange;
    if (isLongRange)
    {
        PlaceAnchor();
    }
    // For a melee fighter in BattleMode_A the target is used unchecked, so callers must have made
    // sure that there is one. The other two goals can be null, which the caller has to test.
    return BattlePhase::Of(GetBattle()).mode != BattleModes::BattleMode_A ? PositionLocator.Get()
           : isLongRange                                                  ? MoveTransform.Get()
                         : &GetDefaultAttackTarget()->GetNode();
}

void ClientActor::PlaceAnchor()
{
    const auto& direction = ClientBattleData::Of(GetBattle()).BattleDirection;
    const Actor* target = GetDefaultAttackTarget();
    if (!direction || !MoveTransform || target == nullptr || GetRowReach() >= self2EnemyDistance)
    {
        return;
    }
    Vector3 way = direction->GetForward();
    // The battle direction may point away from the target. At 120 degrees, for example, it is
    // turned round, which leaves 60, so the anchor lies on the target's side.
    if (GroundPlane::AngleForXZ(way, target->GetNode().GetPosition() - GetNode().GetPosition()) > 90)
    {
        way = -way;
    }
    MoveTransform->SetPosition(GetNode().GetPosition() + way * (self2EnemyDistance - FrontRowReach));
}

void ClientActor::GoToBattlePosition()
{
    // Who cannot move, or has no place, ends the bit at once. Its exit counts him as in position
    // all the same, and he gets his next order where he stands.
    if (!Hero->CharacterItem->CanMove || !PositionLocator)
    {
        TurnOffBattleState(State::GoToBattlePosition);
        AdjustActorBehaviour();
        return;
    }
    if (std::exchange(isGoingToBattlePosition, true))
    {
        return;
    }
    const auto arrived = [this]
    {
        // The exit lowers this flag, so if the bit has ended in some other way meanwhile, no
        // second order is asked for.
        if (isGoingToBattlePosition)
        {
            TurnOffBattleState(State::GoToBattlePosition);
            AdjustActorBehaviour();
        }
    };
    GetMovable()->Move(MovableBehaviourID::Arrival, *PositionLocator, GetRouteSpeed(), arrived);
}

// Marks him as in position however the bit ends, on arrival or broken off half way.
void ClientActor::ExitGoToBattlePosition()
{
    if (isGoingToBattlePosition && GetMovement()->IsMoving())
    {
        BreakOffWalk();
    }
    doing.isInBattlePosition = true;
    isGoingToBattlePosition = false;
}

/// Scenery stands where his place has gone without him: he fights beside it, unless that is out of reach.
bool ClientActor::IsHeldUpAtPlace() const
{
    constexpr float nearby = 1.5f;
    constexpr float reserve = 0.5f; // reach is counted from his edge
    if (!PositionLocator || !GetMovement()->IsOnDetour())
    {
        return false;
    }
    const Vector3 own = GetNode().GetPosition();
    const Vector3 place = PositionLocator->GetPosition();
    const auto& boss = BossCircle::Of(GetBattle()).boss;
    const Vector3 middle = boss ? boss->GetNode().GetPosition() : own;
    // If his place is 5 from the boss, he may stand up to 1.5 from that place and up to 5.5 from
    // the boss. Without a boss the middle is his own position, so the second test compares 0 and
    // holds.
    return GroundPlane::DistanceForXZ(own, place) <= nearby &&
           GroundPlane::DistanceForXZ(own, middle) <= GroundPlane::DistanceForXZ(place, middle) + reserve;
}

void ClientActor::MovingToTargetPosition()
{
    // The flag lets one call start the walk and later calls pass, until BreakOffWalk or the exit
    // lowers it.
    if (std::exchange(isMovingToTargetPos, true))
    {
        return;
    }
    if (CurrentSkill && !CurrentSkill->Item->CanMoveAttack)
    {
        StopSkillAttack();
    }
    GetNode().SetRotation(GroundPlane::LookRotationForXZ(MoveToTargetPos, GetNode().GetPosition()));
    const auto arrived = [this]
    {
        TurnOffBattleState(State::MovingTowardTarget);
        TurnOnBattleState(State::Idle);
        GetBuffManager()->GetCounters().Moving_To_Target_Pos_Counter = 0;
    };
    GetMovement()->Move(MoveToTargetPos, Hero->GetMoveSpeed(), arrived);
}

void ClientActor::ExitMovingToTargetPosition()
{
    BreakOffWalk();
    // BreakOffWalk can leave this flag up when no buff is moving him any more, so it is lowered
    // here in any case.
    isMovingToTargetPos = false;
}

void ClientActor::BreakOffWalk()
{
    // The callback goes first, because a stop can call it and the broken walk would then count as
    // finished.
    GetMovement()->RemoveCallBack();
    GetMovement()->StopMove(false);
    isGoingToBattlePosition = false;
    // While a buff still wants him moved, the flag falls and the next MovingToTargetPosition sets
    // out again. Otherwise it keeps its value.
    isMovingToTargetPos = isMovingToTargetPos && !GetBuffManager()->IsMovingToTarget();
}

// Round a boss.

void ClientActor::StartStrategyMoving(StrategyMovingModes)
{
    // A radius of 0 stands for having no place on the circle; EnterStrategyMoving measures it
    // anew, and StartAroundTarget tests for it.
    GetCircling().radius = 0;
    GetCircling().isAway = false;
    TurnOnBattleState(State::StrategyMoving);
}

/// Ends at once for whoever can move.
void ClientActor::EnterStrategyMoving()
{
    const auto& boss = BossCircle::Of(GetBattle()).boss;
    if (boss && PositionLocator)
    {
        GetCircling().radius =
            GroundPlane::DistanceForXZ(PositionLocator->GetPosition(), boss->GetNode().GetPosition());
    }
    // Turning the bit off inside its own entry runs ExitStrategyMoving, which puts him straight
    // onto his place. Who cannot move keeps the bit until something else ends it.
    if (!GetBuffManager()->CanNotMove())
    {
        TurnOffBattleState(State::StrategyMoving);
    }
}

void ClientActor::ExitStrategyMoving()
{
    GetShow().ShowEffectAt("TavPrefabs/Auxiliary/chuansong.prefab", Locators::Foot, 1.5f);
    GetMovable()->StopSimpleMove();
    if (PositionLocator)
    {
        GetNode().SetPosition(PositionLocator->GetPosition());
    }
    AdjustActorBehaviour();
}

void ClientActor::StartAroundTarget(float direction)
{
    const bool isBoss = BossCircle::Of(GetBattle()).boss == this; // who would circle himself
    if (IsDead() || !Hero->CharacterItem->CanMove || isBoss)
    {
        return;
    }
    if (GetCircling().radius == 0 && PositionLocator &&
        BossCircle::Of(GetBattle()).Centre) // nobody has given it a place there
    {
        // The locator is brought to where he stands before TakePlace is called, so that he joins
        // the circle from his present position.
        PositionLocator->SetPosition(GetNode().GetPosition());
        GetCircling().TakePlace(BossCircle::Of(GetBattle()).Centre->GetPosition());
    }
    GetCircling().isSliding = CirclingTeam::Of(GetBattle()).IsSliding();
    // A skill that does not allow moving is given up for a rest, unless the team is sliding: then
    // it runs on.
    if (!GetCircling().isSliding && CurrentSkill && !CurrentSkill->Item->CanMoveAttack)
    {
        StopSkillAttack();
        TurnOnBattleState(State::InAttackinterval);
    }
    // Has to come before the circling starts, because its exit stops whatever walk is running
    // while he is on the way to his place.
    TurnOffBattleState(State::GoToBattlePosition);
    Actor::StartAroundTarget(direction);
    GoOnWaiting();
}

void ClientActor::MovingAroundTarget()
{
    // Someone held or pushed takes no step round the circle, but still gets his default target
    // below.
    if (PositionLocator && !GetBuffManager()->CanNotMove() && !push)
    {
        GetCircling().Walk();
    }
    SetInTeamFormation();
}

void ClientActor::SetInTeamFormation()
{
    // The target is looked for on the first call after the flag was lowered, as
    // SetActorToTeleSport does; further calls cost nothing.
    if (!std::exchange(doing.isInTeamFormation, true))
    {
        SetActorDefaultTarget(GetFindAttackTargetsAI()->FindDefaultTarget());
    }
}

// By force.

void ClientActor::SetActorToCharge(int buffKey)
{
    const Actor* target = lockedTargets.empty() ? nullptr : lockedTargets[0].Get();
    // Outside BattleMode_A he charges to his own place, otherwise at the first locked target. With
    // no goal, or when he cannot move, no charge begins and the key is not kept.
    Engine::Node* goal = BattlePhase::Of(GetBattle()).mode != BattleModes::BattleMode_A
                             ? PositionLocator.Get()
                         : target != nullptr ? &target->GetNode()
                                             : nullptr;
    if (goal != nullptr && !GetBuffManager()->CanNotMove())
    {
        // Raised before the walk starts, since OnChargeEnd does nothing without it, even if the
        // walk were to end at once.
        isCharging = true;
        chargeBuffKey = buffKey;
        GetMovable()->Move(MovableBehaviourID::Arrival, *goal, ChargeSpeed, [this] { OnChargeEnd(); });
    }
}

void ClientActor::CheckCharge()
{
    // In the other modes the goal is his place and not a target, so reach does not cut the charge
    // short.
    if (!isCharging || BattlePhase::Of(GetBattle()).mode != BattleModes::BattleMode_A)
    {
        return;
    }
    if (lockedTargets.empty() || !lockedTargets[0])
    {
        // With the target gone he just stops: the callback is removed, so OnChargeEnd does not
        // run.
        StopCharge();
        return;
    }
    const Client::Skill* job = GetActorSkillManager()->GetJobSkill().get();
    // The charge ends as soon as the job skill reaches the target, not when he stands on it. The
    // callback is removed first and its work done by the direct call below.
    if (job != nullptr && IsInAttackRange(lockedTargets[0].Get(), job->Item->AttackRange))
    {
        GetMovement()->RemoveCallBack();
        GetMovable()->StopMove(MovableBehaviourID::Arrival);
        OnChargeEnd();
    }
}

/// Where it is.
void ClientActor::StopCharge()
{
    if (std::exchange(isCharging, false))
    {
        BreakOffWalk();
    }
}

void ClientActor::OnChargeEnd()
{
    if (!std::exchange(isCharging, false)) // a later stop calls again
    {
        return;
    }
    if (SingleBuff* buff = GetBuffManager()->FindBuff(std::exchange(chargeBuffKey, 0)))
    {
        buff->StopWork();
    }
    if (IsTurnedOn(State::NormalAttacking | State::SkillAttacking)) // else its skill is over already
    {
        OnSkillAttackEnd();
    }
    // The charge uses the same Arrival behaviour as the walk to his place, so that walk will not
    // report its arrival any more and its bit must be ended here.
    if (isGoingToBattlePosition)
    {
        TurnOffBattleState(State::GoToBattlePosition);
    }
}

void ClientActor::SetActorBeatBackState(float distance)
{
    // Set before the skill is stopped, so that an order asked for from here on waits until the
    // push is over. The goal lies behind his back, and a new push replaces one still running.
    push = {.goal = GetNode().GetPosition() - GetNode().GetForward() * distance};
    StopSkillAttack();
    BreakOffWalk();
    if (GetCircling().isOnTheWay)
    {
        GetMovable()->StopSimpleMove(); // or he would run after the others without moving his legs
    }
}

void ClientActor::InBeatBack()
{
    constexpr float leastGain = 0.01f; // a step: something holds it, or has taken it elsewhere
    if (!push)
    {
        return;
    }
    const Vector3 place = GetNode().GetPosition();
    const Vector3 way{push->goal.x - place.x, 0, push->goal.z - place.z};
    const float left = Engine::Length(way);
    // The distance left must shrink by at least 0.01 in each step, or the push is given up. It
    // starts at the largest float, so the first step passes this test.
    if (GroundPlane::DistanceForXZ(place, push->goal) <= 0.1f || left > push->left - leastGain)
    {
        push.reset();
        GetCircling().isAway = HasPlaceRoundBoss(); // nobody there walks up to a target
        return;
    }
    push->left = left;
    // Covers a share of what is left, so the push slows down towards its end. With a FixedDelta of
    // 0.02 that is a tenth: of 3 metres the first step takes 0.3, the next 0.27. At 0.1 metres a
    // step would gain just 0.01, which is where the push ends anyway.
    GetForcedMotion().MoveTo(place + way * (5 * Engine::Time::FixedDelta));
}

void ClientActor::SetActorToTeleSport(float value, Actor& target)
{
    if (target.Side != Side)
    {
        StopSkillAttack();
    }
    Actor* goal = &target;
    // Sent to himself, he goes to his first locked target; any other target replaces the locked
    // ones.
    if (goal == this)
    {
        goal = lockedTargets.empty() ? nullptr : lockedTargets[0].Get();
    }
    else
    {
        lockedTargets = {Engine::Ref<Actor>(target)};
    }
    if (goal == nullptr)
    {
        return;
    }
    const Vector3 place = goal->GetActorPart(Locators::Foot).GetPosition();
    // Usually negative. With the foot at the node and both radii 0.5 it is 0 - 0.5 - 0.5 - 1 = -2,
    // so a value other than 0 puts him 2 behind the goal, and 0 puts him 2 in front of it.
    const float apart = GroundPlane::DistanceForXZ(place, goal->GetNode().GetPosition()) - ActorRadius() -
                        goal->ActorRadius() - 1;
    const Vector3 forward = goal->GetNode().GetForward() * (value != 0 ? 1.0f : -1.0f);
    // If that spot cannot be taken, he is moved to the goal's own foot position instead.
    if (!GetForcedMotion().MoveTo(place + forward * apart))
    {
        GetForcedMotion().MoveTo(place);
    }
    GetCircling().TellAreas();
    GetNode().SetRotation(GroundPlane::LookRotationForXZ(place, GetNode().GetPosition()));
    TurnAgainst(goal);
    // Makes the next SetInTeamFormation look for a default target again.
    doing.isInTeamFormation = false;
    TurnOffBattleState(State::MovingTowardTarget);
    TurnOnBattleState(State::InAttackinterval);
}

void ClientActor::SetActorResetNormalAttack()
{
    // The running attack is ended first, so that the normal attack begins from its start.
    StopSkillAttack();
    TurnOnBattleState(State::NormalAttacking);
}

} // namespace TavGamePlay
