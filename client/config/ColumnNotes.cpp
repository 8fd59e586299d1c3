/*
 * Turns the lines of the table list into notes on columns that can be looked up by table and
 * column name. The first call of All reads the whole list, passes the lines below each table to
 * ReadColumn, and then lets FillIn resolve meanings that point at other columns. The result is
 * kept for the life of the program, so the pointers that Find returns stay valid.
 */
#include "client/config/ColumnNotes.h"

#include "client/config/ConfigTable.h"
#include "engine/core/Text.h"

namespace Client
{

namespace
{

// Works through the line word by word, with rest as the first word not yet used; what remains at
// the end is the meaning. `skills 3 i[][] 0>skill_base [skill, level]` gives the kind i[][],
// FirstOfRows with the target skill_base, and the meaning "[skill, level]".
ColumnNotes::Column ReadColumn(const std::string& line)
{
    ColumnNotes::Column column;
    auto words = Engine::Split(line, ' ');
    column.name = words[0];
    size_t rest = 3;
    if (line.starts_with('"'))
    {
        column.isText = true;
        // In `"name"?icon` the last quote is at 5, so the text is optional and end + 2 is where
        // icon starts. The suffix has to be taken before the name is cut down to what the quotes
        // enclose.
        const size_t end = column.name.rfind('"');
        column.isOptional = end + 1 < column.name.size();
        column.neededWith = column.isOptional ? column.name.substr(end + 2) : "";
        column.name = column.name.substr(1, end - 1);
        rest = 1;
    }
    else
    {
        column.kind = words[2];
        column.isNeeded = words.size() > rest && words[rest] == "!";
        rest += column.isNeeded ? 1 : 0;
    }
    // Only a ">" in the first or second place marks a target, which leaves room for one character
    // before it; npos fails the test too.
    if (const size_t arrow = words.size() > rest ? words[rest].find('>') : std::string::npos; arrow < 2)
    {
        const char form = arrow == 0 ? ' ' : words[rest][0];
        column.holds = form == '0'   ? ColumnNotes::Holds::FirstOfRows
                       : form == '=' ? ColumnNotes::Holds::Values
                                     : ColumnNotes::Holds::Ids;
        column.target = words[rest].substr(arrow + 1);
        ++rest;
    }
    else if (words.size() > rest && (words[rest].starts_with('/') || words[rest] == "0/"))
    {
        const bool isFirst = words[rest] == "0/";
        column.holds = isFirst ? ColumnNotes::Holds::FirstFiles : ColumnNotes::Holds::Files;
        column.target = isFirst ? "" : words[rest].substr(1);
        ++rest;
    }
    for (size_t i = rest; i < words.size(); ++i)
    {
        column.meaning += (i > rest ? " " : "") + words[i];
    }
    return column;
}

using Notes = std::map<std::string, std::vector<ColumnNotes::Column>, std::less<>>;

const ColumnNotes::Column& Get(const Notes& notes, const std::string& table, const std::string& column)
{
    const auto found = notes.find(table);
    if (found != notes.end())
    {
        const auto place = std::ranges::find(found->second, column, &ColumnNotes::Column::name);
        if (place != found->second.end())
        {
            return *place;
        }
    }
    throw TableError(Engine::Concat("a note names ", table, ".", column, ", which isn't there"));
}

/// Puts what another column's meaning says behind its colon in place of ": as table.column".
void FillIn(Notes& notes)
{
    constexpr std::string_view mark = ": as ";
    for (auto& [table, columns] : notes)
    {
        for (ColumnNotes::Column& column : columns)
        {
            if (const size_t at = column.meaning.find(mark); at != std::string::npos)
            {
                const auto names = Engine::Split(column.meaning.substr(at + mark.size()), '.');
                // If "cost: as item.price" meets a price that means "sum: in gold", it becomes
                // "cost: in gold". The named column needs a ": " of its own, or substr throws.
                const std::string& meaning = Get(notes, names.front(), names.back()).meaning;
                column.meaning = column.meaning.substr(0, at) + meaning.substr(meaning.find(": "));
            }
        }
    }
}

} // namespace

const std::map<std::string, std::vector<ColumnNotes::Column>, std::less<>>& ColumnNotes::All()
{
    static const auto notes = []
    {
        Notes all;
        // A std::map leaves its elements in place as it grows, so this stays valid while tables
        // are added. It is null until a table line is read, so the list has to begin with one.
        std::vector<Column>* columns = nullptr;
        for (const std::string& line : ConfigTable::ReadList())
        {
            if (line.starts_with("table "))
            {
                columns = &all[Engine::Split(line, ' ')[1]];
            }
            else
            {
                columns->push_back(ReadColumn(line));
            }
        }
        // Has to wait for the whole list, since a meaning may name a table further down.
        FillIn(all);
        return all;
    }();
    return notes;
}

const ColumnNotes::Column* ColumnNotes::Find(std::string_view table, std::string_view column, bool isText)
{
    const auto found = All().find(table);
    if (found == All().end())
    {
        return nullptr;
    }
    // A text and a cell column can share a name, so isText is part of what is looked for.
    const auto place = std::ranges::find_if(found->second, [&](const Column& one)
                                            { return one.isText == isText && one.name == column; });
    return place != found->second.end() ? &*place : nullptr;
}

} // namespace Client
