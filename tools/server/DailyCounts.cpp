/*
 * Counts what an account has done today, in the game's "today", and clears the counts when the
 * server's day changes. BeginDay has to make "today" before Raise is called, since Raise changes
 * it in place. Both rely on a copied Json still naming the same data.
 */
#include "tools/server/DailyCounts.h"
#include "client/base/Numbers.h"
#include "engine/core/Text.h"
#include "tools/server/ServerClock.h"

namespace Tools
{

using Client::IntOf;
using Engine::Json;

int DailyCounts::Get(const std::string& what, int id) const
{
    return IntOf(game["today"][what][Engine::ToText(id)]);
}

void DailyCounts::Raise(const std::string& what, int id)
{
    Json today = game["today"];
    if (!today[what].IsObject())
    {
        today.Set(what, Json::Object());
    }
    today[what].Set(Engine::ToText(id), Get(what, id) + 1);
    if (!reply.Has("new_data"))
    {
        reply.Set("new_data", Json::Object());
    }
    // The whole of "today" goes into the reply, not just the raised number.
    reply["new_data"].Set("today", today);
}

int DailyCounts::Today()
{
    constexpr int secondsOfADay = 86400;
    // With a zone of 3600, the day changes at 23:00 UTC.
    return (ServerClock::Stamp() + ServerClock::Zone()) / secondsOfADay;
}

int DailyCounts::BeginDay(const Json& game)
{
    const int day = Today();
    // On day 100 a stored 130 becomes 101: days 100 and 101 count as begun already, and 102 is new
    // again.
    if (game["today"].IsObject() && IntOf(game["today"]["day"]) >= day)
    {
        // The clock may have been far ahead: that costs the player one new day, and no more.
        Json(game["today"]).Set("day", std::min(IntOf(game["today"]["day"]), day + 1));
        return 0;
    }
    const bool isFirst = !game["today"].IsObject();
    // Taken before "today" is replaced below: a stored 97 on day 100 gives 3.
    const int begun = isFirst ? 1 : day - IntOf(game["today"]["day"]);
    Json(game).Set("today", Json::Object({{"day", day}}));
    if (isFirst)
    {
        DailyCounts(game, Json::Object()).Raise(Greeted, 0); // the game's beginning has done that
    }
    const Json mission = game["user_mission"];
    if (mission["attackCount"].IsObject())
    {
        Json(mission["attackCount"]).Clear();
    }
    for (const char* const wounds : {"herosInfo", "artifactInfo"})
    {
        if (game["crusadeData"][wounds].IsObject())
        {
            Json(game["crusadeData"][wounds]).Clear();
        }
    }
    for (const auto& [type, carts] : mission["resourcesMission"].Members())
    {
        Json(carts).Set("count", 0);
    }
    return begun;
}

} // namespace Tools
