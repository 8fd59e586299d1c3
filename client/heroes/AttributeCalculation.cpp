/*
 * Decides by random draws whether a hit misses, is critical or is blocked, hands the worth of
 * effect rows to RowValue, and books the result for the damage table. The draws share one random
 * sequence, so a change in how many are made shifts the later results of a seeded battle.
 */
#include "client/heroes/AttributeCalculation.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/heroes/RowValue.h"
#include "client/records/Record.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"

namespace Client
{

namespace
{

/// A draw that 0 never wins.
bool Draw(float chance)
{
    // The number is drawn before the chance is looked at, so a chance of 0 uses one up as well.
    // Swapping the two conditions would change the sequence.
    return Engine::Random::Value() <= chance && chance > 0;
}

} // namespace

bool AttributeCalculation::IsMiss(float hitRate, float dodgeChance, BuffEffectType effectType)
{
    if (effectType == BuffEffectType::Single_Increase_HP || effectType == BuffEffectType::AOE_Increase_HP)
    {
        return false;
    }
    // The draw is for a hit, and a miss is its opposite. Hit rate 0.9 against dodge 0.2 hits with
    // 0.7; a dodge chance equal to or above the hit rate leaves 0 and misses.
    return !Draw(std::clamp(hitRate - dodgeChance, 0.0f, 1.0f));
}

bool AttributeCalculation::IsCritical(float criticalChance, float resistChance)
{
    return Draw(std::clamp(criticalChance - resistChance, 0.0f, 1.0f));
}

bool AttributeCalculation::IsBlocked(float chance)
{
    return Draw(chance);
}

bool AttributeCalculation::IsDamageEffectedByMaxHp(const std::vector<double>& modKeys)
{
    // The seventh value decides. The size is tested first, so a shorter row means no.
    return modKeys.size() >= 7 && static_cast<float>(modKeys[6]) > 0;
}

float AttributeCalculation::GetEffectValueWithPrecentHp(int skillLevel, const std::vector<double>& effects,
                                                        Hero* attackHero, Hero* targetHero)
{
    return RowValue<Hero>{skillLevel, effects, attackHero, targetHero}.GetShareOfHealth();
}

float AttributeCalculation::GetBuffEffectValueByType(int skillLevel, const std::vector<double>& effects,
                                                     Hero* hero, Hero* targetHero, int layerCount)
{
    return RowValue<Hero>{skillLevel, effects, hero, targetHero, layerCount}.Get();
}

void AttributeCalculation::StatisticsDamage(const Fighter& attacker, const Fighter& target, float damageValue)
{
    auto& battle = BattleTerms::Get();
    if (!battle.CountsDamage() || attacker.isBystander || target.isBystander)
    {
        return;
    }
    const int64_t damage = Engine::ToInt(damageValue);
    const auto add = [&battle](const Fighter& fighter, size_t column, int64_t amount)
    {
        auto* entry = battle.FindStatistics(fighter.characterId);
        if (fighter.isOfPlayer && entry != nullptr)
        {
            (*entry)[column] += amount;
        }
    };
    constexpr size_t dealt = 0;
    constexpr size_t healed = 1;
    constexpr size_t taken = 2;
    // A damage of -50 books 50 as healed for the attacker and nothing for the target; 80 books 80
    // as dealt and 80 as taken.
    add(attacker, damage < 1 ? healed : dealt, std::abs(damage));
    if (damage > 0)
    {
        add(target, taken, damage);
    }
}

} // namespace Client
