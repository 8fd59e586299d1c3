/*
 * Feeds argument lists to Options::Parse and checks the values it fills in, the limits it accepts
 * and the errors it reports. A failed parse returns no options and leaves its reason in the string
 * that is passed along.
 */
#include "client/startup/Options.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{

using Client::Options;

std::optional<Options> Parse(const std::vector<const char*>& arguments, std::string& error)
{
    return Options::Parse(arguments, error);
}

TEST(Options, TellHowTheProgramRuns)
{
    std::string error;
    const auto options = Parse({"--content", "packed", "--window", "--size", "640x360", "--frame-time",
                                "0.02", "--frames", "9", "--sound", "a.wav", "--here", "ben.home"},
                               error);
    ASSERT_TRUE(options) << error;
    // Only --content is given, so the settings are looked for inside that folder.
    EXPECT_EQ(options->settings, "packed/settings.json"); // those that came with the content
    EXPECT_TRUE(options->isWindow);
    EXPECT_EQ(options->width, 640);
    EXPECT_EQ(options->height, 360);
    EXPECT_EQ(options->frames, 9);
    EXPECT_EQ(options->frameTime, 0.02f);
    EXPECT_EQ(options->sound, "a.wav");
    EXPECT_EQ(options->here, "ben.home");
    EXPECT_TRUE(options->picture.empty());
}

TEST(Options, MayBeAsSmallAndAsLargeAsTheyMakeSense)
{
    // These lie at or close to the limits, and the next test has the neighbours beyond them: 0
    // frames, a seed of -1, 10 seconds, a height of 8193.
    for (const auto& [name, value] : {std::pair("--frames", "1"),
                                      {"--seed", "0"},
                                      {"--frame-time", "9.9"},
                                      {"--size", "1x1"},
                                      {"--size", "8192x8192"}})
    {
        std::string error;
        EXPECT_TRUE(Parse({name, value}, error)) << error;
    }
}

TEST(Options, ThatMakeNoSenseAreNamed)
{
    // Besides values out of range there are a name without its value, an unknown name, an empty
    // picture, a size with a third number, and "nan", which is neither below nor above a limit.
    const std::vector<std::vector<const char*>> wrong = {{"--speed", "2"},      {"--data"},
                                                         {"--frames", "0"},     {"--frame-time", "nan"},
                                                         {"--size", "640"},     {"--size", "0x360"},
                                                         {"--size", "1x2x3"},   {"--seed", "-1"},
                                                         {"--frames", "many"},  {"--picture", ""},
                                                         {"--size", "9999x10"}, {"picture.png", "x"},
                                                         {"--frame-time", "0"}, {"--frame-time", "10"},
                                                         {"--every", "0"},      {"--size", "10x8193"}};
    for (const auto& arguments : wrong)
    {
        std::string error;
        EXPECT_FALSE(Parse(arguments, error));
        // The message must name the option, not just the value, so that one can find it in a long
        // command line.
        EXPECT_THAT(error, testing::HasSubstr(arguments[0]));
    }
}

} // namespace
