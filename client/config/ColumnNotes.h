#pragma once

namespace Client
{

/// What Tables.inc says of a table's columns to people and tools; the game itself needs none of it. Behind a
/// column's kind may stand whose ids its cells hold, and what it means:
///
///     skills 3 i[][] 0>skill_base [skill, level] for each that it has
///
/// ">table": every number, or every key of a map, is an id there (0 names nobody); "0>table": the first
/// number of each row;
/// "=>table": a map's values. "/" is a file, by its whole path in tables; "/TavPrefabs/Story/" one below that
/// folder; "0/" the first of each row. A "!" before all that: no row does without. A line `"name" …` is a
/// text that each row has in the files of texts, called skill_base_name_<id>; with a "?" behind it rows may
/// lack it, with "?column" those that don't have that column. A meaning that ends with ": as table.column"
/// says what that column's says behind its colon.
struct ColumnNotes
{
    enum class Holds
    {
        Nothing,
        Ids,
        FirstOfRows,
        Values,
        Files,
        FirstFiles
    };
    struct Column
    {
        std::string name;
        std::string kind; // as in Tables.inc; none for a text
        Holds holds = Holds::Nothing;
        std::string target; // a table, or the folder that its files share
        std::string meaning;
        bool isNeeded = false;
        bool isText = false;
        bool isOptional = false;
        std::string neededWith; // an optional text: a column
    };
    /// By table.
    static const std::map<std::string, std::vector<Column>, std::less<>>& All();
    /// Null for a column that isn't there.
    static const Column* Find(std::string_view table, std::string_view column, bool isText);
};

} // namespace Client
