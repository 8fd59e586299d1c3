/*
 * Finds the highest player level that the tables ask for a trial and compares the player's own
 * level with it. The level's kind, read from map_base, picks a global setting, and the tables in
 * `columns` may raise that figure further. Nothing is kept between calls: the rows are looked up
 * through `accounts` each time.
 */
#include "tools/server/Opening.h"
#include "client/base/Numbers.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Text.h"
#include "tools/server/Accounts.h"

namespace Tools
{

using Client::IntOf;
using Engine::Json;

namespace
{

using Types = TavGamePlay::MapLevelTypes;

/// Tables that open each of their levels on its own, and the column that does.
constexpr std::pair<const char*, const char*> columns[] = {{"map_general", "unlockLevel"},
                                                           {"map_endless", "unlockLevel"},
                                                           {"map_ultimate", "unlockLevel"},
                                                           {"map_teach", "teachUnlockLevel"},
                                                           {"map_holy_temple", "minPlayerLevel"}};

} // namespace

bool IsTrialOpen(Accounts& accounts, const Json& game, const Json& level)
{
    if (!accounts.HasContent("scripts/ui/Opening.lua"))
    {
        return true; // the list of an older game shows all of them
    }
    const auto kind = static_cast<Types>(IntOf(accounts.FindRow("map_base", level)["type"]));
    const auto read = [&accounts](const std::string& setting)
    { return IntOf(accounts.FindRow("global_setting", setting)["value"]); };
    int needed = 0;
    // The name of the setting depends on the row's own type here: a type of 3 reads
    // "resMissionType3UnlockLevel".
    if (kind == Types::Map_Resources)
    {
        const Json cart = accounts.FindRow("map_resources", level);
        needed = read(Engine::Concat("resMissionType", IntOf(cart["type"]), "UnlockLevel"));
    }
    else if (const std::string setting = TavGamePlay::GetOpeningSetting(kind); !setting.empty())
    {
        needed = read(setting);
    }
    // The largest demand wins: with 10 from the setting and 15 from one of these tables, the trial
    // opens at level 15.
    for (const auto& [table, column] : columns)
    {
        needed = std::max(needed, IntOf(accounts.FindRow(table, level)[column]));
    }
    return IntOf(game["player_info"]["level"]) >= needed;
}

} // namespace Tools
