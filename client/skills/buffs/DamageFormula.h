#pragma once

#include "client/records/BuffEnums.h"
#include "client/records/HeroEnums.h"

namespace TavGamePlay
{

/// One of the eight kinds of rows that hurt or heal.
struct DamageKind
{
    enum class School
    {
        Physical,
        Spell,
        Holy,
        Heal
    };

    Client::BuffEffectType type{};
    School school{};
    bool isReducedAsArea = false;
    bool isShared = false; // where its row asks for it

    static const DamageKind& Find(Client::BuffEffectType type);
};

/// All that sizes one hit once the dice have fallen. Shares are fractions.
struct Hit
{
    float value = 0;  // of the row
    float growth = 1; // by earlier hits of the attack
    float bonus = 0;  // the caster's, to damage or to healing
    float bonusModifier = 0;
    int layers = 1;
    int targets = 1; // that share it
    float critical = 1;

    float defence = 0; // of the school
    float through = 0; // share of it that the caster passes
    float throughModifier = 0;
    float defenceFactor = 0;   // the game's setting
    float schoolReduction = 0; // on top
    float areaReduction = 0;
    float reduction = 0;
    float blocked = 0;
    float beCured = 0; // of the healed

    /// What the two fighters bring: heroes, or what a server knows of them.
    template <class Fighter> void Take(const DamageKind& kind, const Fighter& caster, const Fighter& target)
    {
        using Values = Client::HeroAttributes;
        const bool isPhysical = kind.school == DamageKind::School::Physical;
        const bool isHeal = kind.school == DamageKind::School::Heal;
        bonus = caster.GetBattleValue(isHeal ? Values::CurePercent : Values::DamagePercent);
        defence = target.GetBattleValue(isPhysical ? Values::ArmorClass : Values::SpellResist);
        through = caster.GetBattleValue(isPhysical ? Values::PhyThroughPercent : Values::SpeThroughPercent);
        schoolReduction =
            target.GetBattleValue(isPhysical ? Values::PhyDmgReducePercent : Values::SpeDmgReducePercent);
        areaReduction = target.GetBattleValue(Values::AOEDmgReducePercent);
        reduction = target.GetBattleValue(Values::DamageReducePercent);
        beCured = target.GetBattleValue(Values::BeCurePercent);
    }
};

/// Rounded up; below 0 for a heal. A server computes it again: single precision, in this order.
float CalculateHit(const DamageKind& kind, const Hit& hit);

/// What earlier hits of an attack (`attackCount` counts from 1) have added, up to a limit. 0: nothing.
float CalculateGrowth(float step, float limit, int attackCount);

} // namespace TavGamePlay
