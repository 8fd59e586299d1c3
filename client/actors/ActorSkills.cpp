#include "client/actors/Actor.h"
#include "client/actors/body/Movable.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/EventKeys.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/MapTasks.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

/// A fighter's part in performing a skill: it starts it, turns to its target, lends its attack frames, stops
/// it.
namespace TavGamePlay
{

using Client::GroundPlane;
using Client::Numbers;
using Client::Services;
using Client::SkillReleaseTypes;
namespace EventKeys = TavNotification::EventKeys;
using TavNotification::Events;

void Actor::StartPerformingSkill(int index)
{
    isHitAndRun = false;
    const auto* behaviours =
        CurrentSkill ? actorSkillManager->GetSkillBehaviours(CurrentSkill->InstanceID) : nullptr;
    if (behaviours == nullptr || behaviours->empty())
    {
        return;
    }
    const bool isMoving = IsTurnedOn(InCheckPointBattleState::MovingAroundTarget);
    const auto count = static_cast<int>(behaviours->size());
    const bool runs = isMoving && CurrentSkill->Item->CanMoveAttack && count >= 2;
    if (runs)
    {
        index = count - (AroundDirection > 0 ? 1 : 2);
    }
    if (ActorAnimator() != nullptr && (runs || Side == Client::BattleSide::Player))
    {
        ActorAnimator()->SetBool("IsHitAndRun", runs);
    }
    if (index < 0 || index >= count || !(*behaviours)[static_cast<size_t>(index)])
    {
        return;
    }
    CurrentSkillBehaviour = (*behaviours)[static_cast<size_t>(index)];
    if (isMoving)
    {
        StopSimpleMove();
    }
    isStartPerforming = true;
    SilenceAnimation();
    if (!lockedTargets.empty() && lockedTargets[0])
    {
        attackRotation = GroundPlane::LookRotationForXZ(lockedTargets[0]->GetNode().GetPosition(),
                                                        GetNode().GetPosition());
    }
    CurrentSkillBehaviour->StartPerforming(*CurrentSkill, lockedTargets);
    ShowSkillProgress();
    if (Client::BattleTerms::Of(GetBattle()).IsClientBattle())
    {
        CurrentSkill->SetToCDState(false);
        CurrentSkill->SendStartSkillEffect(lockedTargets);
    }
    MapTasks::Of(GetBattle()).OnStarted(*CurrentSkill);
    NoticeLockedTargets();
}

/// The clip of an ended performance must not strike for the next one.
void Actor::SilenceAnimation()
{
    if (ActorAnimator() != nullptr)
    {
        ActorAnimator()->Silence();
    }
}

void Actor::StartNormalAttack()
{
    StartPerformingSkill(actorSkillManager->GetJobSkillBehaviourIndex());
}

void Actor::OnAttackAnimationEvent()
{
    if (!CurrentSkillBehaviour)
    {
        return;
    }
    RotateAttackerBySkill();
    CurrentSkillBehaviour->StartSkillAttack();
    if (!isHitAndRun && CurrentSkill && CurrentSkill->Item->ReleaseType == SkillReleaseTypes::JobSkill)
    {
        isStartPerforming = false;
    }
}

void Actor::OnMultiAttackAnimationEvent()
{
    if (CurrentSkillBehaviour)
    {
        CurrentSkillBehaviour->StartMultiSkillAttack();
    }
}

void Actor::OnActorHitRunStart()
{
    isHitAndRun = true;
    if (ActorAnimator() != nullptr)
    {
        ActorAnimator()->SetFloat("Speed", 0);
    }
}

void Actor::OnActorHitRunEnd()
{
    isHitAndRun = false;
    isStartPerforming = false;
    if (!circling.isOnTheWay || circling.isSliding)
    {
        DoStopAroundJob();
    }
    else if (ActorAnimator() != nullptr)
    {
        ActorAnimator()->SetFloat("Speed", 1);
    }
}

void Actor::RotateAttackerBySkill()
{
    if (CurrentSkill && CurrentSkill->Item->NeedSelfRotation)
    {
        skillTurn.Begin(*CurrentSkill->Item);
    }
}

void Actor::TurnWithSkill()
{
    if (!CurrentSkill || skillTurn.IsOver(*CurrentSkill->Item))
    {
        skillTurn.End();
        attackRotation = GetNode().GetRotation();
        return;
    }
    skillTurn.Advance(GetNode(), *CurrentSkill->Item, GetRotateTargetPos());
}

Engine::Vector3 Actor::GetRotateTargetPos() const
{
    const auto& centre = BossCircle::Of(GetBattle()).Centre;
    return centre ? centre->GetPosition() : GetNode().GetPosition();
}

void Actor::RotationToTarget()
{
    if (IsTurnedOn(InCheckPointBattleState::MovingAroundTarget) || skillTurn.IsOn() ||
        lockedTargets.empty() || !lockedTargets[0] || lockedTargets[0] == this)
    {
        return;
    }
    const bool follows = CurrentSkillBehaviour && CurrentSkillBehaviour->IsGuidance && CurrentSkill &&
                         !CurrentSkill->Item->NeedSelfRotation;
    Engine::Node& node = GetNode();
    node.SetRotation(
        follows
            ? GroundPlane::LookRotationForXZ(lockedTargets[0]->GetNode().GetPosition(), node.GetPosition())
            : Engine::Lerp(node.GetRotation(), attackRotation, 5 * Engine::Time::FixedDelta));
}

void Actor::StopSkillAttack()
{
    if (!CurrentSkillBehaviour)
    {
        return;
    }
    skillTurn.End();
    SilenceAnimation();
    CurrentSkillBehaviour->StopSkillAttack();
    TavNotification::TavEventArgs arguments;
    arguments.Data.Set(EventKeys::ActorId, ActorId);
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    if (CurrentSkill && (CurrentSkill->Item->SingDuration > 0 || CurrentSkill->GuideDuration > 0))
    {
        bus.Announce(Events::SKILL_IS_INTERRUPTING, nullptr, &arguments);
    }
    arguments.Data.Set(EventKeys::SkillId, CurrentSkill ? CurrentSkill->InstanceID : 0);
    bus.Announce(Events::STOP_SKILL_ATTACK, nullptr, &arguments);
}

Client::Skill* Actor::BreakOffAttack()
{
    const bool isPreparing = IsTurnedOn(InCheckPointBattleState::SkillAttacking) && CurrentSkillBehaviour &&
                             CurrentSkillBehaviour->AwaitsAttack();
    Client::Skill* const skill = isPreparing ? CurrentSkill.Get() : nullptr;
    StopSkillAttack();
    return skill;
}

float Actor::DistanceTo(const Actor& other) const
{
    return GroundPlane::DistanceForXZ(GetNode().GetPosition(), other.GetNode().GetPosition(), 1) -
           ActorRadius() - other.ActorRadius();
}

float Actor::GetRowReach() const
{
    return FormationSequence == Client::Tags::MiddleRowA   ? 7.0f
           : FormationSequence == Client::Tags::MiddleRowB ? 9.5f
           : FormationSequence == Client::Tags::BackRow    ? 12.5f
                                                           : FrontRowReach;
}

/// Who fights round a boss never comes closer by this.
bool Actor::IsInAttackRange(const Actor* target, float range)
{
    if (BattlePhase::Of(GetBattle()).mode != BattleModes::BattleMode_A)
    {
        return false;
    }
    const Client::HeroCharacterItem& character = *Hero->CharacterItem;
    if (character.AttackRangeType == Client::AttackRangeType::ShortRange ||
        ActorType == TavGamePlay::ActorType::Summon)
    {
        return target != nullptr &&
               DistanceTo(*target) <= std::max(range, 0.0f) + 0.1f; // a buff may take more than he has
    }
    if (!character.CanMove)
    {
        return true;
    }
    self2EnemyDistance = GetSelf2EnemyDistance();
    return self2EnemyDistance <= GetRowReach();
}

float Actor::GetSelf2EnemyDistance() const
{
    const Actor* target = GetDefaultAttackTarget();
    const auto& direction = Services::clientBattleManager->BattleDirection;
    if (target == nullptr)
    {
        return std::numeric_limits<float>::max();
    }
    const Engine::Vector3 way = target->GetNode().GetPosition() - GetNode().GetPosition();
    const float angle = direction ? GroundPlane::AngleForXZ(direction->GetForward(), way) : 0;
    return Numbers::FormatFloat(std::abs(DistanceTo(*target) * std::cos(angle * Engine::Radians)), 1);
}

float Actor::GetSkillReleaseRate(const Client::Skill& skill) const
{
    return skill.ActionDuration;
}

} // namespace TavGamePlay
