/*
 * Moves PositionLocator round the boss and takes the fighter along, on foot or by setting its
 * place directly. The two Start methods set the direction and isOnTheWay, without which
 * RefreshPositionLocator leaves the marker where it is. DoMoveAroundJob and DoSlideAroundJob then
 * read the marker, and StopAroundTarget ends both ways of going round. Starts and stops also
 * announce a range check for the fighter.
 */
#include "client/actors/Actor.h"
#include "client/actors/body/Movable.h"
#include "client/base/EventKeys.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Tags.h"
#include "client/battle/BossCircle.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

/// Walking and sliding round a boss, after a marker that travels on a circle.
namespace TavGamePlay
{

using Client::BattleSide;
using Client::GroundPlane;
using Engine::Vector3;

void Actor::StartAroundTarget(float direction)
{
    AroundDirection = direction;
    circling.isOnTheWay = true;
    NotifySingleEffectCheckSelf();
    // A slide that is under way has precedence: the direction changes, but the walking state is
    // not entered.
    if (!circling.isSliding)
    {
        TurnOnBattleState(InCheckPointBattleState::MovingAroundTarget);
    }
}

void Actor::StartSlideMoveAroundTarget(float direction)
{
    circling.isSliding = true;
    AroundDirection = direction;
    NotifySingleEffectCheckSelf();
    circling.isOnTheWay = true;
    // The same state as after a stop; only isSliding tells the two apart.
    TurnOnBattleState(InCheckPointBattleState::StopAroundTarget);
}

void Actor::StopAroundTarget()
{
    circling.isSliding = false;
    NotifySingleEffectCheckSelf();
    circling.Stop();
    // The pause after a walk: InStopAroundTarget leaves this state as soon as WaitAfterStop
    // returns true, and until then turns the fighter to its target.
    TurnOnBattleState(InCheckPointBattleState::StopAroundTarget);
    TurnOffBattleState(InCheckPointBattleState::MovingToTargetPosition);
    StopSimpleMove();
    DoStopAroundJob();
}

void Actor::DoStopAroundJob()
{
    // While a skill is being performed the animator keeps its flag.
    if (!isStartPerforming && ActorAnimator() != nullptr)
    {
        ActorAnimator()->SetBool("IsHitAndRun", false);
    }
}

void Actor::InStopAroundTarget()
{
    if (circling.WaitAfterStop())
    {
        TurnOffBattleState(InCheckPointBattleState::StopAroundTarget);
    }
    else
    {
        RotationToDefault();
    }
}

void Actor::RotationToDefault()
{
    // A fighter that may not move does not turn either, nor does one whose buffs give a
    // BulletRotationSpeed.
    if (!buffManager->CanNotMove() && buffManager->GetCounters().BulletRotationSpeed == 0)
    {
        TurnTo(GetDefaultAttackTarget());
    }
}

/// Little by little, until it almost looks there.
void Actor::TurnTo(const Actor* target)
{
    if (target == nullptr || target == this)
    {
        return;
    }
    Engine::Node& node = GetNode();
    const auto wanted = GroundPlane::LookRotationForXZ(target->GetNode().GetPosition(), node.GetPosition());
    // Each step covers a share of what is left: with steps of 0.02 s, a tenth, so a gap of 90
    // shrinks to about 81, then 73. Such a share never quite arrives, hence the jump once the gap
    // is 3 or less.
    const bool isFar = Engine::Angle(node.GetRotation(), wanted) > 3;
    node.SetRotation(isFar ? Engine::Lerp(node.GetRotation(), wanted, 5 * Engine::Time::FixedDelta) : wanted);
}

void Actor::RefreshPositionLocator()
{
    const BossCircle& circle = BossCircle::Of(GetBattle());
    if (!circling.isOnTheWay || !circle.boss || !PositionLocator)
    {
        return;
    }
    const std::string& tag = GetNode().GetTag();
    // These travel round the boss from where their marker is now. The others get their place from
    // the boss and the circle's Centre, which is why only they need one.
    const bool goesByItself = tag == Client::Tags::Alliance || tag == Client::Tags::Npc ||
                              (ActorType == TavGamePlay::ActorType::Summon && Side == BattleSide::Enemy);
    const Vector3 boss = circle.boss->GetNode().GetPosition();
    if (!goesByItself && !circle.Centre)
    {
        return;
    }
    const Vector3 place = goesByItself ? circling.Turn(boss, PositionLocator->GetPosition(), AroundDirection)
                                       : circling.GetPlace(boss, circle.Centre->GetPosition());
    // Only x and z come from the circle; the height is the fighter's own.
    PositionLocator->SetPosition({place.x, GetNode().GetPosition().y, place.z});
}

void Actor::RecordPosInfoToCenter(Vector3 centre)
{
    const auto& boss = BossCircle::Of(GetBattle()).boss;
    if (!boss || !PositionLocator)
    {
        return;
    }
    // Takes the marker as it stands at this moment. Without a boss or a marker, what was
    // remembered before stays.
    circling.Remember(boss->GetNode().GetPosition(), centre, PositionLocator->GetPosition());
}

void Actor::DoMoveAroundJob()
{
    const auto& boss = BossCircle::Of(GetBattle()).boss;
    if (!PositionLocator || !boss || movable == nullptr)
    {
        return;
    }
    const Vector3 marker = PositionLocator->GetPosition();
    const Vector3 place{marker.x, GetNode().GetPosition().y, marker.z};
    // Only a skill with CanMoveAttack sets the place directly while it is performed; otherwise the
    // fighter walks to the marker.
    if (!isStartPerforming || !CurrentSkill || !CurrentSkill->Item->CanMoveAttack)
    {
        movable->SimpleMove(place);
        return;
    }
    GetNode().SetPosition(place);
    const bool isNormal = CurrentSkill->Item->ReleaseType == Client::SkillReleaseTypes::JobSkill;
    if (isNormal || lockedTargets.empty() || !lockedTargets[0])
    {
        return;
    }
    const bool looksFromItself = lockedTargets[0] == this || lockedTargets[0] == boss;
    // With another fighter locked, the view runs parallel to the line from that one to the boss.
    // With the target at x = 4 and the boss at 0, he looks towards negative x wherever he stands.
    const Vector3 from = looksFromItself ? place : lockedTargets[0]->GetNode().GetPosition();
    GetNode().SetRotation(GroundPlane::LookRotationForXZ(boss->GetNode().GetPosition(), from));
}

void Actor::DoSlideAroundJob()
{
    // Otherwise the walk and the placing below would both move the node.
    StopSimpleMove();
    const auto& boss = BossCircle::Of(GetBattle()).boss;
    if (!buffManager->CanNotMove() && Side != BattleSide::Enemy && PositionLocator && boss)
    {
        const Vector3 marker = PositionLocator->GetPosition();
        GetNode().SetPosition({marker.x, GetNode().GetPosition().y, marker.z});
        // Comes after the move, since the direction is measured from the new place.
        GetNode().SetRotation(
            GroundPlane::LookRotationForXZ(boss->GetNode().GetPosition(), GetNode().GetPosition()));
    }
}

void Actor::NeedSingleEffectCheckSelf()
{
    if (circling.CountToCheck())
    {
        NotifySingleEffectCheckSelf();
    }
}

/// Areas look whether it has come in or gone out.
void Actor::NotifySingleEffectCheckSelf()
{
    circling.OnChecked();
    // The same arguments object is filled anew for each announcement, so a listener that keeps the
    // pointer sees later contents.
    checkArguments.Data.Set(TavNotification::EventKeys::ActorId, ActorId);
    TavNotification::NotificationCenter::GetInstance().Announce(
        TavNotification::Events::CHECK_IS_IN_EFFECT_RANGE, nullptr, &checkArguments);
}

} // namespace TavGamePlay
