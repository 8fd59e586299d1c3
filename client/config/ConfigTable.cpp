/*
 * Builds the list of known tables from text that is compiled in, and matches their columns to
 * those of loaded files. Parse runs once, at the first use of All; Find, Get and the column
 * lookups then work on that one shared vector. ForgetAll takes tables and columns back to the
 * state of not being loaded, and Init sets the columns' positions from a file's descriptors.
 */
#include "client/config/ConfigTable.h"

#include "engine/core/Text.h"

namespace Client
{

namespace
{

// A kind that isn't listed here throws std::out_of_range, which ends the parsing of the whole
// list.
CellKind ParseKind(std::string_view text)
{
    static const std::unordered_map<std::string_view, CellKind> kinds = {
        {"-", CellKind::Unread},         {"i", CellKind::Int},
        {"f", CellKind::Float},          {"d", CellKind::Double},
        {"s", CellKind::Text},           {"i[]", CellKind::IntList},
        {"f[]", CellKind::FloatList},    {"s[]", CellKind::TextList},
        {"i[][]", CellKind::IntRows},    {"f[][]", CellKind::FloatRows},
        {"d[][]", CellKind::DoubleRows}, {"s[][]", CellKind::TextRows},
        {"{i}", CellKind::IntMap},       {"{f}", CellKind::FloatMap}};
    return kinds.at(text);
}

/// "SkillBase" for skill_base
std::string ToScriptName(std::string_view name)
{
    std::string result;
    for (const std::string& piece : Engine::Split(name, '_'))
    {
        result += Engine::ToUpper(piece.substr(0, 1)) + piece.substr(1);
    }
    return result;
}

} // namespace

// "table name number [scripts]", then the table's columns: "name number kind". What else stands there is for
// people and tools (ColumnNotes).
std::vector<std::string> ConfigTable::ReadList()
{
    // The included file is the initialiser itself, so it has to be a string literal. Trim keeps
    // line breaks at its ends from becoming empty lines.
    constexpr std::string_view list =
#include "client/config/Tables.inc"
        ;
    return Engine::Split(Engine::Trim(list), '\n');
}

std::vector<ConfigTable> ConfigTable::Parse()
{
    std::vector<ConfigTable> tables;
    for (const std::string& line : ReadList())
    {
        const auto words = Engine::Split(line, ' ');
        if (words[0] == "table")
        {
            ConfigTable& table = tables.emplace_back();
            table.name = words[1];
            table.scriptName = ToScriptName(table.name);
            table.number = std::stoi(words[2]);
            // Any fourth word will do; its text isn't looked at.
            table.isForScripts = words.size() > 3;
        }
        else if (!line.starts_with('"')) // a text
        {
            ConfigTable& table = tables.back();
            const int32_t number = std::stoi(words[1]);
            // In table 12, column 0 gets 1200001 and column 3 gets 1201003. The id is also the
            // column's first position, by which IsLoaded knows that no file has it yet.
            const int32_t metaId = table.number * 100000 + (number == 0 ? 1 : 1000 + number);
            table.columns.push_back({words[0], metaId, ParseKind(words[2]), metaId});
        }
    }
    // A second pass, because the keys are views of the columns' names: adding tables or columns
    // can move those strings, so the index waits until nothing grows any more. For the same reason
    // a copied ConfigTable would have keys that point into the original.
    for (ConfigTable& table : tables)
    {
        for (size_t i = 0; i < table.columns.size(); ++i)
        {
            table.columnsByName.emplace(table.columns[i].name, i);
        }
    }
    return tables;
}

std::vector<ConfigTable>& ConfigTable::All()
{
    static std::vector<ConfigTable> tables = Parse();
    return tables;
}

ConfigTable* ConfigTable::Find(std::string_view name)
{
    // Keys and pointers lead into All's vector, so no table may be added or removed once this is
    // built.
    static const auto byName = []
    {
        std::unordered_map<std::string_view, ConfigTable*> names;
        for (ConfigTable& table : All())
        {
            names.emplace(table.name, &table);
        }
        return names;
    }();
    const auto found = byName.find(name);
    return found != byName.end() ? found->second : nullptr;
}

ConfigTable& ConfigTable::Get(std::string_view name)
{
    if (ConfigTable* table = Find(name))
    {
        return *table;
    }
    throw TableError(Engine::Concat("there is no table named ", name));
}

const ConfigColumn* ConfigTable::FindColumn(std::string_view column) const
{
    const auto found = columnsByName.find(column);
    return found != columnsByName.end() ? &columns[found->second] : nullptr;
}

const ConfigColumn& ConfigTable::GetColumn(std::string_view column) const
{
    if (const ConfigColumn* found = FindColumn(column))
    {
        return *found;
    }
    throw TableError(Engine::Concat("the table ", name, " has no column named ", column));
}

void ConfigTable::ForgetAll()
{
    for (ConfigTable& table : All())
    {
        table.index = -1;
        // Without descriptors no column is found, so each position falls back to its meta id.
        table.Init({});
    }
}

void ConfigTable::Init(std::span<const FieldOffRetInfo> descriptors)
{
    for (ConfigColumn& column : columns)
    {
        // With descriptors for 1200001, 1201003 and 1201002, column 3 of table 12 gets position 1.
        // A column that the file lacks gets its meta id; descriptors that match no listed column
        // are passed over.
        const auto found = std::ranges::find(descriptors, column.metaId, &FieldOffRetInfo::metaId);
        column.position =
            found != descriptors.end() ? static_cast<int32_t>(found - descriptors.begin()) : column.metaId;
    }
}

} // namespace Client
