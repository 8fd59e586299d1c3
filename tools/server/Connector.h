#pragma once

#include "client/net/BodyCipher.h"
#include "engine/core/Json.h"
#include "tools/server/Faults.h"

#include <thread>

namespace Tools
{

class Door;

/// The server's end of the game connections. All of them are served on one thread, on which `answer` runs
/// too.
class Connector
{
public:
    struct Request
    {
        std::string route;
        Engine::Json body;
        bool hasAnswer = false; // else a notice
        int connection = 0;
    };
    /// The reply to a request; what it gives for a notice is dropped.
    using Answer = std::function<Engine::Json(const Request&)>;

    /// std::system_error when the port is taken. Without a door it speaks in the open.
    Connector(const std::string& address, int port, const TavSecurity::BodyCipher& cipher, Answer answer,
              Door* door = nullptr);
    ~Connector();

    /// Seconds between heartbeats that the handshake announces; 0 for none.
    void SetHeartbeat(int seconds);
    void SetFaults(const Faults& faults);
    /// Who is behind a connection. He has no other: one that was his ends.
    void SetPlayer(int connection, int uid);
    /// To everybody who is connected, or to one player.
    void Push(const std::string& route, const Engine::Json& message, std::optional<int> player = {});
    /// On its thread.
    void Later(double seconds, std::function<void()> work);
    void Kick();
    /// Ends all connections without a word.
    void Cut();
    int CountConnections() const;
    /// On its thread. Who hasn't been heard for four heartbeats is away (his lid is closed, say), but may
    /// come back over the same connection.
    bool IsThere(int connection) const;
    /// Waits until all that has come by now is handled.
    void Settle();
    /// Nothing is answered any more.
    void Stop();

private:
    struct State;
    class Connection;
    std::shared_ptr<State> state;
    std::thread thread;
};

} // namespace Tools
