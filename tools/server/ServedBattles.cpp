/*
 * Runs battles on the server: teams against a boss, duels, and an alliance's boss. Answer takes
 * the client's routes. Start puts a player into a gathering, the teams that wait for one level,
 * and Begin turns that into a room in `battles` once it is full, nobody else can come or the time
 * is up; Enter opens or joins an alliance's room directly. When a room is decided, PayNow writes
 * the result into the account as unread, where TellEnd and NameUnread announce it and Read hands
 * it over.
 */
#include "tools/server/ServedBattles.h"
#include "client/base/Numbers.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "tools/server/BattleResults.h"
#include "tools/server/Refusal.h"

namespace Tools
{

using Engine::Json;

namespace
{

constexpr int Rival = 5; // the uid of a player whose heroes fight by themselves
constexpr size_t MostTeams = 5;
constexpr int Invitation = 4;
constexpr int Paid = 7;      // the event of a battle that is over
constexpr int Named = 6;     // that of battles of which he has yet to read
constexpr int Nobody = 3;    // has won: the time was up
constexpr int Patience = 15; // seconds: for a question to be read and answered

// How a player's battles went, in his account, and whether he may still stand in such a battle's field.
constexpr const char* Unread = "unread";
// Set by Pay on a new result and removed by StopAwaiting. As long as it is there, TellEnd tells
// how a team's battle or a duel went; without it the result is merely named as unread.
constexpr const char* Awaited = "isAwaited";

using Kinds = TavGamePlay::MapLevelTypes;

Json Reply(const Json& data)
{
    return Json::Object({{"code", 200}, {"data", data}});
}

Kinds GetKind(const Json& level)
{
    return static_cast<Kinds>(Client::IntOf(level["type"]));
}

bool IsServed(const Json& level)
{
    constexpr std::array kinds{Kinds::Map_Team_Instance, Kinds::Map_RPVP, Kinds::Map_AllianceBoss};
    return std::ranges::find(kinds, GetKind(level)) != kinds.end();
}

/// Whom one sees before and after it.
Json Describe(const ServedFight::Team& team, const std::string& name)
{
    Json heroes = Json::Array();
    for (const Json& hero : team.heroes.Items())
    {
        heroes.Append(Json::Object({{"heroId", hero["heroId"]}, {"level", hero["level"]}}));
    }
    return Json::Object({{"uid", team.uid},
                         {"camp", team.camp},
                         {"roleName", name},
                         {"isMadeUp", team.isAutomatic},
                         {"heros", heroes}});
}

size_t GetMost(const Json& level)
{
    return GetKind(level) == Kinds::Map_RPVP ? 2 : MostTeams;
}

/// A replay's camp 1 is the one who watches it.
Json SeenFrom(int camp, const Json& records)
{
    constexpr int end = 99;
    for (const auto& [time, list] : records.Members())
    {
        for (const Json& record : list.Items())
        {
            // For camp 2 the winner in the closing record is turned round: 1 becomes 3 - 1 = 2,
            // and 2 becomes 1. A 3, for a fight that nobody won, stays.
            if (camp == 2 && record.At(1) == Json(end) && record.At(2).AsInt() <= 2)
            {
                Json(record).SetAt(2, 3 - record.At(2).AsInt());
            }
        }
    }
    return Json::Object({{"camp", camp}, {"report", records}});
}

} // namespace

std::optional<Json> ServedBattles::Answer(std::string_view route, const Accounts::Account& account,
                                          const Json& body)
{
    // First, so that no route finds a room that is already forgotten, and getReplay has the
    // records of a duel that has just ended.
    Forget();
    if (route == "connector.battleHandler.startTeamBattle")
    {
        return Start(account, body);
    }
    if (route == "connector.battleHandler.declineInvitation")
    {
        Decline(account.uid, Client::IntOf(body["invitation"]));
        return Reply(Json::Object());
    }
    if (route == "connector.battleHandler.getReplay")
    {
        return MakeReplay(account, accounts.FindRow("map_base", body["missionId"]));
    }
    if (route == "connector.battleHandler.returnRoom")
    {
        return Return(account);
    }
    const bool isAlliance = route == "connector.allianceHandler.leaveBossBattle";
    if (isAlliance || route == "connector.battleHandler.leaveRoom")
    {
        Leave(account.uid, isAlliance);
        return Reply(Json::Object());
    }
    if (route == "connector.allianceHandler.enterBossBattle")
    {
        return Enter(account, accounts.FindRow("map_base", body["missionId"]));
    }
    if (route == "connector.allianceHandler.joinBossBattle")
    {
        return Join(account, body["cid"]);
    }
    return std::nullopt;
}

// Rooms that are over are found, too, as long as Forget has not removed them, so callers ask
// IsOver where it matters. The pointer leads into `battles`: use it before a battle is opened or
// forgotten.
const ServedBattles::Battle* ServedBattles::FindBattle(int uid, bool isOfAlliance) const
{
    const auto isIn = [&](const Battle& battle)
    {
        const auto players = battle.room->GetPlayers();
        return battle.IsOfAlliance() == isOfAlliance && std::ranges::find(players, uid) != players.end();
    };
    const auto found = std::ranges::find_if(battles, isIn);
    return found != battles.end() ? &*found : nullptr;
}

int ServedBattles::GetRoom(int uid) const
{
    const Battle* const battle = FindBattle(uid);
    return battle != nullptr && !battle->room->IsOver() ? battle->room->GetId() : 0;
}

void ServedBattles::PayNow(int uid)
{
    for (const Battle& battle : battles)
    {
        if (!battle.room->IsOver())
        {
            continue;
        }
        // 0 means that this room has no result to pay him. PayNow is called from many places, so a
        // room must answer 0 after SetPaid, or he would be paid twice.
        if (const int winner = battle.room->FindResult(uid); winner != 0)
        {
            const auto players = battle.told["players"].Items();
            const auto player =
                std::ranges::find_if(players, [uid](const Json& one) { return one["uid"] == Json(uid); });
            // Enter opens its rooms without `told`, so no player is found for them and camp 1 is
            // taken, the side that fights the boss.
            Pay(uid, battle.level, player != players.end() ? (*player)["camp"].AsInt() : 1, winner);
        }
        // After Pay: if that throws, the room stays unpaid and the next PayNow tries once more.
        battle.room->SetPaid(uid);
    }
}

void ServedBattles::PayAll()
{
    for (const Battle& battle : battles)
    {
        for (const int uid : battle.room->GetPlayers())
        {
            Engine::Guard("battles", [this, uid] { PayNow(uid); }); // the others are still paid
        }
    }
}

void ServedBattles::Close()
{
    PayAll();
    battles.clear();
}

/// What an earlier one of the same level has paid, and nobody has read, stays beside it.
void ServedBattles::Pay(int uid, const Json& level, int camp, int winner)
{
    const Accounts::Account account = accounts.Get(uid);
    const bool isWon = winner == camp;
    const Json items =
        isWon ? BattleResults(accounts).PayWinner(account.data["game"], level["id"]) : Json::Array();
    Json unread = Json::Array();
    for (const Json& result : account.data[Unread].Items())
    {
        // Drops an earlier result of this level that brought no items, so that lost attempts don't
        // pile up. Two defeats on one level leave one entry; a win with items and then a defeat
        // leave two.
        if (result["missionId"] != level["id"] || result["items"].Size() > 0)
        {
            unread.Append(result);
        }
    }
    unread.Append(Json::Object({{"missionId", level["id"]},
                                {"isWon", isWon},
                                {"isLate", winner == Nobody},
                                {"items", items},
                                {Awaited, true}}));
    Json(account.data).Set(Unread, unread);
    accounts.Save(account);
}

std::optional<Json> ServedBattles::Read(std::string_view route, const Accounts::Account& asking,
                                        const Json& order)
{
    const Json level = accounts.FindRow("map_base", order["missionId"]);
    if (route != "connector.missionHandler.endTrial" || !IsServed(level))
    {
        return std::nullopt;
    }
    PayNow(asking.uid);
    // Read again, because PayNow may have saved a newer account than the one in `asking`. The
    // order has to be carried over by hand.
    Accounts::Account account = accounts.Get(asking.uid);
    account.order = asking.order;
    const Json game = account.data["game"];
    const Json reply =
        Json::Object({{"code", 200}, {"new_data", Json::Object({{"trials", game["trials"]}})}});
    Json items = Json::Array();
    Json read = Json::Array();
    Json others = Json::Array();
    for (const Json& result : account.data[Unread].Items())
    {
        const bool isIts = result["missionId"] == level["id"];
        (isIts ? read : others).Append(result);
        for (const Json& item : isIts ? result["items"].Items() : std::vector<Json>())
        {
            items.Append(item);
            accounts.Give(game, Client::IntOf(item["itemId"]), 0,
                          reply); // he has it: the reply says how many
        }
    }
    Json(reply).Set(
        "data", Json::Object({{"items", items}, {"heros", Accounts::ListHeroes(game)}, {"battles", read}}));
    if (read.Size() > 0)
    {
        Json(account.data).Set(Unread, others);
        accounts.Save(account, reply);
    }
    return reply;
}

void ServedBattles::OnEntered(int uid, bool isBack)
{
    // A client that is back keeps its marks and may still be told how its battle ended. After a
    // fresh start nobody waits for that, so the marks go before NameUnread looks, which then names
    // those results as well.
    if (!isBack)
    {
        StopAwaiting(uid);
    }
    NameUnread(uid);
}

// The marks stay on, so the same end can be told again until the result is read or he leaves.
// Return needs to know whether there was something to tell.
bool ServedBattles::TellEnd(int uid)
{
    bool isTold = false;
    for (const Json& result : accounts.Get(uid).data[Unread].Items())
    {
        const Kinds kind = GetKind(accounts.FindRow("map_base", result["missionId"]));
        if (result[Awaited] == Json(true) && kind != Kinds::Map_AllianceBoss)
        {
            const bool isDuel = kind == Kinds::Map_RPVP;
            // A copy, for the fields of the event must not end up in the account's result.
            const Json message = result.Clone();
            Json(message).Set("eventType", isDuel ? 1 : Paid);
            Json(message).Set("__cacheEvent", true); // his client says that it has heard it
            outside.push(uid, isDuel ? "onRankMatchEvent" : "onTeamMissionEvent", message);
            isTold = true;
        }
    }
    return isTold;
}

/// This ends no fight, but for who still stands before an alliance's boss that has fallen, and sees nothing
/// of it.
void ServedBattles::NameUnread(int uid)
{
    Json levels = Json::Array();
    Json fallen = 0;
    for (const Json& result : accounts.Get(uid).data[Unread].Items())
    {
        const Json id = result["missionId"];
        const bool isAwaited = result[Awaited] == Json(true);
        const bool isOfAlliance = GetKind(accounts.FindRow("map_base", id)) == Kinds::Map_AllianceBoss;
        if (isOfAlliance || !isAwaited) // else he hears how it went
        {
            levels.Append(id);
        }
        fallen = isOfAlliance && isAwaited ? id : fallen;
    }
    if (levels.Size() > 0)
    {
        outside.push(uid, "onTeamMissionEvent",
                     Json::Object({{"eventType", Named}, {"missionIds", levels}, {"fallen", fallen}}));
    }
}

void ServedBattles::StopAwaiting(int uid)
{
    const Accounts::Account account = accounts.Get(uid);
    bool wasAwaiting = false;
    for (const Json& result : account.data[Unread].Items())
    {
        // With |= Remove runs for each result; || would stop at the first mark and leave the
        // others in place.
        wasAwaiting |= Json(result).Remove(Awaited);
    }
    if (wasAwaiting)
    {
        accounts.Save(account);
    }
}

/// It has kept the last result alone, and marked trials whose pay nobody had asked for. Its lists of pay have
/// what was of no use, too.
void ServedBattles::TakeOver(int uid)
{
    // The old mark of a trial whose pay was not yet asked for. Below, the marks become 1 and
    // "battleResult" goes, so a second call returns early.
    const Json untold = 2;
    const Accounts::Account account = accounts.Get(uid);
    const Json trials = account.data["game"]["trials"];
    const auto marks = trials.Members();
    const bool isMarked =
        std::ranges::any_of(marks, [&untold](const auto& trial) { return trial.second == untold; });
    if (!isMarked && !account.data.Has("battleResult"))
    {
        return;
    }
    // A level that is both the last result and a marked trial gives one entry: the mark, which
    // stands for a win, replaces the other.
    std::map<std::string, Json> results; // by level
    if (const Json last = account.data["battleResult"]["message"]; last.IsObject())
    {
        results[last["missionId"].ToText()] = last;
    }
    const Json offers = accounts.Read("trials.json");
    for (const auto& [level, state] : marks)
    {
        const Json id = Engine::ParseInt(level).value_or(0);
        if (state == untold && IsServed(accounts.FindRow("map_base", id)))
        {
            results[level] = Json::Object({{"missionId", id}, {"isWon", true}, {"items", offers[level]}});
        }
        Json(trials).Set(level, 1);
    }
    Json unread = account.data[Unread].IsArray() ? account.data[Unread] : Json::Array();
    for (const auto& [level, result] : results)
    {
        Json items = Json::Array();
        for (const Json& item : result["items"].Items())
        {
            // A trial on a copy with a count of 0: it shows whether Give accepts the item, while
            // account and reply stay as they are.
            if (accounts.Give(account.data["game"].Clone(), Client::IntOf(item["itemId"]), 0, Json::Object()))
            {
                items.Append(item);
            }
        }
        Json(result).Set("items", items);
        unread.Append(result);
    }
    Json(account.data).Set(Unread, unread);
    Json(account.data).Remove("battleResult");
    accounts.Save(account);
}

void ServedBattles::SetFaults(const Faults& wanted)
{
    faults = wanted;
    for (const Battle& battle : battles)
    {
        battle.room->SetFaults(wanted);
    }
}

void ServedBattles::GoOn()
{
    for (const Battle& battle : battles)
    {
        battle.room->GoOn();
    }
}

/// The heroes of his formation, and the skills of his artifacts.
ServedFight::Team ServedBattles::GetTeam(Accounts& accounts, const Accounts::Account& account)
{
    const Json game = account.data["game"];
    ServedFight::Team team{.uid = account.uid};
    // The outer loop goes through the formation, so the heroes stand in its order. An id that he
    // doesn't own adds nobody.
    for (const Json& id : game["user_formation"]["d1"]["heros"].Items())
    {
        for (const Json& hero : game["user_hero"].Items())
        {
            if (hero["cid"] == id)
            {
                team.heroes.Append(hero);
            }
        }
    }
    for (const Json& id : game["extra_data"]["artifactFormation"].Items())
    {
        const Json owned = game["user_artifact"][id.ToText()];
        // The row lists skills by stage of evolution, from 0. Where that stage has none, the
        // artifact is left out; a star of 0 counts as 1.
        const Json skill = accounts.FindRow("artifact_item", id)["skill"].At(
            static_cast<size_t>(Client::IntOf(owned["evolution"])));
        if (skill.IsInt())
        {
            team.skills.emplace_back(skill.AsInt(), std::max(Client::IntOf(owned["star"]), 1));
        }
    }
    return team;
}

// The opponent kept in his own account's arena stands in where no other player came: against him
// in a duel, at his side before a boss. All such teams share one uid.
ServedFight::Team ServedBattles::GetRival(const Accounts::Account& account, int camp) const
{
    return {.uid = Rival,
            .camp = camp,
            .heroes = account.data["game"]["user_arena2"]["enemy"]["heros"],
            .isAutomatic = true};
}

ServedFight ServedBattles::MakeFight(const Json& level, const std::vector<ServedFight::Team>& teams, int boss)
{
    const uint32_t seed = isStepped ? 1 : std::random_device()();
    return {teams, boss,
            [this](const std::string& table, const Json& id) { return accounts.FindRow(table, id); }, seed,
            static_cast<float>(level["battleDuration"].AsNumber())};
}

ServedBattles::Battle& ServedBattles::Open(const Json& level, ServedFight fight, BattleRoom::Options options)
{
    options.address = address;
    // A gathering passes its own number, so room and invitation share it, and Start can tell by it
    // whether the battle of an invitation has begun. Enter passes none and takes the next from the
    // same counter, so the two can't clash.
    options.id = options.id != 0 ? options.id : ++lastNumber;
    options.isStepped = isStepped;
    options.faults = faults;
    options.decided = [this] { outside.later(0, [this] { PayAll(); }); };
    battles.push_back({level, nullptr, std::make_unique<BattleRoom>(std::move(options), std::move(fight))});
    return battles.back();
}

/// What nobody can come back to ends; of a duel its records stay.
void ServedBattles::Forget()
{
    for (const Battle& battle : battles)
    {
        if (GetKind(battle.level) == Kinds::Map_RPVP && battle.room->IsOver())
        {
            for (const Json& player : battle.told["players"].Items())
            {
                // Each player's view replaces his earlier duel. This has to come before the rooms
                // are erased, as the records go with them.
                duels[player["uid"].AsInt()] = SeenFrom(player["camp"].AsInt(), battle.room->GetRecords());
            }
        }
    }
    std::erase_if(battles, [](const Battle& battle) { return battle.room->IsForgotten(); });
}

/// Where he has fought the alliance's boss he is still paid at its fall, unless he gives that up, too.
void ServedBattles::Leave(int uid, bool isForGood)
{
    PayNow(uid); // also for the one that he leaves
    // In this order: StopAwaiting takes the marks away, and then NameUnread names the results that
    // he will no longer be told.
    StopAwaiting(uid);
    NameUnread(uid);
    for (const Battle& battle : battles)
    {
        if (isForGood || !battle.IsOfAlliance())
        {
            battle.room->Leave(uid);
        }
    }
    StopWaiting(uid);
    BeginWhereAllCame(); // nobody else waits for him
    Forget();
}

void ServedBattles::StopWaiting(int uid)
{
    for (Gathering& gathering : gatherings)
    {
        const auto found = std::ranges::find(gathering.teams, uid, &ServedFight::Team::uid);
        if (found != gathering.teams.end())
        {
            if (gathering.teams.size() == 1)
            {
                Withdraw(gathering, false);
            }
            // Names and teams run side by side, so both lose the same place: when the second team
            // leaves, index 1 goes from each. The name goes first, because erasing the team makes
            // `found` invalid.
            gathering.names.erase(gathering.names.begin() + (found - gathering.teams.begin()));
            gathering.teams.erase(found);
        }
    }
    // Other methods read teams[0], so a gathering without teams must not stay. Erased after the
    // loop, which still walks the list.
    std::erase_if(gatherings, [](const Gathering& gathering) { return gathering.teams.empty(); });
}

std::set<int> ServedBattles::GetAbsent() const
{
    const std::set<int> present = outside.getPlayers();
    std::set<int> absent;
    for (const Gathering& gathering : gatherings)
    {
        for (const ServedFight::Team& team : gathering.teams)
        {
            if (!present.contains(team.uid))
            {
                absent.insert(team.uid);
            }
        }
    }
    return absent;
}

/// Who has closed the game while he waited fights no battle, and nobody meets him in one.
void ServedBattles::ForgetAbsent()
{
    std::ranges::for_each(GetAbsent(), [this](int uid) { StopWaiting(uid); });
}

/// The others need not answer somebody who has gone. A line that was lost for a moment is mended by the next
/// time.
void ServedBattles::LookAround()
{
    const std::set<int> absent = GetAbsent();
    // Swaps in the new list and walks the old one: who is absent in two looks running is dropped.
    // Gone at 2 seconds and at 4, he is out at 4; back by then, he stays. ForgetAbsent does not
    // wait like this.
    for (const int uid : std::exchange(missing, absent))
    {
        if (absent.contains(uid))
        {
            StopWaiting(uid);
        }
    }
    // Also when nobody was dropped, since an invited player who has closed the game is no longer
    // idle, and there may be nobody else to wait for.
    BeginWhereAllCame();
}

/// Who could still come: neither in a battle nor waiting for one. Whoever has fought the alliance's boss may
/// be at home again; if he is still there, his client says no.
std::set<int> ServedBattles::GetIdle() const
{
    std::set<int> idle = outside.getPlayers();
    std::erase_if(idle, [this](int uid) { return GetRoom(uid) != 0; });
    for (const Gathering& gathering : gatherings)
    {
        for (const ServedFight::Team& team : gathering.teams)
        {
            idle.erase(team.uid);
        }
    }
    return idle;
}

/// For that very battle. Who taps twice wants it no more than once.
bool ServedBattles::IsWaiting(int uid, const Json& level, int camp) const
{
    const auto isHis = [&](const Gathering& gathering)
    {
        const auto found = std::ranges::find(gathering.teams, uid, &ServedFight::Team::uid);
        return gathering.level["id"] == level["id"] && found != gathering.teams.end() && found->camp == camp;
    };
    return std::ranges::any_of(gatherings, isHis);
}

/// Who asks all the time is alone: his battle begins at once.
void ServedBattles::Invite(Gathering& gathering)
{
    // An empty set makes MayGrow false, and Start then begins at once. He himself is not among the
    // idle, as Start has already put his team into the gathering.
    gathering.asked = calls.Allows(gathering.teams[0].uid) ? GetIdle() : std::set<int>();
    for (const int uid : gathering.asked)
    {
        outside.push(uid, "onTeamEvent",
                     Json::Object({{"eventType", Invitation},
                                   {"invitation", gathering.number},
                                   {"missionId", gathering.level["id"]},
                                   {"roleName", gathering.GetName()},
                                   {"seconds", Patience}}));
    }
}

/// It is too late to come.
void ServedBattles::Withdraw(const Gathering& gathering, bool hasBegun) const
{
    // Whoever fights or waits by now is passed over, and with him those who took the invitation,
    // for `asked` still has them.
    const std::set<int> idle = GetIdle();
    for (const int uid : gathering.asked)
    {
        if (idle.contains(uid))
        {
            outside.push(uid, "onTeamEvent",
                         Json::Object({{"eventType", Invitation},
                                       {"invitation", gathering.number},
                                       {"seconds", 0},
                                       {"hasBegun", hasBegun}}));
        }
    }
}

/// Also of a client that can't ask its player now: he is fighting, or learning how to.
void ServedBattles::Decline(int uid, int number)
{
    const auto found = std::ranges::find(gatherings, number, &Gathering::number);
    if (found != gatherings.end())
    {
        found->asked.erase(uid);
        BeginWhereAllCame();
    }
}

bool ServedBattles::MayGrow(const Gathering& gathering) const
{
    // A free place and somebody to fill it are both needed. With two of five places taken and 11
    // and 12 asked, it waits; when 11 declines and 12 enters another team's battle, it doesn't.
    const std::set<int> idle = GetIdle();
    return gathering.teams.size() < GetMost(gathering.level) &&
           std::ranges::any_of(gathering.asked, [&](int uid) { return idle.contains(uid); });
}

void ServedBattles::BeginWhereAllCame()
{
    // The numbers are gathered first, as Begin erases from the list being walked. A Begin may also
    // start others on the way; their numbers are then no longer found and nothing happens.
    std::vector<int> complete;
    for (const Gathering& gathering : gatherings)
    {
        if (!MayGrow(gathering))
        {
            complete.push_back(gathering.number);
        }
    }
    std::ranges::for_each(complete, [this](int number) { Begin(number); });
}

/// Against a boss beside other players, or against one of them, from either side. Who was invited may come
/// too late.
Json ServedBattles::Start(const Accounts::Account& account, const Json& body)
{
    const Json level = accounts.FindRow("map_base", body["missionId"]);
    const int camp = Client::IntOf(body["camp"]) == 2 ? 2 : 1;
    const Kinds kind = GetKind(level);
    if (kind != Kinds::Map_Team_Instance && kind != Kinds::Map_RPVP)
    {
        return Refuse("refused_level");
    }
    const auto answer = [](bool isWaiting) {
        return Reply(Json::Object({{"isWaiting", isWaiting}, {"seconds", Patience}}));
    };
    // Before anything changes: a second tap must not reach Leave, which would take him out of the
    // gathering and perhaps call it off.
    if (IsWaiting(account.uid, level, kind == Kinds::Map_RPVP ? camp : 1))
    {
        return answer(true);
    }
    constexpr int longestWay = 5; // seconds
    const int tapped = body.Has("moment") ? Client::IntOf(body["moment"]) : ServerClock::Stamp();
    // A battle opened at 100 answers a tap stamped 104, or one from before it opened, but 105 is a
    // new wish and leaves the old battle. Without a stamp from the client the server's own time
    // counts.
    if (const Battle* const begun = FindBattle(account.uid);
        begun != nullptr && begun->level["id"] == level["id"] && tapped < begun->opened + longestWay)
    {
        return answer(false); // he is on his way there, or the answer was lost and his client asks again
    }
    ForgetAbsent();
    const int invitation = Client::IntOf(body["invitation"]);
    if (invitation != 0 && std::ranges::find(gatherings, invitation, &Gathering::number) == gatherings.end())
    {
        const auto isIts = [invitation](const Battle& battle) { return battle.room->GetId() == invitation; };
        return Reply(Json::Object({{"isTooLate", true}, {"hasBegun", std::ranges::any_of(battles, isIts)}}));
    }
    // Leave may begin or erase gatherings, so the one for this level is looked for afterwards.
    Leave(account.uid, false);
    ServedFight::Team team{.uid = account.uid, .camp = kind == Kinds::Map_RPVP ? camp : 1};
    // By level and not by invitation: whoever wants the same battle meets here. A full gathering
    // is not found, because the one who fills it begins it below.
    auto found = std::ranges::find_if(gatherings,
                                      [&](const Gathering& one) { return one.level["id"] == level["id"]; });
    if (found == gatherings.end())
    {
        gatherings.push_back({++lastNumber, level});
        found = gatherings.end() - 1;
    }
    else if (kind == Kinds::Map_RPVP)
    {
        // The second in a duel takes the free side, whatever he asked for: 3 - 1 = 2, 3 - 2 = 1.
        team.camp = 3 - found->teams[0].camp;
    }
    found->teams.push_back(team);
    found->names.push_back(account.data["game"]["player_info"]["roleName"].ToText());
    // Kept apart from `found`, which no longer holds once Begin has erased the gathering; the
    // timer needs it, too.
    const int number = found->number;
    if (found->teams.size() == 1)
    {
        Invite(*found);
    }
    const bool isWaiting = MayGrow(*found);
    if (!isWaiting)
    {
        Begin(number);
    }
    else if (found->teams.size() == 1)
    {
        constexpr int untilNextLook = 2;
        // Looks at 2, 4 and so on to 14 seconds, and begins at 15 with whoever has come. Nothing
        // cancels these calls: a Begin for a number that is gone returns, and the counter gives no
        // number twice.
        for (int seconds = untilNextLook; seconds < Patience; seconds += untilNextLook)
        {
            outside.later(seconds, [this] { LookAround(); });
        }
        outside.later(Patience, [this, number] { Begin(number); });
    }
    return answer(isWaiting);
}

void ServedBattles::Begin(int number)
{
    // This may remove the very gathering that is to begin, so it is looked for afterwards.
    ForgetAbsent();
    const auto found = std::ranges::find(gatherings, number, &Gathering::number);
    if (found == gatherings.end())
    {
        return;
    }
    Gathering gathering = *found;
    // Before the erase: as long as the gathering stands, its own teams aren't idle and so don't
    // hear that they came too late.
    Withdraw(gathering, true);
    gatherings.erase(found);
    // While waiting, a team has just its uid and camp. Heroes and skills are read now, so a
    // formation changed meanwhile counts; the order stays, as the names go by index.
    for (ServedFight::Team& team : gathering.teams)
    {
        ServedFight::Team chosen = GetTeam(accounts, accounts.Get(team.uid));
        chosen.camp = team.camp;
        team = chosen;
    }
    const bool isDuel = GetKind(gathering.level) == Kinds::Map_RPVP;
    const Json boss = accounts.FindRow("map_team", gathering.level["id"])["enemyIds"].At(0).At(0);
    std::vector<int> uids;
    std::ranges::transform(gathering.teams, std::back_inserter(uids), &ServedFight::Team::uid);
    if (gathering.teams.size() == 1)
    {
        const Accounts::Account account = accounts.Get(gathering.teams[0].uid);
        // In a duel the rival gets the other camp, 3 - 1 = 2; before a boss he stands in camp 1,
        // beside the player.
        gathering.teams.push_back(GetRival(account, isDuel ? 3 - gathering.teams[0].camp : 1));
        gathering.names.push_back(account.data["game"]["user_arena2"]["enemy"]["name"].ToText());
    }
    Json players = Json::Array();
    for (size_t i = 0; i < gathering.teams.size(); ++i)
    {
        players.Append(Describe(gathering.teams[i], gathering.names[i]));
    }
    const auto tell = [this](int uid)
    {
        PayNow(uid); // if it couldn't be kept at once
        TellEnd(uid);
    };
    BattleRoom::Options options{.id = number,
                                .ended = [this, tell](int uid, int) // not on the room's thread
                                { outside.later(0, [tell, uid] { tell(uid); }); }};
    for (const ServedFight::Team& team : gathering.teams)
    {
        (team.isAutomatic ? options.others : options.players).push_back(team.uid);
    }
    Battle& battle =
        Open(gathering.level, MakeFight(gathering.level, gathering.teams, isDuel ? 0 : boss.AsInt()),
             std::move(options));
    // After Open, as it names the room's number. PayNow later reads the camps from here.
    battle.told = Json::Object({{"eventType", 1},
                                {"areaId", battle.room->GetId()},
                                {"missionId", gathering.level["id"]},
                                {"players", players}});
    for (const int uid : uids)
    {
        Tell(battle, uid);
    }
    // Begin and this call each other, which ends because each Begin that finds its gathering
    // erases it. `battle` must not be used afterwards, for other rooms may have been opened.
    BeginWhereAllCame(); // who waited for these players waits no longer
}

void ServedBattles::Tell(const Battle& battle, int uid) const
{
    // A copy for each player, because AddPlace puts his own place into it before it is sent.
    const Json message = battle.told.Clone();
    battle.room->AddPlace(uid, message);
    outside.push(uid, "onBattleEvent", message);
}

Json ServedBattles::Return(const Accounts::Account& account)
{
    if (GetRoom(account.uid) == 0)
    {
        PayNow(account.uid); // it may have ended while he was asked whether he returns
        return TellEnd(account.uid) ? Reply(Json::Object()) : Refuse("refused_battle");
    }
    Tell(*FindBattle(account.uid), account.uid);
    return Reply(Json::Object());
}

/// An alliance's boss is always there. Who comes sees the fight first, and then sends one of his heroes.
Json ServedBattles::Enter(const Accounts::Account& account, const Json& level)
{
    const Json boss = accounts.FindRow("map_alliance", level["id"])["enemyIds"].At(0).At(0);
    if (!boss.IsInt())
    {
        return Refuse("refused_level");
    }
    // For good, so that he is in one alliance's room at most and Join finds the right one. It
    // comes after the check: a refused request changes nothing.
    Leave(account.uid, true);
    const auto tell = [this](int uid)
    {
        PayNow(uid);
        NameUnread(uid); // who has seen it fall has read of it by now
    };
    const auto ended = [this, tell](int uid, int)
    {
        constexpr double untilAsked = 10;
        outside.later(untilAsked, [tell, uid] { tell(uid); });
    };
    ServedFight::Team team = GetTeam(accounts, account);
    // He comes with his artifacts' skills but without heroes; these follow one at a time through
    // Join.
    team.heroes = Json::Array();
    const auto isOpen = [&](const Battle& battle)
    {
        return battle.level["id"] == level["id"] && !battle.room->IsOver() &&
               battle.room->GetPlayers().size() < MostTeams;
    };
    const auto found = std::ranges::find_if(battles, isOpen);
    // A new room has him from the start, through its options and its fight; one that is already
    // there takes him by Join below.
    BattleRoom& room =
        *(found != battles.end() ? *found
                                 : Open(level, MakeFight(level, {team}, boss.AsInt()),
                                        {.players = {team.uid}, .isUnderWay = true, .ended = ended}))
             .room;
    if (found != battles.end())
    {
        room.Join(team);
    }
    const Json place = Json::Object({{"roomId", room.GetId()}});
    room.AddPlace(account.uid, place);
    return Reply(place);
}

Json ServedBattles::Join(const Accounts::Account& account, const Json& heroId)
{
    const Battle* const battle = FindBattle(account.uid, true);
    const bool isThere = battle != nullptr && !battle->room->IsOver();
    if (isThere)
    {
        ServedFight::Team team = GetTeam(accounts, account);
        // Takes the heroes out and leaves the skills, so that the team brings just the one he
        // chose.
        const auto heroes = std::exchange(team.heroes, Json::Array()).Items();
        const auto chosen =
            std::ranges::find_if(heroes, [&](const Json& hero) { return hero["cid"] == heroId; });
        if (chosen != heroes.end())
        {
            team.heroes.Append(*chosen);
        }
        battle->room->Join(team);
    }
    return Reply(Json::Object({{"success", isThere ? 1 : 0}}));
}

/// The player's last duel; for who has fought none, one as it could be.
Json ServedBattles::MakeReplay(const Accounts::Account& account, const Json& level)
{
    constexpr int longest = 3'600'000;
    if (const auto fought = duels.find(account.uid); fought != duels.end())
    {
        return Reply(fought->second);
    }
    ServedFight::Team own = GetTeam(accounts, account);
    // Nobody plays in a made-up fight, so his team has to act by itself, too.
    own.isAutomatic = true;
    ServedFight fight = MakeFight(level, {own, GetRival(account, 2)}, 0);
    Json report = fight.Describe();
    report.Remove("1");
    for (const auto& [time, records] : fight.Advance(longest).Members())
    {
        report.Set(time, records);
    }
    return Reply(SeenFrom(1, report));
}

} // namespace Tools
