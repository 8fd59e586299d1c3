#pragma once

#include "client/serverbattle/DatagramStream.h"
#include "tools/server/Faults.h"
#include "tools/server/ServedFight.h"

#include <atomic>
#include <netinet/in.h>
#include <random>
#include <thread>

namespace Tools
{

/// A battle server for one player and one fight: tells him by datagrams what happens, and takes his commands. It
/// has a thread of its own.
class BattleRoom
{
public:
    using Json = Engine::Json;
    struct Options
    {
        std::string address;
        int uid = 0;
        bool isUnderWay = false; // it does not wait until the player has loaded everything
        double speed = 1;        // of its clock
        Faults faults = {};
        std::function<void(int winner)> ended = {}; // on its thread, some seconds after the last record
    };
    BattleRoom(Options options, ServedFight fight);
    ~BattleRoom();
    BattleRoom(const BattleRoom&) = delete;

    static constexpr int Id = 7;
    /// What a client needs to come in: "host", "port" and "secretCode".
    void AddPlace(const Json& message) const;
    int GetUid() const { return options.uid; }
    bool IsOver() const { return isOver; }
    void SetFaults(const Faults& faults);
    void Join(const ServedFight::Team& team);

private:
    using Clock = std::chrono::steady_clock;
    struct Datagram
    {
        std::string bytes;
        sockaddr_in link; // of the client
    };
    /// What is late on purpose, by the moment at which it goes on.
    using Waiting = std::multimap<Clock::time_point, Datagram>;

    void Run();
    std::optional<Datagram> Receive() const;
    void Take(const Datagram& datagram);
    bool Open(const Datagram& datagram);
    bool IsSigned(const Json& message) const;
    void Hear(const Json& message);
    void Say(int action, std::initializer_list<std::pair<std::string_view, Json>> members = {});
    void Send(const std::string& datagram);
    void Write(const Datagram& datagram) const;
    void GoOn();
    /// One datagram, as the weather lets it through: not at all, twice, or later.
    template <class Deliver> void PassOn(const Datagram& datagram, Waiting& waiting, const Deliver& deliver);
    template <class Deliver> static void Flush(Waiting& waiting, const Deliver& deliver);
    int GetTime() const;

    const Options options;
    std::mutex mutex; // over all but the socket
    ServedFight fight;
    Faults faults;
    std::string secretCode;
    int socket = -1;
    sockaddr_in place = {};
    sockaddr_in client = {};
    std::set<in_port_t> formerLinks;
    Client::DatagramStream stream;
    Waiting coming;
    Waiting going;
    std::minstd_rand random{7};
    Clock::time_point lastSent;
    std::optional<Clock::time_point> start;  // of the fight
    std::optional<Clock::time_point> over;   // but the player may not know it yet
    std::optional<Clock::time_point> reward; // when the game server tells that it is over
    std::atomic<bool> isOver = false;
    std::atomic<bool> isEnding = false;
    std::thread thread;
};

} // namespace Tools
