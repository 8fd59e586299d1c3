#pragma once

#include "client/serverbattle/DatagramStream.h"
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

    /// `started` runs once on the network thread, whatever came of it.
    void start(std::function<void()> started);
    /// Dropped while there is no connection.
    void send(std::string_view text);
    void close();

    UdpNetWorkState GetState() const { return netWorkState; }

    /// What the battle server says, on the network thread. Whoever plays its battles sets this.
    static inline std::function<void(std::string body)> HandleProtocolCallBack = [](std::string) {};

private:
    void Receive(std::string_view datagram);

    const std::string host;
    const int port;
    std::atomic<UdpNetWorkState> netWorkState = UdpNetWorkState::CONNECTING;
    std::mutex mutex; // over the stream, and so that datagrams leave in the order of their numbers
    DatagramStream stream;
    Engine::UdpConnection connection;
};

} // namespace Client
