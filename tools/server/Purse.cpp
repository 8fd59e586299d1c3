/*
 * Keeps what a player owns in two places: a few item numbers are fields of "player_info", the
 * others rows of "user_item". Count picks the place, Add writes the new amount there and into the
 * reply, and Pay checks a price with Count before it takes it with Add.
 */
#include "tools/server/Purse.h"
#include "engine/core/Rounding.h"

namespace Tools
{

using Engine::Json;

namespace
{

/// Nothing for what lies in the bag.
const char* NameOfAmount(int item)
{
    constexpr std::array<const char*, 4> names = {nullptr, "coin", "diamond", "energy"};
    return item > 0 && item < static_cast<int>(names.size()) ? names[static_cast<size_t>(item)] : nullptr;
}

/// The bag is a table: a row of names, then a row for each item.
Json FindRow(const Json& bag, int item)
{
    const auto rows = bag.Items();
    const auto found =
        std::ranges::find_if(rows, [item](const Json& row) { return row.At(0) == Json(item); });
    return found != rows.end() ? *found : Json();
}

} // namespace

int Purse::Count(int item) const
{
    if (const char* amount = NameOfAmount(item))
    {
        return game["player_info"][amount].AsInt();
    }
    const Json row = FindRow(game["user_item"], item);
    return row.IsNull() ? 0 : row.At(1).AsInt();
}

void Purse::Add(int item, int count)
{
    // Added in 64 bits, so that a large gift stops at the largest int instead of overflowing.
    // Holding 3 and taking 5 gives -2, which becomes 0.
    const int held = std::max(Engine::Saturate<int>(int64_t{Count(item)} + count), 0);
    if (const char* amount = NameOfAmount(item))
    {
        Json player = game["player_info"];
        player.Set(amount, held);
        reply.Set("player_info", player);
        return;
    }
    Json row = FindRow(game["user_item"], item);
    if (row.IsNull())
    {
        Json(game["user_item"]).Append(Json::Array({item, held}));
    }
    else
    {
        row.SetAt(1, held);
    }
    if (!reply.Has("items"))
    {
        reply.Set("items", Json::Array());
    }
    reply["items"].Append(Json::Object({{"itemId", item}, {"count", held}}));
}

bool Purse::Pay(const std::vector<std::pair<int, int>>& price)
{
    if (!std::ranges::all_of(price, [this](const auto& part) { return Count(part.first) >= part.second; }))
    {
        return false;
    }
    for (const auto& [item, count] : price)
    {
        // A negative part would otherwise be added to what he has, and one of zero would still
        // enter the reply.
        if (count > 0)
        {
            Add(item, -count);
        }
    }
    return true;
}

} // namespace Tools
