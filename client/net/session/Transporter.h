#pragma once

#include "client/net/session/PackageProtocol.h"
#include "engine/net/NetworkClock.h"
#include "engine/net/TcpConnection.h"

#include <atomic>

namespace Client
{

enum class NetWorkState
{
    CLOSED,
    CONNECTING,
    CONNECTED,
    DISCONNECTED,
    TIMEOUT,
    ERROR
};

/// The way to the game server, once: it is not opened again. Its functions are called on the network thread,
/// the listener on whichever thread changes the state. Held by a shared_ptr.
class Transporter : public std::enable_shared_from_this<Transporter>
{
public:
    static inline std::chrono::milliseconds Patience{8000}; // for the look-up and the connection

    Transporter(std::string host, int port);

    std::function<bool(std::string_view package)> processPackage; // false: no more of them
    std::function<void()> onReceived;                             // anything, before its packages
    std::function<void()> onDisconnect;                           // the server's doing, or a failure

    /// `ended` hears once how the attempt ended, from the state; at once when there can be none.
    void start(std::function<void()> ended);
    void send(std::string package) { connection.Send(std::move(package)); }
    void close();

    NetWorkState GetState() const { return netWorkState; }
    /// True for the one call that takes it from the first state to the second.
    bool Change(NetWorkState from, NetWorkState to);
    /// One listener; none ends it, and waits for a call that is being made.
    void SetStateListener(std::function<void(NetWorkState)> listener);
    /// Whether a part of a package has come, and just now.
    bool IsReceiving() const;
    /// Another server has taken the place of the one that the settings are for.
    bool IsDistrusted() const { return isDistrusted; }

private:
    std::string host;
    int port;
    std::atomic<NetWorkState> netWorkState;
    std::atomic<Engine::NetworkClock::time_point> lastPart; // of a package that isn't whole yet
    std::atomic<bool> isDistrusted = false;
    std::mutex mutex; // over the listener
    std::function<void(NetWorkState)> stateListener;
    PackageStream packages;
    Engine::TcpConnection connection;
};

} // namespace Client
