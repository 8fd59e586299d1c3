/*
 * Turns a row of numbers and a skill level into the size of one effect. The first number is the
 * effect's type and decides how the others are read: as a share of someone's health, as a flat
 * part plus a share of the caster's power, or as a plain attribute change times its layers. Types
 * not handled here are worth 0.
 */
#pragma once

#include "client/heroes/AttributeCalculation.h"
#include "client/records/BuffEnums.h"
#include "engine/core/Rounding.h"

namespace Client
{

/// What a row of a buff's effects is worth at a skill's level. `Fighter` is a Hero, or what a server knows of
/// one.
template <class Fighter> struct RowValue
{
    int level = 1;
    // Held by reference, so the row has to outlive this object.
    const std::vector<double>& row;
    Fighter* hero = nullptr; // only damage, heals and shields read them
    Fighter* target = nullptr;
    int layers = 1;

    float Get() const
    {
        switch (static_cast<BuffEffectType>(Engine::ToInt(row.at(0))))
        {
        case BuffEffectType::Single_Physical_Damage:
        case BuffEffectType::AOE_Physical_Damage:
            return AttributeCalculation::IsDamageEffectedByMaxHp(row)
                       ? GetShareOfHealth()
                       : ByPower(Needed(hero).GetAttackDamage());
        case BuffEffectType::Single_Spell_Damage:
        case BuffEffectType::AOE_Spell_Damage:
        case BuffEffectType::Single_Holy_Damage:
        case BuffEffectType::AOE_Holy_Damage:
        case BuffEffectType::Single_Increase_HP:
        case BuffEffectType::AOE_Increase_HP:
            return AttributeCalculation::IsDamageEffectedByMaxHp(row)
                       ? GetShareOfHealth()
                       : ByPower(Needed(hero).GetAbilityPower());
        case BuffEffectType::Shield:
        case BuffEffectType::Shield_For_Suck_Cure:
            // A shield row with a positive sixth number is a share of health. With 0.1 there, 0.01
            // as growth and level 3, a health of 5000 gives 0.12 * 5000 = 600.
            if (row.size() >= 6 && static_cast<float>(row[5]) > 0)
            {
                return GetHealth() * static_cast<float>(row[5] + GetGrowth() * row[4]);
            }
            return ByPower(Needed(hero).GetAbilityPower());
        case BuffEffectType::Change_Atrributes_By_HeroNum:
        case BuffEffectType::Change_Team_Attributes:
        case BuffEffectType::Change_Atrributes:
            // A row of three numbers doesn't grow with the level. With 5 and growth 1, level 3 and
            // two layers give 2 * (5 + 2) = 14.
            return static_cast<float>(layers) *
                   static_cast<float>(row.at(2) + (row.size() >= 4 ? GetGrowth() * row[3] : 0));
        default:
            return 0;
        }
    }
    float GetShareOfHealth() const
    {
        return GetHealth() * static_cast<float>(row.at(6) + GetGrowth() * row.at(4));
    }

private:
    static Fighter& Needed(Fighter* one)
    {
        return one != nullptr ? *one
                              : throw std::invalid_argument("the value of this effect needs its heroes");
    }
    // Level 1 is the row as written; growth counts from level 2.
    double GetGrowth() const { return level - 1.0; }
    float ByPower(float power) const
    {
        // The third and fifth numbers are the flat part and its growth, the second and fourth the
        // share of power and its growth. For 1.5, 100, 0.1, 20 at level 3 with power 200 this is
        // 140 + 1.7 * 200 = 480.
        return static_cast<float>(row.at(2) + GetGrowth() * row.at(4)) +
               static_cast<float>(row.at(1) + GetGrowth() * row.at(3)) * power;
    }
    /// The row says whose.
    float GetHealth() const
    {
        // Both are demanded before the choice, so a row that reads only one of them still throws
        // when the other is null.
        Fighter& caster = Needed(hero);
        Fighter& other = Needed(target);
        switch (Engine::ToInt(row.at(3)))
        {
        case 1:
            return other.GetHP();
        case 2:
            return caster.GetMaxHP();
        case 3:
            return caster.GetHP();
        default:
            return other.GetMaxHP();
        }
    }
};

} // namespace Client
