/*
 * Connects to a host by trying its addresses in turn, speaks TLS where there are credentials, then
 * reads until the connection ends and writes what is queued. The public methods post their work to
 * a Link, which its pending handlers keep alive. There Open() leads through TryNext() and Greet()
 * to EndAttempt(), and TryOther() goes back for the next address. While notices.opened is set the
 * attempt is undecided; isClosed marks the end and is set from either side, by End() or by
 * Close().
 */
#include "engine/net/TcpConnection.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/net/AnsweringAddresses.h"
#include "engine/net/Credentials.h"
#include "engine/net/HostAddress.h"
#include "engine/net/NetworkClock.h"
#include "engine/net/NetworkThread.h"
#include "engine/net/SecretSocket.h"

#include <asio/write.hpp>
#include <atomic>

namespace Engine
{

using asio::ip::tcp;

/// All of it lives on the network thread, but for the flag.
struct TcpConnection::Link : std::enable_shared_from_this<Link>
{
    void Open(const std::string& wanted, int port, std::chrono::milliseconds patience)
    {
        host = wanted;
        // One deadline for the look-up, the connecting and the greeting of all addresses.
        end = NetworkClock::now() + patience;
        timer.expires_at(end);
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
            servers = {{asio::ip::make_address(*address), static_cast<uint16_t>(port)}};
            TryNext();
            return;
        }
        resolver.async_resolve(host, Concat(port),
                               [self = shared_from_this()](const std::error_code&, const auto& found)
                               {
                                   // A failed look-up gives an empty list, with which TryNext()
                                   // reports the failure.
                                   self->servers.assign(found.begin(), found.end());
                                   const auto known = AnsweringAddresses::Find(self->host);
                                   // The address that last answered for this host goes first; the
                                   // others keep the resolver's order.
                                   std::ranges::stable_partition(
                                       self->servers, [&](const tcp::endpoint& server)
                                       { return known && server.address().to_string() == *known; });
                                   self->TryNext();
                               });
    }

    /// A name can have addresses that lead nowhere from here: each has its share of the patience.
    void TryNext()
    {
        if (isClosed || !notices.opened)
        {
            return;
        }
        if (servers.empty())
        {
            // One refused certificate among the addresses outweighs the plain failures of the
            // others.
            EndAttempt(isDistrusted ? Outcome::Distrusted : Outcome::Failed);
            return;
        }
        const tcp::endpoint server = servers.front();
        servers.pop_front();
        if (const size_t left = servers.size(); left > 0)
        {
            // With 9 seconds left and three addresses, the first gets 9 / 3 = 3. If it fails after
            // 1 second, the second gets 8 / 2 = 4. The last one has no turn of its own and runs
            // until the deadline.
            turn.expires_after((end - NetworkClock::now()) / (left + 1));
            turn.async_wait(
                [self = shared_from_this(), left](const std::error_code& error)
                {
                    // An expiry that was queued before cancel() still comes without an error. If
                    // the list has become shorter since, another address is being tried, and its
                    // socket must stay open.
                    if (!error && self->notices.opened && self->servers.size() == left)
                    {
                        // This makes the pending connect or greeting fail, and its handler goes on
                        // with TryOther().
                        self->CloseSocket();
                    }
                });
        }
        socket.GetSocket().async_connect(server,
                                         [self = shared_from_this(), server](const std::error_code& error)
                                         { error ? self->TryOther() : self->Greet(server); });
    }

    void TryOther()
    {
        turn.cancel();
        if (!isClosed)
        {
            // async_connect() opens a closed socket anew with the protocol of its endpoint, so an
            // IPv6 address may follow an IPv4 one.
            CloseSocket();
            TryNext();
        }
    }

    void Greet(const tcp::endpoint& server)
    {
        // The deadline may have passed while the handler of the connect was waiting in the queue.
        if (isClosed || !notices.opened)
        {
            return;
        }
        // Both ways end here, with TLS and without. An address is remembered after the greeting
        // and not after the mere connect, so one that refuses the greeting isn't preferred next
        // time.
        const auto greeted = [self = shared_from_this(), server](const std::error_code& error)
        {
            if (error)
            {
                self->isDistrusted |= error.category() == asio::error::get_ssl_category() &&
                                      ERR_GET_REASON(error.value()) == SSL_R_CERTIFICATE_VERIFY_FAILED;
                self->TryOther();
                return;
            }
            self->turn.cancel();
            AnsweringAddresses::Remember(self->host, server.address().to_string());
            self->EndAttempt(Outcome::Connected);
        };
        const Credentials credentials = Credentials::Get();
        // Without a certificate of our own there is no greeting, and the connection stays in the
        // open.
        if (credentials.own.empty())
        {
            greeted({});
            return;
        }
        std::error_code error; // what can't be read isn't shown or believed, and the server says no
        context.emplace(asio::ssl::context::tls_client);
        context->set_verify_mode(asio::ssl::verify_peer, error);
        context->add_certificate_authority(asio::buffer(credentials.authorities), error);
        context->use_certificate(asio::buffer(credentials.own), asio::ssl::context::pem, error);
        context->use_private_key(asio::buffer(credentials.own), asio::ssl::context::pem, error);
        socket.Greet(*context, asio::ssl::stream_base::client, greeted, host);
    }

    /// Whatever comes first decides; what comes later finds nobody waiting.
    void EndAttempt(Outcome outcome)
    {
        // Taken out before it is called: a second outcome finds it empty, and TryNext() and the
        // handler of the turn see that the attempt is over.
        const auto opened = std::exchange(notices.opened, nullptr);
        if (isClosed || !opened)
        {
            return;
        }
        timer.cancel();
        if (outcome == Outcome::Connected)
        {
            std::error_code ignored;
            // Turns off Nagle's algorithm, so that small messages don't wait to be gathered into
            // larger packets.
            socket.GetSocket().set_option(tcp::no_delay(true), ignored);
        }
        else
        {
            Shut();
        }
        Guard("connection", [&] { opened(outcome); });
        if (outcome == Outcome::Connected)
        {
            // After the notice, so that nothing is received before `opened` has returned. If that
            // called Close(), Read() sees the flag.
            Read();
        }
    }

    void Read()
    {
        if (isClosed)
        {
            return;
        }
        // Each read asks for the next one once its notice has returned, so the chunk isn't
        // overwritten while it is being looked at. The view given to `received` is good for that
        // call alone. Its bounds are those of the reads, at most 1024 bytes, and not those of the
        // messages that were sent.
        socket.async_read_some(
            asio::buffer(chunk),
            [self = shared_from_this()](const std::error_code& error, size_t size)
            {
                if (error)
                {
                    // The other side's orderly close also arrives as an error, end of file.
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
        // The front of the queue is the text being written, so a size of 1 means that no write was
        // under way. Two at once could mix their bytes, as async_write() may send a text in
        // several pieces.
        if (outgoing.size() == 1)
        {
            Write();
        }
    }

    void Write()
    {
        // The buffer points into the front string, which has to stay where it is until the handler
        // runs. A deque doesn't move its elements on push_back().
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
        // End() and Close() both exchange the flag, and the one that sets it first does the
        // shutting. After Close() `ended` is therefore not called.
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
        // Whatever is still pending finishes with an error, and its handler lets go of the Link.
        resolver.cancel();
        timer.cancel();
        turn.cancel();
        socket.GetSocket().shutdown(tcp::socket::shutdown_both, ignored);
        CloseSocket();
    }

    void CloseSocket()
    {
        std::error_code ignored;
        socket.GetSocket().close(ignored);
    }

    std::optional<asio::ssl::context> context;
    SecretSocket socket{NetworkThread::GetContext()};
    tcp::resolver resolver{NetworkThread::GetContext()};
    using Timer = asio::basic_waitable_timer<NetworkClock, NetworkClock>;
    Timer timer{NetworkThread::GetContext()};
    Timer turn{NetworkThread::GetContext()}; // of one address among several
    std::string host;
    std::deque<tcp::endpoint> servers; // that are still to be tried
    bool isDistrusted = false;         // one of those that were
    NetworkClock::time_point end;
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
    // The notices were stored before this, as the network thread may start at once. Posts run in
    // order, so a Send() that follows Open() reaches the Link after it.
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
                // Close() sets the flag at once, so data that is still in the queue by then is
                // dropped.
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
        // The socket and the timers belong to the network thread. The notices are cleared there
        // too, so that a function isn't destroyed while it runs.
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
