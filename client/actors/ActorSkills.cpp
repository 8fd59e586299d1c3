/*
 * Breaks off a fighter's attack, turns him to his target step by step, and measures on the ground
 * whether a target is within reach. BreakOffAttack wraps StopSkillAttack, which silences the
 * attack, stops the running behaviour and then tells the rest of the game through the notification
 * centre. IsInAttackRange has two measures: the gap between two bodies for close fighters and
 * summons, and the distance along the battle's direction against a fixed reach per row for the
 * others. The second is also kept in self2EnemyDistance.
 */
#include "client/actors/Actor.h"
#include "client/actors/body/AttackMotion.h"
#include "client/actors/body/Movable.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/EventKeys.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/Tags.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleData.h"
#include "client/battle/MapTasks.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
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
using Client::SkillReleaseTypes;
namespace EventKeys = TavNotification::EventKeys;
using TavNotification::Events;

// Without a boss circle the fighter's own position is the answer, so callers need no check for a
// missing centre.
Engine::Vector3 Actor::GetRotateTargetPos() const
{
    const auto& centre = BossCircle::Of(GetBattle()).Centre;
    return centre ? centre->GetPosition() : GetNode().GetPosition();
}

void Actor::StopSkillAttack()
{
    if (!CurrentSkillBehaviour)
    {
        return;
    }
    attack->StopTurning();
    attack->Silence();
    // Asked before the behaviour is stopped, as stopping may change the answer; the last
    // announcement below depends on it.
    const bool isPreparing = CurrentSkillBehaviour->AwaitsAttack();
    CurrentSkillBehaviour->StopSkillAttack();
    TavNotification::TavEventArgs arguments;
    arguments.Set(EventKeys::ActorId, ActorId);
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    // Only sung or guided skills announce an interruption. At this point the arguments carry the
    // actor alone; the skill's id is added for the events that follow.
    if (CurrentSkill && (CurrentSkill->Item->SingDuration > 0 || CurrentSkill->GuideDuration > 0))
    {
        bus.Announce(Events::SKILL_IS_INTERRUPTING, arguments);
    }
    // STOP_SKILL_ATTACK goes out even without a current skill, and then carries 0 as its id.
    arguments.Set(EventKeys::SkillId, CurrentSkill ? CurrentSkill->InstanceID : 0);
    bus.Announce(Events::STOP_SKILL_ATTACK, arguments);
    if (isPreparing && CurrentSkill && CurrentSkill->Item->CanTrigger)
    {
        bus.Announce(Events::WARHEAD_WAS_DETONATED, arguments); // none will fly that a second tap sets off
    }
}

// Stops the attack in any case, but returns the skill only if it was still waiting to strike,
// otherwise null. The skill is read first, because after the stop its state can no longer be
// relied on.
Client::Skill* Actor::BreakOffAttack()
{
    const bool isPreparing = IsTurnedOn(InCheckPointBattleState::SkillAttacking) && CurrentSkillBehaviour &&
                             CurrentSkillBehaviour->AwaitsAttack();
    Client::Skill* const skill = isPreparing ? CurrentSkill.Get() : nullptr;
    StopSkillAttack();
    return skill;
}

void Actor::RotationToDefault()
{
    // A fighter who may not move keeps his direction, and so does one whose buffs give a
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
    const bool isFar = Engine::Angle(node.GetRotation(), wanted) > 3;
    // Each call covers a share of the way that is left. With a fixed step of 0.02 the share is
    // 0.1, so 40 degrees become about 36, then about 32. Such steps alone would never quite
    // arrive, hence the jump once 3 or less remain.
    node.SetRotation(isFar ? Engine::Lerp(node.GetRotation(), wanted, 5 * Engine::Time::FixedDelta) : wanted);
}

// The gap between the two bodies, not their centres: centres 5 apart with radii 0.5 and 1 give
// 3.5. It is negative when they overlap.
float Actor::DistanceTo(const Actor& other) const
{
    return GroundPlane::DistanceForXZ(GetNode().GetPosition(), other.GetNode().GetPosition()) -
           ActorRadius() - other.ActorRadius();
}

float Actor::GetRowReach() const
{
    // The farther back the row, the longer the reach; any sequence not named here counts as the
    // front row.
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
        // With a range of -1 the limit is still 0.1, so bodies that touch can fight.
        return target != nullptr &&
               DistanceTo(*target) <= std::max(range, 0.0f) + 0.1f; // a buff may take more than he has
    }
    // A ranged fighter who cannot walk counts as in range even without a target, since he could
    // never come closer.
    if (!character.CanMove)
    {
        return true;
    }
    // Measured to the default attack target, not to the one passed in. If there is none, the
    // distance is the largest float and the answer false.
    self2EnemyDistance = GetSelf2EnemyDistance();
    return self2EnemyDistance <= GetRowReach();
}

float Actor::GetSelf2EnemyDistance() const
{
    const Actor* target = GetDefaultAttackTarget();
    const auto& direction = ClientBattleData::Of(GetBattle()).BattleDirection;
    if (target == nullptr)
    {
        return std::numeric_limits<float>::max();
    }
    const Engine::Vector3 way = target->GetNode().GetPosition() - GetNode().GetPosition();
    const float angle = direction ? GroundPlane::AngleForXZ(direction->GetForward(), way) : 0;
    // Only the part of the gap along the battle's direction counts: 10 at 60 degrees gives 5, and
    // so does 120 degrees, through the absolute value. Without a direction the angle is 0 and the
    // whole gap counts.
    return Numbers::FormatFloat(std::abs(DistanceTo(*target) * std::cos(angle * Engine::Radians)), 1);
}

float Actor::GetSkillReleaseRate(const Client::Skill& skill) const
{
    return skill.ActionDuration;
}

} // namespace TavGamePlay
