/*
 * Checks the path from a packed locale file to the text a player reads. RegionTextLoader finds
 * texts by key, and DescriptionFormatter puts values into their numbered placeholders, either
 * given directly or computed from skill, effect, condition and buff data. Both loader and tables
 * are shared state, so the tests load what they need before they look anything up.
 */
#include "client/config/DescriptionFormatter.h"
#include "client/config/RegionTextLoader.h"
#include "engine/core/Json.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/Tables.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/tables/ContentTables.h"

namespace
{

using Client::DescriptionFormatter;
using Client::RegionTextLoader;
using Engine::Json;

class Texts : public Testing::SteppedWorld
{
};

} // namespace

TEST_F(Texts, AreFoundByKeyWhateverCharactersStandBeforeThem)
{
    const RegionTextLoader& texts = RegionTextLoader::GetInstance();
    // The first text takes six bytes in UTF-8 but is only two characters, so a position counted in
    // the wrong unit would miss the second text.
    Testing::LoadTexts(Json::Object({{"first", "é𝄞"}, {"second", "sword"}}));
    EXPECT_EQ(texts.GetDescripton("first"), "é𝄞");
    EXPECT_EQ(texts.GetDescripton("second"), "sword");
    Testing::LoadTexts(Json::Object({{"third", "shield"}}));
    // Loading replaces the earlier texts instead of adding to them.
    EXPECT_EQ(texts.GetDescripton("second"), "");
    EXPECT_EQ(texts.GetDescripton("third"), "shield");
}

TEST_F(Texts, ADamagedLocaleFileIsRefusedWhole)
{
    const std::string sound = Tools::PackLocale(Json::Object({{"first", "bow"}, {"second", "sword"}}));
    const Testing::TemporaryFolder folder;
    // Tries all cuts of the file, from an empty one to one that lacks just the last byte.
    for (size_t size = 0; size < sound.size(); ++size)
    {
        // Has to be loaded anew in each round, because a refused file also clears the texts that
        // were there before.
        Testing::LoadTexts(Json::Object({{"old", "old"}}));
        ASSERT_TRUE(Engine::Files::Write(folder / "en_us.bbb", sound.substr(0, size)));
        EXPECT_FALSE(RegionTextLoader::GetInstance().LoadFile(folder / "en_us.bbb")) << size;
        EXPECT_EQ(RegionTextLoader::GetInstance().GetDescripton("first"), "");
        EXPECT_EQ(RegionTextLoader::GetInstance().GetDescripton("old"), "");
    }
}

/// A server may still deliver the texts of an older game.
TEST_F(Texts, WhatALocaleFileLacksReadsAsTheProgramCameWithIt)
{
    const Testing::TemporaryFolder folder;
    const auto write = [&folder](const char* name, const Json& texts)
    { ASSERT_TRUE(Engine::Files::Write(folder / name, Tools::PackLocale(texts))); };
    write("Configs/en_us.bbb", Json::Object({{"greeting", "Hello"}, {"farewell", "Bye"}}));
    write("Locales/en_us.bbb", Json::Object({{"greeting", "Welcome"}}));
    auto& delivered = Engine::Application::builtInFolder;
    // The folder is global to the program, so the old value is kept here and put back at the end.
    const auto usual = std::exchange(delivered, folder.GetPath());
    auto& texts = RegionTextLoader::GetInstance();
    EXPECT_TRUE(texts.LoadFile(folder / "Locales/en_us.bbb"));
    EXPECT_EQ(texts.GetDescripton("greeting"), "Welcome");
    EXPECT_EQ(texts.GetDescripton("farewell"), "Bye");

    // A damaged built-in file must not stop the delivered one from loading; only the texts to fall
    // back on are gone.
    ASSERT_TRUE(Engine::Files::Write(folder / "Configs/en_us.bbb", "damaged"));
    EXPECT_TRUE(texts.LoadFile(folder / "Locales/en_us.bbb"));
    EXPECT_EQ(texts.GetDescripton("greeting"), "Welcome");
    delivered = usual;
}

TEST_F(Texts, PlaceholdersAreFilledInTurn)
{
    const auto format = &DescriptionFormatter::Format;
    // An argument without a value leaves its placeholder standing, as does a missing argument.
    EXPECT_EQ(format("{1} and {2}", {"a", std::nullopt}), "a and {2}");
    EXPECT_EQ(format("{2}{1}", {"x", "y"}), "yx");
    EXPECT_EQ(format("{1}", {}), "{1}");
    // The arguments are put in one after another, so a placeholder brought in by the first is
    // filled by the second.
    EXPECT_EQ(format("{1}", {"{2}", "z"}), "z");
    // The braces belong to the match: {10} is not taken for {1}.
    EXPECT_EQ(format("{10}{1}", {"x"}), "{10}x");
    EXPECT_EQ(format("", {"x"}), "");

    Testing::LoadTexts(Json::Object({{"hit", "{1} hits for {2}"}}));
    EXPECT_EQ(DescriptionFormatter::GetInstance().DescFormat("hit", "Ana", 2.5f), "Ana hits for 2.5");
    EXPECT_EQ(DescriptionFormatter::GetInstance().DescFormat("hit"), "{1} hits for {2}");
    EXPECT_EQ(DescriptionFormatter::GetInstance().DescFormat("miss", 1), "");
}

TEST_F(Texts, ASkillsDescriptionShowsItsNumbersAtALevel)
{
    // The buff's effects are rows of different lengths, starting with a number that decides how
    // the rest is read. The cases below refer to them by position, counted from 1.
    Testing::LoadTables(
        {{"skill_effect", R"([{"id": 11, "targetCount": 3, "effectDuration": 4.5, "effectCount": 9}])"},
         {"skill_condition", R"([{"id": 12, "targetCount": 6, "conditionValue": 0.25, "chance": 0.125}])"},
         {"buff_base", R"([{"id": 20, "buffDuration": 3.2, "chance": [0.5, 0.1],
                                            "effectCount": 7, "maxLayers": 8, "canEffectiveCount": 11,
                                            "effects": [[101, 0.15, 120, 0.05, 10], [501, 0, 300, 0, 25.5],
                                                        [521, 7, 2, 1], [544, 1, 2, 0.3, 0.02], [600, 4, -0.1, -0.05],
                                                        [301]]}])"}});
    // The numbers all differ, so a case that reads the wrong field can't pass by chance.
    Client::SkillNumbers skill;
    skill.level = 5;
    skill.targetCount = 2;
    skill.singDuration = 14;
    skill.guideDuration = 15;
    skill.attackRange = 16;
    skill.effectInterval = 17;
    skill.effectCount = 18;
    skill.cdTime = 8.5f;
    const auto show =
        [&skill](std::string_view description, int level, std::vector<std::vector<std::string>> parameters)
    {
        skill.descComCalParams = std::move(parameters);
        return DescriptionFormatter::SkillDescFormatByDesc(skill, description, level);
    };

    // A parameter names the placeholder, the table, the id and the field, followed by options. For
    // skill_base the numbers come from the skill itself and the id is 0.
    struct Case
    {
        std::vector<std::string> parameter;
        std::string first; // at level 1
        std::string fifth;
    };
    // Values grow by a step for each level above the first. The chance [0.5, 0.1] gives 50% at
    // level 1 and 0.5 + 4 * 0.1 = 90% at level 5; the first effect goes from 15%+120 to 35%+160,
    // as 0.15 + 4 * 0.05 = 0.35 and 120 + 4 * 10 = 160. A part that is zero is left out, as in the
    // second effect, and a negative one loses its sign: -0.1 shows as 10%. The last case lists
    // three effects, of which the sixth has no numbers and adds nothing.
    const Case cases[] = {
        {{"1", "skill_base", "0", "7"}, "8", "8"}, // halves go to the even neighbour
        {{"1", "skill_base", "0", "1"}, "2", "2"},
        {{"1", "skill_base", "0", "2"}, "14", "14"},
        {{"1", "skill_base", "0", "3"}, "15", "15"},
        {{"1", "skill_base", "0", "4"}, "16", "16"},
        {{"1", "skill_base", "0", "5"}, "17", "17"},
        {{"1", "skill_base", "0", "6"}, "18", "18"},
        {{"1", "skill_effect", "11", "1"}, "3", "3"},
        {{"1", "skill_effect", "11", "2"}, "4", "4"},
        {{"1", "skill_effect", "11", "3"}, "9", "9"},
        {{"1", "skill_condition", "12", "1"}, "6", "6"},
        {{"1", "skill_condition", "12", "2", "1"}, "25%", "25%"},
        {{"1", "skill_condition", "12", "3", "1"}, "12%", "12%"},
        {{"1", "skill_condition", "12", "9"}, "0", "0"},
        {{"1", "buff_base", "20", "2"}, "3", "3"},
        {{"1", "buff_base", "20", "3"}, "7", "7"},
        {{"1", "buff_base", "20", "4"}, "8", "8"},
        {{"1", "buff_base", "20", "5"}, "11", "11"},
        {{"1", "buff_base", "20", "6", "1"}, "50%", "90%"},
        {{"1", "buff_base", "20", "1", "0", "0", "2", "3"},
         "300",
         "300"}, // the third number of the second effect
        {{"1", "buff_base", "20", "1", "0", "1", "1", "1"}, "15%+120", "35%+160"},
        {{"1", "buff_base", "20", "1", "0", "1", "1", "2"}, "300", "402"},
        {{"1", "buff_base", "20", "1", "0", "1", "1", "3"}, "2", "6"},
        {{"1", "buff_base", "20", "1", "1", "1", "1", "4"}, "30%", "38%"},
        {{"1", "buff_base", "20", "1", "1", "1", "1", "5"}, "10%", "30%"},
        {{"1", "buff_base", "20", "1", "1", "1", "3", "5", "6", "4"}, "10%, 30%", "30%, 38%"},
    };
    for (const Case& each : cases)
    {
        EXPECT_EQ(show("{1}", 1, {each.parameter}), each.first) << testing::PrintToString(each.parameter);
        // Level -1 stands for the skill's own level, which is 5.
        EXPECT_EQ(show("{1}", -1, {each.parameter}), each.fifth) << testing::PrintToString(each.parameter);
    }

    // Each number finds its own place; what is wrong is told and leaves its placeholder.
    const std::vector<std::string> third{"3", "skill_effect", "11", "1"};
    const std::vector<std::string> first{"1", "skill_base", "0", "7"};
    // The parameters come in another order than the placeholders, and none is meant for {2}, which
    // stays.
    EXPECT_EQ(show("{1} {2} {3}", 1, {third, first}), "8 {2} 3");
    // Only the first parameter is usable. The second claims place 3 again and loses to the first,
    // the third names a buff that doesn't exist, the fourth an effect beyond the list, and the
    // last is too short.
    EXPECT_EQ(show("{1} {2} {3} {4}", 1,
                   {third,
                    {"3", "skill_base", "0", "7"},
                    {"1", "buff_base", "99", "2"},
                    {"2", "buff_base", "20", "1", "0", "0", "9"},
                    {"4"}}),
              "{1} {2} 3 {4}");
    for (const char* place : {"1", "2", "3", "4"})
    {
        EXPECT_TRUE(HasLogged(std::string("Parameters error at ") + place));
    }
}
