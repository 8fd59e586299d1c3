/*
 * Looks for rewards and costs that are well formed but make no sense in play. CheckRewards goes
 * through the column notes to find reward columns and hands their cells to CheckCounts, then
 * checks item boxes and level energy across two tables each. Nothing is changed or returned: what
 * is found goes to the log.
 */
#include "tools/tables/RewardCheck.h"
#include "client/base/Numbers.h"
#include "client/config/ColumnNotes.h"
#include "client/records/ItemRecords.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Tools
{

using Client::ColumnNotes;
using Engine::Concat;
using Engine::Json;
using Engine::Log;

namespace
{

/// {item: how many}, or rows of [item, how many]. A price may well be 0.
void CheckCounts(const std::string& place, const Json& rewards)
{
    for (const auto& [key, value] : rewards.Members())
    {
        // In a row such as [1001, 0] the count is the second entry and the item the first; in
        // {"1001": 0} the key is the item. Both end up as the same error.
        const bool isRow = value.IsArray();
        const Json count = isRow ? value.At(1) : value;
        if (!count.IsNull() && count.AsNumber() < 1) // a short row was told already
        {
            Log::Error(Concat(place, "nobody gets ", count.ToText(), " of item ",
                              isRow ? value.At(0).ToText() : key));
        }
    }
}

void CheckBoxes(const TableRows& tables)
{
    // The value of a consumable is an item_box id only if its type is ItemBox, so other types are
    // passed over.
    const auto boxes = RowsById(tables, "item_box");
    for (const Json& row : RowsOf(tables, "item_consumable"))
    {
        const auto type = static_cast<Client::ConsumableType>(Client::IntOf(row["type"]));
        if (type == Client::ConsumableType::ItemBox && !boxes.contains(row["value"].ToText()))
        {
            Log::Error(Concat("tables/item_consumable.json: row ", row["id"].ToText(),
                              ", value: item_box has no row ", row["value"].ToText()));
        }
    }
}

void CheckEnergy(const TableRows& tables)
{
    // With caps of 60, 80 and 120 this ends at 120, and a level that costs 130 is an error while
    // one of 120 is fine. It stays 0 if user_level has no rows, and then no level is judged.
    double most = 0;
    for (const Json& level : RowsOf(tables, "user_level"))
    {
        most = std::max(most, level["energyCap"].AsNumber());
    }
    for (const Json& level : RowsOf(tables, "map_general"))
    {
        if (most > 0 && level["energy"].AsNumber() > most)
        {
            Log::Error(Concat("tables/map_general.json: row ", level["id"].ToText(),
                              ", energy: ", level["energy"].ToText(),
                              " is more than anybody gathers: energyCap of "
                              "user_level goes up to ",
                              most));
        }
    }
}

} // namespace

void CheckRewards(const TableRows& tables)
{
    for (const auto& [table, columns] : ColumnNotes::All())
    {
        for (const ColumnNotes::Column& column : columns)
        {
            // Leaving out the first letter finds both "reward" and "firstReward". In item_box the
            // name doesn't matter: there each column of items is something that the box gives.
            const bool isReward = column.target == "item_base" &&
                                  (table == "item_box" || column.name.find("eward") != std::string::npos);
            for (const Json& row : isReward ? RowsOf(tables, table) : std::vector<Json>())
            {
                CheckCounts(
                    Concat("tables/", table, ".json: row ", row["id"].ToText(), ", ", column.name, ": "),
                    row[column.name]);
            }
        }
    }
    CheckBoxes(tables);
    CheckEnergy(tables);
}

} // namespace Tools
