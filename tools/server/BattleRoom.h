#pragma once

#include "client/serverbattle/DatagramStream.h"
#include "engine/core/Json.h"

#include <atomic>
#include <netinet/in.h>
#include <thread>

namespace Tools
{

/// A battle server for one player's team against a boss: it decides the fight on a thread of its own, tells it as
/// records over datagrams, and takes the player's commands.
class BattleRoom
{
public:
    /// `heroes` as the player owns them. `ended` runs on that thread, some seconds after the last record.
    BattleRoom(const std::string& address, int uid, const Engine::Json& heroes, std::function<void()> ended);
    ~BattleRoom();
    BattleRoom(const BattleRoom&) = delete;

    int GetPort() const { return port; }
    const std::string& GetSecretCode() const { return secretCode; }
    static constexpr int Id = 7;

private:
    struct Fighter
    {
        int id;
        float hp;
        float damage;
        int skill; // its normal attack
        int buff;  // what that leaves on whom it hits
        int next;  // attack, in milliseconds of the battle
    };

    void Run();
    void Receive();
    void Hear(const Engine::Json& message);
    void Welcome();
    void Say(const Engine::Json& message);
    void SendDatagram(const std::string& datagram);
    void Advance();
    void Hit(Fighter& from, Fighter& to, int skill, float damage);
    void Record(std::initializer_list<Engine::Json> values);

    const int uid;
    const Engine::Json heroes;
    const std::function<void()> ended;
    std::string secretCode;
    int socket = -1;
    int port = 0;
    sockaddr_in peer = {};
    Client::DatagramStream stream;
    std::chrono::steady_clock::time_point lastSent;
    std::chrono::steady_clock::time_point start; // of the fight
    bool isFighting = false;
    bool isOver = false;
    int time = 0; // since the start, in milliseconds
    int lastRecord = 0;
    Engine::Json records = Engine::Json::Array();
    std::vector<Fighter> fighters; // the boss first
    std::atomic<bool> isEnding = false;
    std::thread thread;
};

} // namespace Tools
