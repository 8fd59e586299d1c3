#pragma once

namespace Client
{

class Hero;
enum class BuffEffectType;

/// The chances and the value of one hit. The order of the draws is fixed, since a seeded battle has to
/// repeat: miss, then critical, then block for physical hits that are not critical; a heal draws nothing for
/// its miss.
class AttributeCalculation
{
public:
    /// No physical or spell hit does less.
    static constexpr float MIN_DAMAGE_VALUE = 0;

    static bool IsMiss(float hitRate, float dodgeChance, BuffEffectType effectType);
    static bool IsCritical(float criticalChance, float resistChance);
    static bool IsBlocked(float chance);

    /// What a row of a buff's effects is worth at a skill's level. Only damage, heals and shields read the
    /// heroes.
    static float GetBuffEffectValueByType(int skillLevel, const std::vector<double>& effects, Hero* hero,
                                          Hero* targetHero, int layerCount);
    /// A share of somebody's health: the row says whose.
    static float GetEffectValueWithPrecentHp(int skillLevel, const std::vector<double>& effects,
                                             Hero* attackHero, Hero* targetHero);
    static bool IsDamageEffectedByMaxHp(const std::vector<double>& modKeys);

    /// What the damage table needs to know of an actor.
    struct Fighter
    {
        int characterId = 0; // a summoned creature's or trap's is its owner's
        bool isOfPlayer = false;
        bool isBystander = false; // a level's own ally, or a hostage
    };
    /// `damageValue` is below 0 for a heal.
    static void StatisticsDamage(const Fighter& attacker, const Fighter& target, float damageValue);
};

} // namespace Client
