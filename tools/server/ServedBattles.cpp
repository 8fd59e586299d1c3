#include "tools/server/ServedBattles.h"
#include "engine/core/Rounding.h"

namespace Tools
{

using Engine::Json;

namespace
{

constexpr int Rival = 5; // the uid of a player whose heroes fight by themselves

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

} // namespace

std::optional<Json> ServedBattles::Answer(std::string_view route, const Accounts::Account& account, const Json& body)
{
    if (route == "connector.battleHandler.startTeamBattle")
    {
        return Start(account, accounts.FindRow("map_base", body["missionId"]),
                     Engine::ToInt(body["camp"].AsNumber()) == 2 ? 2 : 1);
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
        room.reset();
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

int ServedBattles::GetRoom(int uid) const
{
    return room && !opened.IsNull() && room->GetUid() == uid && !room->IsOver() ? BattleRoom::Id : 0;
}

void ServedBattles::SetFaults(const Faults& wanted)
{
    faults = wanted;
    room ? room->SetFaults(wanted) : void();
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
            hero["cid"] == id ? team.heroes.Append(hero) : void();
        }
    }
    for (const Json& id : game["extra_data"]["artifactFormation"].Items())
    {
        const Json evolution = game["user_artifact"][id.ToText()]["evolution"];
        const Json skill = accounts.FindRow("artifact_item", id)["skill"].At(
            static_cast<size_t>(Engine::ToInt(evolution.AsNumber())));
        skill.IsInt() ? team.skills.push_back(skill.AsInt()) : void();
    }
    return team;
}

ServedFight::Team ServedBattles::GetRival(const Accounts::Account& account, int camp)
{
    return {.uid = Rival,
            .camp = camp,
            .heroes = account.data["game"]["user_arena2"]["enemy"]["heros"],
            .isAutomatic = true};
}

ServedFight ServedBattles::MakeFight(const std::vector<ServedFight::Team>& teams, int boss)
{
    return {teams, boss, [this](const std::string& table, const Json& id) { return accounts.FindRow(table, id); }};
}

void ServedBattles::Open(int uid, ServedFight fight, bool isUnderWay, std::function<void(int)> ended)
{
    room.reset();
    room = std::make_unique<BattleRoom>(BattleRoom::Options{.address = address,
                                                            .uid = uid,
                                                            .isUnderWay = isUnderWay,
                                                            .speed = speed,
                                                            .faults = faults,
                                                            .ended = std::move(ended)},
                                        std::move(fight));
}

/// Against a boss beside another player, or against him, from either side.
Json ServedBattles::Start(const Accounts::Account& account, const Json& level, int camp)
{
    const int kind = Engine::ToInt(level["type"].AsNumber());
    if (kind != TeamLevel && kind != Duel)
    {
        return Refuse("no battle of this server");
    }
    const bool isDuel = kind == Duel;
    const Json boss = accounts.FindRow("map_team", level["id"])["enemyIds"].At(0).At(0);
    const int own = isDuel ? camp : 1;
    const int other = isDuel ? 3 - camp : 1;
    const auto ended = [this, isDuel, own](int winner)
    {
        push(isDuel ? "onRankMatchEvent" : "onTeamMissionEvent",
             Json::Object({{"eventType", isDuel ? 1 : 7}, {"isWon", winner == own}}));
    };
    ServedFight::Team team = GetTeam(accounts, account);
    team.camp = own;
    Open(account.uid, MakeFight({team, GetRival(account, other)}, isDuel ? 0 : boss.AsInt()), false, ended);
    const Json game = account.data["game"];
    const auto describe = [](int uid, int side, const Json& name) {
        return Json::Object({{"uid", uid}, {"camp", side}, {"roleName", name}});
    };
    opened = Json::Object(
        {{"eventType", 1},
         {"areaId", BattleRoom::Id},
         {"missionId", level["id"]},
         {"players", Json::Array({describe(account.uid, own, game["player_info"]["roleName"]),
                                  describe(Rival, other, game["user_arena2"]["enemy"]["name"])})}});
    room->AddPlace(opened);
    push("onBattleEvent", opened);
    return Reply(Json::Object());
}

Json ServedBattles::Return(const Accounts::Account& account)
{
    if (GetRoom(account.uid) == 0)
    {
        return Refuse("the battle is over");
    }
    push("onBattleEvent", opened);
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
    ServedFight::Team team = GetTeam(accounts, account);
    team.heroes = Json::Array();
    Open(account.uid, MakeFight({team}, boss.AsInt()), true, {});
    opened = nullptr;
    const Json place = Json::Object({{"roomId", BattleRoom::Id}});
    room->AddPlace(place);
    return Reply(place);
}

Json ServedBattles::Join(const Accounts::Account& account, const Json& heroId)
{
    const bool isThere = room && opened.IsNull() && room->GetUid() == account.uid && !room->IsOver();
    if (isThere)
    {
        ServedFight::Team team = GetTeam(accounts, account);
        const auto heroes = std::exchange(team.heroes, Json::Array()).Items();
        const auto chosen = std::ranges::find_if(heroes, [&](const Json& hero) { return hero["cid"] == heroId; });
        chosen != heroes.end() ? team.heroes.Append(*chosen) : void();
        room->Join(team);
    }
    return Reply(Json::Object({{"success", isThere ? 1 : 0}}));
}

/// A whole fight against another player, as it has happened.
Json ServedBattles::MakeReplay(const Accounts::Account& account)
{
    constexpr int longest = 200'000;
    ServedFight::Team own = GetTeam(accounts, account);
    own.isAutomatic = true;
    ServedFight fight = MakeFight({own, GetRival(account, 2)}, 0);
    Json report = fight.Describe();
    report.Remove("1");
    for (const auto& [time, records] : fight.Advance(longest).Members())
    {
        report.Set(time, records);
    }
    return Reply(report);
}

} // namespace Tools
