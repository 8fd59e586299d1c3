/*
 * Compares records with the tables they are read from, for whole sets of record types at once. The
 * fixture fills the tables with sample values that can be computed again from table, column and
 * id, so a test can tell which column a field came from. Records are reached by reflection,
 * through the manager, or from scripts by a global named records. The later tests load small
 * tables of their own to check caching, errors and ids that lead to other rows. Tables and manager
 * outlive a test, so one that asks the manager calls InitConfigData after loading.
 */
#include "client/records/StaticConfigManager.h"

#include "client/config/RegionTextLoader.h"
#include "client/records/ActivityRecords.h"
#include "client/records/FunctionRecords.h"
#include "client/records/HeroRecords.h"
#include "client/records/ItemRecords.h"
#include "client/records/PlayerRecords.h"
#include "client/records/RecordFields.h"
#include "client/records/RecordType.h"
#include "client/records/SkillRecords.h"
#include "engine/core/Json.h"
#include "engine/script/LiveMap.h"
#include "tests/support/Scripts.h"
#include "tests/support/Tables.h"

#include <gmock/gmock.h>

namespace
{

using namespace Client;
using Engine::Class;
using Engine::Json;
using Testing::LoadTables;

StaticConfigManager& Records()
{
    return StaticConfigManager::GetInstance();
}

// Wrong on purpose in two ways: suit_base has no column fourPieceAttr, and pieceAttr5 does not
// hold an int.
struct WrongItem : Record
{
    static constexpr auto Table = "suit_base";
    FIELD(int, ItemID, "id");
    FIELD(FloatRows, FourPieceAttr, "fourPieceAttr");
    FIELD(int, SixPieceAttr, "pieceAttr5");
};

using Kind = Engine::Type::Kind;

// Gives a field as JSON so that it can be compared with a sample. A LiveMap arrives as an object,
// so its content is copied into a value first; other values convert directly.
Json ReadField(const Class::Member& field, Client::Record& record)
{
    const Engine::Value value = field.get(&record);
    const bool isMap = value.GetClass() == Engine::FindClass<Engine::LiveMap>();
    return (isMap ? static_cast<Engine::LiveMap*>(value.AsInstance(value.GetClass()))->Copy() : value)
        .AsJson();
}

/// The fields of record 2 that hold something else than the column which is called as they are.
void FindOthers(const RecordType& type, const std::string& table, std::vector<std::string>& others)
{
    // Names are compared without case and underscores, so that item_id and ItemID count as the
    // same.
    const auto simple = [](std::string_view name)
    {
        std::string letters = Engine::ToLower(name);
        std::erase(letters, '_');
        return letters;
    };
    // Reads through the type and not through the manager, so a caller may load tables without
    // calling InitConfigData.
    const auto record = type.Read(2);
    for (const Class::Member& field : type.Check().fields)
    {
        for (const ConfigColumn& column : ConfigTable::Get(table).GetColumns())
        {
            // A column is reported when its name fits a field that holds something other than the
            // sample of row 2. Flags are left out.
            if (simple(column.name) == simple(field.name) && field.type->kind != Kind::Bool &&
                !(ReadField(field, *record) == Testing::SampleValue(table, column.name, 2)))
            {
                others.push_back(Engine::Concat(table, ".", column.name));
            }
        }
    }
}

/// All tables, with ids where a record looks for another one.
class EveryRecord : public testing::Test
{
protected:
    EveryRecord()
    {
        // The member instead is declared further down but already built here, since members are
        // initialised before the constructor's body runs.
        Testing::LoadEveryTable(2, true, instead);
        EXPECT_FALSE(Client::RegionTextLoader::GetInstance().LoadFile("no texts")); // others leave theirs
        Records().InitConfigData();
        scripts.Run("records = StaticConfigManager.GetInstance()");
    }

    // Cells in which a plain sample would not do, keyed by table and column. The values are JSON
    // text, so a text needs quotes of its own inside, as "id1" has. References have to name rows
    // that exist, and type 1 makes the levels read map_general. The boss reward items are unsorted
    // so that a test can see whether their order is kept.
    const std::map<std::string, std::string> instead{
        {"hero_base.cid", "1"},
        {"hero_character.InitialAnimation", R"(["2", "Rise"])"},
        {"skill_base.commonEffect", "[[1], [2]]"},
        {"skill_base.warheadDisEffect", "[]"},
        {"skill_base.operationHint", "[[3, 1]]"},
        {"skill_effect.specialArgs", "[[2, 1.5]]"},
        {"skill_effect.startBuffs", "[1]"},
        {"skill_effect.effectBuffs", "[2]"},
        {"skill_effect.endBuffs", "[]"},
        {"map_base.type", "1"},
        {"map_general.sections", "[[1, 2, 30]]"},
        {"stone_unit.groupId", "1"},
        {"boss_reward_item.items", R"({"1009": 1, "1003": 2, "1007": 4, "1001": 3})"},
        {"shop_base.unlockLevel", R"("id1")"},
        {"activity_gift.discountStartTime", R"("2020-01-01 00:00:00")"},
        {"activity_gift.discountEndTime", R"("2020-01-02 00:00:00")"},
        {"month_card.privilege", "[[3, 0.25]]"}};
    Testing::Scripts scripts;
};

} // namespace

TEST_F(EveryRecord, IsReadByScriptsWithAllItsProperties)
{
    // The getters are found by reflection, so a new one is tested without being listed here.
    for (const Class::Callable& getter : Engine::FindClass<StaticConfigManager>()->GetFunctions())
    {
        if (!getter.name.starts_with("Get") || getter.parameters.size() != 1)
        {
            continue;
        }
        const char* key = getter.parameters[0]->kind == Engine::Type::Kind::Text ? "'id2'" : "2";
        // The record goes into a script global because the checks below run as scripts of their
        // own and find it there.
        const Engine::Value record =
            scripts.Run(Engine::Concat("record = records:", getter.name, "(", key, ") return record"));
        ASSERT_NE(record.GetClass(), nullptr) << getter.name;
        for (const Class::Member& property : record.GetClass()->GetMembers())
        {
            // Compared with nil inside the script, so that a property holding false or 0 still
            // counts as there.
            const bool isThere = scripts.Run("return record." + property.name + " ~= nil").AsBool();
            // A level lacks what belongs to the other kinds of levels.
            EXPECT_TRUE(isThere || getter.name == "GetMapLevelItemByItemID" ||
                        property.name == "ChangeRangeValueParams")
                << getter.name << ", " << property.name;
            // To be read as an implication: a property called ItemID must equal the key that was
            // asked for, and others pass.
            EXPECT_TRUE(property.name != "ItemID" ||
                        scripts.Run(Engine::Concat("return record.ItemID == ", key)).AsBool())
                << getter.name << " gives a record with another number";
        }
        if (!record.GetClass()->GetMembers().empty())
        {
            // Assigning a property its own value would alter nothing, so the error must come from
            // the ban on writing. The first property stands for the rest.
            const std::string& name = record.GetClass()->GetMembers()[0].name;
            EXPECT_NE(scripts.ErrorOf("record." + name + " = record." + name), "") << getter.name;
        }
    }
}

TEST_F(EveryRecord, TakesEachFieldFromTheColumnOfItsName)
{
    std::vector<std::string> others;
    for (const RecordType& type : RecordType::All())
    {
        // Panels are keyed by text, whereas FindOthers asks for the number 2. Types without a
        // table have no columns to compare.
        if (type.GetTable() != nullptr && type.GetName() != std::string_view("Client::PanelItem"))
        {
            FindOthers(type, type.GetTable(), others);
        }
    }
    // The fixture gave these columns other values, so a difference from the sample says nothing
    // about the record.
    std::erase_if(others, [this](const std::string& column) { return instead.contains(column); });
    // The list has to match exactly: a new deviation fails, and so does an entry that no longer
    // deviates.
    EXPECT_THAT(others, testing::UnorderedElementsAre("shop_item.itemId", "auction_item.itemId",
                                                      "buff_base.effectConditions", "hero_talent.desc",
                                                      "revive_buff.name"))
        << "Fields that have another name than their column. One that is meant so stands here, too.";
}

/// Here each column holds something else.
TEST_F(EveryRecord, TakesNoTwoFieldsFromOneColumn)
{
    // Values that several columns may share by default or by chance; two fields holding one of
    // them prove nothing.
    const std::set<std::string> usual{"null", "0", "0.0", "2", "\"\"", "[]", "{}"}; // the id is 2
    size_t count = 0;
    std::vector<std::string> twins;
    for (const RecordType& type : RecordType::All())
    {
        if (type.GetTable() == nullptr || type.GetTable() == std::string_view("map_base") || // it reads two
            type.GetName() == std::string_view("Client::PanelItem"))
        {
            continue;
        }
        const auto record = type.Read(2);
        // Made anew for each type, since equal values matter only within one record.
        std::map<std::string, std::string> names;
        for (const Class::Member& field : type.Check().fields)
        {
            const auto kind = field.type->kind;
            const auto element = kind == Kind::List ? field.type->element->kind : kind;
            // A list is judged by its elements. The comparison relies on the order of the
            // enumerators in Kind: those after Json are skipped, so moving one changes what is
            // tested.
            if (element == Kind::Bool || element > Kind::Json)
            {
                continue;
            }
            const std::string value = ReadField(field, *record).Write();
            // emplace leaves an existing entry alone and returns it, so a later field with the
            // same value is paired with the first one that held it.
            const auto [first, isNew] = names.emplace(value, field.name);
            ++count;
            if (!isNew && !usual.contains(value))
            {
                twins.push_back(Engine::Concat(type.GetTable(), ": ", first->second, " ", field.name));
            }
        }
    }
    EXPECT_THAT(twins, testing::UnorderedElementsAre());
    // Guards against a loop that skips nearly everything and therefore finds no twins.
    EXPECT_GT(count, 500u);
}

TEST_F(EveryRecord, TakesItsFieldsFromTheColumnsOfOtherNames)
{
    // The property is the rest of a script expression after "records:", while table and column
    // give the sample it has to equal.
    struct Case
    {
        const char* property;
        const char* table;
        const char* column;
    };
    // Mostly fields whose names differ from their columns, which a comparison by name cannot find.
    // RecommendData[13] holds recommendV12, so the index is one above the number in the column's
    // name. The level's fields are looked for in map_general because the fixture sets its type to
    // 1.
    const Case cases[] = {
        {"GetSuitItemByItemId(2).TwoPieceAttr", "suit_base", "pieceAttr1"},
        {"GetSuitItemByItemId(2).FourPieceAttr", "suit_base", "pieceAttr3"},
        {"GetSuitItemByItemId(2).SixPieceAttr", "suit_base", "pieceAttr5"},
        {"GetSuitPartItemByItemId(2).GreatAttribute", "suit_part", "extraAttr2"},
        {"GetVipItemByItemID(2).ResourceMissionDustBonus", "vip_level", "resourceMissionStarSoulBonus"},
        {"GetVipItemByItemID(2).ResourceMissionTalentBonus", "vip_level", "resourceMissionEnergyBonus"},
        {"GetVipItemByItemID(2).BuyBossChallengeCount", "vip_level", "bossMissionResetCount"},
        {"GetVipItemByItemID(2).Point", "vip_level", "xp"},
        {"GetHeroCharacterItemByItemID(2).JobType", "hero_character", "heroType"},
        {"GetHeroItemByItemID(2).UpgradeStarPiece", "hero_base", "upgradeStarPieceCount"},
        {"GetLevelParamItemByItemId(2).HeroRebornCost", "level_param", "extractPrice"},
        {"GetLevelParamItemByItemId(2).RecommendData[13]", "level_param", "recommendV12"},
        {"GetLevelParamItemByItemId(2).ResetBossChallengeCost", "level_param", "resetBossMissionCost"},
        {"GetMapLevelItemByItemID(2).FirstWinRewards", "map_general", "firstRewards"},
        {"GetMapLevelItemByItemID(2).PreLevelID", "map_general", "preId"},
        {"GetCrusadeCaveItemByItemId(2).MonsterId3", "crusade_cave", "monsterId3"},
        {"GetArenaScoreRewardItemByItemID(2).Score", "arena_score_reward", "point"},
        {"GetArenaRankItemByItemID(2).TopReward", "arena_rank", "reward"},
        {"GetItemBoxItemByItemID(2).RandomItem", "item_box", "randomItem"},
        {"GetShopItemByItemID(2).BuyCount", "shop_item", "countLimit"},
        {"GetTaskItemByItemID(2).Conditions", "task_base", "conditionId"},
        {"GetAllianceMagicItemByItemID(2).MaxLevel", "alliance_magic_academy", "levelCap"},
        {"GetAllianceLevelItemByItemID(2).NormalMaintained", "alliance_level", "maintainCost"},
        {"GetAllianceDonateItemByItemID(2).CostType", "alliance_donate", "costCurrency"},
        {"GetCampLevelItem(2).EnergyRate", "camp_level", "conversionRate"},
        {"GetCampRewardItem(2).OpenLevel", "camp_reward", "open"},
        {"GetExchangeRewardItemByItemID(2).ExchangeNeedItem", "exchange_reward", "item"},
        {"GetMonthCardItemByItem(2).NumberImage", "month_card", "numWords"},
    };
    for (const Case& expected : cases)
    {
        const Json found = scripts.Run(Engine::Concat("return records:", expected.property)).AsJson();
        EXPECT_TRUE(found == Testing::SampleValue(expected.table, expected.column, 2))
            << expected.property << " is " << found.Write();
    }
    scripts.Run("gift = records:GetActivityGiftItemByItemID(2)");
    // The difference does not depend on the time zone in which both texts are read: one day is
    // 86400 seconds.
    EXPECT_EQ(scripts.Run("return gift.DiscountEndTime - gift.DiscountStartTime").AsInt(), 24 * 60 * 60);
    LoadTables({{"activity_gift", R"([{"id": 2, "discountEndTime": ""}])"}});
    // Gift 2 has been read already and would otherwise come back with its old end time.
    Records().InitConfigData();
    EXPECT_EQ(Records().GetActivityGiftItemByItemID(2)->DiscountEndTime, 0); // it has none
}

TEST_F(EveryRecord, GivesScriptsItsMapsInTheTablesOrder)
{
    scripts.Run("items = records:GetBossRewardItemByItemID(2).Items");
    // These ids are in neither rising nor falling order, so sorting them by key anywhere on the
    // way would show.
    EXPECT_EQ(scripts.Run("local all = '' for id in pairs(items) do all = all .. id .. ' ' end return all")
                  .AsText(),
              "1009 1003 1007 1001 ");
    EXPECT_EQ(scripts.Run("return items['1007']").AsInt(), 4);
    EXPECT_THAT(scripts.ErrorOf("items['1007'] = 5"), testing::HasSubstr("cannot be changed"));
}

TEST_F(EveryRecord, KeepsTheTextKeysThatScriptsLookUpThemselves)
{
    // These fields hold the key itself, made of the table's name, a word for the text and the id.
    // Other records, such as map tasks, hold the finished text.
    const std::pair<const char*, const char*> cases[] = {
        {"GetAllianceTaskItemByItemID(2).Desc", "alliance_task_desc_2"},
        {"GetSkillItemByItemID(2).Description", "skill_base_desc_2"},
        {"GetSkillItemByItemID(2).Details", "skill_base_details_2"},
        {"GetTalentItemByItemId(2).Desc", "hero_talent_talentDesc_2"},
        {"GetHeroStrategyItemByItemID(2).Desc", "hero_strategy_desc_2"},
    };
    for (const auto& [property, key] : cases)
    {
        EXPECT_EQ(scripts.Run(Engine::Concat("return records:", property)).AsText(), key);
    }
}

TEST(StaticConfigManager, ALevelTakesTheColumnsOfItsKind)
{
    // Each kind with the table that gives it its further columns. One kind per table is enough, so
    // 9, which shares map_general with 1, is not listed.
    const std::pair<int, std::string> kinds[] = {{1, "map_general"},        {4, "map_team"},
                                                 {6, "map_secret"},         {7, "map_crusade"},
                                                 {10, "map_resources"},     {13, "map_endless"},
                                                 {14, "map_alliance"},      {16, "map_race"},
                                                 {17, "map_profession"},    {18, "map_teach"},
                                                 {19, "map_dark_area"},     {20, "map_world_boss"},
                                                 {21, "map_ultimate"},      {22, "map_race_challenge"},
                                                 {23, "map_alliance_team"}, {24, "map_holy_temple"},
                                                 {25, "map_festival"}};
    // Levels are registered under the namespace TavGamePlay, not Client, and the name has to match
    // in full.
    const auto level =
        std::ranges::find(RecordType::All(), std::string_view("TavGamePlay::MapLevelItem"),
                          [](const RecordType& type) { return std::string_view(type.GetName()); });
    std::vector<std::string> others;
    for (const auto& [kind, table] : kinds)
    {
        Json row = Json::Object();
        for (const ConfigColumn& column : ConfigTable::Get(table).GetColumns())
        {
            // The record takes sections apart row by row, so an empty list stands there instead of
            // a sample.
            row.Set(column.name,
                    column.name == "sections" ? Json::Array() : Testing::SampleValue(table, column.name, 2));
        }
        // map_base holds just id and type here, so what the record has beyond them comes from the
        // table of its kind or from defaults.
        LoadTables({{"map_base", Engine::Concat(R"([{"id": 2, "type": )", kind, "}]")},
                    {table, Json::Array({row}).Write()}});
        FindOthers(*level, table, others);
    }
    // Read under another name, or by other kinds only.
    EXPECT_THAT(others,
                testing::UnorderedElementsAre(
                    "map_general.preId", "map_team.enemyIds", "map_resources.unlockLevel",
                    "map_resources.preId", "map_endless.preId", "map_alliance.enemyIds",
                    "map_alliance.heroTypeLimit", "map_alliance.bossIcon", "map_profession.showReward",
                    "map_dark_area.enemyIds", "map_dark_area.normalRewards", "map_dark_area.recommendHeros",
                    "map_world_boss.locations", "map_ultimate.locations", "map_ultimate.icon",
                    "map_festival.enemyIds", "map_festival.quickChat"));
}

TEST(StaticConfigManager, AWrongColumnIsNamedWithItsRecord)
{
    // Check gathers its errors instead of stopping at the first, so both wrong fields are named.
    // The prefix is the name passed to Of.
    EXPECT_THAT(RecordType::Of<WrongItem>("WrongItem").Check().errors,
                testing::ElementsAre("WrongItem: suit_base has no column fourPieceAttr",
                                     "WrongItem: suit_base.pieceAttr5 holds another kind of value"));
}

TEST(StaticConfigManager, KeepsRecordsUntilItIsToldToForgetThem)
{
    LoadTables({{"skill_level", R"([{"id": 1, "cost1": 5}])"}});
    Records().InitConfigData();
    const auto old = Records().GetSkillLevelItemByItemID(1);
    EXPECT_EQ(old, Records().GetSkillLevelItemByItemID(1));
    // Asked twice, because a failed read must not leave an empty record behind for the second call
    // to return.
    EXPECT_THROW(Records().GetSkillLevelItemByItemID(2), TableError);
    EXPECT_THROW(Records().GetSkillLevelItemByItemID(2), TableError);

    LoadTables({{"skill_level", R"([{"id": 1, "cost1": 6}, {"id": 2, "cost1": 7}])"}});
    // New tables alone change nothing: the manager goes on giving out the record it holds until
    // InitConfigData is called.
    EXPECT_EQ(Records().GetSkillLevelItemByItemID(1), old);
    Records().InitConfigData();
    EXPECT_EQ(Records().GetSkillLevelItemByItemID(1)->Cost1, 6);
    EXPECT_EQ(Records().GetSkillLevelItemByItemID(2)->Cost1, 7);
    // Whoever still holds the old record keeps it with its old values; forgetting it does not
    // alter it.
    EXPECT_EQ(old->Cost1, 5);
}

TEST(StaticConfigManager, ARecordFailsWithTheOneThatItIncludes)
{
    // Hero 1 refers to character 7, which has a row, and hero 2 to character 8, which has none. A
    // scalingSize of 0 is read as 1.
    LoadTables(
        {{"hero_base", R"([{"id": 1, "cid": 7, "scalingSize": 0}, {"id": 2, "cid": 8}])"},
         {"hero_character", R"([{"id": 7, "characterAudio": {"2": 44}, "InitialAnimation": ["2"]}])"}});
    Records().InitConfigData();
    const auto hero = Records().GetHeroItemByItemID(1);
    EXPECT_EQ(hero->ScalingSize, 1);
    // The pointers are equal: the hero shares the manager's character record and has no copy of
    // its own.
    EXPECT_EQ(hero->CharacterItem, Records().GetHeroCharacterItemByItemID(7));
    EXPECT_EQ(hero->CharacterItem->BirthAudio, 0);
    EXPECT_EQ(hero->CharacterItem->DeathAudio, 44);
    EXPECT_EQ(hero->CharacterItem->InitialState, CharacterInitialState::None); // one text alone says nothing
    // The message matters here, and EXPECT_THROW would not show it: it names the record that was
    // asked for and the one missing inside it.
    try
    {
        Records().GetHeroItemByItemID(2);
        ADD_FAILURE() << "there is no character 8";
    }
    catch (const TableError& error)
    {
        EXPECT_THAT(error.what(), testing::HasSubstr("HeroItem 2: Client::HeroCharacterItem 8"));
    }
}

TEST(StaticConfigManager, SomeIdsStandForOtherRows)
{
    LoadTables(
        {{"user_icon", R"([{"id": 1, "icon": "first"}, {"id": 10000, "icon": "last"}])"},
         {"item_base", R"([{"id": 5, "type": 2, "icon": "sword"}, {"id": 6, "type": 4, "icon": "bow"}])"},
         {"panel", R"([{"id": "Shop", "path": "Shop.prefab", "closeAudio": -1, "isFullScreen": 2}])"}});
    Records().InitConfigData();
    // 10001 has no row and leads to row 1, whose own Id the record keeps. 10000 has a row and
    // stands for itself.
    EXPECT_EQ(Records().GetUserIconItemByItemId(10001)->Icon, "first");
    EXPECT_EQ(Records().GetUserIconItemByItemId(10001)->Id, 1);
    EXPECT_EQ(Records().GetUserIconItemByItemId(10000)->Icon, "last");

    const auto item = Records().GetItemItemByItemID(5);
    // Type 2 puts a folder in front of the icon, while type 4 leaves the name as it is.
    EXPECT_EQ(item->Icon, "Png/Items/Equipment/sword");
    EXPECT_EQ(item->Consumable->ItemID, -1); // what cannot be used has no row of its own
    EXPECT_EQ(Records().GetItemItemByItemID(6)->Icon, "bow");

    // The row says nothing of a sound for opening, which gives 1003 and NeedShowAudio, whereas a
    // closeAudio of -1 turns the other one off. An isFullScreen of 2 does not count as true.
    const auto panel = Records().GetPanelItemByName("Shop");
    EXPECT_EQ(panel->PanelName, "Shop");
    EXPECT_EQ(panel->Path, "TavPrefabs/UI/Shop.prefab");
    EXPECT_EQ(panel->ScenePath, "");
    EXPECT_EQ(panel->ShowAudioId, 1003);
    EXPECT_TRUE(panel->NeedShowAudio);
    EXPECT_FALSE(panel->NeedCloseAudio);
    EXPECT_FALSE(panel->IsFullScreen);
    EXPECT_TRUE(panel->IsLua);
    EXPECT_THROW(Records().GetPanelItemByName("Bank"), TableError);
}
