/*
 * Chooses skills by walking the actor's skill manager in the order it keeps them and testing
 * release type, operation mode and readiness. GetTriggerSkill obeys the mode, GetImmediateSkill
 * looks at a single release type and ignores the mode, and both stop at the first match.
 * GetTriggerBuffSkills reads the separate buff skills and collects every match. All three share
 * IsReadyFor, and none of them casts what it finds.
 */
#include "client/actors/mind/TriggerSkillAI.h"
#include "client/actors/Actor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/battle/FightSettings.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/performing/SkillConditionChecker.h"

namespace TavGamePlay
{

using Client::Skill;

namespace
{

/// One that nothing performs would never cool down, and be chosen for ever.
bool CanBePerformed(const Actor& actor, const Skill& skill)
{
    return skill.Item->SkillAction.empty() ||
           actor.GetActorSkillManager()->GetSkillBehaviours(skill.InstanceID) != nullptr;
}

bool IsReadyFor(Actor& actor, const Skill& skill)
{
    const Client::SkillItem& item = *skill.Item;
    // The conditions come last, so they are checked only for a skill that has passed everything
    // else. While the actor moves around its target, only skills with CanMoveAttack get through.
    return skill.IsReady && CanBePerformed(actor, skill) &&
           (item.CanMoveAttack || !actor.IsTurnedOn(Actor::InCheckPointBattleState::MovingAroundTarget)) &&
           (item.Conditions.empty() || SkillConditionChecker::IsSkillConditionReady(item, actor));
}

} // namespace

OperationModes TriggerSkillAI::GetOperationMode(const Actor& actor)
{
    if (actor.Side == Client::BattleSide::Enemy)
    {
        return OperationModes::Automatic;
    }
    // Being taught overrides the chosen mode for everyone who is not an enemy.
    const bool isTaught = Client::BattleTerms::Of(actor.GetBattle()).IsTaught();
    return isTaught ? OperationModes::Manually : FightSettings::Of(actor.GetBattle()).mode;
}

Skill* TriggerSkillAI::GetTriggerSkill(Actor& actor)
{
    const OperationModes mode = GetOperationMode(actor);
    for (const auto& [id, skill] : actor.GetActorSkillManager()->GetSkills()) // by priority
    {
        // One that casts itself may have become ready while its owner could not cast.
        const auto type = skill->Item->ReleaseType;
        const bool isPassive = type == Client::SkillReleaseTypes::PassiveSkill ||
                               type == Client::SkillReleaseTypes::ImmediatePassiveSkill;
        // In manual mode only the two passive kinds start here; in a mode that is neither of these
        // two, nothing does.
        const bool mayStart =
            mode == OperationModes::Automatic || (mode == OperationModes::Manually && isPassive);
        if (mayStart && !skill->Item->SkillAction.empty() && IsReadyFor(actor, *skill))
        {
            return skill.get();
        }
    }
    return nullptr;
}

Skill* TriggerSkillAI::GetImmediateSkill(Actor& actor)
{
    for (const auto& [id, skill] : actor.GetActorSkillManager()->GetSkills())
    {
        if (skill->Item->ReleaseType == Client::SkillReleaseTypes::ImmediatePassiveSkill &&
            !skill->Item->SkillAction.empty() && IsReadyFor(actor, *skill))
        {
            return skill.get();
        }
    }
    return nullptr;
}

void TriggerSkillAI::GetTriggerBuffSkills(std::vector<Skill*>& found, Actor& actor,
                                          Client::SkillTriggerCondition condition)
{
    for (const auto& [id, skill] : actor.GetActorSkillManager()->GetBuffSkills())
    {
        // A buff skill without a SkillAction is accepted here, unlike in the two searches above.
        if (skill->Item->TriggerCondition == condition && IsReadyFor(actor, *skill))
        {
            found.push_back(skill.get());
        }
    }
}

} // namespace TavGamePlay
