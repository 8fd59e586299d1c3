#include "client/actors/body/CircleWalk.h"
#include "client/actors/Actor.h"
#include "client/actors/body/AttackMotion.h"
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

namespace TavGamePlay
{

using Client::BattleSide;
using Client::GroundPlane;
using Engine::Vector3;

void CircleWalk::Begin(float newDirection)
{
    direction = newDirection;
    isOnTheWay = true;
    TellAreas();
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
    const bool goesByItself = tag == Client::Tags::Alliance || tag == Client::Tags::Npc ||
                              (actor.ActorType == ActorType::Summon && actor.Side == BattleSide::Enemy);
    const Vector3 boss = circle.boss->GetNode().GetPosition();
    if (!goesByItself && !circle.Centre)
    {
        return;
    }
    const Vector3 place = goesByItself ? Turn(boss, actor.PositionLocator->GetPosition(), direction)
                                       : GetPlace(boss, circle.Centre->GetPosition());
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

void CircleWalk::Walk()
{
    const auto& boss = BossCircle::Of(actor.GetBattle()).boss;
    if (!actor.PositionLocator || !boss || actor.GetMovable() == nullptr)
    {
        return;
    }
    const Vector3 marker = actor.PositionLocator->GetPosition();
    const Vector3 place{marker.x, actor.GetNode().GetPosition().y, marker.z};
    if (!actor.GetAttack().IsPerforming() || !actor.CurrentSkill || !actor.CurrentSkill->Item->CanMoveAttack)
    {
        actor.GetMovable()->SimpleMove(place);
        return;
    }
    actor.GetNode().SetPosition(place);
    const ActorList& targets = actor.GetLockedTargets();
    const bool isNormal = actor.CurrentSkill->Item->ReleaseType == Client::SkillReleaseTypes::JobSkill;
    if (isNormal || targets.empty() || !targets[0])
    {
        return;
    }
    const bool looksFromItself = targets[0] == &actor || targets[0] == boss;
    const Vector3 from = looksFromItself ? place : targets[0]->GetNode().GetPosition();
    actor.GetNode().SetRotation(GroundPlane::LookRotationForXZ(boss->GetNode().GetPosition(), from));
}

void CircleWalk::Slide()
{
    actor.StopSimpleMove();
    const auto& boss = BossCircle::Of(actor.GetBattle()).boss;
    if (!actor.GetBuffManager()->CanNotMove() && actor.Side != BattleSide::Enemy && actor.PositionLocator &&
        boss)
    {
        const Vector3 marker = actor.PositionLocator->GetPosition();
        actor.GetNode().SetPosition({marker.x, actor.GetNode().GetPosition().y, marker.z});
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
    OnChecked();
    arguments.Set(TavNotification::EventKeys::ActorId, actor.ActorId);
    TavNotification::NotificationCenter::GetInstance().Announce(
        TavNotification::Events::CHECK_IS_IN_EFFECT_RANGE, arguments);
}

} // namespace TavGamePlay
