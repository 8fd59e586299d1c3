#include "client/heroes/AttributeCalculation.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/BuffEnums.h"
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
    return Engine::Random::Value() <= chance && chance > 0;
}

float ByPower(const std::vector<double>& row, double growth, float power)
{
    return static_cast<float>(row.at(2) + growth * row.at(4)) +
           static_cast<float>(row.at(1) + growth * row.at(3)) * power;
}

float HealthOf(int source, Hero& attacker, Hero& target)
{
    switch (source)
    {
    case 1:
        return target.GetHP();
    case 2:
        return attacker.GetMaxHP();
    case 3:
        return attacker.GetHP();
    default:
        return target.GetMaxHP();
    }
}

Hero& Needed(Hero* hero)
{
    if (hero == nullptr)
    {
        throw std::invalid_argument("the value of this effect needs its heroes");
    }
    return *hero;
}

} // namespace

bool AttributeCalculation::IsMiss(float hitRate, float dodgeChance, BuffEffectType effectType)
{
    if (effectType == BuffEffectType::Single_Increase_HP || effectType == BuffEffectType::AOE_Increase_HP)
    {
        return false;
    }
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
    return modKeys.size() >= 7 && static_cast<float>(modKeys[6]) > 0;
}

float AttributeCalculation::GetEffectValueWithPrecentHp(int skillLevel, const std::vector<double>& effects,
                                                        Hero* attackHero, Hero* targetHero)
{
    return HealthOf(Engine::ToInt(effects.at(3)), Needed(attackHero), Needed(targetHero)) *
           static_cast<float>(effects.at(6) + (skillLevel - 1.0) * effects.at(4));
}

float AttributeCalculation::GetBuffEffectValueByType(int skillLevel, const std::vector<double>& effects,
                                                     Hero* hero, Hero* targetHero, int layerCount)
{
    const double growth = skillLevel - 1.0;
    switch (static_cast<BuffEffectType>(Engine::ToInt(effects.at(0))))
    {
    case BuffEffectType::Single_Physical_Damage:
    case BuffEffectType::AOE_Physical_Damage:
        return IsDamageEffectedByMaxHp(effects)
                   ? GetEffectValueWithPrecentHp(skillLevel, effects, hero, targetHero)
                   : ByPower(effects, growth, Needed(hero).GetAttackDamage());
    case BuffEffectType::Single_Spell_Damage:
    case BuffEffectType::AOE_Spell_Damage:
    case BuffEffectType::Single_Holy_Damage:
    case BuffEffectType::AOE_Holy_Damage:
    case BuffEffectType::Single_Increase_HP:
    case BuffEffectType::AOE_Increase_HP:
        return IsDamageEffectedByMaxHp(effects)
                   ? GetEffectValueWithPrecentHp(skillLevel, effects, hero, targetHero)
                   : ByPower(effects, growth, Needed(hero).GetAbilityPower());
    case BuffEffectType::Shield:
    case BuffEffectType::Shield_For_Suck_Cure:
        if (effects.size() >= 6 && static_cast<float>(effects[5]) > 0)
        {
            return HealthOf(Engine::ToInt(effects[3]), Needed(hero), Needed(targetHero)) *
                   static_cast<float>(effects[5] + growth * effects[4]);
        }
        return ByPower(effects, growth, Needed(hero).GetAbilityPower());
    case BuffEffectType::Change_Atrributes_By_HeroNum:
    case BuffEffectType::Change_Team_Attributes:
    case BuffEffectType::Change_Atrributes:
        return static_cast<float>(layerCount) *
               static_cast<float>(effects.at(2) + (effects.size() >= 4 ? growth * effects[3] : 0));
    default:
        return 0;
    }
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
    add(attacker, damage < 1 ? healed : dealt, std::abs(damage));
    if (damage > 0)
    {
        add(target, taken, damage);
    }
}

} // namespace Client
