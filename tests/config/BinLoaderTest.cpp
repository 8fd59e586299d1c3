/*
 * Tests that BinLoader gives back the cells that were packed, and what it answers when ids,
 * tables, folders or bytes are not as they should be. Most tests write rows as JSON, have them
 * packed and loaded, and read them through Row or the store itself. The store is a singleton that
 * keeps its tables from one test to the next, so each test loads what it reads. Read and ToJson
 * turn a cell of whatever kind into Json, which lets ExpectSampleValues compare all columns in one
 * way.
 */
#include "client/config/BinLoader.h"

#include "client/config/Row.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/Tables.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/tables/TablePacker.h"

namespace
{

using namespace Client;
using Engine::Json;
using testing::ElementsAre;
using Testing::LoadTables;
using testing::Pair;
using Testing::SampleValue;

using Rows = std::vector<std::vector<double>>;

BinLoader& Store()
{
    return BinLoader::GetInstance();
}

// For single values, which convert to Json by themselves. The overloads below are more specialised
// and win for lists and maps.
template <class T> Json ToJson(const T& value)
{
    return value;
}
// Calls itself for lists within lists, so {{1, 2}, {3}} becomes [[1, 2], [3]].
template <class T> Json ToJson(const std::vector<T>& values)
{
    Json items = Json::Array();
    for (const T& value : values)
    {
        items.Append(ToJson(value));
    }
    return items;
}
template <class T> Json ToJson(const CellMap<T>& values)
{
    Json items = Json::Object();
    for (const auto& [key, value] : values)
    {
        items.Set(key, ToJson<T>(value));
    }
    return items;
}

Json Read(const Row& row, const ConfigColumn& column)
{
    switch (column.kind)
    {
    // Columns of kind Unread are read as whole numbers too.
    case CellKind::Unread:
    case CellKind::Int:
        return ToJson(row.Get<int32_t>(column));
    case CellKind::Float:
        return ToJson<double>(row.Get<float>(column));
    case CellKind::Double:
        return ToJson(row.Get<double>(column));
    case CellKind::Text:
        return ToJson(row.Get<std::string>(column));
    case CellKind::IntList:
        return ToJson(row.Get<std::vector<int32_t>>(column));
    case CellKind::FloatList:
        return ToJson(row.Get<std::vector<double>>(column));
    case CellKind::TextList:
        return ToJson(row.Get<std::vector<std::string>>(column));
    case CellKind::IntRows:
        return ToJson(row.Get<std::vector<std::vector<int32_t>>>(column));
    case CellKind::FloatRows:
    case CellKind::DoubleRows:
        return ToJson(row.Get<Rows>(column));
    case CellKind::TextRows:
        return ToJson(row.Get<std::vector<std::vector<std::string>>>(column));
    case CellKind::IntMap:
        return ToJson(row.Get<CellMap<int32_t>>(column));
    case CellKind::FloatMap:
        return ToJson(row.Get<CellMap<float>>(column));
    }
    // The switch has no default, so a compiler can warn when a new CellKind gets no case.
    return {};
}

void ExpectSampleValues()
{
    for (const ConfigTable& table : ConfigTable::All())
    {
        const bool hasTextIds = table.GetColumn("id").kind == CellKind::Text;
        // In tables with text ids the sample id of row 2 is the text "id2", elsewhere the number
        // 2.
        const Row row = hasTextIds ? Row(table, "id2") : Row(table, 2);
        // A row that was not found is false. Stopping here matters, as reading its cells would
        // throw.
        ASSERT_TRUE(row) << table.GetName();
        for (const ConfigColumn& column : table.GetColumns())
        {
            const Json found = Read(row, column);
            EXPECT_TRUE(found == SampleValue(table.GetName(), column.name, 2))
                << table.GetName() << ", " << column.name << " holds " << found.Write();
        }
    }
}

class BinLoaderTest : public Testing::SteppedWorld
{
};

} // namespace

TEST_F(BinLoaderTest, ReadsEveryColumnWhateverTheOrderAndAfterAReloadInAnother)
{
    Testing::LoadEveryTable(2, true);
    ExpectSampleValues();
    // The second load differs from the first only in the flag. All values are checked again, so
    // anything remembered from the first load would show as a wrong cell.
    Testing::LoadEveryTable(2, false);
    ExpectSampleValues();
}

TEST_F(BinLoaderTest, DecodesCells)
{
    // conditionValue is read as a double and chance as a float, each once from a fraction and once
    // from a whole number. The first list of effects mixes whole numbers and fractions, and
    // another one is empty.
    LoadTables({{"skill_condition", R"([{"id": 5, "conditionValue": 0.1, "chance": 0.1},
                                        {"id": 7, "conditionValue": 3, "chance": 3}])"},
                {"buff_base", R"([{"id": 1, "effects": [[101, 0.1, 16777216.0], [], [5]], "buffIcon": "é𝄞z",
                                   "floatingEffect": [4, 2.5, "é𝄞z", "𝄞"]}])"},
                {"hero_upgrade", R"([{"id": 1, "attributeBonus": {"hp": 10, "atk": 2.5}}])"}});
    const Row buff("buff_base", 1);
    EXPECT_EQ(Row("skill_condition", 5).Get<double>("conditionValue"), 0.1); // and not 0.10000000149
    EXPECT_EQ(Row("skill_condition", 5).Get<float>("chance"), 0.1f);
    EXPECT_EQ(Row("skill_condition", 7).Get<double>("conditionValue"), 3.0);
    // 16777216 comes back as 16777220, which is its value at seven significant digits; 101 and 0.1
    // are unchanged.
    EXPECT_THAT(buff.Get<Rows>("effects"),
                ElementsAre(ElementsAre(101, 0.1, 16777220), ElementsAre(), ElementsAre(5)));
    // In UTF-8 é takes two bytes and 𝄞 four, so a length counted in characters instead of bytes
    // would cut the text short.
    EXPECT_EQ(buff.Get<std::string>("buffIcon"), "é𝄞z");
    // Numbers in a list of texts come back as texts: 4 as "4" and 2.5 as "2.5".
    EXPECT_THAT(buff.Get<std::vector<std::string>>("floatingEffect"), ElementsAre("4", "2.5", "é𝄞z", "𝄞"));
    // hp stays before atk, so a map keeps the order of the source and is not sorted by key.
    EXPECT_THAT(Row("hero_upgrade", 1).Get<CellMap<float>>("attributeBonus"),
                ElementsAre(Pair("hp", 10), Pair("atk", 2.5)));
    // The key is made of table, column and id, and needs no cell: the row above has no desc.
    EXPECT_EQ(buff.TextKey("desc"), "buff_base_desc_1");
}

TEST_F(BinLoaderTest, AnswersForWhatIsNotThere)
{
    // Ids appear twice on purpose. Rows with equal ids all count, hence 3 below, but a lookup by
    // id finds the first, so "price" is 2.5 and not 9.
    LoadTables({{"skill_level", R"([{"id": 5, "cost1": 1}, {"id": 7, "cost1": 2}, {"id": 5, "cost1": 3}])"},
                {"global_setting", R"([{"id": "price", "value": 2.5}, {"id": "price", "value": 9}])"}});
    const ConfigTable& levels = ConfigTable::Get("skill_level");
    EXPECT_EQ(Store().GetObjectCount(levels.index), 3);
    EXPECT_EQ(Store().GetIdIndex(levels.index, 5), 0); // the first of equal ids
    EXPECT_EQ(Store().GetIdIndex(levels.index, 9), -1);
    EXPECT_EQ(Store().GetGlobalSettingValueById("price"), 2.5f);
    EXPECT_FALSE(Store().IsGlobalSettingsIdExist("cost"));

    EXPECT_FALSE(Row("skill_level", 9));
    // Making a Row for an unknown id does not throw; reading from it does.
    EXPECT_THROW(Row("skill_level", 9).Get<int>("cost1"), TableError);
    // -1 is what GetIdIndex answers for an unknown id, so passing it on unchecked has to throw and
    // not read before the first row.
    EXPECT_THROW(Store().GetIntField(levels.index, -1, 1), TableError);
    // The last argument is a column's position in its table, for which a metaId is far too large.
    EXPECT_THROW(Store().GetIntField(levels.index, 0, levels.GetColumn("cost1").metaId), TableError);
    EXPECT_THROW(Store().GetGlobalSettingValueById("cost"), TableError);

    // A table that a reload lacks must not read another one's rows.
    LoadTables({{"hero_level", R"([{"id": 5, "xp": [1]}])"}});
    EXPECT_FALSE(Row("skill_level", 5));
    EXPECT_THROW(Store().GetObjectCount(levels.index), TableError);
}

TEST_F(BinLoaderTest, KeepsWhatComesBeforeTheDamageAndNamesTheFile)
{
    Tools::TablePacker packer;
    packer.Add("skill_level", *Json::Parse(R"([{"id": 5, "cost1": 1}])"));
    // The bytes that the first table adds to an empty file. The cuts below start here, so that
    // skill_level is whole in all of them.
    const size_t firstTable = packer.GetFile().size() - Tools::TablePacker().GetFile().size();
    packer.Add("buff_base", *Json::Parse(R"([{"id": 1, "effects": [[101, 0.1], [2]], "buffIcon": "icon"}])"));
    const std::string sound = packer.GetFile();

    const Testing::TemporaryFolder folder;
    // Steps of 7 bytes spread the cuts over the second table without trying every length.
    for (size_t size = firstTable; size < sound.size(); size += 7)
    {
        ASSERT_TRUE(Engine::Files::Write(folder / "damaged.bbb", sound.substr(0, size)));
        (void)Store().LoadBinaryFile(folder.GetPath());
        ASSERT_EQ(Row("skill_level", 5).Get<int>("cost1"), 1) << "cut at " << size;
    }
    EXPECT_TRUE(HasLogged("damaged.bbb"));

    // Any byte may be wrong: reads fail or give something, and never leave the file's data.
    for (size_t at = 0; at < sound.size(); ++at)
    {
        std::string damaged = sound;
        // Even places become 0x7f and odd ones 0xff, as signed bytes 127 and -1, so that lengths
        // and offsets turn out far too large or negative.
        damaged[at] = static_cast<char>(at % 2 == 0 ? 0x7f : 0xff);
        ASSERT_TRUE(Engine::Files::Write(folder / "damaged.bbb", damaged));
        (void)Store().LoadBinaryFile(folder.GetPath());
        for (const char* table : {"skill_level", "buff_base"})
        {
            for (const ConfigColumn& column : ConfigTable::Get(table).GetColumns())
            {
                try
                {
                    // The value does not matter. A TableError is accepted, while any other
                    // exception fails the test.
                    Read(Row(table, 1), column);
                }
                catch (const TableError&)
                {
                }
            }
        }
    }
}

TEST_F(BinLoaderTest, NoCellGrowsBeyondWhatATableCanMean)
{
    // Each row is short in the file, where equal texts and rows share their place.
    const std::string text(20'000, 'x');
    Json row = Json::Array();
    Json rows = Json::Array();
    // A hundred times the same 20,000 characters would unfold to 2,000,000, which is refused. The
    // 2000 short rows of effects hold 6000 numbers in all and are still allowed.
    for (int i = 0; i < 100; ++i)
    {
        row.Append(text);
    }
    for (int i = 0; i < 2000; ++i)
    {
        rows.Append(Json::Array({1, 2, 3}));
    }
    Json buffs = Json::Array({Json::Object({{"id", 1}, {"floatingEffect", row}, {"effects", rows}})});
    LoadTables({{"buff_base", buffs.Write()}});
    EXPECT_THROW(Row("buff_base", 1).Get<std::vector<std::string>>("floatingEffect"), TableError);
    EXPECT_EQ(Row("buff_base", 1).Get<Rows>("effects").size(), 2000u);

    const Testing::TemporaryFolder folder;
    Tools::TablePacker packer;
    packer.Add("global_setting", Json::Array({Json::Object({{"id", text}, {"value", 1}})}));
    ASSERT_TRUE(Engine::Files::Write(folder / "tables.bbb", packer.GetFile()));
    // An id that long makes the load itself fail, whereas the long cell above loaded and threw
    // only when it was read.
    EXPECT_FALSE(Store().LoadBinaryFile(folder.GetPath()));
    EXPECT_TRUE(HasLogged("an id of 20000 characters"));
}

TEST_F(BinLoaderTest, AFileMayHoldMoreListsThanItCanCountWhenManyAreEqual)
{
    Json buffs = Json::Array();
    // The cells alternate between two values, so 45,000 inner lists are written but only three of
    // them differ: [1, 2], [3.5] and [4, 5, 6].
    for (int id = 1; id <= 30000; ++id)
    {
        buffs.Append(Json::Object(
            {{"id", id}, {"effects", *Json::Parse(id % 2 ? "[[1, 2], [3.5]]" : "[[4, 5, 6]]")}}));
    }
    LoadTables({{"buff_base", buffs.Write()}});
    // The last odd and the last even row are read, since a count that had run over would show
    // towards the end.
    EXPECT_EQ(Row("buff_base", 29999).Get<Rows>("effects"), (Rows{{1, 2}, {3.5}}));
    EXPECT_EQ(Row("buff_base", 30000).Get<Rows>("effects"), (Rows{{4, 5, 6}}));
}

TEST_F(BinLoaderTest, KeepsItsTablesWhenThereAreNoOthers)
{
    LoadTables({{"skill_level", R"([{"id": 5, "cost1": 1}])"}});
    // A folder that cannot be read gives false and must not clear the store first, as the last
    // line checks.
    EXPECT_FALSE(Store().LoadBinaryFile("/no/such/folder"));
    EXPECT_TRUE(HasLogged("input directory is not exsit"));
    EXPECT_EQ(Row("skill_level", 5).Get<int>("cost1"), 1);
}

TEST_F(BinLoaderTest, AddsTheTablesOfAScriptBesideTheOthers)
{
    LoadTables({{"skill_level", R"([{"id": 5, "cost1": 1}])"}, {"icon", R"([{"id": 1, "icon": "old"}])"}});
    // Code may hold on to a table's index, so adding tables must not move the others.
    const int before = ConfigTable::Get("skill_level").index;

    const Testing::TemporaryFolder folder;
    Tools::TablePacker packer;
    packer.Add("icon", *Json::Parse(R"([{"id": 1, "icon": "new"}])"));
    ASSERT_TRUE(Engine::Files::Write(folder / "more.bbb", packer.GetFile()));
    std::string told;
    EXPECT_TRUE(Store().LoadBinaryFileForLua(
        folder.GetPath(), [&](int index, const std::string& name, const std::vector<FieldOffRetInfo>& columns)
        { told += Engine::Concat(name, " ", index, " ", columns.size()); }));
    // One table was told, by its name, index and number of columns. The text is appended to, so a
    // second call would show.
    EXPECT_EQ(told, "icon 4 3");
    // A table that was already loaded is replaced by the new one of the same name, while
    // skill_level stays.
    EXPECT_EQ(Row("icon", 1).Get<std::string>("icon"), "new");
    EXPECT_EQ(ConfigTable::Get("skill_level").index, before);
    EXPECT_EQ(Row("skill_level", 5).Get<int>("cost1"), 1);
}
