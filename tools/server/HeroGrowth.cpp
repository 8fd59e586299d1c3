/*
 * Raises heroes within a player's game: levels from experience, stars from shards, qualities from
 * coins and items, and strength as the client reckons it. Take() chooses the step by route, finds
 * the hero by his cid and hands him to that step, which checks, pays through Purse where there is
 * a price, and only then writes. A Json is a handle on shared data, so Set() on the temporary
 * Json(hero) changes the hero in the game itself, and Take() reads the new values for its reply
 * from there.
 */
#include "tools/server/HeroGrowth.h"
#include "client/base/Numbers.h"
#include "client/heroes/AttributeArray.h"
#include "engine/core/Text.h"
#include "tools/server/Accounts.h"
#include "tools/server/Purse.h"
#include "tools/server/Refusal.h"

namespace Tools
{

using Client::IntOf;
using Engine::Json;

namespace
{

constexpr int Draught = 1; // a type of what is consumed

} // namespace

// Each level's need is taken off on the way up. With needs of 100, 150 and 300 for levels 1 to 3,
// a hero of level 1 with 30 who learns 250 has 280, then 180, then 30 at level 3, and 2 is
// returned.
int HeroGrowth::Learn(const Json& hero, int experience) const
{
    const int before = IntOf(hero["level"]);
    int level = before;
    int xp = IntOf(hero["xp"]) + experience;
    // Both lambdas hold `level` by reference, so they answer for the new level after each step of
    // the loop.
    const auto need = [&] { return IntOf(accounts.FindRow("hero_level", level)["xp"].At(0)); };
    const auto isLast = [&] { return accounts.FindRow("hero_level", level + 1).IsNull(); };
    // A need of 0 ends the climb, or such levels would be passed for nothing.
    while (need() > 0 && xp >= need() && !isLast())
    {
        xp -= need();
        ++level;
    }
    Json(hero).Set("level", level);
    // At the last level what goes beyond the need is dropped: 500 against 300 is kept as 300.
    Json(hero).Set("xp", isLast() ? std::min(xp, need()) : xp);
    return level - before;
}

/// In his shards, for the one after that of a row of "hero_base"; nothing after the last.
std::optional<int> HeroGrowth::PriceStar(const Json& row) const
{
    const Json character = accounts.FindRow("hero_character", row["cid"]);
    const Json prices = accounts.FindRow("hero_quality", character["quality"])["starPiece"];
    // Stars count from 1, the price list from 0: with prices of 10, 20 and 50, a hero of star 2
    // pays 20.
    const int star = IntOf(row["starLevel"]);
    return IntOf(row["nextStarId"]) == 0 || star < 1 || star > static_cast<int>(prices.Size())
               ? std::nullopt
               : std::optional(IntOf(prices.At(static_cast<size_t>(star) - 1)));
}

bool HeroGrowth::NeedsShards(const Json& game, const Json& hero) const
{
    constexpr int mostStars = 20; // a table may lead in a circle
    Json row = accounts.FindRow("hero_base", hero["heroId"]);
    const Json character = accounts.FindRow("hero_character", row["cid"]);
    // Starts below zero by the shards in the bag. With 25 of them and prices of 10, 20 and 50 it
    // goes -25, -15, 5, so more are needed; with 80 it ends at 0 and none are.
    int missing = -Purse(game, Json::Object()).Count(IntOf(character["pieceId"]));
    for (int i = 0; i < mostStars && missing <= 0 && PriceStar(row); ++i)
    {
        missing += *PriceStar(row);
        row = accounts.FindRow("hero_base", row["nextStarId"]);
    }
    return missing > 0;
}

std::optional<Json> HeroGrowth::Take(std::string_view route, const Json& game, const Json& order) const
{
    const auto raise = route == "connector.heroHandler.drink"          ? &HeroGrowth::Drink
                       : route == "connector.heroHandler.raiseStar"    ? &HeroGrowth::RaiseStar
                       : route == "connector.heroHandler.raiseQuality" ? &HeroGrowth::RaiseQuality
                                                                       : nullptr;
    // This route brings a list under "heros"; for the others the order itself is the single entry.
    const bool isWeighing = route == "connector.heroHandler.commitStrength";
    if (raise == nullptr && !isWeighing)
    {
        return std::nullopt;
    }
    Json reply = Json::Object({{"code", 200}});
    const auto heroes = game["user_hero"].Items();
    const auto find = [&heroes](const Json& cid)
    {
        const auto found =
            std::ranges::find_if(heroes, [&cid](const Json& hero) { return hero["cid"] == cid; });
        return found != heroes.end() ? *found : Json();
    };
    if (order["heros"].Size() > heroes.size())
    {
        return Refuse("refused_hero");
    }
    // An empty list leaves this true: it is answered with 200 and changes nothing.
    bool isDone = true;
    for (const Json& each : isWeighing ? order["heros"].Items() : Json::Array({order}).Items())
    {
        const Json hero = find(each["cid"]);
        // Once one entry has failed, those after it are passed over untouched.
        isDone = isDone && hero.IsObject() &&
                 (isWeighing ? Weigh(game, hero, each, reply) : (this->*raise)(game, hero, each, reply));
    }
    if (!isDone)
    {
        return Refuse("refused_hero");
    }
    // Read after the step, so that the client gets the level, star and quality that it led to.
    const Json hero = find(order["cid"]);
    Json data = Json::Object();
    for (const char* part : {"cid", "heroId", "level", "xp", "qualityId"})
    {
        if (hero.IsObject())
        {
            data.Set(part, hero[part]);
        }
    }
    reply.Set("data", data);
    return reply;
}

/// One draught, of those that the order names.
bool HeroGrowth::Drink(const Json& game, const Json& hero, const Json& order, const Json& reply) const
{
    const Json draught = accounts.FindRow("item_consumable", order["item"]);
    const bool isLast = accounts.FindRow("hero_level", IntOf(hero["level"]) + 1).IsNull();
    // Pay() stands last, so that nothing is taken when another condition refuses the draught.
    if (isLast || draught.IsNull() || IntOf(draught["type"]) != Draught ||
        !Purse(game, reply).Pay({{IntOf(order["item"]), 1}}))
    {
        return false;
    }
    Learn(hero, IntOf(draught["value"]));
    return true;
}

/// For shards of his own.
bool HeroGrowth::RaiseStar(const Json& game, const Json& hero, const Json&, const Json& reply) const
{
    const Json row = accounts.FindRow("hero_base", hero["heroId"]);
    const Json character = accounts.FindRow("hero_character", row["cid"]);
    const auto price = PriceStar(row);
    if (!price || !Purse(game, reply).Pay({{IntOf(character["pieceId"]), *price}}))
    {
        return false;
    }
    // A hero at another star is another row of "hero_base", so rising means taking that row's id.
    Json(hero).Set("heroId", row["nextStarId"]);
    return true;
}

bool HeroGrowth::RaiseQuality(const Json& game, const Json& hero, const Json&, const Json& reply) const
{
    const Json step = accounts.FindRow("hero_upgrade", hero["qualityId"]);
    // Coins first, then the items, whose ids are the member names: {"301": 2} adds the pair 301
    // and 2.
    std::vector<std::pair<int, int>> price{{Purse::Coins, IntOf(step["upgradeCoin"])}};
    for (const auto& [item, count] : step["upgradeItem"].Members())
    {
        price.emplace_back(Engine::ParseInt(item).value_or(0), IntOf(count));
    }
    if (IntOf(step["nextId"]) == 0 || IntOf(hero["level"]) < IntOf(step["upgradeLevel"]) ||
        !Purse(game, reply).Pay(price))
    {
        return false;
    }
    Json(hero).Set("qualityId", step["nextId"]);
    return true;
}

/// The client reckons what a hero has become, as it does in fights: this server keeps that for the next time,
/// and for the battles that it leads.
bool HeroGrowth::Weigh(const Json& game, const Json& hero, const Json& order, const Json&)
{
    constexpr double most = 1e8; // of anything: he fights others, too, and sums of it are numbers
    constexpr size_t longest = std::tuple_size_v<Client::AttributeArray>;
    const auto isNumber = [](const Json& number)
    { return number.IsNumber() && std::abs(number.AsNumber()) <= most; };
    const auto numbers = order["attrs"].Items();
    // There may be more attributes than the hero has by now, up to `longest`, but not fewer. NaN
    // is refused too, since it fails the comparison with `most`.
    const bool isWhole = numbers.size() >= std::min(hero["attrs"].Size(), longest) &&
                         numbers.size() <= longest && isNumber(order["battlePoint"]) &&
                         std::ranges::all_of(numbers, isNumber);
    if (!isWhole)
    {
        return false;
    }
    Json(hero).Set("attrs", order["attrs"]);
    Json(hero).Set("battlePoint", IntOf(order["battlePoint"]));
    // Summed anew over the team "d1", not adjusted by a difference; the points just written above
    // are already in it.
    int strength = 0;
    const auto team = game["user_formation"]["d1"]["heros"].Items();
    for (const Json& other : game["user_hero"].Items())
    {
        strength += std::ranges::find(team, other["cid"]) != team.end() ? IntOf(other["battlePoint"]) : 0;
    }
    Json(game["player_info"]).Set("battlePoint", strength);
    return true;
}

} // namespace Tools
