#pragma once

#include "tools/server/Accounts.h"
#include "tools/server/BattleRoom.h"
#include "tools/server/Pace.h"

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
    /// For the battles that he has won, whether or not he has seen their end. How each of his went stands in
    /// his account until his client asks.
    void PayNow(int uid);
    /// What a player's client asks to show him: he has read it then. Nothing for any other route, or a level
    /// that his device decides.
    std::optional<Json> Read(std::string_view route, const Accounts::Account& account, const Json& order);
    /// He may have missed how his battles went: he was away, or the connection has lost it.
    void OnEntered(int uid, bool isBack);
    /// How the one went in whose field he may still be: that ends it. False when there is none.
    bool TellEnd(int uid);
    /// He knows that it is over, or has left it.
    void StopAwaiting(int uid);
    /// An account of a server before this one.
    void TakeOver(int uid);
    void SetFaults(const Faults& faults);
    /// For rooms without threads.
    void GoOn();
    bool IsEmpty() const { return battles.empty(); }
    /// Ends all of them. Whoever has just won is paid before.
    void Close();

    std::string address;    // of the rooms
    bool isStepped = false; // they have no threads, and each goes the same way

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
    void PayAll();
    void Pay(int uid, const Json& level, int camp, int winner);
    void NameUnread(int uid);
    Json Enter(const Accounts::Account& account, const Json& level);
    Json Join(const Accounts::Account& account, const Json& heroId);
    Json Return(const Accounts::Account& account);
    Json MakeReplay(const Accounts::Account& account, const Json& level);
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
    ServedFight MakeFight(const Json& level, const std::vector<ServedFight::Team>& teams, int boss);

    Accounts& accounts;
    const Outside outside;
    Faults faults;
    std::vector<Gathering> gatherings;
    std::set<int> missing; // who waited, but was not there when we last looked
    std::vector<Battle> battles;
    Pace calls{std::chrono::seconds(15), 8}; // for others to come
    std::map<int, Json> duels;               // the last one of each player, from its records
    int lastNumber = 0;                      // of gatherings and rooms
};

} // namespace Tools
