/*
 * Prints to standard output a guide to the tables' columns, built from the notes that the client
 * keeps on them. PrintTables chooses the tables and hands their columns to Print, which writes a
 * line for each and adds a list of its own for buffs and for hero attributes. PrintGetters follows
 * only when one table was asked for, and tells how scripts reach its rows. The functions keep
 * nothing between calls, so they can be called in any order.
 */
#include "tools/tables/TableGuide.h"
#include "client/config/ColumnNotes.h"
#include "client/records/HeroEnums.h"
#include "client/records/RecordType.h"
#include "client/skills/buffs/BuffEffect.h"
#include "client/skills/buffs/RowNumbers.h"
#include "engine/core/Class.h"
#include "engine/core/Text.h"
#include "tools/tables/ClassGuide.h"

#include <cstdio>

namespace Tools
{

namespace
{

using Client::ColumnNotes;

// Puts a column's kind into words for authors. "f" and "d" read the same, since both are written
// as plain numbers in a row. A kind that is not in the map gets "for scripts" rather than an
// error.
const char* NameOf(const std::string& kind)
{
    static const std::map<std::string, const char*> names{{"i", "whole number"},
                                                          {"f", "number"},
                                                          {"d", "number"},
                                                          {"s", "text"},
                                                          {"i[]", "list of whole numbers"},
                                                          {"f[]", "list of numbers"},
                                                          {"s[]", "list of texts"},
                                                          {"i[][]", "rows of whole numbers"},
                                                          {"f[][]", "rows of numbers"},
                                                          {"d[][]", "rows of numbers"},
                                                          {"s[][]", "rows of texts"},
                                                          {"{i}", "{\"key\": whole number}"},
                                                          {"{f}", "{\"key\": number}"}};
    const auto found = names.find(kind);
    return found != names.end() ? found->second : "for scripts";
}

/// Whoever gives a table's rows to scripts, and what these have.
void PrintGetters(const std::string& table)
{
    // The names come from the same list that other code can include with its own GETTER. Index i
    // in this array is also used in RecordType::All(), so both must keep the same order, or a
    // getter would be printed with another record's fields.
    constexpr const char* getters[] = {
#define GETTER(NAME, SPACE, RECORD) #NAME,
#include "client/records/Getters.inc"
#undef GETTER
    };
    for (size_t i = 0; i < std::size(getters); ++i)
    {
        const auto& type = Client::RecordType::All()[i];
        // The null test has to come first, as comparing a null pointer with a std::string is
        // undefined.
        if (type.GetTable() == nullptr || type.GetTable() != table)
        {
            continue;
        }
        // Classes are looked up with dots between their names, so "A::B" is sought as "A.B".
        const std::string name = Engine::Replace(type.GetName(), "::", ".");
        const Engine::Class* const record = Engine::Class::Find(name);
        // A record can lack a class or a name for scripts. That is told, and the loop goes on,
        // because another record may read the same table.
        if (record == nullptr || FindForScripts(*record) == nullptr)
        {
            std::printf("\n  Scripts can read no record of it: they have no name for %s.\n", name.c_str());
            continue;
        }
        std::string fields;
        for (const auto& field : type.Check().fields)
        {
            fields += (fields.empty() ? "" : ", ") + field.name;
        }
        std::printf("\n  In scripts StaticConfigManager.GetInstance():%s(id) is a row, with\n  %s\n",
                    getters[i], fields.c_str());
    }
}

void Print(const std::string& table, const std::vector<ColumnNotes::Column>& columns)
{
    std::printf("\n%s\n", table.c_str());
    for (const auto& column : columns)
    {
        // For files the target is a folder and may be empty, which prints just "file". For other
        // columns an empty target prints nothing.
        const bool isFile =
            column.holds == ColumnNotes::Holds::Files || column.holds == ColumnNotes::Holds::FirstFiles;
        const std::string target = isFile
                                       ? column.target.empty() ? " → file" : " → file below " + column.target
                                   : column.target.empty() ? ""
                                                           : " → " + column.target;
        // A text column has no cell to fill in; its text stands elsewhere under an id made of
        // table and column. Column "x" of table "t" gives "text t_x_ID". If it is optional,
        // neededWith decides between "may be missing" and "for rows with" that column.
        const std::string text =
            "text " + table + "_" + column.name + "_ID" +
            (column.isOptional
                 ? column.neededWith.empty() ? ", may be missing" : ", for rows with " + column.neededWith
                 : "");
        // The name is left blank for a text column because the id already holds it. The string
        // joined in the last argument lives until printf returns, so its c_str() is valid here.
        std::printf("  %-22s %s%s%s%s\n", column.isText ? "" : column.name.c_str(),
                    column.isText ? text.c_str() : NameOf(column.kind), target.c_str(),
                    column.meaning.empty() ? "" : ": ",
                    (column.meaning + (column.isNeeded ? " (needed)" : "")).c_str());
    }
    if (table == "buff_base")
    {
        std::printf("\n  A row of effects is a kind and its numbers; those in brackets may be left out:\n");
        for (const auto& effect : TavGamePlay::BuffEffect::GetAll())
        {
            std::printf(
                "  %d %s: %s\n", static_cast<int>(effect.type), effect.name,
                Engine::Replace(std::string(TavGamePlay::FindRowNumbers(effect.type)), ">", " → ").c_str());
        }
    }
    if (table == "hero_attribute")
    {
        std::printf("\n  The attributes of a fighter, by which buffs and bonuses name them. A \"Percent\" is "
                    "a share: 0.1 "
                    "is 10 %%.\n");
        const std::map<int, const char*> meanings = {
            // of those whose names say the opposite
            {static_cast<int>(Client::HeroAttributes::AttackIntervalPercent), ": above 0 he attacks faster"},
            {static_cast<int>(Client::HeroAttributes::ChangeSkillCdPercent),
             ": above 0 his skills are ready sooner"}};
        // The list comes from the enumerators themselves, so a new attribute shows up without a
        // change here; only a misleading name needs an entry in `meanings`.
        for (const auto& [name, number] : Engine::FindClass<Client::HeroAttributes>()->GetEnumerators())
        {
            const auto meaning = meanings.find(number);
            std::printf("  %d %s%s\n", number, name.c_str(),
                        meaning != meanings.end() ? meaning->second : "");
        }
    }
}

} // namespace

// With an empty name, tables are printed only if at least one column has a meaning. A table asked
// for by name is printed even without any, so false then means that no table has that name.
bool PrintTables(const std::string& table)
{
    bool isFound = false;
    for (const auto& [name, columns] : ColumnNotes::All())
    {
        const bool isDescribed =
            std::ranges::any_of(columns, [](const auto& column) { return !column.meaning.empty(); });
        if (name == table || (table.empty() && isDescribed))
        {
            Print(name, columns);
            if (!table.empty()) // all of it would be too much
            {
                PrintGetters(name);
            }
            isFound = true;
        }
    }
    return isFound;
}

} // namespace Tools
