#pragma once

#include "client/net/DatagramStream.h"
#include "tools/server/Faults.h"
#include "tools/server/ServedFight.h"
#include "tools/server/ServerClock.h"

#include <atomic>
#include <netinet/in.h>
#include <random>
#include <sys/socket.h>
#include <thread>

namespace Tools
{

/// A battle server for one fight: tells its players by datagrams what happens, and takes their commands. It
/// has a thread of its own.
class BattleRoom
{
public:
    using Json = Engine::Json;
    struct Options
    {
        std::string address;
        int id = 0;
        std::vector<int> players = {}; // their uids; others may come by Join()
        std::vector<int> others = {};  // whom nobody is behind: always ready
        bool isUnderWay = false;       // it does not wait until the players have loaded everything
        bool isStepped = false;        // it has no thread, and GoOn() is called instead
        Faults faults = {};
        /// Once there is a winner. On its thread, as the next one.
        std::function<void()> decided = {};
        /// Tells a player, on its thread and some seconds after he has heard of the last blow.
        std::function<void(int uid, int winner)> ended = {};
    };
    BattleRoom(Options options, ServedFight fight);
    ~BattleRoom();
    BattleRoom(const BattleRoom&) = delete;

    int GetId() const { return options.id; }
    /// What a player's client needs to come in: "host", "port" and a "secretCode" of his own.
    void AddPlace(int uid, const Json& message);
    std::vector<int> GetPlayers();
    bool IsOver() const { return isOver; }
    /// Nobody will come back to it.
    bool IsForgotten();
    void SetFaults(const Faults& faults);
    void Join(const ServedFight::Team& team);
    void Leave(int uid);
    /// Who has won, when it is over and this player, who has fought in it, is still to be paid. Else 0.
    int FindResult(int uid);
    void SetPaid(int uid);
    /// All that has happened, as clients replay it.
    Json GetRecords();
    /// Hears what has come, and fights on to the present moment.
    void GoOn();

private:
    using Clock = ServerClock;
    /// To a client, from the address that his datagrams go to: he hears no other.
    struct Link
    {
        sockaddr_in6 peer = {}; // or what IPv4 has in its place; port 0: he isn't there
        alignas(cmsghdr) std::array<char, CMSG_SPACE(sizeof(in6_pktinfo))> own = {};
        size_t ownSize = 0;

        bool IsOpen() const { return peer.sin6_port != 0; }
        bool IsSame(const Link& other) const { return std::memcmp(&peer, &other.peer, sizeof(peer)) == 0; }
    };
    struct Datagram
    {
        std::string bytes = {};
        Link link = {};
    };
    /// What is late on purpose, by the moment at which it goes on.
    using Waiting = std::multimap<Clock::time_point, Datagram>;
    struct Player
    {
        int uid;
        std::string secretCode;
        Link link = {};
        std::set<in_port_t> formerLinks = {};
        Client::DatagramStream stream = {};
        Clock::time_point lastSent = {};
        Clock::time_point lastHeard = {};
        bool isGreeted = false;                       // over this link
        int progress = -1;                            // of loading the field
        Clock::time_point nextCall = {};              // to the others, at the earliest
        std::optional<Clock::time_point> reward = {}; // when he hears how it went
        bool isRewarded = false;
        bool isPaid = false; // once, however often he is told
    };

    void Listen();
    void Run();
    void Handle(const std::optional<Datagram>& received);
    std::optional<Datagram> Receive(int flags = 0) const;
    void Take(const Datagram& datagram);
    Player* Open(const Datagram& datagram);
    bool IsSigned(const Player& player, const Json& message) const;
    Player* Find(int uid);
    void Admit(int uid);
    void Hear(Player& player, const Json& message);
    void Begin();
    void Say(Player& player, int action,
             std::initializer_list<std::pair<std::string_view, Json>> members = {});
    void SayToAll(int action, std::initializer_list<std::pair<std::string_view, Json>> members = {});
    void Send(Player& player, const std::string& datagram);
    void Write(const Datagram& datagram) const;
    void Fight();
    void Reward(Player& player);
    void Repeat();
    /// One datagram, as the weather lets it through: not at all, twice, or later.
    template <class Deliver> void PassOn(const Datagram& datagram, Waiting& waiting, const Deliver& deliver);
    template <class Deliver> static void Flush(Waiting& waiting, const Deliver& deliver);
    int GetTime() const;

    const Options options;
    std::mutex mutex; // over all but the socket
    ServedFight fight;
    Faults faults;
    int socket = -1;
    int port = 0;
    std::vector<Player> players;
    std::set<int> veterans; // who had fighters before they left: some come back
    Waiting coming;
    Waiting going;
    std::minstd_rand random{7};
    Json history;
    const Clock::time_point opened = Clock::now();
    std::optional<Clock::time_point> start; // of the fight
    std::optional<Clock::time_point> over;  // but the players may not know it yet
    std::atomic<bool> isOver = false;
    std::atomic<bool> isEnding = false;
    std::thread thread;
};

} // namespace Tools
