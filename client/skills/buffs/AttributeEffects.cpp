/*
 * Adds a number to one of the carrier's attributes and takes it off at the end. AddAttribute works
 * the number out from skill level, row and layers and keeps it in `applied`; EndAttribute gives
 * back the kept number with its sign turned, so a level or layer count that has changed since does
 * not alter it.
 */
#include "client/actors/Actor.h"
#include "client/heroes/AttributeCalculation.h"
#include "client/heroes/Hero.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Rounding.h"

/// Rows that add to an attribute of their carrier for as long as the buff lasts.
namespace TavGamePlay
{

namespace
{

void AddAttribute(SingleBuff& buff, const EffectRow& row, int, AppliedRow& applied)
{
    applied.value = Client::AttributeCalculation::GetBuffEffectValueByType(buff.GetSkillLevel(), row, nullptr,
                                                                           nullptr, buff.GetLayerCount());
    buff.Carrier->Hero->SetBattleAttributes(Engine::ToInt(row[1]), static_cast<float>(applied.value));
}

void EndAttribute(SingleBuff& buff, const EffectRow& row, int, AppliedRow& applied)
{
    buff.Carrier->Hero->SetBattleAttributes(Engine::ToInt(row[1]), -static_cast<float>(applied.value));
}

} // namespace

std::span<const BuffEffect> GetAttributeEffects()
{
    // With three columns as the least, row[1] can be read without a test.
    static constexpr BuffEffect effects[]{
        {Client::BuffEffectType::Change_Atrributes, "Change_Atrributes", 3, AddAttribute, EndAttribute},
    };
    return effects;
}

} // namespace TavGamePlay
