/*
 * Exchanges texts with the battle server over UDP, leaving their order and repetition to
 * DatagramStream. After start has opened the connection, send packs texts while the state is
 * CONNECTED, and Receive unpacks datagrams, passes their texts to HandleProtocolCallBack and
 * confirms them.
 */
#include "client/serverbattle/AsyncClient.h"
#include "engine/core/Log.h"

namespace Client
{

AsyncClient::AsyncClient(std::string serverHost, int serverPort)
    : host(std::move(serverHost)), port(serverPort)
{
    if (host.empty() || port <= 0 || port > 0xFFFF)
    {
        netWorkState = UdpNetWorkState::ERROR;
    }
}

void AsyncClient::start(std::function<void()> started)
{
    // After a bad address or a close, nothing is opened and the callback runs at once, on the
    // caller's thread.
    if (netWorkState != UdpNetWorkState::CONNECTING)
    {
        started();
        return;
    }
    const auto opened = [self = weak_from_this(), started = std::move(started)](bool ok)
    {
        if (const auto client = self.lock())
        {
            // Only CONNECTING gives way, so a late result cannot revive a link that close has
            // ended.
            auto expected = UdpNetWorkState::CONNECTING;
            client->netWorkState.compare_exchange_strong(expected, ok ? UdpNetWorkState::CONNECTED
                                                                      : UdpNetWorkState::ERROR);
            if (!ok)
            {
                Engine::Log::Error("the battle server cannot be found: " + client->host);
            }
            started();
        }
    };
    const auto received = [self = weak_from_this()](std::string_view datagram)
    {
        if (const auto client = self.lock())
        {
            client->Receive(datagram);
        }
    };
    connection.Open(host, port, {opened, received});
}

void AsyncClient::send(std::string_view text)
{
    if (netWorkState == UdpNetWorkState::CONNECTED)
    {
        const std::lock_guard lock(mutex);
        connection.Send(stream.Pack(text));
    }
}

void AsyncClient::Receive(std::string_view datagram)
{
    std::vector<std::string> texts;
    {
        // Released before the callbacks run: one that calls send would otherwise wait for a mutex
        // that its own thread holds.
        const std::lock_guard lock(mutex);
        texts = stream.Unpack(datagram);
    }
    const bool isAnswered = !texts.empty();
    for (std::string& text : texts)
    {
        HandleProtocolCallBack(std::move(text));
    }
    // Only new texts are confirmed. Answering bare confirmations too would keep both sides
    // answering each other without end.
    if (isAnswered)
    {
        send({});
    }
}

void AsyncClient::close()
{
    netWorkState = UdpNetWorkState::DISCONNECTED;
    connection.Close();
}

} // namespace Client
