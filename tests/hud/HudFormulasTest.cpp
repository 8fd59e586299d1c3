/*
 * Checks the pure calculations behind the battle displays, from the shares of a health bar to the
 * names of dice pictures. Each test calls static functions with fixed values, so no scene, battle
 * or frame is needed and the tests do not depend on each other. The values are chosen at the
 * edges: zero, negative, very large, or just on either side of a limit.
 */
#include "client/battle/Revivals.h"
#include "client/hud/BossDisplay.h"
#include "client/hud/ChatBubble.h"
#include "client/hud/CountDownLabel.h"
#include "client/hud/HealthBars.h"
#include "client/hud/NumberFloating.h"
#include "client/skills/performing/DiceController.h"

#include <gtest/gtest.h>

namespace
{

using namespace Client;
using TavGamePlay::DamageResultTypes;

TEST(HudFormulas, BarsShrinkTogetherOnceTheyPassTheGreatestHealth)
{
    struct Case
    {
        float health, shield, absorb, maximum;
        HealthShares shares;
    };
    // Shares add up from left to right: 800 and 100 of 1000 give 0.8 and 0.9. In the first case
    // the sum of 1100 exceeds 1000, so health and shield are divided by 1100, while the last share
    // stays 1100 / 1000 = 1.1. A maximum of 0 must give zeros and not a division by it.
    for (const Case& each :
         {Case{600, 300, 200, 1000, {600 / 1100.0f, 900 / 1100.0f, 1.1f}},
          Case{500, 0, 0, 1000, {0.5f, 0.5f, 0.5f}}, Case{800, 100, 0, 1000, {0.8f, 0.9f, 0.9f}},
          Case{800, 300, 0, 1000, {800 / 1100.0f, 1, 1.1f}}, Case{0, 0, 0, 0, {0, 0, 0}}})
    {
        const HealthShares shares = HealthShares::Of(each.health, each.shield, each.absorb, each.maximum);
        EXPECT_FLOAT_EQ(shares.health, each.shares.health);
        EXPECT_FLOAT_EQ(shares.shield, each.shares.shield);
        EXPECT_FLOAT_EQ(shares.absorb, each.shares.absorb);
    }
}

TEST(HudFormulas, NumbersAreWrittenInTheSymbolsOfTheirColour)
{
    const auto write = [](int value, BattleSide side, DamageResultTypes result)
    { return NumberFloating::GetNumberText(value, side, result); };
    // A blocked zero writes nothing, while the normal zero below still shows a 1.
    EXPECT_EQ(write(0, BattleSide::Player, DamageResultTypes::Block), "");
    EXPECT_EQ(write(0, BattleSide::Enemy, DamageResultTypes::Normal), "gol1");
    // Negative values are healing: they get a plus, and their digits are written without the sign.
    EXPECT_EQ(write(-250, BattleSide::Player, DamageResultTypes::Normal), "hpg+g2g5g0");
    EXPECT_EQ(write(1234, BattleSide::Enemy, DamageResultTypes::Critical), "yCriticaly1y2y3y4");
    // For the same critical result the side picks the symbols, y for the enemy and r for the
    // player.
    EXPECT_EQ(write(12, BattleSide::Player, DamageResultTypes::Critical), "rCriticalr1r2");
    // The smallest int has no positive counterpart in an int, so its digits must come from a wider
    // type.
    EXPECT_EQ(write(std::numeric_limits<int>::min(), BattleSide::Player, DamageResultTypes::Normal),
              "hpg+g2g1g4g7g4g8g3g6g4g8");
}

TEST(HudFormulas, CountDownsShowSecondsAndThenTenths)
{
    EXPECT_EQ(CountDownLabel::FormatSeconds(2.7f), "2");
    EXPECT_EQ(CountDownLabel::FormatSeconds(1), "1");
    // Below one second tenths appear, cut and not rounded, so 0.97 does not jump back to 1.
    EXPECT_EQ(CountDownLabel::FormatSeconds(0.97f), "0.9");
    EXPECT_EQ(CountDownLabel::FormatSeconds(-1), "0.0");
}

TEST(HudFormulas, HealthOfMillionsIsWrittenInFull)
{
    EXPECT_EQ(BossDisplay::WriteHealth(812.5f), "812.5");
    EXPECT_EQ(BossDisplay::WriteHealth(9'999'999), "9999999");
    // A stream's usual six digits would turn this into an exponent. The number is below 2^24, so a
    // float still holds it exactly.
    EXPECT_EQ(BossDisplay::WriteHealth(15'002'160), "15002160");
}

TEST(HudFormulas, RevivalsGrowDearerUpToTheirCap)
{
    // The first three prices serve true and the last three false, as start, growth and cap: 1 + 9
    // * 1 is capped at 3, and 20 + 2 * 10 = 40.
    const std::vector<int> prices{1, 1, 3, 20, 10, 100};
    EXPECT_EQ(TavGamePlay::Revivals::PriceOf(prices, true, 0), 1);
    EXPECT_EQ(TavGamePlay::Revivals::PriceOf(prices, true, 9), 3);
    EXPECT_EQ(TavGamePlay::Revivals::PriceOf(prices, false, 2), 40);
    // A list too short for the second group costs 0 instead of being read past its end.
    EXPECT_EQ(TavGamePlay::Revivals::PriceOf({1, 1, 3}, false, 2), 0);
}

TEST(HudFormulas, BubblesChangeSidesOnlyWellBeyondTheMiddle)
{
    EXPECT_TRUE(ChatBubble::IsLeft(50, false, false));
    // With the second argument true, the third is the side held so far. It survives -80 and,
    // below, 80, but gives way at -101, so a speaker near the middle does not make the bubble
    // flicker.
    EXPECT_TRUE(ChatBubble::IsLeft(-80, true, true));
    EXPECT_FALSE(ChatBubble::IsLeft(-101, true, true));
    EXPECT_FALSE(ChatBubble::IsLeft(80, true, false));
}

TEST(HudFormulas, DiceHaveAPictureForEachNumber)
{
    EXPECT_EQ(DiceController::GetPicture(5), "plus_5");
    EXPECT_EQ(DiceController::GetPicture(-2), "minus_2");
    // Zero counts as minus, so plus needs a number above it.
    EXPECT_EQ(DiceController::GetPicture(0), "minus_0");
}

} // namespace
