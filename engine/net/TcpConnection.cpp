#include "engine/net/TcpConnection.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/net/HostAddress.h"
#include "engine/net/NetworkClock.h"
#include "engine/net/NetworkThread.h"

#include <asio/connect.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>
#include <atomic>

namespace Engine
{

using asio::ip::tcp;

/// All of it lives on the network thread, but for the flag.
struct TcpConnection::Link : std::enable_shared_from_this<Link>
{
    void Open(const std::string& host, int port, std::chrono::milliseconds patience)
    {
        timer.expires_after(patience);
        timer.async_wait(
            [self = shared_from_this()](const std::error_code& error)
            {
                if (!error)
                {
                    self->EndAttempt(Outcome::TimedOut);
                }
            });
        if (const auto address = ReadAddress(host))
        {
            Connect({asio::ip::make_address(*address), static_cast<uint16_t>(port)});
            return;
        }
        resolver.async_resolve(host, Concat(port),
                               [self = shared_from_this()](const std::error_code& error, const auto& found)
                               {
                                   if (error || found.empty())
                                   {
                                       self->EndAttempt(Outcome::Failed);
                                   }
                                   else
                                   {
                                       self->Connect(found.begin()->endpoint());
                                   }
                               });
    }

    void Connect(const tcp::endpoint& server)
    {
        if (isClosed || !notices.opened)
        {
            return;
        }
        socket.async_connect(server, [self = shared_from_this()](const std::error_code& error)
                             { self->EndAttempt(error ? Outcome::Failed : Outcome::Connected); });
    }

    /// Whatever comes first decides; what comes later finds nobody waiting.
    void EndAttempt(Outcome outcome)
    {
        const auto opened = std::exchange(notices.opened, nullptr);
        if (isClosed || !opened)
        {
            return;
        }
        timer.cancel();
        if (outcome == Outcome::Connected)
        {
            std::error_code ignored;
            socket.set_option(tcp::no_delay(true), ignored);
        }
        else
        {
            Shut();
        }
        Guard("connection", [&] { opened(outcome); });
        if (outcome == Outcome::Connected)
        {
            Read();
        }
    }

    void Read()
    {
        if (isClosed)
        {
            return;
        }
        socket.async_read_some(
            asio::buffer(chunk),
            [self = shared_from_this()](const std::error_code& error, size_t size)
            {
                if (error)
                {
                    self->End();
                    return;
                }
                Guard("connection", [&] { self->notices.received({self->chunk.data(), size}); });
                self->Read();
            });
    }

    void Send(std::string data)
    {
        outgoing.push_back(std::move(data));
        if (outgoing.size() == 1)
        {
            Write();
        }
    }

    void Write()
    {
        asio::async_write(socket, asio::buffer(outgoing.front()),
                          [self = shared_from_this()](const std::error_code& error, size_t)
                          {
                              self->outgoing.pop_front();
                              if (!error && !self->outgoing.empty())
                              {
                                  self->Write();
                              } // a broken connection shows on the reading side
                          });
    }

    void End()
    {
        if (!isClosed.exchange(true))
        {
            Shut();
            Guard("connection", notices.ended);
            notices = {};
        }
    }

    void Shut()
    {
        std::error_code ignored;
        resolver.cancel();
        timer.cancel();
        socket.shutdown(tcp::socket::shutdown_both, ignored);
        socket.close(ignored);
    }

    tcp::socket socket{NetworkThread::GetContext()};
    tcp::resolver resolver{NetworkThread::GetContext()};
    asio::basic_waitable_timer<NetworkClock, NetworkClock> timer{NetworkThread::GetContext()};
    Notices notices;
    std::array<char, 1024> chunk;
    std::deque<std::string> outgoing;
    std::atomic<bool> isClosed = false;
};

void TcpConnection::Open(const std::string& host, int port, std::chrono::milliseconds patience,
                         Notices notices)
{
    const auto opened = std::make_shared<Link>();
    opened->notices = std::move(notices);
    {
        const std::lock_guard lock(mutex);
        link = opened;
    }
    NetworkThread::Post([opened, host, port, patience] { opened->Open(host, port, patience); });
}

void TcpConnection::Send(std::string data)
{
    const std::lock_guard lock(mutex);
    if (link)
    {
        NetworkThread::Post(
            [to = link, data = std::move(data)]() mutable
            {
                if (!to->isClosed)
                {
                    to->Send(std::move(data));
                }
            });
    }
}

void TcpConnection::Close()
{
    const std::lock_guard lock(mutex);
    if (link && !link->isClosed.exchange(true))
    {
        NetworkThread::Post(
            [closed = link]
            {
                closed->Shut();
                closed->notices = {};
            });
    }
    link.reset();
}

} // namespace Engine
