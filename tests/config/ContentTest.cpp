/*
 * Checks the content that comes with the program and the tools that pack it: ids lead to rows that
 * exist, texts are filled in, and rows can be read as records. The ContentFolder tests mostly
 * write small folders of their own, while the ContentTables tests share the tables and English
 * texts that SetUpTestSuite packs and loads once. Both kinds load into the same singletons,
 * BinLoader and RegionTextLoader, so a load in one test replaces what an earlier one left there.
 */
#include "client/config/BinLoader.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/GlobalSetting.h"
#include "client/config/RegionTextLoader.h"
#include "client/config/Row.h"
#include "client/records/RecordType.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Class.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/tables/ContentTables.h"

#include <gtest/gtest.h>
#include <regex>
#include <set>

using namespace Client;

namespace
{

TEST(ContentFolder, ATextThatALanguageLacksIsTheEnglishOne)
{
    const Testing::TemporaryFolder folder;
    ASSERT_TRUE(Engine::Files::Write(folder / "texts/en_us/a.json", R"({"yes": "Yes", "no": "No"})"));
    ASSERT_TRUE(Engine::Files::Write(folder / "texts/de_de/a.json", R"({"yes": "Ja"})"));
    Tools::PackTexts(folder / "texts", folder / "Locales");
    // Only the German file is named here, so the English "No" has to come with it.
    ASSERT_TRUE(RegionTextLoader::GetInstance().LoadFile(folder / "Locales/de_de.bbb"));
    EXPECT_EQ(RegionTextLoader::GetInstance().GetDescripton("yes"), "Ja");
    EXPECT_EQ(RegionTextLoader::GetInstance().GetDescripton("no"), "No");
}

/// Its own words may stand in files that come before and after the program's.
TEST(ContentFolder, AGamesOwnWordsComeBeforeThoseOfTheProgram)
{
    const Testing::TemporaryFolder folder;
    // An ASSERT in a lambda leaves the lambda and not the test, though it still marks the test as
    // failed.
    const auto write = [&folder](const char* name, const char* texts)
    { ASSERT_TRUE(Engine::Files::Write(folder / name, texts)); };
    write("a.json", R"({"allow": "Gladly"})");
    write("program.json", R"({"allow": "Allow", "deny": "Deny", "share": "Share"})");
    write("words.json", R"({"deny": "Never"})");
    // program.json gives way on "allow" to a file sorted before it and on "deny" to one sorted
    // after it. Nobody else has "share", so its own text stays.
    EXPECT_EQ(Tools::ReadTexts(folder.GetPath()),
              Engine::Json::Object({{"allow", "Gladly"}, {"deny", "Never"}, {"share", "Share"}}));
    write("more.json", R"({"deny": "No"})"); // of two of his own nobody knows which he means
    EXPECT_THROW((void)Tools::ReadTexts(folder.GetPath()), std::runtime_error);
}

/// Each program brings that file to games that began with an older one.
TEST(ContentFolder, WhatTheServerRefusesWithIsAmongTheTextsOfTheProgram)
{
    // Finds calls in the source text, as in Refuse("name", and captures the name. It has to be a
    // literal right after the bracket; a name passed in a variable is not seen.
    const std::regex refusal("Refuse\\(\"(\\w+)\"");
    const std::filesystem::path source = Testing::SourceFolder();
    int count = 0;
    // Each folder under texts counts as a language, so a name that one of them lacks fails for
    // that language.
    for (const auto& language : std::filesystem::directory_iterator(source / "content/texts"))
    {
        const Engine::Json texts = Engine::ReadJson(language.path() / "program.json");
        for (const auto& file : Engine::Files::FilesIn(source / "tools/server"))
        {
            // A source file that cannot be read throws here and fails the test, so it is not
            // passed over.
            const std::string code = Engine::Files::Read(file).value();
            for (std::sregex_iterator found(code.begin(), code.end(), refusal), end; found != end; ++found)
            {
                EXPECT_TRUE(texts.Has((*found)[1].str())) << (*found)[1] << " in " << language.path();
                ++count;
            }
        }
    }
    // Without this the test would pass if the pattern or the folder no longer matched anything.
    EXPECT_GT(count, 0);
}

/// The program's own content, packed and loaded.
class ContentTables : public testing::Test
{
protected:
    // Runs once, before the first test of the suite. The temporary folder ends with this function,
    // so the tests depend on what the loaders hold in memory by then.
    static void SetUpTestSuite()
    {
        const Testing::TemporaryFolder folder;
        const std::filesystem::path content = Testing::SourceFolder() / "content";
        Tools::PackTables(content / "tables", folder / "Binaries");
        Tools::PackTexts(content / "texts", folder / "Locales");
        ASSERT_TRUE(BinLoader::GetInstance().LoadBinaryFile(folder / "Binaries"));
        ASSERT_TRUE(RegionTextLoader::GetInstance().LoadFile(folder / "Locales/en_us.bbb"));
    }

    static std::vector<int> Ids(const ConfigTable& table)
    {
        return BinLoader::GetInstance().GetIdsByConfigTableIndex(table.index, table.GetColumn("id").position);
    }
    static std::string Text(const std::string& key)
    {
        return DescriptionFormatter::GetInstance().DescFormat(key);
    }
};

/// All whole numbers of a cell, however deep they lie.
std::vector<int> Numbers(const Row& row, const ConfigColumn& column)
{
    // Which numbers of a cell count as ids depends on its kind, so NameOnlyWhatIsThere can treat
    // all columns alike.
    switch (column.kind)
    {
    case CellKind::Int:
        return {row.Get<int>(column)};
    case CellKind::IntList:
        return row.Get<std::vector<int>>(column);
    case CellKind::IntRows:
    {
        // [[5, 1], [2]] gives 5, 1 and 2. All numbers in the rows are taken for ids, so a column
        // that mixes ids with amounts cannot be checked this way.
        std::vector<int> all;
        for (const auto& items : row.Get<std::vector<std::vector<int>>>(column))
        {
            all.insert(all.end(), items.begin(), items.end());
        }
        return all;
    }
    // In a map the keys are the ids and the values are left out: {"1001": 3} gives 1001. A key
    // that is not a number fails the test.
    case CellKind::IntMap:
    {
        std::vector<int> all;
        for (const auto& [key, value] : row.Get<CellMap<int>>(column))
        {
            all.push_back(Engine::ParseInt(key).value());
        }
        return all;
    }
    // A reference to a column of another kind fails, where an empty answer alone would let it pass
    // unchecked.
    default:
        ADD_FAILURE() << column.name << " names no ids";
        return {};
    }
}

} // namespace

TEST_F(ContentTables, NameOnlyWhatIsThere)
{
    // Says that the numbers in a column of one table are ids of rows in the target table. A new
    // column that holds ids needs a line below to be checked.
    struct Reference
    {
        const char* table;
        const char* column;
        const char* target;
    };
    std::vector<Reference> references = {{"skill_base", "commonEffect", "skill_effect"},
                                         {"skill_base", "startEffect", "skill_effect"},
                                         {"skill_effect", "startBuffs", "buff_base"},
                                         {"skill_effect", "effectBuffs", "buff_base"},
                                         {"hero_base", "cid", "hero_character"},
                                         {"hero_base", "nextStarId", "hero_base"},
                                         {"hero_character", "skills", "skill_base"},
                                         {"hero_character", "qualityId", "hero_quality"},
                                         {"hero_character", "initialId", "hero_base"},
                                         {"hero_character", "pieceId", "item_base"},
                                         {"map_monster", "avatarId", "hero_base"},
                                         {"map_general", "id", "map_base"},
                                         {"map_general", "enemyIds", "map_monster"},
                                         {"map_general", "starRules", "battle_star_rule"},
                                         {"map_general", "firstRewards", "item_base"},
                                         {"map_chapter", "normalLevel", "map_general"},
                                         {"equip_base", "qualityList", "equip_quality"},
                                         {"equip_base", "starList", "equip_star"},
                                         {"equip_quality", "material", "item_base"},
                                         {"shop_item", "itemId", "item_base"},
                                         {"artifact_item", "skill", "skill_base"},
                                         {"artifact_item", "star", "artifact_star"},
                                         {"map_base", "mapTask", "map_task"},
                                         {"map_teach", "playerTeam", "map_monster"},
                                         {"hero_character", "talent", "hero_talent"},
                                         {"hero_character", "friendshipSkill", "friendship_skill"},
                                         {"hero_character", "holyStone", "stone_group"},
                                         {"friendship_skill", "unlockCondition", "hero_character"},
                                         {"soul_part", "skill", "skill_base"},
                                         {"soul_part_piece", "soulId", "soul_part"},
                                         {"soul_part", "pieceItem", "item_base"},
                                         {"suit_base", "suit_part", "suit_part"},
                                         {"suit_part", "suitId", "suit_base"},
                                         {"suit_part", "pieceItem", "item_base"},
                                         {"stone_unit", "groupId", "stone_group"},
                                         {"recommend_hero", "cid", "hero_character"},
                                         {"map_race", "recommendHeros", "recommend_hero"},
                                         {"secret_floor", "normalAuraId", "difficulty_aura"},
                                         {"race_instance", "missionIds", "map_race"},
                                         {"race_instance", "attrs", "race_extra_attr"},
                                         {"crusade_cave", "itemId", "crusade_item"},
                                         {"crusade_cave", "monsterId3", "map_monster"}};
    // These tables all share two rules: the row's own id is also an id in map_base, and the
    // enemies are rows of map_monster.
    for (const char* levels :
         {"map_crusade", "map_resources", "map_secret", "map_endless", "map_race", "map_profession",
          "map_teach", "map_world_boss", "map_ultimate", "map_race_challenge", "map_holy_temple"})
    {
        references.push_back({levels, "id", "map_base"});
        references.push_back({levels, "enemyIds", "map_monster"});
    }
    for (const auto& [name, column, target] : references)
    {
        const ConfigTable& table = ConfigTable::Get(name);
        for (const int id : Ids(table))
        {
            for (const int other : Numbers(Row(table, id), table.GetColumn(column)))
            {
                // 0 stands for no reference and passes. Otherwise the Row must be found, and the
                // message names the table, row, column and id at fault.
                EXPECT_TRUE(other == 0 || Row(target, other))
                    << name << " " << id << ", " << column << ": " << other;
            }
        }
    }
}

TEST_F(ContentTables, DescribeEverySkillWithItsNumbers)
{
    for (const int id : Ids(ConfigTable::Get("skill_base")))
    {
        const Row row("skill_base", id);
        // Only the parameters for the description are filled in; they are all this test gives the
        // formatter besides the key and the level.
        SkillNumbers skill;
        skill.descComCalParams = row.Get<std::vector<std::vector<std::string>>>("descComCalParams");
        const auto& formatter = DescriptionFormatter::GetInstance();
        const std::string first = formatter.SkillDescFormat(skill, row.TextKey("desc"), 1);
        EXPECT_FALSE(first.empty() || Text(row.TextKey("name")).empty()) << id;
        // A brace that is left over means a placeholder that no number was put in for.
        EXPECT_EQ(first.find('{'), std::string::npos) << id << ": " << first;
    }
    // Pins one whole sentence at level 5, so that a change to the row, to the English text or to
    // the way numbers grow with the level shows up here.
    SkillNumbers slam;
    slam.descComCalParams =
        Row("skill_base", 1003).Get<std::vector<std::vector<std::string>>>("descComCalParams");
    EXPECT_EQ(DescriptionFormatter::GetInstance().SkillDescFormat(slam, "skill_base_desc_1003", 5),
              "Hits all enemies around him for 172%+108 damage and stuns them for 2 seconds.");
}

TEST_F(ContentTables, HoldTheSettingsThatFormulasAndScriptsRead)
{
    // Comes before the accessors are called, which may need what it sets up.
    EXPECT_NO_THROW(TavAux::GlobalSetting::GetInstance().InitBattleMod());
    const Engine::Class& settings = *Engine::Class::Find("TavAux.GlobalSetting");
    // One argument is enough for accessors with one parameter or none. first() may not ask for
    // more than the span holds, so an accessor with two parameters would need a second value here.
    const std::vector<Engine::Value> argument{Engine::Value::OfInt(1)};
    for (const auto& function : settings.GetFunctions())
    {
        // Accessors are found through the class description, so a new one is tested without being
        // listed here. InitBattleMod was already called above.
        const bool isAccessor = !function.isStatic && function.name != "InitBattleMod";
        if (isAccessor)
        {
            // The thunk calls the function on the singleton. A setting that the content lacks
            // makes the store throw, and the message then names the accessor.
            EXPECT_NO_THROW(function.thunk(&TavAux::GlobalSetting::GetInstance(),
                                           std::span(argument).first(function.parameters.size())))
                << function.name;
        }
    }
}

TEST_F(ContentTables, EveryRowMakesARecord)
{
    StaticConfigManager::GetInstance().InitConfigData();
    for (const RecordType& type : RecordType::All())
    {
        const ConfigTable* table = type.GetTable() != nullptr ? ConfigTable::Find(type.GetTable()) : nullptr;
        // Skips record types without a table, those whose table is not known, and those whose ids
        // are texts, as Read is given a whole number here.
        if (table == nullptr || table->GetColumn("id").kind != CellKind::Int)
        {
            continue;
        }
        for (const int id : Ids(*table))
        {
            EXPECT_NO_THROW(type.Read(id)) << type.GetName() << " " << id;
        }
    }
}

/// What hurts once ends as soon as it begins: without an animator that hears of it, nobody would ever see it.
TEST_F(ContentTables, WhatDisappearsLeavesSlowly)
{
    const std::filesystem::path content = Testing::SourceFolder() / "content";
    // A file that is missing or does not parse gives an empty Json instead of ending the test, so
    // the remaining effects are still looked at.
    const auto read = [&content](const std::string& file)
    {
        const auto text = Engine::Files::Read(content / file);
        return text ? Engine::Json::Parse(*text).value_or(Engine::Json()) : Engine::Json();
    };
    // A set, since skills and buffs may share an effect, which is then checked once.
    std::set<std::string> effects;
    for (const int id : Ids(*ConfigTable::Find("skill_effect")))
    {
        effects.insert(Row("skill_effect", id).Get<std::string>("particleURL"));
    }
    for (const int id : Ids(*ConfigTable::Find("buff_base")))
    {
        // The cell is a list of lists, and the path is the first text of each inner one. An empty
        // inner list would throw here and fail the test.
        for (const auto& pair :
             Row("buff_base", id).Get<std::vector<std::vector<std::string>>>("particleURL1"))
        {
            effects.insert(pair.at(0));
        }
    }
    effects.erase("");
    // Guards against a loop over next to nothing, which would pass without having checked much.
    EXPECT_GT(effects.size(), 5u);
    for (const std::string& effect : effects)
    {
        bool hears = false;
        // Goes from the template to its components, from each of these to the controller file it
        // names, and looks there for the parameter. One component that has it is enough.
        for (const Engine::Json& part : read("templates/" + effect)["components"].Items())
        {
            hears = hears || read(part["controller"].ToText())["parameters"].Has("Dispappear");
        }
        EXPECT_TRUE(hears) << effect;
    }
}

// GoogleTest runs the tests of a suite together, so this one runs with the other ContentFolder
// tests although it stands after ContentTables, and its load does not come between those.
TEST(ContentFolder, WhatEditorsKeepBesideAFileIsNotPacked)
{
    const Testing::TemporaryFolder folder;
    // The first entry spells out std::pair so that the type of the list can be deduced; the others
    // in plain braces follow it. The copies hold other values than the real files, 3 for 7 and
    // "Hit" for "Hits", and the .swp file is not JSON at all, so packing any of them would be
    // noticed.
    for (const auto& [name, text] : {std::pair("tables/skill_level.json", R"([{"id": 1, "cost1": 7}])"),
                                     {"tables/skill_level.json~", R"([{"id": 1, "cost1": 3}])"},
                                     {"tables/.skill_level.json.swp", "b0VIM"},
                                     {"texts/en_us/skills.json", R"({"hit": "Hits"})"},
                                     {"texts/en_us/skills.json~", R"({"hit": "Hit"})"}})
    {
        ASSERT_TRUE(Engine::Files::Write(folder / name, text));
    }
    Tools::PackTables(folder / "tables", folder / "Binaries");
    Tools::PackTexts(folder / "texts", folder / "Locales");
    ASSERT_TRUE(BinLoader::GetInstance().LoadBinaryFile(folder / "Binaries"));
    ASSERT_TRUE(RegionTextLoader::GetInstance().LoadFile(folder / "Locales/en_us.bbb"));
    EXPECT_EQ(Row("skill_level", 1).Get<int>("cost1"), 7);
    EXPECT_EQ(RegionTextLoader::GetInstance().GetDescripton("hit"), "Hits");
}
