#pragma once

#include "client/battle/ActorList.h"

namespace Client
{
struct BuffItem;
struct SkillCondition;
struct SkillItem;
} // namespace Client

namespace TavGamePlay
{

/// Whether the battle is as a skill or a buff wants it. A list without conditions is false: ask for that
/// first.
class SkillConditionChecker
{
public:
    static bool IsSkillConditionReady(const Client::SkillItem& skill, Actor& attacker);
    static bool IsBuffConditionReady(const Client::BuffItem& buff, Actor& attacker, Actor& carrier);
    /// One condition of an effect; `lockedActor` is whom it means by the current target.
    static bool IsBuffEffectReady(int conditionId, Actor& attacker, Actor& lockedActor);
    /// Enough of the candidates pass. Distances count from the carrier, without one from the attacker.
    static bool CheckConditions(const Client::SkillCondition& condition, const Actor& attacker,
                                const ActorList& candidates, const Actor* carrier);
};

} // namespace TavGamePlay
