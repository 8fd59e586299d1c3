/*
 * Holds the arithmetic of a hit, free of dice and of any state. Find gives the rules for a type of
 * row, CalculateHit applies them to the numbers gathered in a Hit, and CalculateGrowth supplies
 * one of those numbers beforehand.
 */
#include "client/skills/buffs/DamageFormula.h"
#include "client/heroes/AttributeCalculation.h"

namespace TavGamePlay
{

using Client::BuffEffectType;
using School = DamageKind::School;

const DamageKind& DamageKind::Find(BuffEffectType type)
{
    // Static, because callers keep the returned reference.
    static constexpr DamageKind kinds[]{
        {BuffEffectType::Single_Physical_Damage, School::Physical, false, false},
        {BuffEffectType::AOE_Physical_Damage, School::Physical, true, true},
        {BuffEffectType::Single_Spell_Damage, School::Spell, false, false},
        {BuffEffectType::AOE_Spell_Damage, School::Spell, true, true},
        {BuffEffectType::Single_Holy_Damage, School::Holy, false, true},
        {BuffEffectType::AOE_Holy_Damage, School::Holy, false, true},
        {BuffEffectType::Single_Increase_HP, School::Heal, false, true},
        {BuffEffectType::AOE_Increase_HP, School::Heal, false, true},
    };
    const auto found = std::find_if(std::begin(kinds), std::end(kinds),
                                    [type](const auto& one) { return one.type == type; });
    return found != std::end(kinds) ? *found : throw std::invalid_argument("no kind of damage");
}

float CalculateHit(const DamageKind& kind, const Hit& hit)
{
    // A value of 100 with a bonus of 0.5, a modifier of 0.25 and 2 layers gives 350; two sharing
    // targets get 175 each.
    float base =
        hit.growth * ((hit.value * ((hit.bonus + 1) + hit.bonusModifier)) * static_cast<float>(hit.layers));
    if (kind.isShared && hit.targets > 1)
    {
        base = base / static_cast<float>(hit.targets);
    }
    switch (kind.school)
    {
    case School::Holy:
        return std::ceil(hit.critical * base);
    case School::Heal:
        return -std::ceil(hit.critical * (base * (hit.beCured + 1)));
    default:
        break;
    }
    // Passing more than the whole defence leaves 0, not a negative one.
    const float defence = std::max(hit.defence * (1 - hit.through - hit.throughModifier), 0.0f);
    // Approaches 1 but does not reach it: a defence of 6 with a factor of 0.5 takes 0.75 away.
    const float reduction = 1 - 1 / (defence * hit.defenceFactor + 1);
    const float area = kind.isReducedAsArea ? hit.areaReduction : 0;
    const float damage =
        hit.critical *
            ((1 - area) * (((1 - (reduction + hit.schoolReduction)) * base) * (1 - hit.reduction))) -
        hit.blocked;
    // Blocks and reductions cannot push a hit below the minimum.
    return std::ceil(std::max(damage, Client::AttributeCalculation::MIN_DAMAGE_VALUE));
}

float CalculateGrowth(float step, float limit, int attackCount)
{
    if (attackCount == 0)
    {
        return 1;
    }
    // The first hit adds nothing. With a step of 0.25 and a limit of 0.5, the third gives 1.5, and
    // so does the fourth.
    const float growth = step * static_cast<float>(attackCount - 1);
    return 1 + (growth >= 0 ? std::min(growth, limit) : std::max(growth, limit));
}

} // namespace TavGamePlay
