/*
 * Moves a fighter round a boss in two halves: a marker node, the actor's PositionLocator, is put
 * where he belongs, and he then takes one bounded step towards it. MoveMarker or StayBehind sets
 * the marker from the boss, the team's centre and the angle and radius kept in the base class;
 * Walk or Slide asks FindNextPlace for the step. Begin and BeginSliding put him on his way and
 * Halt takes him off it, each telling the areas at once instead of waiting for the timed check.
 */
#include "client/actors/body/CircleWalk.h"
#include "client/actors/Actor.h"
#include "client/actors/body/AttackMotion.h"
#include "client/actors/body/Movable.h"
#include "client/base/EventKeys.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Tags.h"
#include "client/battle/BossCircle.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::BattleSide;
using Client::GroundPlane;
using Engine::Vector3;

void CircleWalk::Begin(float newDirection)
{
    direction = newDirection;
    isOnTheWay = true;
    isAway = false;
    TellAreas();
    // isSliding is left as it is, so one who slides takes the new direction without the state of a
    // walker.
    if (!isSliding)
    {
        actor.TurnOnBattleState(Actor::InCheckPointBattleState::MovingAroundTarget);
    }
}

void CircleWalk::BeginSliding(float newDirection)
{
    isSliding = true;
    direction = newDirection;
    TellAreas();
    isOnTheWay = true;
    actor.TurnOnBattleState(Actor::InCheckPointBattleState::StopAroundTarget);
}

void CircleWalk::Halt()
{
    isSliding = false;
    TellAreas();
    Stop();
    actor.TurnOnBattleState(Actor::InCheckPointBattleState::StopAroundTarget);
    actor.TurnOffBattleState(Actor::InCheckPointBattleState::MovingToTargetPosition);
    actor.StopSimpleMove();
    actor.GetAttack().StopLegs();
}

void CircleWalk::WaitAfterHalt()
{
    // WaitAfterStop counts the steps, so this is for one call a step. Until it returns true he
    // keeps turning back, and StopAroundTarget stays on.
    if (WaitAfterStop())
    {
        actor.TurnOffBattleState(Actor::InCheckPointBattleState::StopAroundTarget);
    }
    else
    {
        actor.RotationToDefault();
    }
}

void CircleWalk::MoveMarker()
{
    const BossCircle& circle = BossCircle::Of(actor.GetBattle());
    if (!isOnTheWay || !circle.boss || !actor.PositionLocator)
    {
        return;
    }
    const std::string& tag = actor.GetNode().GetTag();
    // These turn the marker on from where it stands now, by direction degrees a step. The rest
    // keep their angle to the team's centre, so only they need a centre below.
    const bool goesByItself = tag == Client::Tags::Alliance || tag == Client::Tags::Npc ||
                              (actor.ActorType == ActorType::Summon && actor.Side == BattleSide::Enemy);
    const Vector3 boss = circle.boss->GetNode().GetPosition();
    if (!goesByItself && !circle.Centre)
    {
        return;
    }
    PlaceMarker(goesByItself ? Turn(boss, actor.PositionLocator->GetPosition(), direction)
                             : GetPlace(boss, circle.Centre->GetPosition()));
}

void CircleWalk::StayBehind()
{
    const BossCircle& circle = BossCircle::Of(actor.GetBattle());
    // A radius of 0 means that he was never given a place, so there is none to keep for him.
    if (radius > 0 && circle.boss && circle.Centre && actor.PositionLocator)
    {
        isAway = true;
        PlaceMarker(GetPlace(circle.boss->GetNode().GetPosition(), circle.Centre->GetPosition()));
    }
}

void CircleWalk::PlaceMarker(Vector3 place)
{
    // GetPlace and Turn work at the boss's height; the marker takes the fighter's own, so that
    // only x and z come from the circle.
    actor.PositionLocator->SetPosition({place.x, actor.GetNode().GetPosition().y, place.z});
}

void CircleWalk::TakePlace(Vector3 centre)
{
    const auto& boss = BossCircle::Of(actor.GetBattle()).boss;
    if (!boss || !actor.PositionLocator)
    {
        return;
    }
    Remember(boss->GetNode().GetPosition(), centre, actor.PositionLocator->GetPosition());
}

// Reads the boss and the marker without a check, so callers must have made sure of both. The step
// is split into a turn about the boss and a change of distance from him, which leads the fighter
// round the boss and not through him.
Vector3 CircleWalk::FindNextPlace() const
{
    constexpr float gain = 0.2f; // metres a step
    const Vector3 boss = BossCircle::Of(actor.GetBattle()).boss->GetNode().GetPosition();
    const Vector3 place = actor.GetNode().GetPosition();
    const Vector3 marker = actor.PositionLocator->GetPosition();
    const Vector3 from{place.x - boss.x, 0, place.z - boss.z};
    const Vector3 to{marker.x - boss.x, 0, marker.z - boss.z};
    const float fromLength = Engine::Length(from);
    const float toLength = Engine::Length(to);
    // The cross product gives the angle its sign, and so the side to which he turns.
    const float turn = std::copysign(GroundPlane::AngleForXZ(from, to), GroundPlane::CrossForXZ(from, to).y);
    // An upper estimate of the path: the arc at the larger radius plus the difference of the
    // radii. From 4 to 5 metres out with 90 degrees between, it is 7.85 + 1 = 8.85.
    const float way =
        std::abs(turn) * Engine::Radians * std::max(fromLength, toLength) + std::abs(toLength - fromLength);
    // The marker's own step along the circle plus the gain, so one who is behind comes closer by
    // about 0.2 a step. With direction 2 and radius 5 it is 0.17 + 0.2 = 0.37.
    const float reach = gain + std::abs(direction) * Engine::Radians * radius;
    // Past this test way is greater than reach, which is at least 0.2, so the divisions below
    // can't meet a zero.
    if (way <= reach ||
        !Client::BattleTerms::Of(actor.GetBattle()).IsClientBattle()) // a server says where he is
    {
        return {marker.x, place.y, marker.z};
    }
    // Turn and distance advance by the same fraction. In the example above it is 0.37 / 8.85,
    // about 0.042: 3.8 degrees on and 4.04 metres out.
    const Vector3 next = Engine::AngleAxis(turn * reach / way, {0, 1, 0}) * Engine::Normalized(from) *
                         Engine::Lerp(fromLength, toLength, reach / way);
    return {boss.x + next.x, place.y, boss.z + next.z};
}

void CircleWalk::Walk()
{
    const auto& boss = BossCircle::Of(actor.GetBattle()).boss;
    if (!actor.PositionLocator || !boss || actor.GetMovable() == nullptr)
    {
        return;
    }
    const Vector3 place = FindNextPlace();
    if (!actor.GetAttack().IsPerforming() || !actor.CurrentSkill || !actor.CurrentSkill->Item->CanMoveAttack)
    {
        actor.GetMovable()->SimpleMove(place);
        return;
    }
    // During a skill that allows moving, only the position is set: SimpleMove would also turn him
    // and start the running animation.
    actor.GetNode().SetPosition(place);
    const ActorList& targets = actor.GetLockedTargets();
    const bool isNormal = actor.CurrentSkill->Item->ReleaseType == Client::SkillReleaseTypes::JobSkill;
    if (isNormal || targets.empty() || !targets[0])
    {
        return;
    }
    // He faces along the line from his target to the boss. If the target is the boss, that line
    // would have no length, and if it is himself, his new place serves as well.
    const bool looksFromItself = targets[0] == &actor || targets[0] == boss;
    const Vector3 from = looksFromItself ? place : targets[0]->GetNode().GetPosition();
    actor.GetNode().SetRotation(GroundPlane::LookRotationForXZ(boss->GetNode().GetPosition(), from));
}

void CircleWalk::Slide()
{
    // Comes before the checks, so the running animation ends even for one who may not be moved.
    actor.StopSimpleMove();
    const auto& boss = BossCircle::Of(actor.GetBattle()).boss;
    if (!actor.GetBuffManager()->CanNotMove() && actor.Side != BattleSide::Enemy && actor.PositionLocator &&
        boss)
    {
        actor.GetNode().SetPosition(FindNextPlace());
        // The position has to be set first, because the look at the boss is taken from the new
        // place.
        actor.GetNode().SetRotation(
            GroundPlane::LookRotationForXZ(boss->GetNode().GetPosition(), actor.GetNode().GetPosition()));
    }
}

void CircleWalk::TellAreasInTime()
{
    if (CountToCheck())
    {
        TellAreas();
    }
}

void CircleWalk::TellAreas()
{
    // Restarts the timed check, so the next one comes a full interval after this announcement.
    OnChecked();
    arguments.Set(TavNotification::EventKeys::ActorId, actor.ActorId);
    TavNotification::NotificationCenter::GetInstance().Announce(
        TavNotification::Events::CHECK_IS_IN_EFFECT_RANGE, arguments);
}

} // namespace TavGamePlay
