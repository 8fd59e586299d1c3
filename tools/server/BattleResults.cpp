/*
 * Turns what a client reports of a fight, a trial or a chest into changes of the player's game and
 * a reply. Take looks the route up in a table, lets MayFight check that the level is open, and
 * calls the handler found there. Handlers write straight into the game, mostly through Part, and
 * what they return becomes the "data" of the reply. Helpers for items, revivals and daily counts
 * add to the shared member `reply` on the way, and a handler may leave a message in `news`, so one
 * object serves one request. Nothing is saved here: that is left to the caller.
 */
#include "tools/server/BattleResults.h"
#include "client/base/Numbers.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Text.h"
#include "tools/server/Accounts.h"
#include "tools/server/DailyCounts.h"
#include "tools/server/Opening.h"
#include "tools/server/Purse.h"
#include "tools/server/Refusal.h"
#include "tools/server/ServerClock.h"

namespace Tools
{

using Client::IntOf;
using Engine::Json;

namespace
{

constexpr int won = 1; // "result" and "battleResult"
// Three stars, a bit for each: 1 + 2 + 4.
constexpr int allStars = 7;

/// The member of that name, made when the game has none yet.
Json Part(const Json& of, const std::string& name)
{
    // Anything that is no object is replaced by an empty one, so callers can write into the result
    // without asking.
    if (!of[name].IsObject())
    {
        // A copied Json shares its contents with the one it came from. That is why Set on a
        // temporary copy changes the game itself, and why the handlers can write into a `const
        // Json&`.
        Json(of).Set(name, Json::Object());
    }
    return of[name];
}

void Raise(const Json& of, const std::string& name, int by)
{
    Json(of).Set(name, IntOf(of[name]) + by);
}

// By way of a number, so that stars, trials and attack counts are all kept under the same plain
// key for a level.
std::string Level(const Json& result)
{
    return Engine::ToText(IntOf(result["missionId"]));
}

} // namespace

// An entry with a kind passes MayFight before its handler runs; one without, such as the star
// chests, goes straight to it. Types::None is a kind like the others here, so endTrial is checked,
// too. Start and end of a race share one kind.
const BattleResults::Route BattleResults::Routes[] = {
    {"connector.crusadeHandler.endAttackMonster", &BattleResults::EndCrusade, Types::Map_Crusade_Monster},
    {"connector.trainingHandler.battleEnd", &BattleResults::EndTraining, Types::Map_Training},
    {"connector.resourcesMissionHandler.endResourceBattle", &BattleResults::EndResources,
     Types::Map_Resources},
    {"connector.secretMissionHandler.battleEnd", &BattleResults::EndSecret, Types::Map_Secret},
    {"connector.battleHandler.endEndlessBattle", &BattleResults::EndEndless, Types::Map_EndlessChallenge},
    {"connector.battleHandler.endBossBattle", &BattleResults::EndBoss, Types::Map_BossChallenge},
    {"connector.battleHandler.endRaceBattle", &BattleResults::EndUltimateChallenge, Types::Map_Race},
    {"connector.battleHandler.endProfessionBattle", &BattleResults::EndProfession, Types::Map_Profession},
    {"connector.battleHandler.endAttckWordBoss", &BattleResults::EndWorldBoss, Types::Map_World_Boss},
    {"connector.battleHandler.endUltimateBattle", &BattleResults::Hear, Types::Map_UltimateTraining},
    {"connector.battleHandler.endHolyTempleMission", &BattleResults::EndHolyTemple, Types::Map_HolyTemple},
    {"connector.raceChallengeHandler.startRaceChallengeBattle", &BattleResults::StartRace,
     Types::Map_RaceChallenge},
    {"connector.raceChallengeHandler.endRaceChallengeBattle", &BattleResults::EndRace,
     Types::Map_RaceChallenge},
    {"connector.arena2Handler.endArenaBattle", &BattleResults::EndArena, Types::Map_Arena},
    {"connector.missionHandler.endTrial", &BattleResults::PayTrial, Types::None},
    {"connector.missionHandler.openStarChest", &BattleResults::OpenStarChest},
    {"connector.playerHandler.saveClientData", &BattleResults::SaveClientData},
    {"connector.playerHandler.noteToday", &BattleResults::NoteToday}};

std::optional<Json> BattleResults::Take(std::string_view route, const Json& game, const Json& result)
{
    const auto* const found = std::ranges::find(Routes, route, &Route::name);
    if (found == std::end(Routes))
    {
        return std::nullopt;
    }
    // Before the handler, so that a refused result leaves the game as it was.
    if (!MayFight(game, found->kind, result))
    {
        return Refuse("refused_closed");
    }
    // The handler comes first because it may add members of its own to `reply`, such as
    // "new_data"; code and data then join them.
    const Json data = (this->*found->answer)(game, result);
    reply.Set("code", 200);
    reply.Set("data", data);
    return reply;
}

/// Some results don't name their level: then it is the first of its kind. What somebody has won beside others
/// was open to him.
bool BattleResults::MayFight(const Json& game, std::optional<Types> kind, const Json& result)
{
    // The first row of map_base with that type stands in for a result without a "missionId".
    // Routes without a kind need no row and are let through below.
    const Json first = kind ? accounts.FindRow("map_base", static_cast<int>(*kind), "type")["id"] : Json();
    const Json level = result.Has("missionId") ? result["missionId"] : first;
    return !kind || game["trials"].Has(Level(result)) || IsTrialOpen(accounts, game, level);
}

// Takes note of nothing: the client still gets its 200 with an empty object, provided that
// MayFight lets the route through.
Json BattleResults::Hear(const Json&, const Json&)
{
    return Json::Object();
}

/// Whoever was wounded stays so, also while he stays at home. The client leaves fallen enemies out and counts
/// the others on.
Json BattleResults::EndCrusade(const Json& game, const Json& result)
{
    enum States
    {
        Lost,
        Won,
        Escaped
    };
    constexpr size_t most = 100; // in a fight
    // Checked before the first Part, so a list that is too long throws while the game is still
    // unchanged. Exactly 100 entries pass.
    for (const char* const list : {"enemyInfo", "herosInfo", "artifactInfo"})
    {
        if (result[list].Size() > most)
        {
            throw std::length_error("no fight has as many");
        }
    }
    const Json crusade = Part(game, "crusadeData");
    const Json grid = Part(Part(crusade, "sceneInfo"), Engine::ToText(IntOf(result["gridId"])));
    const Json enemies = Part(Part(grid, "data"), "enemyInfo");
    const int state = IntOf(result["battleState"]);
    // Enemies are kept by their place, but the client's list has no gaps for the fallen, so each
    // entry goes to the next place whose enemy still stood. With places 0, 1 and 2 kept and 1
    // fallen, a list of two fills 0 and 2. An escape changes no enemies at all.
    if (state == Lost)
    {
        int place = 0;
        for (const Json& enemy : result["enemyInfo"].Items())
        {
            const auto isFallen = [&] {
                return enemies.Has(Engine::ToText(place)) && IntOf(enemies[Engine::ToText(place)]["HP"]) <= 0;
            };
            // Ends at a place that isn't kept yet, since only a known enemy without HP counts as
            // fallen.
            while (isFallen())
            {
                ++place;
            }
            Json(enemies).Set(Engine::ToText(place++), enemy);
        }
    }
    else if (state == Won)
    {
        Json(grid).Set("isWon", true);
        // Whoever comes back meets them as the first time.
        const Json scenes = accounts.Read("newPlayer.json")["crusadeData"]["sceneInfo"];
        const Json first = scenes[Engine::ToText(IntOf(result["gridId"]))]["data"]["enemyInfo"];
        // The enemies go back to how a new player finds them, or to none when newPlayer.json has
        // nothing for this field.
        Json(grid["data"]).Set("enemyInfo", first.IsObject() ? first : Json::Object());
    }
    // Once nobody was left to fight, all were fresh again.
    Json heroes = Part(crusade, "herosInfo");
    const auto fighters = result["herosInfo"].Members();
    const auto hasFallen = [&](const auto& hero)
    { return heroes.Has(hero.first) && IntOf(heroes[hero.first]["HP"]) <= 0; };
    // A hero who is kept as fallen can't fight, so if one did, the records are from before the
    // recovery and all of them go. This has to be asked before the new values are written: a hero
    // who fell in this very fight would otherwise wipe out everybody's wounds.
    if (std::ranges::any_of(fighters, hasFallen))
    {
        heroes.Clear();
    }
    for (const auto& [id, hero] : fighters)
    {
        heroes.Set(id, hero);
    }
    // Artifacts are only added or replaced; the recovery of the heroes above doesn't touch them.
    for (const auto& [id, artifact] : result["artifactInfo"].Members())
    {
        Part(crusade, "artifactInfo").Set(id, artifact);
    }
    return Json::Object({{"grid", grid}, {"buffs", Part(crusade, "buffs")}});
}

Json BattleResults::EndTraining(const Json& game, const Json&)
{
    Part(game, "trainingData").Set("type", 1);
    return Json::Object({{"type", 1}, {"sellBuffs", Json::Array()}});
}

/// Whoever has won all stars knows the cart by heart, also once stronger guards have come.
void BattleResults::KeepCart(const Json& kept, int level, int stars)
{
    // The record is the highest level won with at least one star. KeepStars leaves out levels with
    // all three, so a record without an entry in `lacking` was a full win: with record 12 and no
    // "12" there, the cart is known. Both are read before this fight changes them.
    const int record = IntOf(kept["record"]);
    const Json lacking = Part(kept, "starLevel");
    if (stars == allStars || (record > 0 && !lacking.Has(Engine::ToText(record))))
    {
        Json(kept).Set("isKnown", 1);
    }
    if (stars > 0)
    {
        Json(kept).Set("record", std::max(record, level));
        // Compares with the record from before this fight: after 12, level 13 is new, while
        // another win at 12 is not.
        Accounts::KeepStars(lacking, Engine::ToText(level), stars, record < level);
    }
}

Json BattleResults::EndResources(const Json& game, const Json& result)
{
    const int stars = IntOf(result["starLevel"]);
    if (stars < 0) // left
    {
        return Json::Object();
    }
    const Json cart = accounts.FindRow("map_resources", result["missionId"]);
    const int type = IntOf(cart["type"]);
    const Json mission = Part(game, "user_mission");
    Json entry = Part(Part(mission, "resourcesMission"), Engine::ToText(type));
    entry.Set("type", Engine::ToText(type));
    KeepCart(entry, IntOf(result["missionId"]), stars);
    // The copy has to be taken before the count is raised. Without Clone it would share the raised
    // number, and the client would count this fight twice.
    Part(reply, "new_data").Set("user_mission", mission.Clone()); // the client counts this fight itself
    Raise(entry, "count", 1);
    const Json limit =
        accounts.FindRow("global_setting", Engine::Concat("resMissionDailyCount", type))["value"];
    DailyCounts today(game, reply);
    // A fight without stars has raised "count" but isn't paid and uses up nothing of the day's
    // limit. With a limit of 2, the third win of this type on a day brings an empty list.
    if (stars == 0 || today.Get(DailyCounts::Paid, type) >= IntOf(limit))
    {
        return Json::Object({{"items", Json::Array()}});
    }
    today.Raise(DailyCounts::Paid, type);
    const Json items = Give(game, cart["reward"]);
    return Json::Object({{"items", items}, {"heros", Accounts::ListHeroes(game)}});
}

/// Each place of the cave keeps the turn in which it was won; the client starts at the last one.
Json BattleResults::EndSecret(const Json& game, const Json& result)
{
    constexpr int cave = 1;
    const Json places = accounts.FindRow("secret_instance", cave)["point"];
    const int node = IntOf(result["nodeId"]);
    const auto isThere = [node](const Json& place) { return IntOf(place.At(1)) == node; };
    // The second member of a place is its node. A defeat, or a node that the cave doesn't have,
    // leaves no mark.
    if (IntOf(result["result"]) != won || std::ranges::none_of(places.Items(), isThere))
    {
        return Json::Object();
    }
    const Json room = Part(game, "iz_room_info");
    // Called only for its effect: the room gets an empty "membersInfo" if it has none.
    Part(room, "membersInfo");
    Json nodes = Part(room, "nodes");
    const std::string name = Engine::ToText(node);
    // With two places won, the next one gets 3. Winning a place again keeps its number, so the
    // order stays that of the first wins.
    if (!nodes.Has(name))
    {
        nodes.Set(name, static_cast<int>(nodes.Members().size()) + 1);
    }
    news = {"onSecretMissionEvent", Json::Object({{"type", 1}, {"nodeId", node}, {"state", nodes[name]}})};
    return Json::Object();
}

Json BattleResults::EndEndless(const Json& game, const Json& result)
{
    if (IntOf(result["battleResult"]) == won)
    {
        Part(game, "endless_mission").Set("currEndlessMission", result["missionId"]);
    }
    return Json::Object();
}

Json BattleResults::EndBoss(const Json& game, const Json& result)
{
    // Revivals are paid for whatever the outcome, before the stars are looked at.
    accounts.PayRevivals(game, accounts.FindRow("map_base", result["missionId"]), result["reviveCount"],
                         reply);
    Json mission = Part(game, "user_mission");
    const int stars = IntOf(result["starLevel"]);
    if (stars > 0)
    {
        mission.Set("bossProgress", std::max(IntOf(mission["bossProgress"]), IntOf(result["missionId"])));
        Json kept = Part(mission, "starLevel");
        const std::string level = Level(result);
        // A level without kept stars may still have had all three, since KeepStars leaves those
        // out; a trial that has been paid is therefore taken as full. Only a level that is in
        // neither place starts from 0.
        const int best = kept.Has(level) ? IntOf(kept[level]) : game["trials"].Has(level) ? allStars : 0;
        kept.Set(level, Accounts::IsBest(stars, best) ? stars : best);
    }
    Json attacks = Part(mission, "attackCount");
    // Every attack counts, won or lost, and the reply gives the new number for this level alone.
    Raise(attacks, Level(result), 1);
    return Json::Object({{"attackCount", attacks[Level(result)]}});
}

Json BattleResults::EndUltimateChallenge(const Json& game, const Json& result)
{
    if (IntOf(result["battleResult"]) == won)
    {
        Json used = Part(Part(game, "race_mission"), "usedHero");
        // The heroes come from the formation kept under "d1", not from the result. They serve as
        // keys, so one who wins twice is still marked once.
        for (const Json& hero : game["user_formation"]["d1"]["heros"].Items())
        {
            used.Set(hero.ToText(), 1);
        }
    }
    return Json::Object();
}

Json BattleResults::EndProfession(const Json& game, const Json& result)
{
    if (IntOf(result["battleResult"]) != won)
    {
        return Json::Object();
    }
    Json mission = Part(game, "profession_mission");
    mission.Set("bestRecord", result["missionId"]);
    Raise(mission, "attackCount", 1);
    Json record = Part(mission, "winRecord");
    record.Set(Level(result), result["time"]);
    return Json::Object({{"winRecord", record}});
}

Json BattleResults::EndWorldBoss(const Json& game, const Json& result)
{
    // The level is found by its type, so the result needs no "missionId" for the price of
    // revivals.
    const Json type = static_cast<int>(TavGamePlay::MapLevelTypes::Map_World_Boss);
    accounts.PayRevivals(game, accounts.FindRow("map_base", type, "type"), result["reviveCount"], reply);
    Json boss = Part(game, "world_boss");
    // Damage adds up over all fights, and the reply tells the sum, not what this fight did.
    boss.Set("damage", boss["damage"].AsNumber() + result["damage"].AsNumber());
    return Json::Object({{"rank", 1}, {"damage", boss["damage"]}});
}

Json BattleResults::EndHolyTemple(const Json& game, const Json& result)
{
    const Json temple = Part(game, "holy_temple");
    Json stars = Part(temple, "starLevel");
    const int now = IntOf(result["starLevel"]);
    // The first of the four numbers holds the stars; the better of old and new is written back,
    // with zeros for the rest.
    const Json kept = stars[Level(result)].At(0);
    stars.Set(Level(result), Json::Array({Accounts::IsBest(now, kept) ? Json(now) : kept, 0, 0, 0}));
    const Json chapter = accounts.FindRow("map_holy_temple", result["missionId"])["chapterId"];
    Part(temple, "batchMissionBuff").Set(chapter.ToText(), 1);
    return Json::Object();
}

Json BattleResults::EndArena(const Json& game, const Json& result)
{
    Json arena = Part(game, "user_arena2");
    const bool isWon = IntOf(result["result"]) == won;
    Raise(arena, "point", isWon ? 20 : -10);
    // A victory moves the player up by one, from 5 to 4, say, but never past 1; a defeat leaves
    // the rank alone.
    Raise(arena, "rank", isWon && IntOf(arena["rank"]) > 1 ? -1 : 0);
    // After the points were raised, so that this victory counts: 95 points with a top of 100
    // become 115 for both.
    arena.Set("topPoint", std::max(IntOf(arena["topPoint"]), IntOf(arena["point"])));
    arena.Set("lastBattleTime", ServerClock::Stamp());
    Raise(arena, "battleCount", 1);
    Raise(arena, "dailyPoint", isWon ? 2 : 1);
    return Json::Object({{"battleResult", result["result"]},
                         {"rank", arena["rank"]},
                         {"myPoint", arena["point"]},
                         {"topPoint", arena["topPoint"]},
                         {"lastBattleTime", arena["lastBattleTime"]}});
}

/// All who race have the same time, on the server's clock.
Json BattleResults::StartRace(const Json&, const Json&)
{
    const Json race = accounts.FindRow("map_base", static_cast<int>(Types::Map_RaceChallenge), "type");
    return Json::Object({{"endTime", ServerClock::Stamp() + IntOf(race["battleDuration"])}});
}

Json BattleResults::EndRace(const Json& game, const Json& result)
{
    constexpr int longest = 180; // seconds that count
    const int time = std::clamp(IntOf(result["useTime"]), 0, longest);
    // A victory in 40 seconds brings 1000 - 200 = 800 points. The clamp keeps even the slowest
    // winner at 100; a defeat brings 0. Points are added to what earlier races brought.
    const int point = IntOf(result["result"]) == won ? 1000 - time * 5 : 0;
    Raise(Part(game, "race_challenge"), "point", point);
    return Json::Object({{"point", point}});
}

/// Once for each; the client asks after it has won. Its stars are kept until it pays again.
Json BattleResults::PayTrial(const Json& game, const Json& result)
{
    const std::string name = Level(result);
    // Asked before PayWinner, which enters the trial itself; afterwards it would look like a
    // repeated one.
    const bool isFirst = !game["trials"].Has(name);
    const Json items = PayWinner(game, result["missionId"]);
    // This local one becomes "data". What Give writes while paying goes into the member of the
    // same name, beside it.
    const Json reply = Json::Object({{"items", items}, {"heros", Accounts::ListHeroes(game)}});
    // A level that has never paid, since trials.json has nothing for it, keeps no stars.
    if (result.Has("starLevel") && game["trials"].Has(name))
    {
        const Json stars = Part(Part(game, "user_mission"), "starLevel");
        Accounts::KeepStars(stars, name, IntOf(result["starLevel"]) & allStars, isFirst);
        // No entry after KeepStars means that all three are won, so the client is told 7.
        Json(reply).Set("starLevel", stars.Has(name) ? stars[name] : Json(allStars));
    }
    return reply;
}

Json BattleResults::PayWinner(const Json& game, const Json& level)
{
    const std::string name = Engine::ToText(IntOf(level));
    Json trials = Part(game, "trials");
    const Json items = accounts.Read("trials.json")[name];
    if (items.IsNull() || trials.Has(name))
    {
        return Json::Array();
    }
    // Marked before anything is given, and it stays marked even when Give turns some of the items
    // down; those are missing from the list.
    trials.Set(name, 1);
    Json came = Json::Array();
    for (const Json& item : items.Items())
    {
        if (accounts.Give(game, IntOf(item["itemId"]), IntOf(item["count"]), reply))
        {
            came.Append(item);
        }
    }
    return came;
}

/// A chapter's chests wait for so many of its stars, and open once.
Json BattleResults::OpenStarChest(const Json& game, const Json& order)
{
    const Json chapter = accounts.FindRow("map_chapter", order["chapter"]);
    const int number = IntOf(order["chest"]);
    // Chests are numbered from 1, the list from 0: chest 2 needs the second number.
    const Json needed = chapter["star"].At(static_cast<size_t>(number) - 1);
    const Json mission = Part(game, "user_mission");
    if (needed.IsNull() || Accounts::CountStars(mission, chapter) < IntOf(needed))
    {
        return Json::Object({{"items", Json::Array()}});
    }
    const std::string chest = Engine::ToText(number);
    Json opened = Part(Part(mission, "starChests"), chapter["id"].ToText());
    // Looked up before the chest is marked as opened. A second order finds it there, gets no
    // rewards and so an empty list, but no error.
    const Json rewards = opened.Has(chest) ? Json() : chapter["normalReward" + chest];
    opened.Set(chest, 1);
    return Json::Object({{"items", Give(game, rewards)}});
}

/// Counts by the numbers of items; gives back the list that panels show.
Json BattleResults::Give(const Json& game, const Json& rewards)
{
    Json items = Json::Array();
    for (const auto& [name, count] : rewards.Members())
    {
        const int item = Engine::ParseInt(name).value_or(0);
        if (accounts.Give(game, item, IntOf(count), reply))
        {
            items.Append(Json::Object({{"itemId", item}, {"count", count}}));
        }
    }
    return items;
}

Json BattleResults::SaveClientData(const Json& game, const Json& result)
{
    constexpr size_t longest = 64 * 1024;
    // Measured as the text it is written as; 64 KiB exactly still pass. Thrown before the game is
    // touched.
    if (result["clientData"].Write().size() > longest)
    {
        throw std::length_error("a client wants to keep too much");
    }
    Part(game, "extra_data").Set("clientData", result["clientData"]);
    return Json::Object();
}

/// What only the client can know, for its own use on that day.
Json BattleResults::NoteToday(const Json& game, const Json& note)
{
    // Only this one count can be raised from outside. Any other note gets the same empty answer
    // and changes nothing, so the counts of paid fights stay with the server.
    if (note["what"] == Json(DailyCounts::Greeted) && IntOf(note["id"]) == 0)
    {
        DailyCounts(game, reply).Raise(DailyCounts::Greeted, 0);
    }
    return Json::Object();
}

} // namespace Tools
