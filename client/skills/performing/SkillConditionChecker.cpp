/*
 * Decides whether enough actors meet the conditions of a skill, a buff or a single buff effect.
 * Conditions are looked up by id, FindAttackTargetsAI gathers the candidates for each, and
 * CheckConditions counts those that pass until TargetCount is reached. The three entry points
 * differ in who searches, how far, and from whom distances are measured. No state is kept between
 * calls.
 */
#include "client/skills/performing/SkillConditionChecker.h"
#include "client/actors/Actor.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/heroes/Hero.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Rounding.h"

namespace TavGamePlay
{

using Client::LogicalOperators;
using Client::SkillCondition;
using Client::SkillEffectiveCondition;

namespace
{

/// Null for one that is not known, which never holds.
std::shared_ptr<const SkillCondition> Find(int id)
{
    return Client::StaticConfigManager::GetInstance().Find(
        &Client::StaticConfigManager::GetSkillConditionByItemID, id);
}

/// `searcher` looks for the candidates, within `range`.
bool AreReady(const std::vector<int>& ids, LogicalOperators how, const Actor& attacker, const Actor& searcher,
              float range, const Actor* carrier)
{
    // Or ends at the first condition that holds. Otherwise all must hold: results true, false,
    // true make isReady true, false, false. An unknown id therefore spoils an And but is passed
    // over in an Or, and an empty list stays false.
    bool isReady = false;
    for (size_t i = 0; i < ids.size(); ++i)
    {
        const auto condition = Find(ids[i]);
        ScratchActors candidates;
        if (condition)
        {
            searcher.GetFindAttackTargetsAI()->FindConditionTargets(*candidates, *condition, range);
        }
        const bool holds =
            condition && SkillConditionChecker::CheckConditions(*condition, attacker, *candidates, carrier);
        if (how == LogicalOperators::Or && holds)
        {
            return true;
        }
        isReady = holds && (i == 0 || isReady);
    }
    return isReady;
}

/// Below 0: at most so much, above: at least.
bool IsHealthAsWanted(Client::Hero& hero, float share)
{
    // The sign gives the direction and the amount is a share of the maximum. With 1000 maximum
    // health, -0.5 holds at 500 or less and 0.5 at 500 or more. A share of 0 never holds.
    const float limit = std::abs(share * hero.GetMaxHP());
    return share < 0 ? hero.GetHP() <= limit : share > 0 && hero.GetHP() >= limit;
}

// Tests one candidate. The caller has made sure of its hero and buff manager, which are used here
// unchecked. `origin` matters for the two distance kinds alone.
bool Passes(const SkillCondition& condition, const Actor& origin, const Actor& candidate)
{
    const auto value = static_cast<float>(condition.ConditionValue);
    switch (condition.ConditionType)
    {
    case SkillEffectiveCondition::HP:
        return IsHealthAsWanted(*candidate.Hero, value);
    case SkillEffectiveCondition::Effective_By_AbnormalState:
        // Here the value is no amount but the number of a BuffEffectType, and one such state is
        // enough.
        return candidate.GetBuffManager()->CountAbnormalState(
                   static_cast<Client::BuffEffectType>(Engine::ToInt(value))) > 0;
    case SkillEffectiveCondition::Effective_By_Actor_Arounding:
        return candidate.GetCircling().isOnTheWay;
    case SkillEffectiveCondition::Distance_InSide:
        // A candidate at exactly the given distance counts as inside, so the two distance kinds
        // never both hold.
        return origin.DistanceTo(candidate) <= value;
    case SkillEffectiveCondition::Distance_OutSide:
        return origin.DistanceTo(candidate) > value;
    case SkillEffectiveCondition::CKL_Value:
        // The sign gives the direction here too, but the amount is absolute: -20 holds up to 20,
        // and 20 from 20 on. Unlike with health, 0 can hold, namely from 0 upwards.
        return value < 0 ? candidate.Hero->CKLValue <= -value : candidate.Hero->CKLValue >= value;
    default:
        return false;
    }
}

} // namespace

bool SkillConditionChecker::IsSkillConditionReady(const Client::SkillItem& skill, Actor& attacker)
{
    return AreReady(skill.Conditions, skill.ConditionType, attacker, attacker, skill.AttackRange, nullptr);
}

bool SkillConditionChecker::IsBuffConditionReady(const Client::BuffItem& buff, Actor& attacker,
                                                 Actor& carrier)
{
    // The carrier does the searching and is also the origin of distances. The search has no range
    // limit, so nearness counts just where a condition asks for it.
    return AreReady(buff.EffectConditions, buff.ConditionType, attacker, carrier,
                    FindAttackTargetsAI::AnyRange, &carrier);
}

bool SkillConditionChecker::IsBuffEffectReady(int conditionId, Actor& attacker, Actor& lockedActor)
{
    const auto condition = Find(conditionId);
    if (!condition)
    {
        return false;
    }
    ScratchActors candidates;
    // The locked actor is then the sole candidate, so a TargetCount of 2 can be reached through
    // buff layers but not by counting actors.
    if (static_cast<FindAttackTargetTypes>(condition->TargetType) ==
        FindAttackTargetTypes::Current_locked_Target)
    {
        candidates->emplace_back(lockedActor);
    }
    else
    {
        attacker.GetFindAttackTargetsAI()->FindConditionTargets(*candidates, *condition,
                                                                FindAttackTargetsAI::AnyRange);
    }
    return CheckConditions(*condition, attacker, *candidates, nullptr);
}

bool SkillConditionChecker::CheckConditions(const SkillCondition& condition, const Actor& attacker,
                                            const ActorList& candidates, const Actor* carrier)
{
    int reached = 0;
    for (const auto& candidate : candidates)
    {
        if (!candidate || !candidate->Hero || candidate->GetBuffManager() == nullptr)
        {
            continue;
        }
        if (condition.ConditionType == SkillEffectiveCondition::Effective_By_BuffLayers)
        {
            const SingleBuff* buff =
                candidate->GetBuffManager()->FindBuffById(Engine::ToInt(condition.ConditionValue));
            // Layers replace the count instead of adding to it, so one candidate must have enough
            // alone. With a TargetCount of 3, candidates with 2 and 1 layers do not suffice. One
            // without the buff leaves the count as it was.
            reached = buff != nullptr ? buff->GetLayerCount() : reached;
        }
        else if (Passes(condition, carrier != nullptr ? *carrier : attacker, *candidate))
        {
            ++reached;
        }
        // Tested after each usable candidate, so an empty list is false even for a TargetCount of
        // 0. With that count the first usable candidate is enough, whether it passes or not.
        if (reached >= condition.TargetCount)
        {
            return true;
        }
    }
    return false;
}

} // namespace TavGamePlay
