#pragma once

#include "client/net/DatagramStream.h"
#include "engine/net/NetworkClock.h"
#include "engine/net/NetworkTimer.h"
#include "engine/net/UdpConnection.h"

#include <atomic>

namespace Client
{

enum class UdpNetWorkState
{
    CLOSED,
    CONNECTING,
    CONNECTED,
    DISCONNECTED,
    TIMEOUT,
    ERROR
};

/// The datagram link to the battle server: one battle's, and any thread's. Held by a shared_ptr.
class AsyncClient : public std::enable_shared_from_this<AsyncClient>
{
public:
    AsyncClient(std::string host, int port);

    /// `started` runs once on the network thread, whatever came of it, or here when nothing can.
    void start(std::function<void()> started);
    /// Dropped while there is no connection.
    void send(std::string_view text);
    void close();

    UdpNetWorkState GetState() const { return netWorkState; }
    /// The number of the oldest text that the server has not confirmed; 0 for none.
    int GetAwaited() const;
    /// So many datagrams have come.
    int CountHeard() const { return heard; }
    /// Another one for each link of the program's run.
    const int Number;

    /// What the battle server says, on the network thread, and over which link. Whoever plays its battles
    /// sets this.
    static inline std::function<void(int link, std::string body)> HandleProtocolCallBack = [](int, auto) {};
    /// Set while nobody keeps up with it: what comes then counts as lost, and will be said again.
    static inline std::atomic<bool> IsFlooded = false;

private:
    void Finish(UdpNetWorkState state, const char* problem);
    void Receive(std::string_view datagram);
    void RepeatUnheard();

    const std::string host;
    const int port;
    std::atomic<UdpNetWorkState> netWorkState = UdpNetWorkState::CONNECTING;
    std::atomic<int> heard = 0;
    std::function<void()> started;
    mutable std::mutex mutex; // over the stream, and so that datagrams leave in the order of their numbers
    DatagramStream stream;
    Engine::NetworkClock::time_point lastSent;
    Engine::UdpConnection connection;
    Engine::NetworkTimer patience;
    Engine::NetworkTimer repeating;
};

} // namespace Client
