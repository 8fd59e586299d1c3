#pragma once

#include "tools/server/Accounts.h"
#include "tools/server/BattleRoom.h"

namespace Tools
{

/// The battles that this server decides, and the ways into them. Each has a room of its own. Who starts one
/// waits some seconds for the others, who are asked whether they come. Once nobody is left who may, it
/// begins, if need be with a partner or a rival made up.
class ServedBattles
{
public:
    using Json = Engine::Json;
    struct Outside
    {
        std::function<void(int uid, const std::string& route, const Json& message)> push; // from any thread
        std::function<std::set<int>()> getPlayers; // who are in the game
        std::function<void(double seconds, std::function<void()> work)> later;
    };

    ServedBattles(Accounts& accounts, Outside outside) : accounts(accounts), outside(std::move(outside)) {}

    /// The reply to a request; nothing for any other route.
    std::optional<Json> Answer(std::string_view route, const Accounts::Account& account, const Json& body);
    /// In which the player's battle still goes on; 0 for none.
    int GetRoom(int uid) const;
    /// For a battle that he has won, and need not have seen to its end. Returns whether he is to be told of
    /// it.
    bool PayNow(int uid, bool isOfAllianceAlone = false);
    /// How his last battle went, to a player who may not have heard it: he was away, or the connection has
    /// lost it.
    void RepeatResult(int uid, bool isStillThere);
    /// He has heard it.
    void ForgetResult(int uid);
    void SetFaults(const Faults& faults);
    /// For rooms without threads.
    void GoOn();
    bool IsEmpty() const { return battles.empty(); }
    /// Ends all of them. Whoever has just won is paid before.
    void Close();

    std::string address;    // of the rooms
    bool isStepped = false; // they have no threads

private:
    struct Battle
    {
        Json level;
        Json told; // what its players were told of it; null for an alliance's boss
        bool IsOfAlliance() const { return told.IsNull(); }
        std::unique_ptr<BattleRoom> room;
        int opened = ServerClock::Stamp();
    };
    /// Those who wait for others to come.
    struct Gathering
    {
        int number = 0;
        Json level;
        std::vector<ServedFight::Team> teams = {}; // without heroes: each may choose others until it begins
        std::vector<std::string> names = {};
        std::set<int> asked = {}; // who has not said no

        std::string GetName() const { return names.empty() ? "" : names[0]; }
    };

    Json Start(const Accounts::Account& account, const Json& body);
    bool IsWaiting(int uid, const Json& level, int camp) const;
    void Invite(Gathering& gathering);
    void Decline(int uid, int number);
    void Withdraw(const Gathering& gathering, bool hasBegun) const;
    bool MayGrow(const Gathering& gathering) const;
    void BeginWhereAllCame();
    void Begin(int number);
    void Reward(int uid, const Json& level, bool isWon);
    Json Pay(int uid, const Json& level, bool isWon);
    void PayQuietly(int uid, const Json& level);
    void TellOfFall(int uid, const Json& level);
    Json Enter(const Accounts::Account& account, const Json& level);
    Json Join(const Accounts::Account& account, const Json& heroId);
    Json Return(const Accounts::Account& account);
    Json MakeReplay(const Accounts::Account& account);
    Battle& Open(const Json& level, ServedFight fight, BattleRoom::Options options);
    void Tell(const Battle& battle, int uid) const;
    void Leave(int uid, bool isForGood);
    void StopWaiting(int uid);
    std::set<int> GetAbsent() const;
    void ForgetAbsent();
    void LookAround();
    void Forget();
    const Battle* FindBattle(int uid, bool isOfAlliance = false) const;
    std::set<int> GetIdle() const;
    static ServedFight::Team GetTeam(Accounts& accounts, const Accounts::Account& account);
    ServedFight::Team GetRival(const Accounts::Account& account, int camp) const;
    ServedFight MakeFight(const std::vector<ServedFight::Team>& teams, int boss);

    Accounts& accounts;
    const Outside outside;
    Faults faults;
    std::vector<Gathering> gatherings;
    std::set<int> missing; // who waited, but was not there when we last looked
    std::vector<Battle> battles;
    std::map<int, Json> duels; // the last one of each player, from its records
    int lastNumber = 0;        // of gatherings and rooms
};

} // namespace Tools
