/*
 * Checks the arithmetic of a hit without any battle. Tables pair the inputs of one hit with the
 * number that must come out, and each row goes through CalculateHit with the kind found for its
 * effect type. Results are whole numbers, and heals are negative. CalculateGrowth is tried on its
 * own.
 */
#include "client/skills/buffs/DamageFormula.h"

#include <gtest/gtest.h>

namespace
{

using namespace TavGamePlay;
using Client::BuffEffectType;

/// Each of them worked out by hand.
TEST(DamageFormula, SizesAHit)
{
    constexpr auto physical = BuffEffectType::Single_Physical_Damage;
    constexpr auto physicalArea = BuffEffectType::AOE_Physical_Damage;
    constexpr auto spell = BuffEffectType::Single_Spell_Damage;
    constexpr auto spellArea = BuffEffectType::AOE_Spell_Damage;
    constexpr auto holy = BuffEffectType::Single_Holy_Damage;
    constexpr auto heal = BuffEffectType::Single_Increase_HP;
    // A row names only the inputs it is about; the rest keep their defaults. Armour passed by
    // half: 0.25 + 0.25 leaves 50 of 100 defence, and 120 / (1 + 50 * 0.01) is 80. Layers and
    // bonuses: 10 * 1.5 * (1 + 0.5 + 0.5) * 3 is 90.
    const struct
    {
        const char* what;
        BuffEffectType type;
        Hit hit;
        // A heal is rounded up before it gets its sign: 10.1 * 2 * 2 is 40.4, so -41.
        float result;
    } cases[]{
        {"plain", physical, {.value = 100}, 100},
        {"rounded up", physical, {.value = 100.1f}, 101},
        {"half by armour", physical, {.value = 100, .defence = 100, .defenceFactor = 0.01f}, 50},
        {"armour passed by half",
         physical,
         {.value = 120, .defence = 100, .through = 0.25f, .throughModifier = 0.25f, .defenceFactor = 0.01f},
         80},
        {"armour cannot help the attacker",
         physical,
         {.value = 100, .defence = 100, .through = 2, .defenceFactor = 0.01f},
         100},
        {"reductions one after the other",
         physical,
         {.value = 100, .schoolReduction = 0.5f, .reduction = 0.5f},
         25},
        {"critical before the block", physical, {.value = 100, .critical = 2, .blocked = 30}, 170},
        {"no less than nothing", physical, {.value = 100, .blocked = 300}, 0},
        {"layers and bonuses",
         physical,
         {.value = 10, .growth = 1.5f, .bonus = 0.5f, .bonusModifier = 0.5f, .layers = 3},
         90},
        {"an area's reduction", physicalArea, {.value = 100, .areaReduction = 0.25f}, 75},
        {"not for a single one", spell, {.value = 100, .areaReduction = 0.25f}, 100},
        {"an area shared by four", spellArea, {.value = 100, .targets = 4}, 25},
        {"a single hit is not shared", spell, {.value = 100, .targets = 4}, 100},
        {"holy passes everything",
         holy,
         {.value = 100, .targets = 3, .defence = 100, .defenceFactor = 1, .reduction = 1, .blocked = 9},
         34},
        {"a heal is below 0", heal, {.value = 100, .beCured = 0.5f}, -150},
        {"a heal grows too", heal, {.value = 10.1f, .bonus = 1, .critical = 2}, -41},
    };
    for (const auto& one : cases)
    {
        EXPECT_EQ(CalculateHit(DamageKind::Find(one.type), one.hit), one.result) << one.what;
    }
}

/// In double precision each of them is another whole number, and a server that counts again would object.
TEST(DamageFormula, CountsInSinglePrecision)
{
    // On paper the rows give 798, 10152 and 2079. Rounding up turns the slightest excess into a
    // whole point, so 1330 * 1.2 * 2 / 4 ends at 799 in float. Another order of operations may
    // move these results.
    const struct
    {
        Hit hit;
        float result;
    } cases[]{
        {{.value = 1330, .bonus = 0.2f, .layers = 1, .critical = 2, .defence = 300, .defenceFactor = 0.01f},
         799},
        {{.value = 2820, .bonus = 0.5f, .layers = 2, .critical = 1.5f, .defence = 25, .defenceFactor = 0.01f},
         10152},
        {{.value = 1680,
          .bonus = 0.1f,
          .layers = 3,
          .critical = 1.5f,
          .defence = 300,
          .defenceFactor = 0.01f},
         2079},
    };
    for (const auto& one : cases)
    {
        EXPECT_EQ(CalculateHit(DamageKind::Find(BuffEffectType::Single_Spell_Damage), one.hit), one.result);
    }
}

TEST(DamageFormula, GrowsWithEarlierHitsUpToALimit)
{
    // The count goes in less one, but not below 0: 4 gives 1 + 3 * 0.1.
    EXPECT_EQ(CalculateGrowth(0.1f, 0.5f, 0), 1);
    EXPECT_EQ(CalculateGrowth(0.1f, 0.5f, 1), 1);
    EXPECT_FLOAT_EQ(CalculateGrowth(0.1f, 0.5f, 4), 1.3f);
    EXPECT_EQ(CalculateGrowth(0.1f, 0.5f, 8), 1.5f);
    // A negative limit holds from below: 1 - 7 * 0.2 would be -0.4, but the loss stops at 0.5.
    EXPECT_EQ(CalculateGrowth(-0.2f, -0.5f, 8), 0.5f);
}

} // namespace
