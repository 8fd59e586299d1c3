/*
 * Runs the bodily side of a skill, from choosing its performance to the strikes and turns. Begin
 * picks a behaviour of the current skill, silences the old clip and starts performing; the clip
 * then calls Strike, StrikeAgain and the two run events, which pass the blows to that behaviour.
 * Meanwhile Turn and TurnToTarget rotate the fighter step by step. The flags isPerforming and
 * isRunning tie these together: they decide which event ends the performance and whether the legs
 * may stop.
 */
#include "client/actors/body/AttackMotion.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorShow.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/GroundPlane.h"
#include "client/battle/MapTasks.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Client::SkillReleaseTypes;

void AttackMotion::Begin(int index)
{
    isRunning = false;
    const auto* behaviours =
        actor.CurrentSkill ? actor.GetActorSkillManager()->GetSkillBehaviours(actor.CurrentSkill->InstanceID)
                           : nullptr;
    if (behaviours == nullptr || behaviours->empty())
    {
        return;
    }
    const bool isMoving = actor.IsTurnedOn(Actor::InCheckPointBattleState::MovingAroundTarget);
    const auto count = static_cast<int>(behaviours->size());
    const bool runs = isMoving && actor.CurrentSkill->Item->CanMoveAttack && count >= 2;
    if (runs)
    {
        // On the move the last two performances replace the one asked for, by the direction of
        // circling: of four, number 3 for a direction above 0 and number 2 otherwise. Hence at
        // least two are needed.
        index = count - (actor.GetCircling().direction > 0 ? 1 : 2);
    }
    // For the player's side the flag is written even when false, which clears what an earlier run
    // left.
    if (actor.ActorAnimator() != nullptr && (runs || actor.Side == Client::BattleSide::Player))
    {
        actor.ActorAnimator()->SetBool("IsHitAndRun", runs);
    }
    if (index < 0 || index >= count || !(*behaviours)[static_cast<size_t>(index)])
    {
        return;
    }
    actor.CurrentSkillBehaviour = (*behaviours)[static_cast<size_t>(index)];
    if (isMoving)
    {
        actor.StopSimpleMove();
    }
    isPerforming = true;
    // Has to come before StartPerforming, or it would silence the new clip instead of the old one.
    Silence();
    const ActorList& targets = actor.GetLockedTargets();
    if (!targets.empty() && targets[0])
    {
        // Taken once, at the start; TurnToTarget eases towards it later. With no target the
        // earlier rotation stays.
        rotation = GroundPlane::LookRotationForXZ(targets[0]->GetNode().GetPosition(),
                                                  actor.GetNode().GetPosition());
    }
    actor.CurrentSkillBehaviour->StartPerforming(*actor.CurrentSkill, targets);
    actor.GetShow().ShowProgress();
    if (Client::BattleTerms::Of(actor.GetBattle()).IsClientBattle())
    {
        actor.CurrentSkill->SetToCDState(false);
        actor.CurrentSkill->SendStartSkillEffect(targets);
    }
    MapTasks::Of(actor.GetBattle()).OnStarted(*actor.CurrentSkill);
    actor.GetShow().MarkTargets();
}

void AttackMotion::Silence()
{
    if (actor.ActorAnimator() != nullptr)
    {
        actor.ActorAnimator()->Silence();
    }
}

void AttackMotion::BeginNormalAttack()
{
    Begin(actor.GetActorSkillManager()->GetJobSkillBehaviourIndex());
}

void AttackMotion::Strike()
{
    if (!actor.CurrentSkillBehaviour)
    {
        return;
    }
    BeginTurn();
    actor.CurrentSkillBehaviour->StartSkillAttack();
    // A job skill is over with its first strike, unless the clip is in its run, where EndRun ends
    // it. Skills of other release types go on until End or Reset, or a run's end.
    if (!isRunning && actor.CurrentSkill &&
        actor.CurrentSkill->Item->ReleaseType == SkillReleaseTypes::JobSkill)
    {
        isPerforming = false;
    }
}

void AttackMotion::StrikeAgain()
{
    if (actor.CurrentSkillBehaviour)
    {
        actor.CurrentSkillBehaviour->StartMultiSkillAttack();
    }
}

void AttackMotion::BeginRun()
{
    isRunning = true;
    if (actor.ActorAnimator() != nullptr)
    {
        actor.ActorAnimator()->SetFloat("Speed", 0);
    }
}

void AttackMotion::EndRun()
{
    isRunning = false;
    // Cleared before StopLegs, which does nothing while he performs.
    isPerforming = false;
    if (!actor.GetCircling().isOnTheWay || actor.GetCircling().isSliding)
    {
        StopLegs();
    }
    else if (actor.ActorAnimator() != nullptr)
    {
        actor.ActorAnimator()->SetFloat("Speed", 1);
    }
}

void AttackMotion::BeginTurn()
{
    if (actor.CurrentSkill && actor.CurrentSkill->Item->NeedSelfRotation)
    {
        turn.Begin(*actor.CurrentSkill->Item);
    }
}

void AttackMotion::Turn()
{
    if (!turn.IsOn())
    {
        return;
    }
    if (!actor.CurrentSkill || turn.IsOver(*actor.CurrentSkill->Item))
    {
        turn.End();
        // Keeps the rotation he has reached; otherwise TurnToTarget would swing him back to where
        // he looked when the skill began.
        rotation = actor.GetNode().GetRotation();
        return;
    }
    turn.Advance(actor.GetNode(), *actor.CurrentSkill->Item, actor.GetRotateTargetPos());
}

void AttackMotion::TurnToTarget()
{
    const ActorList& targets = actor.GetLockedTargets();
    // The way round a boss and the skill's own turn set the rotation themselves, and towards
    // himself there is no direction.
    if (actor.IsTurnedOn(Actor::InCheckPointBattleState::MovingAroundTarget) || turn.IsOn() ||
        targets.empty() || !targets[0] || targets[0] == &actor)
    {
        return;
    }
    // A guided performance looks at the target's present place in each step. The others ease
    // towards the rotation stored by Begin, by a tenth of the rest per step of 0.02 s.
    const bool follows = actor.CurrentSkillBehaviour && actor.CurrentSkillBehaviour->IsGuidance &&
                         actor.CurrentSkill && !actor.CurrentSkill->Item->NeedSelfRotation;
    Engine::Node& node = actor.GetNode();
    node.SetRotation(
        follows ? GroundPlane::LookRotationForXZ(targets[0]->GetNode().GetPosition(), node.GetPosition())
                : Engine::Lerp(node.GetRotation(), rotation, 5 * Engine::Time::FixedDelta));
}

void AttackMotion::StopLegs()
{
    if (!isPerforming && actor.ActorAnimator() != nullptr)
    {
        actor.ActorAnimator()->SetBool("IsHitAndRun", false);
    }
}

} // namespace TavGamePlay
