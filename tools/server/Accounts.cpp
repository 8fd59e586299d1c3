/*
 * Keeps each player's account as a JSON file, with a copy in memory, and carries out the orders
 * that change it. Find hands out a clone made by Get; an order changes that clone, and Save writes
 * it to the file and back into memory, so an order that returns without Save leaves the kept
 * account as it was. A copied Json shares its value with the original, and only Clone parts them:
 * that is why many lines change a const reference through a temporary Json. Prices, levels and
 * limits come from tables, which GetTable reads again when their files change.
 */
#include "tools/server/Accounts.h"
#include "client/base/Numbers.h"
#include "client/battle/Revivals.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "tools/server/DailyCounts.h"
#include "tools/server/HeroGrowth.h"
#include "tools/server/Purse.h"
#include "tools/server/Refusal.h"
#include "tools/server/RepeatedOrders.h"
#include "tools/server/ServerClock.h"

#include <bit>
#include <clocale>
#include <cwctype>
#include <random>

namespace Tools
{

using Client::IntOf;
using Engine::Files;
using Engine::Json;

namespace
{

constexpr int FirstUid = 10001;
constexpr size_t FormerNameLimit = 16; // bytes; longer names were cut
constexpr int ReturnItem = 14;         // its tokens pay for revivals

constexpr int AllStars = 7; // a bit for each

/// In bytes. Each order copies an account, while everybody else waits: nobody's client makes one larger.
constexpr uintmax_t LongestAccount = 2 * 1024 * 1024;

// Leaves out any bits but the three of the stars: 5 is 101 in binary, so it counts two.
int Count(int stars)
{
    return std::popcount(static_cast<unsigned>(stars & AllStars));
}

// Sixteen random bytes, in hex. LogIn makes a new token each time and keeps its hash in place of
// the last one, so an older token no longer passes Find.
std::string MakeToken()
{
    std::random_device random;
    std::string bytes;
    for (int i = 0; i < 16; ++i)
    {
        bytes += static_cast<char>(random());
    }
    return Engine::ToHex(bytes);
}

/// A name without its capitals, whatever script it has.
std::u16string Fold(std::string_view name)
{
    // Made once and kept for the whole run. If it cannot be made, towlower goes by the program's
    // current locale instead.
    static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr); // whatever the user's is
    std::u16string folded = Engine::ToUtf16(name);
    for (char16_t& c : folded)
    {
        c = static_cast<char16_t>(letters != nullptr ? towlower_l(c, letters) : towlower(c));
    }
    return folded;
}

/// As an account keeps it: nobody enters the game with that.
std::string Describe(const std::string& token)
{
    return Engine::ToHex(Engine::Sha256(token));
}

// Changes the value behind a const reference, since Json(object) shares it. The sum is made in 64
// bits and then held to the range of int; a negative count takes away. What is no object is left
// as it is.
void Add(const Json& object, const std::string& name, int count)
{
    if (object.IsObject())
    {
        Json(object).Set(name, Engine::Saturate<int>(int64_t{IntOf(object[name])} + count));
    }
}

/// With its discount, rounded as the shop's panel does it; no discount is the full price.
int PriceOf(const Json& ware)
{
    const auto share = static_cast<float>(ware["discount"].AsNumber());
    const double price = IntOf(ware["price"]);
    // Halves go up: 99 at a discount of 0.5 is 49.5, and floor(49.5 + 0.5) makes it 50.
    return share > 0 ? static_cast<int>(std::floor(price * double{share} + 0.5)) : static_cast<int>(price);
}

/// The level of the weakest in the player's team.
int FindLowest(const Json& game)
{
    const auto team = game["user_formation"]["d1"]["heros"].Items();
    int lowest = std::numeric_limits<int>::max();
    for (const Json& hero : game["user_hero"].Items())
    {
        const bool isInTeam = std::ranges::find(team, hero["cid"]) != team.end();
        lowest = isInTeam ? std::min(lowest, IntOf(hero["level"])) : lowest;
    }
    // If nobody was found in the team, the level counts as 1, and not as the largest int that the
    // search began with.
    return lowest != std::numeric_limits<int>::max() ? lowest : 1;
}

/// Nobody's progress is in whom the game makes up for him. Others than before have no wounds yet.
void RenewRivals(const Json& game, const Json& start)
{
    if (game["user_arena2"].IsObject() && start["user_arena2"].Has("enemy"))
    {
        Json(game["user_arena2"]).Set("enemy", start["user_arena2"]["enemy"]);
    }
    for (const auto& [number, scene] : start["crusadeData"]["sceneInfo"].Members())
    {
        const Json own = game["crusadeData"]["sceneInfo"][number];
        const Json rivals = scene["data"]["player"];
        // A scene whose rivals are still the same keeps its data, and their wounds with it. If
        // they differ, the whole data is replaced, not just the player part.
        if (own.IsObject() && !rivals.IsNull() && own["data"]["player"] != rivals)
        {
            Json(own).Set("data", scene["data"]);
        }
    }
}

/// The file says why it is none.
std::optional<Json> ReadAccount(const std::filesystem::path& file)
{
    // This text stays if the file parses but lacks a name or a game.
    std::string error = "no account is in it";
    const auto data = Json::Parse(Files::Read(file).value_or(""), &error);
    if (data && (*data)["name"].IsText() && (*data)["game"].IsObject())
    {
        return data;
    }
    Engine::Log::Caught("accounts", Engine::Concat(file.string(), " is left alone: ", error));
    return std::nullopt;
}

} // namespace

Accounts::Accounts(std::filesystem::path where, std::filesystem::path what)
    : folder(std::move(where)), content(std::move(what)), lastUid(FirstUid - 1)
{
    for (const auto& file : Files::FilesIn(folder))
    {
        const auto uid = Engine::ParseInt(file.stem().string());
        if (!uid || file.extension() != ".json")
        {
            continue;
        }
        // Counted before the file is read: an account that cannot be read still holds its number,
        // so no new player gets it and writes over the file.
        lastUid = std::max(lastUid, *uid);
        if (const auto data = ReadAccount(file))
        {
            accounts[*uid] = {.uid = *uid, .data = *data};
        }
    }
}

// Looks for the name in three steps: as written, then cut to 16 bytes among accounts without
// hasWholeName, then without regard to capitals. The account found, or a new one, gets the parts
// it lacks, new rivals and a new token, and is saved. Once there are 1000 accounts, a new name
// gets an Account with nothing filled in.
Accounts::Account Accounts::LogIn(const std::string& name)
{
    const auto isNamed = [this](const std::string& wanted, bool isCut)
    {
        return std::ranges::find_if(accounts,
                                    [&](const auto& entry) {
                                        return entry.second.data["name"] == Json(wanted) &&
                                               !(isCut && entry.second.data.Has("hasWholeName"));
                                    });
    };
    auto found = isNamed(name, false);
    if (found == accounts.end() && name.size() > FormerNameLimit)
    {
        found = isNamed(name.substr(0, FormerNameLimit), true);
    }
    const std::u16string folded = Fold(name);
    const bool isAsWritten = found != accounts.end();
    if (!isAsWritten)
    {
        found = std::ranges::find_if(accounts, [&folded](const auto& entry)
                                     { return Fold(entry.second.data["name"].AsText()) == folded; });
    }
    constexpr size_t most = 1000; // a client may make up names for ever
    const bool isNew = found == accounts.end();
    if (isNew && accounts.size() >= most)
    {
        return {};
    }
    const Json grown = Read("enterGame.json");
    // A name that begins like the one in enterGame.json, capitals aside, starts from that grown
    // game; any other starts from newPlayer.json.
    const bool hasComeFar = folded.starts_with(Fold(grown["player_info"]["roleName"].AsText()));
    const Json start = hasComeFar ? grown : Read("newPlayer.json");
    // lastUid itself is raised only in Save, so a login that fails before that uses up no number.
    Account account =
        isNew ? Account{.uid = lastUid + 1, .data = Json::Object({{"game", start}})} : Get(found->first);
    Json game = account.data["game"];
    // The role's name follows the login name only while the two are the same, so a different one
    // stays. An account found by its folded name alone keeps its own spelling in both places.
    if (isNew || (isAsWritten && game["player_info"]["roleName"] == account.data["name"]))
    {
        game["player_info"].Set("roleName", name);
    }
    // What the game has got since then.
    for (const auto& [part, value] : start.Members())
    {
        // Only whole parts at the top are added. A part that is there stays as it is, even if it
        // lacks something inside.
        if (!game.Has(part))
        {
            game.Set(part, value);
        }
    }
    RenewRivals(game, start);
    // Ariane can try everything, also what was made for a higher level than she began with.
    if (IntOf(game["player_info"]["level"]) < IntOf(start["player_info"]["level"]))
    {
        game["player_info"].Set("level", start["player_info"]["level"]);
    }
    if (isNew || isAsWritten)
    {
        account.data.Set("name", name);
    }
    // From now on a longer name with the same first 16 bytes no longer finds this account.
    account.data.Set("hasWholeName", true);
    account.token = MakeToken();
    account.data.Set("entry", Describe(account.token));
    Save(account);
    return account;
}

// An unknown number and a wrong token give the caller the same answer: nothing.
std::optional<Accounts::Account> Accounts::Find(int uid, const std::string& token) const
{
    const auto found = accounts.find(uid);
    return found != accounts.end() && found->second.data["entry"] == Json(Describe(token))
               ? std::optional(Get(uid))
               : std::nullopt;
}

// Throws if there is no such account. What a new day changes is in the clone alone until it is
// saved; without a Save it is worked out again at the next call.
Accounts::Account Accounts::Get(int uid) const
{
    Account account{.uid = uid, .data = accounts.at(uid).data.Clone()};
    if (const int days = DailyCounts::BeginDay(account.data["game"]); days > 0)
    {
        ReopenTrials(account.data["game"], days);
    }
    return account;
}

/// What was won pays again on its days of the week: week.json has the levels of each, from Monday on. Whoever
/// stayed away finds all that the last `days` have opened.
void Accounts::ReopenTrials(const Json& game, int days) const
{
    constexpr int daysOfAWeek = 7;
    constexpr int first = 3; // 1970 began on a Thursday
    const auto week = Json::Parse(Files::Read(content / "server/week.json").value_or("[]")).value_or(Json());
    // Counts so that the remainder by 7 is 0 on a Monday: day 0 gives 3, a Thursday, and day 4
    // gives 7 % 7 = 0.
    const int today = IntOf(game["today"]["day"]) + first;
    std::vector<Json> levels;
    // After a week or more, each weekday is gone through just once. With 3 days gone by on a
    // Wednesday, the levels of Wednesday, Tuesday and Monday open.
    for (int ago = 0; ago < std::min(days, daysOfAWeek); ++ago)
    {
        const auto opened = week.At(static_cast<size_t>((today - ago) % daysOfAWeek)).Items();
        levels.insert(levels.end(), opened.begin(), opened.end());
    }
    const Json cave = FindRow("secret_instance", 1)["point"];
    Json again = Json::Array();
    for (const Json& level : levels)
    {
        // Only a level that was among the trials is listed as open again. Its stars and its nodes
        // in the cave are removed in any case.
        if (Json(game["trials"]).Remove(level.ToText()))
        {
            again.Append(level);
        }
        Json(game["user_mission"]["starLevel"]).Remove(level.ToText());
        for (const Json& place : cave.Items())
        {
            if (place.At(0) == level) // he explores it anew
            {
                Json(game["iz_room_info"]["nodes"]).Remove(place.At(1).ToText());
            }
        }
    }
    // Replaces the list of the last time, with an empty one if nothing has opened.
    game["today"].Set("again", again);
}

// Puts an item where it belongs: experience to the player or the heroes, light to its artifact,
// the rest into the purse. False means that it was of no use, because whoever would get it is at
// the top already. Buy then refuses the order, and GiveRewards leaves the item out of what it
// shows.
bool Accounts::Give(const Json& game, int item, int count, const Json& reply)
{
    const auto canRise = [this](const char* levels, const Json& who)
    { return FindRow(levels, IntOf(who["level"]) + 1).IsObject(); };
    if (item == Purse::Experience)
    {
        const Json player = game["player_info"];
        const bool isOfUse = canRise("user_level", player);
        if (isOfUse)
        {
            Learn(player, count);
        }
        Json(reply).Set("player_info", player);
        return isOfUse;
    }
    if (item == Purse::HeroExperience)
    {
        const auto heroes = game["user_hero"].Items();
        const bool isOfUse =
            std::ranges::any_of(heroes, [&canRise](const Json& hero) { return canRise("hero_level", hero); });
        if (isOfUse)
        {
            Teach(game, count);
        }
        return isOfUse;
    }
    // An item belongs to an artifact if its number is a key in the evolution of that row.
    const auto artifacts = GetTable("artifact_item").Items();
    const auto artifact = std::ranges::find_if(artifacts, [item](const Json& row)
                                               { return row["evolution"].Has(Engine::ToText(item)); });
    if (artifact == artifacts.end())
    {
        Purse(game, reply).Add(item, count);
        return true;
    }
    const int stars = IntOf(game["user_artifact"][(*artifact)["id"].ToText()]["star"]);
    const auto last = static_cast<int>((*artifact)["star"].Size());
    const bool isOfUse = stars < last;
    // Held to the number of stars, so a large count takes no more rounds than that. Brighten
    // itself never goes beyond the last star.
    for (int i = 0; isOfUse && i < std::min(count, last); ++i)
    {
        Brighten(game, *artifact);
    }
    if (!reply.Has("new_data"))
    {
        Json(reply).Set("new_data", Json::Object());
    }
    // Both parts are sent whole, even if nothing has changed. extra_data belongs to it because
    // Brighten may have put the artifact into the formation there.
    for (const char* const part : {"user_artifact", "extra_data"})
    {
        Json(reply["new_data"]).Set(part, game[part]);
    }
    return isOfUse;
}

/// Who stays at home hears of it, and comes along.
Json Accounts::Teach(const Json& game, int experience)
{
    Json heroes = Json::Array();
    const auto members = game["user_formation"]["d1"]["heros"].Items();
    for (const Json& hero : game["user_hero"].Items())
    {
        const bool hasFought = std::ranges::find(members, hero["cid"]) != members.end();
        // The half is rounded down: where the team learns 25, the others learn 12.
        const int risen = HeroGrowth(*this).Learn(hero, experience / (hasFought ? 1 : 2));
        heroes.Append(Json::Object(
            {{"cid", hero["cid"]}, {"level", hero["level"]}, {"xp", hero["xp"]}, {"risen", risen}}));
    }
    return heroes;
}

// The same list as Teach gives, but without "risen", and nobody learns by it.
Json Accounts::ListHeroes(const Json& game)
{
    Json heroes = Json::Array();
    for (const Json& hero : game["user_hero"].Items())
    {
        heroes.Append(Json::Object({{"cid", hero["cid"]}, {"level", hero["level"]}, {"xp", hero["xp"]}}));
    }
    return heroes;
}

/// The first light brings the artifact, which the team takes along; each other one is a star.
void Accounts::Brighten(const Json& game, const Json& artifact)
{
    Json owned = game["user_artifact"];
    const std::string name = artifact["id"].ToText();
    if (owned.Has(name))
    {
        const auto last = static_cast<int>(artifact["star"].Size());
        Json(owned[name]).Set("star", std::min(IntOf(owned[name]["star"]) + 1, last));
    }
    else
    {
        owned.Set(name, Json::Object({{"artifactId", artifact["id"]},
                                      {"star", 1},
                                      {"level", Json::Array({1, 1})},
                                      {"evolution", 0}}));
        const Json formation = game["extra_data"]["artifactFormation"];
        const auto places = formation.Items();
        // A 0 is a free place. If none is left, the artifact is owned but stands in no formation.
        const auto free = std::ranges::find(places, Json(0));
        if (free != places.end())
        {
            Json(formation).SetAt(static_cast<size_t>(free - places.begin()), artifact["id"]);
        }
    }
}

// Raises the level as often as the experience allows. If level 1 needs 100, level 2 needs 150 and
// level 3 needs 200, a total of 290 leaves 190 at level 2 and then 40 at level 3, where it stops.
void Accounts::Learn(const Json& player, int experience)
{
    const auto need = [&] { return IntOf(FindRow("user_level", player["level"])["xp"]); };
    const auto next = [&] { return FindRow("user_level", IntOf(player["level"]) + 1); };
    Add(player, "xp", experience);
    while (next().IsObject() && IntOf(player["xp"]) >= need())
    {
        // The level has to go up last: next() and need() read it anew at each call, and would
        // otherwise speak of the level after.
        Add(player, "energy", IntOf(next()["addEnergy"]));
        Add(player, "xp", -need());
        Add(player, "level", 1);
    }
    // On the last level there is no next row, so experience stops at what that level needs and
    // does not pile up.
    Json(player).Set("xp", next().IsObject() ? IntOf(player["xp"]) : std::min(IntOf(player["xp"]), need()));
}

// The steps depend on their order. The answer goes into the data first, to be part of what is
// written, and memory changes only after the file is written, so a failed write leaves the account
// in memory as it was.
void Accounts::Save(const Account& account, const Json& answer)
{
    if (account.order != 0)
    {
        RepeatedOrders::Keep(account.data, account.order, answer);
    }
    const auto file = folder / Engine::Concat(account.uid, ".json");
    const std::string text = account.data.Write(true);
    std::error_code isMissing;
    // An account over the limit can still be saved if its text is no longer than its file. Without
    // a file, file_size gives the largest number of its type, so the first save of an account does
    // not throw here.
    if (!answer.IsNull() && text.size() > LongestAccount && text.size() > file_size(file, isMissing))
    {
        throw std::length_error("an order would make an account too large");
    }
    if (!Files::Write(file, text))
    {
        throw std::runtime_error("an account cannot be kept");
    }
    lastUid = std::max(lastUid, account.uid);
    Account& kept = accounts[account.uid];
    kept.uid = account.uid;
    // A clone, so that whatever the caller still does to his account does not reach the kept one.
    kept.data = account.data.Clone();
}

// Adds the energy that has come back since energyCTS. At 300 seconds a point, 700 seconds give 2
// points and move the stamp on by 600; the other 100 count towards the next point.
void Accounts::Regenerate(const Account& account)
{
    Json player = account.data["game"]["player_info"];
    const int energy = player["energy"].AsInt();
    const int cap = IntOf(FindRow("user_level", player["level"])["energyCap"]);
    const int now = ServerClock::Stamp();
    const int secondsPerPoint =
        std::max(IntOf(FindRow("global_setting", "energyRegenerationRate")["value"]), 1);
    const int since = std::clamp(player["energyCTS"].AsInt(), 0, now); // a clock may have been ahead
    const int gained = (now - since) / secondsPerPoint;
    // Energy above the cap is not cut, but it does not grow either: 70 with a cap of 60 stays 70.
    const int filled = std::max(energy, std::min(energy + gained, cap));
    player.Set("energy", filled);
    // While energy is full the stamp follows the clock, so time spent full does not turn into
    // points later.
    player.Set("energyCTS", filled >= cap ? now : since + gained * secondsPerPoint);
}

// Each revival is paid either in tokens or in gems, never in both. If each costs 2 tokens and the
// player has 3, the first leaves him 1 and the second goes to his gems.
void Accounts::PayRevivals(const Json& game, const Json& level, const Json& count, Json& reply)
{
    constexpr int most = 100;
    std::vector<int> prices;
    for (const Json& price : level["revivePrice"].Items())
    {
        prices.push_back(price.AsInt());
    }
    Purse purse(game, reply);
    const int before = purse.Count(ReturnItem);
    int tokens = before;
    int gems = 0;
    for (int i = 0; i < std::min(IntOf(count), most); ++i)
    {
        const int price = TavGamePlay::Revivals::PriceOf(prices, true, i);
        if (tokens >= price)
        {
            tokens -= price;
        }
        else
        {
            gems += TavGamePlay::Revivals::PriceOf(prices, false, i);
        }
    }
    if (tokens != before)
    {
        purse.Add(ReturnItem, tokens - before);
    }
    if (gems > 0)
    {
        purse.Add(Purse::Gems, -gems);
    }
}

// Settles a battle: revivals are paid for, then a win moves progress, keeps the stars and brings
// rewards. A battle that brings nothing is saved as well, since its revivals have cost something.
Json Accounts::EndMissionBattle(const Account& account, const Json& result)
{
    const int id = result["missionId"].AsInt();
    const int starLevel = result["starLevel"].AsInt();
    const Json game = account.data["game"];
    Json reply = Json::Object({{"code", 200}});
    PayRevivals(game, FindRow("map_base", id), result["reviveCount"], reply); // lost or won
    const bool isElite = FindRow("map_elite", id).IsObject();
    const Json level = FindRow(isElite ? "map_elite" : "map_general", id);
    const int limit = IntOf(level["attackLimit"]); // a day
    // This win is counted in: with a limit of 3, the fourth has wins = 4 and brings nothing.
    const int wins = IntOf(game["user_mission"]["attackCount"][Engine::ToText(id)]) + 1;
    // Lost, or a kind of level that leaves no trace, or won too often today.
    if (starLevel == 0 || !level.IsObject() || (limit > 0 && wins > limit))
    {
        reply.Set("data", Json::Object({{"heros", Json::Array()}}));
        Save(account, reply);
        return reply;
    }
    // Has to come before GiveRewards takes the level's energy. If it were taken first, the time
    // that the player spent with full energy would be paid out to him as points.
    Regenerate(account);
    Json mission = game["user_mission"];
    const std::string progress = isElite ? "eliteProgress" : "progress";
    // Progress says that all before it is won: a level that isn't open yet cannot raise it.
    const auto isWon = [&mission](const Json& before)
    {
        // Either kind of progress will do, so that an elite level can depend on a general one and
        // the other way round.
        return mission["progress"].AsNumber() >= before.AsNumber() ||
               mission["eliteProgress"].AsNumber() >= before.AsNumber();
    };
    const int height = IntOf(game["player_info"]["level"]);
    const auto isOfChapter = [id](const Json& chapter)
    {
        const auto levels = chapter["normalLevel"].Items();
        return std::ranges::find(levels, Json(id)) != levels.end();
    };
    const auto chapters = GetTable("map_chapter").Items();
    const auto chapter = std::ranges::find_if(chapters, isOfChapter);
    // One that is on no map, which authors try, would win all with lower ids.
    const bool isOpen = (isElite || chapter != chapters.end()) &&
                        std::ranges::all_of(level["preId"].Items(), isWon) &&
                        height >= IntOf(level["unlockLevel"]) &&
                        (chapter == chapters.end() || height >= IntOf((*chapter)["unlockLevel"]));
    // Has to be worked out before progress is set to id, after which it would be false. KeepStars
    // and GiveRewards go by it, too.
    const bool isFirst = isOpen && mission[progress].AsNumber() < id;
    if (isFirst)
    {
        Add(mission, "finishBattleCount", 1);
        mission.Set(progress, id);
    }
    KeepStars(mission["starLevel"], Engine::ToText(id), starLevel, isFirst);
    reply.Set("data", GiveRewards(account, level, isFirst, reply));
    if (limit > 0)
    {
        if (!mission["attackCount"].IsObject())
        {
            mission.Set("attackCount", Json::Object());
        }
        mission["attackCount"].Set(Engine::ToText(id), wins);
        reply["data"].Set("attackCount", wins);
    }
    Save(account, reply);
    return reply;
}

// The first in recruits.json whose character the player lacks joins him. If he has them all, one
// of his heroes from that list who still needs shards is drawn, and gets 10 pieces. If there is no
// such hero either, the order is refused before anything is paid.
Json Accounts::Recruit(const Account& account)
{
    constexpr int pieces = 10;
    const Json game = account.data["game"];
    Json reply = Json::Object({{"code", 200}});
    Purse purse(game, reply);
    const int price = IntOf(FindRow("global_setting", "recruitPrice")["value"]);
    const auto heroes = Read("recruits.json").Items();
    if (heroes.empty())
    {
        return Json::Object({{"code", 400}, {"data", "recruits.json has nobody"}});
    }
    const auto owned = game["user_hero"].Items();
    // People are told apart by character, not by heroId: two rows of hero_base with the same cid
    // are one person.
    const auto characterOf = [this](const Json& hero) { return FindRow("hero_base", hero["heroId"])["cid"]; };
    const auto isNew = [&](const Json& hero)
    {
        return std::ranges::none_of(owned, [&](const Json& other)
                                    { return characterOf(other) == characterOf(hero); });
    };
    const auto first = std::ranges::find_if(heroes, isNew);
    const bool comes = first != heroes.end();
    std::vector<Json> friends;
    const auto needsShards = [&](const Json& own)
    {
        return HeroGrowth(*this).NeedsShards(game, own) &&
               std::ranges::any_of(heroes,
                                   [&](const Json& hero) { return characterOf(hero) == characterOf(own); });
    };
    std::ranges::copy_if(owned, std::back_inserter(friends), needsShards);
    if (!comes && friends.empty())
    {
        return Refuse("refused_recruit");
    }
    if (!purse.Pay({{Purse::Gems, price}}))
    {
        return Refuse("refused_gems");
    }
    std::random_device random;
    // The remainder is taken only if nobody new comes, and then friends cannot be empty, as that
    // was refused above.
    const Json hero = comes ? *first : friends[random() % friends.size()];
    const Json character = characterOf(hero);

    if (comes)
    {
        Json(hero).Set("cid", character); // he has nobody twice
        // If the weakest in the team has level 12, a recruit of level 5 comes with 11, while one
        // of level 20 keeps his 20.
        Json(hero).Set("level",
                       std::max(IntOf(hero["level"]), FindLowest(game) - 1)); // he has fought elsewhere
        Json(game["user_hero"]).Append(hero);
        reply.Set("heros", Json::Array({hero}));
    }
    else
    {
        const int piece = IntOf(FindRow("hero_character", character)["pieceId"]);
        purse.Add(piece, pieces);
    }
    reply.Set("data",
              Json::Object({{"character", character}, {"isNew", comes}, {"pieces", comes ? 0 : pieces}}));
    Save(account, reply);
    return reply;
}

// Pays, counts the purchase and then gives the ware. If Give has no use for it, the price is
// already gone from this clone, but without a Save the kept account still has it.
Json Accounts::Buy(const Account& account, const Json& order)
{
    const Json ware = FindRow("shop_item", order["id"]);
    const Json game = account.data["game"];
    const int currency = IntOf(ware["currencyType"]);
    Json reply = Json::Object({{"code", 200}, {"data", Json::Object()}});
    Purse purse(game, reply);
    DailyCounts today(game, reply);
    Regenerate(account);
    const int id = IntOf(ware["id"]);
    const int limit = IntOf(ware["countLimit"]);
    // A countLimit of 0 sets no limit; with 3, the fourth purchase of a day is refused. Pay is
    // tried only once all of this holds.
    const bool isForSale = (currency == Purse::Coins || currency == Purse::Gems) &&
                           IntOf(game["player_info"]["level"]) >= IntOf(ware["requireLevel"]) &&
                           (limit == 0 || today.Get(DailyCounts::Bought, id) < limit);
    if (!isForSale || !purse.Pay({{currency, PriceOf(ware)}}))
    {
        return Refuse("refused_ware");
    }
    today.Raise(DailyCounts::Bought, id);
    if (!Give(game, ware["itemId"].AsInt(), ware["count"].AsInt(), reply))
    {
        return Refuse("refused_ware");
    }
    Save(account, reply);
    return reply;
}

// Changes a formation that the account already has under that name. An unknown name, more than 5
// heroes, one who is there twice or one whom the player does not own gives false and changes
// nothing. An empty team passes.
bool Accounts::SetFormation(const Account& account, const Json& formation)
{
    constexpr size_t places = 5;
    const Json game = account.data["game"];
    const auto owned = game["user_hero"].Items();
    const auto chosen = formation["heros"].Items();
    const auto isOwned = [&](const Json& id)
    {
        return std::ranges::count(chosen, id) == 1 && // nobody stands beside himself
               std::ranges::any_of(owned, [&id](const Json& hero) { return hero["cid"] == id; });
    };
    Json kept = game["user_formation"][formation["name"].ToText()];
    if (!kept.IsObject() || chosen.size() > places || !std::ranges::all_of(chosen, isOwned))
    {
        return false;
    }
    kept.Set("heros", formation["heros"]);
    Save(account, Json::Object({{"code", 200}}));
    return true;
}

// A level without a mask has all three stars if progress has reached it, because KeepStars stores
// no full marks. With progress 12, level 11 with a mask of 5 counts 2, level 12 without one counts
// 3, and level 13 without one counts 0.
int Accounts::CountStars(const Json& mission, const Json& chapter)
{
    int stars = 0;
    for (const Json& level : chapter["normalLevel"].Items())
    {
        const Json mask = mission["starLevel"][level.ToText()];
        const bool isWon = mission["progress"].AsNumber() >= level.AsNumber();
        stars += !mask.IsNull() ? Count(mask.AsInt()) : isWon ? Count(AllStars) : 0;
    }
    return stars;
}

// Goes by how many stars there are, not by which: 3 and 5 have two each, so the later result takes
// the place of the earlier.
bool Accounts::IsBest(int starLevel, const Json& kept)
{
    return Count(starLevel) >= Count(IntOf(kept));
}

// All three stars are kept by having no entry. A level without one that is not new therefore
// counts as full, and a poorer win must not write one.
void Accounts::KeepStars(const Json& stars, const std::string& level, int starLevel, bool isNew)
{
    Json kept = stars;
    const bool isBetter = kept.Has(level) ? IsBest(starLevel, kept[level]) : isNew && starLevel != AllStars;
    if (isBetter && starLevel == AllStars)
    {
        kept.Remove(level);
    }
    else if (isBetter)
    {
        kept.Set(level, starLevel);
    }
}

// Gives the rewards of a won level and returns what is to be shown of them. The heroes' experience
// from a first win is added to lessons, so that Teach runs once with the sum; player_info goes
// into the reply at the end, with energy and level as they are by then.
Json Accounts::GiveRewards(const Account& account, const Json& level, bool isFirst, Json& reply)
{
    const Json game = account.data["game"];
    Json player = game["player_info"];
    Json shown = Json::Array();
    const auto give = [&](int item, int count)
    {
        if (Give(game, item, count, reply))
        {
            shown.Append(Json::Object({{"itemId", item}, {"count", count}}));
        }
    };
    for (const Json& reward : level["normalRewards"].Items())
    {
        give(reward.At(0).AsInt(), reward.At(1).AsInt());
    }
    int lessons = IntOf(level["heroXP"]);
    for (const auto& [name, count] : level["firstRewards"].Members())
    {
        const int item = Engine::ParseInt(name).value_or(0);
        if (isFirst && item == Purse::HeroExperience)
        {
            lessons += count.AsInt(); // the panel shows them on the heroes
        }
        else if (isFirst)
        {
            give(item, count.AsInt());
        }
    }
    // Taken before the player's experience is given, because Learn adds energy with each new
    // level. It does not fall below 0.
    player.Set("energy", std::max(player["energy"].AsInt() - IntOf(level["energy"]), 0));
    if (const int experience = IntOf(level["playerXP"]); experience > 0)
    {
        give(Purse::Experience, experience);
    }

    const Json heroes = Teach(game, lessons);
    reply.Set("player_info", player);
    return Json::Object({{"heros", heroes}, {"items", shown}, {"lessons", lessons}});
}

// Reads the file anew at each call, so a caller may change what he gets, as Recruit does with its
// hero. Unlike GetTable, it throws if the file cannot be read or parsed.
Json Accounts::Read(const char* file) const
{
    return Json::Parse(Files::Read(content / "server" / file).value()).value();
}

// Looks in the content folder itself, while Read looks in the "server" folder within it.
bool Accounts::HasContent(const char* file) const
{
    return std::filesystem::exists(content / file);
}

/// Authors change them while the server runs; one that can't be read just now stays as it was.
const Json& Accounts::GetTable(const std::string& name) const
{
    const auto file = content / "tables" / (name + ".json");
    std::error_code isMissing;
    // Taken before the file is read: if it is written again in between, the next call sees another
    // time and reads it once more.
    const auto written = std::filesystem::last_write_time(file, isMissing);
    Table& table = tables[name];
    if (table.written != written || !table.rows.IsArray())
    {
        // Set even if the text does not parse: the former rows stay, and the file is tried again
        // only when its time changes. A file that cannot be read at all gives an empty table.
        table.written = written;
        table.rows = Json::Parse(Files::Read(file).value_or("[]"))
                         .value_or(table.rows.IsArray() ? table.rows : Json::Array());
    }
    return table.rows;
}

// Gives the first row that matches, or null, which callers tell by IsObject. The row shares its
// value with the table, so whoever sets something in it changes the table for everybody; clone it
// first.
Json Accounts::FindRow(const std::string& table, const Json& id, const char* column) const
{
    for (const Json& row : GetTable(table).Items())
    {
        if (row[column] == id)
        {
            return row;
        }
    }
    return nullptr;
}

} // namespace Tools
