#include "tools/server/ServedBattles.h"
#include "client/base/Numbers.h"

namespace Tools
{

using Engine::Json;

namespace
{

constexpr int Rival = 5; // the uid of a player whose heroes fight by themselves
constexpr size_t MostTeams = 5;

enum Levels
{
    TeamLevel = 4,
    AllianceBoss = 14,
    Duel = 15
};

Json Reply(const Json& data)
{
    return Json::Object({{"code", 200}, {"data", data}});
}

Json Refuse(const char* reason)
{
    return Json::Object({{"code", 400}, {"data", reason}});
}

int GetKind(const Json& level)
{
    return Client::IntOf(level["type"]);
}

size_t GetMost(const Json& level)
{
    return GetKind(level) == Duel ? 2 : MostTeams;
}

/// A replay's camp 1 is the one who watches it.
Json SeenFrom(int camp, const Json& records)
{
    constexpr int end = 99;
    for (const auto& [time, list] : records.Members())
    {
        for (const Json& record : list.Items())
        {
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
    Forget();
    if (route == "connector.battleHandler.startTeamBattle")
    {
        return Start(account, accounts.FindRow("map_base", body["missionId"]),
                     Client::IntOf(body["camp"]) == 2 ? 2 : 1);
    }
    if (route == "connector.battleHandler.getReplay")
    {
        return MakeReplay(account);
    }
    if (route == "connector.battleHandler.returnRoom")
    {
        return Return(account);
    }
    if (route == "connector.battleHandler.leaveRoom" || route == "connector.allianceHandler.leaveBossBattle")
    {
        Leave(account.uid);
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

const ServedBattles::Battle* ServedBattles::FindBattle(int uid) const
{
    const auto isIn = [uid](const Battle& battle)
    {
        const auto players = battle.room->GetPlayers();
        return std::ranges::find(players, uid) != players.end();
    };
    const auto found = std::ranges::find_if(battles, isIn);
    return found != battles.end() ? &*found : nullptr;
}

int ServedBattles::GetRoom(int uid) const
{
    const Battle* const battle = FindBattle(uid);
    return battle != nullptr && !battle->told.IsNull() && !battle->room->IsOver() ? battle->room->GetId() : 0;
}

void ServedBattles::RepeatResult(int uid)
{
    const std::lock_guard lock(resultsMutex);
    if (const auto found = results.find(uid); found != results.end())
    {
        outside.push(uid, found->second.route, Json::Parse(found->second.message).value());
    }
}

void ServedBattles::SetFaults(const Faults& wanted)
{
    faults = wanted;
    for (const Battle& battle : battles)
    {
        battle.room->SetFaults(wanted);
    }
}

/// The heroes of his formation, and the skills of his artifacts.
ServedFight::Team ServedBattles::GetTeam(Accounts& accounts, const Accounts::Account& account)
{
    const Json game = account.data["game"];
    ServedFight::Team team{.uid = account.uid};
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
        const Json evolution = game["user_artifact"][id.ToText()]["evolution"];
        const Json skill =
            accounts.FindRow("artifact_item", id)["skill"].At(static_cast<size_t>(Client::IntOf(evolution)));
        if (skill.IsInt())
        {
            team.skills.push_back(skill.AsInt());
        }
    }
    return team;
}

ServedFight::Team ServedBattles::GetRival(const Accounts::Account& account, int camp) const
{
    return {.uid = Rival,
            .camp = camp,
            .heroes = account.data["game"]["user_arena2"]["enemy"]["heros"],
            .isAutomatic = true};
}

ServedFight ServedBattles::MakeFight(const std::vector<ServedFight::Team>& teams, int boss)
{
    return {teams, boss,
            [this](const std::string& table, const Json& id) { return accounts.FindRow(table, id); }};
}

ServedBattles::Battle& ServedBattles::Open(const Json& level, ServedFight fight, BattleRoom::Options options)
{
    options.address = address;
    options.id = ++lastNumber;
    options.speed = speed;
    options.faults = faults;
    battles.push_back({level, nullptr, std::make_unique<BattleRoom>(std::move(options), std::move(fight))});
    return battles.back();
}

/// What nobody can come back to ends; of a duel its records stay.
void ServedBattles::Forget()
{
    for (const Battle& battle : battles)
    {
        if (GetKind(battle.level) == Duel && battle.room->IsOver())
        {
            for (const Json& player : battle.told["players"].Items())
            {
                duels[player["uid"].AsInt()] = SeenFrom(player["camp"].AsInt(), battle.room->GetRecords());
            }
        }
    }
    std::erase_if(battles, [](const Battle& battle) { return battle.room->IsForgotten(); });
}

void ServedBattles::Leave(int uid)
{
    {
        const std::lock_guard lock(resultsMutex);
        results.erase(uid);
    }
    for (const Battle& battle : battles)
    {
        battle.room->Leave(uid);
    }
    for (Gathering& gathering : gatherings)
    {
        const auto found = std::ranges::find(gathering.teams, uid, &ServedFight::Team::uid);
        if (found != gathering.teams.end())
        {
            gathering.names.erase(gathering.names.begin() + (found - gathering.teams.begin()));
            gathering.teams.erase(found);
        }
    }
    std::erase_if(gatherings, [](const Gathering& gathering) { return gathering.teams.empty(); });
    Forget();
}

/// Who could still come: neither in a battle nor waiting for one.
int ServedBattles::CountIdle() const
{
    size_t busy = 0;
    for (const Battle& battle : battles)
    {
        busy += battle.room->IsOver() ? 0 : battle.room->GetPlayers().size();
    }
    for (const Gathering& gathering : gatherings)
    {
        busy += gathering.teams.size();
    }
    return outside.countPlayers() - static_cast<int>(busy);
}

/// Against a boss beside other players, or against one of them, from either side.
Json ServedBattles::Start(const Accounts::Account& account, const Json& level, int camp)
{
    constexpr double patience = 5; // seconds
    const int kind = GetKind(level);
    if (kind != TeamLevel && kind != Duel)
    {
        return Refuse("no battle of this server");
    }
    Leave(account.uid);
    ServedFight::Team team = GetTeam(accounts, account);
    team.camp = kind == Duel ? camp : 1;
    auto found = std::ranges::find_if(gatherings,
                                      [&](const Gathering& one) { return one.level["id"] == level["id"]; });
    if (found == gatherings.end())
    {
        gatherings.push_back({++lastNumber, level});
        found = gatherings.end() - 1;
    }
    else if (kind == Duel)
    {
        team.camp = 3 - found->teams[0].camp;
    }
    found->teams.push_back(team);
    found->names.push_back(account.data["game"]["player_info"]["roleName"].ToText());
    const int number = found->number;
    const bool isWaiting = found->teams.size() < GetMost(level) && CountIdle() > 0;
    if (!isWaiting)
    {
        Begin(number);
    }
    else if (found->teams.size() == 1)
    {
        outside.later(patience, [this, number] { Begin(number); });
    }
    return Reply(Json::Object({{"isWaiting", isWaiting}}));
}

void ServedBattles::Begin(int number)
{
    const auto found = std::ranges::find(gatherings, number, &Gathering::number);
    if (found == gatherings.end())
    {
        return;
    }
    Gathering gathering = *found;
    gatherings.erase(found);
    const bool isDuel = GetKind(gathering.level) == Duel;
    const Json boss = accounts.FindRow("map_team", gathering.level["id"])["enemyIds"].At(0).At(0);
    std::map<int, int> camps;
    for (const ServedFight::Team& team : gathering.teams)
    {
        camps[team.uid] = team.camp;
    }
    if (gathering.teams.size() == 1)
    {
        const Accounts::Account account = accounts.Get(gathering.teams[0].uid);
        gathering.teams.push_back(GetRival(account, isDuel ? 3 - gathering.teams[0].camp : 1));
        gathering.names.push_back(account.data["game"]["user_arena2"]["enemy"]["name"].ToText());
    }
    Json players = Json::Array();
    for (size_t i = 0; i < gathering.teams.size(); ++i)
    {
        const ServedFight::Team& team = gathering.teams[i];
        players.Append(
            Json::Object({{"uid", team.uid}, {"camp", team.camp}, {"roleName", gathering.names[i]}}));
    }
    const auto ended = [this, isDuel, camps](int uid, int winner)
    {
        const char* const route = isDuel ? "onRankMatchEvent" : "onTeamMissionEvent";
        const Json message =
            Json::Object({{"eventType", isDuel ? 1 : 7}, {"isWon", winner == camps.at(uid)}});
        const std::lock_guard lock(resultsMutex);
        results[uid] = {route, message.Write()};
        outside.push(uid, route, message);
    };
    BattleRoom::Options options{.ended = ended};
    for (const ServedFight::Team& team : gathering.teams)
    {
        (team.isAutomatic ? options.others : options.players).push_back(team.uid);
    }
    Battle& battle =
        Open(gathering.level, MakeFight(gathering.teams, isDuel ? 0 : boss.AsInt()), std::move(options));
    battle.told = Json::Object({{"eventType", 1},
                                {"areaId", battle.room->GetId()},
                                {"missionId", gathering.level["id"]},
                                {"players", players}});
    for (const auto& [uid, camp] : camps)
    {
        Tell(battle, uid);
    }
}

void ServedBattles::Tell(const Battle& battle, int uid) const
{
    const Json message = battle.told.Clone();
    battle.room->AddPlace(uid, message);
    outside.push(uid, "onBattleEvent", message);
}

Json ServedBattles::Return(const Accounts::Account& account)
{
    if (GetRoom(account.uid) == 0)
    {
        return Refuse("the battle is over");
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
        return Refuse("no boss of an alliance");
    }
    Leave(account.uid);
    ServedFight::Team team = GetTeam(accounts, account);
    team.heroes = Json::Array();
    const auto isOpen = [&](const Battle& battle)
    {
        return battle.level["id"] == level["id"] && !battle.room->IsOver() &&
               battle.room->GetPlayers().size() < MostTeams;
    };
    const auto found = std::ranges::find_if(battles, isOpen);
    BattleRoom& room = *(found != battles.end() ? *found
                                                : Open(level, MakeFight({team}, boss.AsInt()),
                                                       {.players = {team.uid}, .isUnderWay = true}))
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
    const Battle* const battle = FindBattle(account.uid);
    const bool isThere = battle != nullptr && battle->told.IsNull() && !battle->room->IsOver();
    if (isThere)
    {
        ServedFight::Team team = GetTeam(accounts, account);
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
Json ServedBattles::MakeReplay(const Accounts::Account& account)
{
    constexpr int longest = 200'000;
    if (const auto fought = duels.find(account.uid); fought != duels.end())
    {
        return Reply(fought->second);
    }
    ServedFight::Team own = GetTeam(accounts, account);
    own.isAutomatic = true;
    ServedFight fight = MakeFight({own, GetRival(account, 2)}, 0);
    Json report = fight.Describe();
    report.Remove("1");
    for (const auto& [time, records] : fight.Advance(longest).Members())
    {
        report.Set(time, records);
    }
    return Reply(SeenFrom(1, report));
}

} // namespace Tools
