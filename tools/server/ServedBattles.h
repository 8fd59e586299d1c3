#pragma once

#include "tools/server/Accounts.h"
#include "tools/server/BattleRoom.h"

namespace Tools
{

/// The battles that this server decides, and the ways into them. It has one room.
class ServedBattles
{
public:
    using Json = Engine::Json;
    using Push = std::function<void(const std::string& route, const Json& message)>;

    ServedBattles(Accounts& accounts, Push push) : accounts(accounts), push(std::move(push)) {}

    /// The reply to a request; nothing for any other route.
    std::optional<Json> Answer(std::string_view route, const Accounts::Account& account, const Json& body);
    /// In which the player's battle still goes on; 0 for none.
    int GetRoom(int uid) const;
    void SetFaults(const Faults& faults);

    std::string address; // of the rooms
    double speed = 1;    // of their clocks

private:
    Json Start(const Accounts::Account& account, const Json& level, int camp);
    Json Enter(const Accounts::Account& account, const Json& level);
    Json Join(const Accounts::Account& account, const Json& heroId);
    Json Return(const Accounts::Account& account);
    Json MakeReplay(const Accounts::Account& account);
    void Open(int uid, ServedFight fight, bool isUnderWay, std::function<void(int)> ended);
    static ServedFight::Team GetTeam(Accounts& accounts, const Accounts::Account& account);
    static ServedFight::Team GetRival(const Accounts::Account& account, int camp);
    ServedFight MakeFight(const std::vector<ServedFight::Team>& teams, int boss);

    Accounts& accounts;
    const Push push;
    Faults faults;
    Json opened; // what the player was told of the battle
    std::unique_ptr<BattleRoom> room;
};

} // namespace Tools
