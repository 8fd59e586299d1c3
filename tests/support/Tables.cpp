/*
 * Packs tables and texts into files of a temporary folder and has the client's own loaders read
 * them, so that tests pass through the real file format. The loaders are single instances: what
 * one test loads is still there for the next. The folder goes when a function returns, so files
 * can't be read later. A failed ASSERT leaves just the function here, and the calling test goes
 * on.
 */
#include "tests/support/Tables.h"

#include "client/config/BinLoader.h"
#include "client/config/GlobalSetting.h"
#include "client/config/RegionTextLoader.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Numbers.h"
#include "engine/io/Files.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/tables/ContentTables.h"
#include "tools/tables/TablePacker.h"

#include <gtest/gtest.h>

namespace Testing
{

using Client::CellKind;
using Client::ConfigColumn;
using Client::ConfigTable;
using Engine::Json;

void LoadTables(const std::map<std::string, std::string>& tables)
{
    const TemporaryFolder folder;
    Tools::TablePacker packer;
    // These two are there even if the test doesn't name them. One that it does name is left to the
    // loop below, so that no table is added twice.
    for (const char* needed : {"global_setting", "panel"})
    {
        if (!tables.contains(needed))
        {
            packer.Add(needed, Json::Array());
        }
    }
    for (const auto& [name, rows] : tables)
    {
        packer.Add(name, Json::Parse(rows).value());
    }
    ASSERT_TRUE(Engine::Files::Write(folder / "tables.bbb", packer.GetFile()));
    ASSERT_TRUE(Client::BinLoader::GetInstance().LoadBinaryFile(folder.GetPath()));
}

void LoadSampleTables(const std::string& additions)
{
    const SampleContent content(additions);
    ASSERT_TRUE(Client::BinLoader::GetInstance().LoadBinaryFile(content.tables));
    ASSERT_TRUE(Client::RegionTextLoader::GetInstance().LoadFile(content.texts / "en_us.bbb"));
    Client::StaticConfigManager::GetInstance().InitConfigData(); // other tests have other tables
    TavAux::GlobalSetting::GetInstance().InitBattleMod();
}

void LoadTexts(const Json& texts)
{
    const TemporaryFolder folder;
    ASSERT_TRUE(Engine::Files::Write(folder / "en_us.bbb", Tools::PackLocale(texts)));
    ASSERT_TRUE(Client::RegionTextLoader::GetInstance().LoadFile(folder / "en_us.bbb"));
}

Json SampleValue(const std::string& table, const std::string& column, int row)
{
    const ConfigColumn& found = ConfigTable::Get(table).GetColumn(column);
    // Column and row both show in the number: a metaId of 12034 gives 34 * 10 + 2 = 342 in row 2.
    // From row 10 on the numbers run into those of the next column.
    const int whole = found.metaId % 1000 * 10 + row;
    // A quarter has an exact binary form, so the value is the same as float and as double.
    const double real = whole + 0.25;
    const std::string text = column + Engine::ToText(row);
    // Ids are the bare row number, so that a test can ask for row 2 by the id 2; a text id is
    // "id2".
    if (column == "id")
    {
        return found.kind == CellKind::Text ? Json(text) : Json(row);
    }
    switch (found.kind)
    {
    case CellKind::Unread:
    case CellKind::Int:
        return whole;
    case CellKind::Float:
    case CellKind::Double:
        return real;
    case CellKind::Text:
        return text;
    case CellKind::IntList:
        return Json::Array({whole, row});
    case CellKind::FloatList:
        return Json::Array({real, row});
    case CellKind::TextList:
        return Json::Array({text, "b"});
    case CellKind::IntRows:
        return Json::Array({Json::Array({whole, row}), Json::Array({row})});
    case CellKind::FloatRows:
    case CellKind::DoubleRows:
        return Json::Array({Json::Array({real, row}), Json::Array({row})});
    case CellKind::TextRows:
        return Json::Array({Json::Array({text, "b"}), Json::Array({"c"})});
    case CellKind::IntMap:
        return Json::Object({{"1", whole}, {"2", row}});
    case CellKind::FloatMap:
        return Json::Object({{"1", real}, {"2", row}});
    }
    return {};
}

void LoadEveryTable(int rows, bool inReverse, const std::map<std::string, std::string>& instead)
{
    const TemporaryFolder folder;
    for (const ConfigTable& table : ConfigTable::All())
    {
        std::vector<std::string> columns;
        std::ranges::transform(table.GetColumns(), std::back_inserter(columns), &ConfigColumn::name);
        Json all = Json::Array();
        for (int id = 1; id <= rows; ++id)
        {
            Json row = Json::Object();
            for (const std::string& column : columns)
            {
                // The key is table and column, not the row, so all rows get the same value, and
                // even "id" can be replaced.
                const auto other = instead.find(table.GetName() + "." + column);
                row.Set(column, other != instead.end() ? Json::Parse(other->second).value()
                                                       : SampleValue(table.GetName(), column, id));
            }
            all.Append(row);
        }
        if (inReverse)
        {
            // The first column keeps its place: a, b, c, d becomes a, d, c, b. The cells were set
            // by name, so they still belong to their columns. A table without columns would break
            // this line.
            std::reverse(columns.begin() + 1, columns.end());
        }
        Tools::TablePacker packer;
        packer.Add(table.GetName(), all, columns);
        ASSERT_TRUE(Engine::Files::Write(folder / (table.GetName() + ".bbb"), packer.GetFile()));
    }
    ASSERT_TRUE(Client::BinLoader::GetInstance().LoadBinaryFile(folder.GetPath()));
}

} // namespace Testing
