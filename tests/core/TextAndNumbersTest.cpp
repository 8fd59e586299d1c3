#include "engine/core/Curve.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(Text, IsAddressedInUtf16Units)
{
    const std::string text = "a\xC3\xA9\xF0\x9F\x98\x80z"; // a, é, an emoji of two units, z
    EXPECT_EQ(Utf16Length(text), 5u);
    EXPECT_EQ(ToUtf8(ToUtf16(text).substr(1, 3)), "\xC3\xA9\xF0\x9F\x98\x80");
    EXPECT_EQ(ToUtf8(ToUtf16(text)), text);
    for (size_t plain = 0; plain < 20; ++plain) // they are read eight at once
    {
        const std::string mixed = std::string(plain, 'a') + "\xC3\xA9" + std::string(20 - plain, 'b');
        EXPECT_EQ(ToUtf8(ToUtf16(mixed)), mixed);
    }
    // Broken bytes: overlong, a lone half, cut off.
    EXPECT_EQ(ToUtf8(ToUtf16("x\xC0\x80\xED\xA0\x80\xE2\x82")),
              "x\xEF\xBF\xBD\xEF\xBF\xBD\xEF\xBF\xBD\xEF\xBF\xBD\xEF\xBF\xBD");
}

TEST(Numbers, TextsAreShortAndReadBack)
{
    EXPECT_EQ(ToText(90.0f), "90");
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(16777216.0f), "1.677722e+07");
    EXPECT_EQ(ThroughText(16777216.0f), 16777220.0);
    EXPECT_EQ(ThroughText(0.1f), 0.1);
    EXPECT_EQ(ToText(-0.0f), "0");
    EXPECT_EQ(ToText(1.0 / 3), "0.333333333333333");
    EXPECT_EQ(ToFixedText(2.345, 2), "2.35");
    EXPECT_EQ(ToFixedText(-0.001, 1), "0.0");

    EXPECT_EQ(ParseInt(" 42 "), 42);
    EXPECT_EQ(ParseInt("+7"), 7);
    for (const char* text : {"", "4x", "4.0", "99999999999", "- 1", "+-1"})
    {
        EXPECT_FALSE(ParseInt(text)) << text;
    }
}

TEST(Rounding, HasNamedRulesAndNoUndefinedCasts)
{
    EXPECT_EQ(RoundHalfEven(2.5), 2);
    EXPECT_EQ(RoundHalfEven(3.5), 4);
    EXPECT_EQ(RoundHalfEven(-2.5), -2);
    EXPECT_EQ(RoundHalfAway(2.5), 3);
    EXPECT_EQ(RoundHalfAway(-2.5), -3);
    EXPECT_EQ(RoundHalfEven(0.125, 2), 0.12);
    EXPECT_EQ(ToInt(1e20), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(ToInt(-1e20), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(ToInt(std::nan("")), 0);
    EXPECT_EQ(ToLong(1e30), std::numeric_limits<int64_t>::max());
    EXPECT_EQ(ToInt(-2.9), -2);
}

TEST(Random, RepeatsAndKeepsItsEnds)
{
    Random::Seed(7);
    std::vector<float> first;
    for (int i = 0; i < 5; ++i)
    {
        first.push_back(Random::Value());
    }
    Random::Seed(7);
    for (const float value : first)
    {
        EXPECT_EQ(Random::Value(), value);
    }
    Random::Script([] { return 1.0; });
    EXPECT_EQ(Random::Range(2.0f, 3.0f), 3.0f);
    EXPECT_EQ(Random::Range(2, 5), 4);
    EXPECT_EQ(Random::Range(5, 5), 5);
    Random::Script({});
}

TEST(Curve, GoesSmoothlyThroughItsKeys)
{
    const Curve line = Curve::Line(2, 6, 4);
    const Curve hill{{{0, 0, 0, 0}, {2, 1, 0, 0}, {3, 0, -3, 0}}};
    const std::tuple<Curve, float, float> places[] = {
        {line, 1, 3}, {line, -1, 2},        {line, 9, 6},   {hill, 0.5f, 0.15625f},
        {hill, 2, 1}, {hill, 2.5f, 0.875f}, {Curve(), 1, 0}};
    for (const auto& [curve, time, value] : places)
    {
        EXPECT_FLOAT_EQ(curve.Evaluate(time), value) << time;
    }
}
