/*
 * Loads tables from JSON and reads their cells through the Lua interface, as game scripts do. A
 * script finds a table in Configs and a column in the table's index mapper or field list, then
 * asks BinLoader for the cell by row or by id. Lists, rows and maps take a second call that turns
 * the reference from the store into a Lua value. The tests compare what comes back with the JSON
 * that went in, including reads as another type, past the end of a cell and of an id that doesn't
 * exist.
 */
#include "client/config/ConfigTable.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "tests/support/Scripts.h"
#include "tests/support/Tables.h"

#include <gtest/gtest.h>

namespace
{

using Client::CellKind;
using Client::ConfigTable;

// Gives the name under which BinLoader.ReturnTypeForLua holds the conversion for a kind of cell.
// Kinds that differ only in precision share one, since Lua gets a number either way: Float and
// Double both give "Float", FloatRows and DoubleRows both "FloatArray2D".
const char* ConversionOf(CellKind kind)
{
    switch (kind)
    {
    case CellKind::Unread:
    case CellKind::Int:
        return "Int";
    case CellKind::Float:
    case CellKind::Double:
        return "Float";
    case CellKind::Text:
        return "String";
    case CellKind::IntList:
        return "IntArray1D";
    case CellKind::FloatList:
        return "FloatArray1D";
    case CellKind::TextList:
        return "StringArray1D";
    case CellKind::IntRows:
        return "IntArray2D";
    case CellKind::FloatRows:
    case CellKind::DoubleRows:
        return "FloatArray2D";
    case CellKind::IntMap:
        return "StringIntObject";
    case CellKind::FloatMap:
        return "StringFloatObject";
    // Leaves the switch for the return below it, so the function also ends in a return for a value
    // that no case names.
    case CellKind::TextRows:
        break;
    }
    return "StringArray2D";
}

} // namespace

TEST(ScriptTables, AScriptReadsEveryColumnItSeesByName)
{
    Testing::Scripts scripts;
    // Defines a global function that the later runs on the same Scripts object call. It takes the
    // row from the id 2, which must match the 2 given to SampleValue below, and finds the mapper
    // by joining the table's script name with "IndexMapper".
    scripts.Run(R"(
        function Read(tableName, column, conversion)
            local store = BinLoader.Instance
            local index = Configs[tableName]
            local mapper = _G[tableName .. "IndexMapper"]
            local row = store:GetIdIndex(index, 2)
            return store:ConvertFieldData(BinLoader.ReturnTypeForLua[conversion], index, row, mapper[column])
        end)");
    Testing::LoadEveryTable(2, true);
    size_t count = 0;
    for (const ConfigTable& table : ConfigTable::All())
    {
        if (!table.IsForScripts() || table.GetName() == "panel")
        {
            continue;
        }
        for (const auto& column : table.GetColumns())
        {
            const Engine::Json value =
                scripts
                    .Run(Engine::Concat("return Read('", table.GetScriptName(), "', '", column.name, "', '",
                                        ConversionOf(column.kind), "')"))
                    .AsJson();
            EXPECT_TRUE(value == Testing::SampleValue(table.GetName(), column.name, 2))
                << table.GetName() << ", " << column.name << " holds " << value.Write();
            ++count;
        }
    }
    // Without a lower bound the test would also pass if the loop skipped all tables or found no
    // columns.
    EXPECT_GT(count, 500u);
}

/// Columns that the client itself doesn't read may hold anything; scripts say what they take it for. The
/// first word of a file lies at its very beginning.
TEST(ScriptTables, AScriptReadsACellAsWhatItAsksFor)
{
    Testing::LoadTables(
        {{"user_level", R"([{"id": 1, "randomShop1": {"word": "word", "whole": 7, "part": 2.5},
                                             "randomShop2": ["word", 7, 2.5], "randomShop3": "word"}])"}});
    Testing::Scripts scripts;
    // A type that doesn't fit gives an empty value instead of an error. In a map read as texts,
    // the numbers 7 and 2.5 become "", while in a list they become "7" and "2.5". Read as whole
    // numbers, "word" gives 0 and so does 2.5, which isn't cut to 2. A flat list read as rows
    // gives null.
    const struct
    {
        const char* column;
        const char* kind;
        const char* value;
    } cases[] = {
        {"randomShop1", "StringStringObject", R"({"word":"word","whole":"","part":""})"},
        {"randomShop1", "StringIntObject", R"({"word":0,"whole":7,"part":0})"},
        {"randomShop2", "StringArray1D", R"(["word","7","2.5"])"},
        {"randomShop2", "StringArray2D", "null"},
        {"randomShop3", "String", R"("word")"},
    };
    for (const auto& [column, kind, value] : cases)
    {
        // The 0 is a row, not an id: the table's only entry has id 1 and lies in row 0.
        const Engine::Json read =
            scripts
                .Run(Engine::Concat("return BinLoader.Instance:ConvertFieldData(BinLoader.ReturnTypeForLua.",
                                    kind, ", Configs.UserLevel, 0, UserLevelIndexMapper.", column, ")"))
                .AsJson();
        EXPECT_TRUE(read == *Engine::Json::Parse(value)) << column << " as " << kind << ": " << read.Write();
    }
}

// Plain Lua tables promise no order for pairs, so the order checked here is something the maps
// must provide themselves. It has to survive changes too: after "9" is removed, "1" keeps its
// place with its new value 6, and the added key comes last. The length stays 0 because the keys
// are texts, not positions.
TEST(ScriptTables, AScriptWalksThroughAMapInTheOrderOfItsCell)
{
    // The keys are in neither numeric order (1, 2, 9, 12, 30) nor text order (1, 12, 2, 30, 9), so
    // sorting them anywhere on the way would show.
    Testing::LoadTables(
        {{"user_level", R"([{"id": 1, "randomShop1": {"30": 1, "1": 5, "12": 3, "9": 4, "2": 2}}])"}});
    Testing::Scripts scripts;
    // These variables are deliberately not local: the chunks run below are separate and reach them
    // only as globals.
    scripts.Run(R"(
        store, levels, column = BinLoader.Instance, Configs.UserLevel, UserLevelIndexMapper.randomShop1
        cell = store:GetLMPolyObjectField(levels, 0, column)
        function walk(map)
            local entries = {}
            for key, value in pairs(map) do entries[#entries + 1] = key .. "=" .. value end
            return table.concat(entries, " ")
        end)");
    // Four ways to the same map. The first three start from the cell read by row 0, the last one
    // finds the entry by its id 1.
    for (const char* map : {"BinLoader.GetIntObject(cell, levels)", "BinLoader.GetFloatObject(cell, levels)",
                            "BinLoader.GetDoubleObject(cell, levels)",
                            "store:GetStaticItemForLuaById(1, levels, {5, column})[1]"})
    {
        EXPECT_EQ(scripts.Run(Engine::Concat("return walk(", map, ")")).AsText(), "30=1 1=5 12=3 9=4 2=2")
            << map;
    }
    // It is a table like any other, also for what a script does to it.
    EXPECT_EQ(scripts
                  .Run(R"(
        local map = BinLoader.GetIntObject(cell, levels)
        assert(type(map) == "table" and next(map) and #map == 0 and map["12"] == 3)
        map["9"], map.new, map["1"] = nil, 7, 6
        return walk(map))")
                  .AsText(),
              "30=1 1=6 12=3 2=2 new=7");
}

TEST(ScriptTables, AScriptReadsTheRowsOfOneCellOnly)
{
    Testing::LoadTables({{"user_level", R"([{"id": 1, "randomShop1": [[1], [2]]},
                                            {"id": 2, "randomShop1": [[3, 4], [], [5]]},
                                            {"id": 3, "randomShop1": [[6]]}])"}});
    Testing::Scripts scripts;
    // The script reads row 1, whose cell has three rows, so only offsets 0 to 2 are inside. Offset
    // 1 is an empty row; -1, 3 and 4 must also read as empty and not bring up the 2 or the 6 of
    // the neighbouring cells.
    const std::pair<int, const char*> cases[] = {{-1, ""}, {0, "3 4"}, {1, ""}, {2, "5"}, {3, ""}, {4, ""}};
    for (const auto& [offset, numbers] : cases)
    {
        scripts.Set("offset", offset);
        EXPECT_EQ(scripts
                      .Run(R"(
            local store, levels = BinLoader.Instance, Configs.UserLevel
            local rows = store:GetLMPolyArray2DField(levels, 1, UserLevelIndexMapper.randomShop1)
            return table.concat(BinLoader.GetIntArray1D(BinLoader.GetPolyArray1D(rows, offset, levels), levels), ' ')
        )")
                      .AsText(),
                  numbers)
            << offset;
    }
}

TEST(ScriptTables, ACellIsTheSameByItsRowAndByItsId)
{
    // The ids leave a gap, so id 3 lies in row 1 and a mix-up of row and id can't go unnoticed.
    Testing::LoadTables({{"user_level", R"([{"id": 1}, {"id": 3, "randomShop1": 0.1}])"}});
    Testing::Scripts scripts;
    scripts.Run(R"(
        store, levels, column = BinLoader.Instance, Configs.UserLevel, UserLevelIndexMapper.randomShop1
        row = store:GetIdIndex(levels, 3))");
    for (const char* kind : {"Int", "Float", "Double"})
    {
        const auto read = [&](const char* call)
        { return scripts.Run(Engine::Concat("return store:Get", kind, "Field", call)).AsDouble(); };
        // Rules out that both ways agree merely because both find nothing. It holds for Int as
        // well, so that read doesn't cut 0.1 down to 0.
        EXPECT_NE(read("(levels, row, column)"), 0) << kind;
        EXPECT_EQ(read("AsId(levels, 3, column)"), read("(levels, row, column)")) << kind;
    }
}

TEST(ScriptTables, AScriptReadsReferencesAndTexts)
{
    Testing::LoadTables(
        {{"skill_base", R"([{"id": 3, "cdTime": 8.5, "icon": "fire", "hitPoints": [0.5, 1]}])"}});
    // The script finds columns by metaId instead of by name. Lua's ipairs counts from 1 and the
    // store's columns from 0, hence the position minus 1.
    Testing::Scripts scripts;
    EXPECT_EQ(scripts
                  .Run(R"(
        local store, skills = BinLoader.Instance, Configs.SkillBase
        local columns = {}
        for position, column in ipairs(store:GetFieldORInfo(skills)) do columns[column.metaId] = position - 1 end
        local hits = BinLoader.GetFloatArray1D(store:GetLMPolyArrayFieldAsId(skills, 3, columns[601011]), skills)
        local icon = BinLoader.GetString(store:GetLMStringFieldAsId(skills, 3, columns[601027]), skills)
        return icon .. " " .. store:GetFloatFieldAsId(skills, 3, columns[601023]) .. " " .. hits[1]
    )")
                  .AsText(),
              "fire 8.5 0.5");
    // No entry has id 9: reading by an unknown id is a script error, not a default value.
    EXPECT_EQ(scripts.ErrorOf("BinLoader.Instance:GetIntFieldAsId(Configs.SkillBase, 9, 0)").empty(), false);
    EXPECT_EQ(scripts.Run("return DescriptionFormatter.Instance:DescFormat('nothing', 1, nil, 'a')").AsText(),
              "");
    EXPECT_EQ(scripts
                  .Run("TavAux.GlobalConstants.PlayerTeamMemberNum = 4 return "
                       "TavAux.GlobalConstants.PlayerTeamMemberNum")
                  .AsInt(),
              4);
    // Leaves 5 behind instead of the 4 written above, for whatever reads the constant next.
    scripts.Run("TavAux.GlobalConstants.PlayerTeamMemberNum = 5");
}
