/*
 * Exchanges datagrams with one peer through a connected UDP socket. Open(), Send() and Close()
 * post their work to a Link, so it is done on the network thread in the order of the calls. There
 * the host is turned into an address, Connect() ties the socket to it and reports the result, and
 * Receive() renews itself after each datagram. Close() sets isClosed at once, which ends that
 * chain, and the handlers still pending keep the Link alive until they have run.
 */
#include "engine/net/UdpConnection.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/net/AnsweringAddresses.h"
#include "engine/net/HostAddress.h"
#include "engine/net/NetworkThread.h"

#include <asio/ip/udp.hpp>
#include <atomic>

namespace Engine
{

using asio::ip::udp;

/// All of it lives on the network thread, but for the flag.
struct UdpConnection::Link : std::enable_shared_from_this<Link>
{
    void Open(const std::string& host, int port)
    {
        const auto known = AnsweringAddresses::Find(host);
        // An address that answered a TCP connection comes first: UDP itself doesn't show which of
        // several works.
        if (const auto address = known ? known : ReadAddress(host))
        {
            Connect({asio::ip::make_address(*address), static_cast<uint16_t>(port)});
            return;
        }
        resolver.async_resolve(host, Concat(port),
                               [self = shared_from_this()](const std::error_code& error, const auto& found)
                               {
                                   if (!error && !found.empty())
                                   {
                                       // The first one has to do. Connecting a UDP socket sends
                                       // nothing, so it can't tell whether anybody is there.
                                       self->Connect(found.begin()->endpoint());
                                   }
                                   else
                                   {
                                       self->Tell(false);
                                   }
                               });
    }

    void Connect(const udp::endpoint& peer)
    {
        std::error_code error;
        socket.open(peer.protocol(), error);
        if (!error)
        {
            socket.connect(peer, error); // from now on it hears nobody else
        }
        // Before Receive(), so that `opened` comes ahead of the first datagram. If it calls
        // Close(), Receive() sees the flag.
        Tell(!error);
        if (!error)
        {
            Receive();
        }
    }

    void Tell(bool ok)
    {
        if (!isClosed)
        {
            Guard("datagrams", [&] { notices.opened(ok); });
        }
    }

    void Receive()
    {
        if (isClosed)
        {
            return;
        }
        socket.async_receive(
            asio::buffer(datagram),
            [self = shared_from_this()](const std::error_code& error, size_t size)
            {
                // On a socket that isn't open each receive would fail at once, and the chain would
                // go round without end.
                if (self->isClosed || error == asio::error::bad_descriptor)
                {
                    return;
                }
                if (!error) // a peer that is not there yet makes errors, and may still come
                {
                    Guard("datagrams", [&] { self->notices.received({self->datagram.data(), size}); });
                }
                self->Receive();
            });
    }

    udp::socket socket{NetworkThread::GetContext()};
    udp::resolver resolver{NetworkThread::GetContext()};
    Notices notices;
    // A UDP length has 16 bits, so no datagram is too long for this and none is cut off.
    std::array<char, 65'536> datagram;
    std::atomic<bool> isClosed = false;
};

void UdpConnection::Open(const std::string& host, int port, Notices notices)
{
    const auto opened = std::make_shared<Link>();
    opened->notices = std::move(notices);
    {
        const std::lock_guard lock(mutex);
        link = opened;
    }
    NetworkThread::Post([opened, host, port] { opened->Open(host, port); });
}

void UdpConnection::Send(std::string datagram)
{
    const std::lock_guard lock(mutex);
    if (link)
    {
        NetworkThread::Post(
            [to = link, datagram = std::move(datagram)]
            {
                std::error_code ignored;
                // While the host is still being looked up the socket isn't open; the send then
                // fails and the datagram is dropped.
                to->socket.send(asio::buffer(datagram), 0, ignored);
            });
    }
}

void UdpConnection::Close()
{
    const std::lock_guard lock(mutex);
    if (link && !link->isClosed.exchange(true))
    {
        NetworkThread::Post(
            [closed = link]
            {
                std::error_code ignored;
                // Ends a look-up under way, whose handler holds the Link.
                closed->resolver.cancel();
                closed->socket.close(ignored);
                closed->notices = {};
            });
    }
    link.reset();
}

} // namespace Engine
