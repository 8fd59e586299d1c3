/*
 * Measures how long an address takes to answer, and finds the address of a host. Both start by
 * opening a ticket, then post their work to the network thread, and bring the result back through
 * Background::Finish, where the Echo or the caller's function gets it. A Trip sends a ping, or
 * opens a connection where it can't ping, and races that against a timer. Whichever comes first
 * ends the trip.
 */
#include "engine/device/Echo.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/Ref.h"
#include "engine/net/AnsweringAddresses.h"
#include "engine/net/HostAddress.h"
#include "engine/net/NetworkThread.h"

#include <asio/generic/datagram_protocol.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/steady_timer.hpp>
#include <netinet/ip_icmp.h>

namespace Engine
{

using asio::ip::tcp;

namespace
{

/// For what the network thread brings back: whoever ends the game doesn't wait for it.
Background::Ticket OpenLoose()
{
    // The callback has to be made before Open returns the ticket it needs, so it holds a shared
    // place that is filled right afterwards.
    const auto ticket = std::make_shared<Background::Ticket>();
    *ticket = Background::Open([ticket] { Background::Finish(*ticket, nullptr); });
    return *ticket;
}

/// There and back. All of it lives on the network thread.
class Trip : public std::enable_shared_from_this<Trip>
{
public:
    using Done = std::function<void(std::optional<int> milliseconds)>;
    // Also tells whether the trip is over: it is emptied when it is called, so it is called once
    // at most.
    explicit Trip(Done done) : done(std::move(done)) {}

    void Start(const std::string& address)
    {
        std::error_code error;
        // Only a numeric address is understood here. A host name or an empty text ends the trip at
        // once without a time, so names go through Resolve first. The port matters only to the
        // connection.
        const tcp::endpoint target(asio::ip::make_address(address, error), 443);
        if (error)
        {
            std::exchange(done, nullptr)(std::nullopt);
            return;
        }
        // Each handler holds the trip, which has no other owner once Start returns.
        const auto back = [self = shared_from_this()](const std::error_code& problem)
        {
            // A refused connection has been there and back too.
            self->End(!problem || problem == asio::error::connection_refused);
        };
        start = std::chrono::steady_clock::now();
        timer.expires_after(std::chrono::seconds(2));
        // The error is ignored on purpose: when End cancels the timer this still runs, but finds
        // done empty.
        timer.async_wait([self = shared_from_this()](const std::error_code&) { self->End(false); });
        // Only one of the two ways is taken. For the ping it is enough that something can be read;
        // the reply itself isn't looked at.
        SendPing(target) ? ping.async_wait(asio::socket_base::wait_read, back)
                         : connection.async_connect(target, back);
    }

private:
    /// Needs a kernel that lets ordinary users ping.
    bool SendPing(const tcp::endpoint& target)
    {
        const bool isV4 = target.address().is_v4();
        // The other fields can stay zero, as the kernel fills in identifier and checksum for this
        // kind of socket.
        icmphdr request{};
        request.type = isV4 ? ICMP_ECHO : 128;
        std::error_code error;
        ping.open({target.protocol().family(), isV4 ? int(IPPROTO_ICMP) : int(IPPROTO_ICMPV6)}, error);
        if (!error)
        {
            ping.send_to(asio::buffer(&request, sizeof(request)), target, 0, error);
        }
        // False if either opening or sending failed, which makes Start connect instead.
        return !error;
    }

    void End(bool isAnswered)
    {
        // The answer and the timer both end here, and the later one must change nothing.
        if (!done)
        {
            return;
        }
        const auto passed = std::chrono::steady_clock::now() - start;
        // Rounded to the nearest, so 41.6 ms count as 42.
        const auto time = static_cast<int>(std::chrono::round<std::chrono::milliseconds>(passed).count());
        std::exchange(done, nullptr)(isAnswered ? std::optional(time) : std::nullopt);
        std::error_code ignored;
        // Cancelling and closing make the waiting handlers finish, and with them goes their hold
        // on the trip.
        timer.cancel();
        ping.close(ignored);
        connection.close(ignored);
    }

    Done done;
    std::chrono::steady_clock::time_point start;
    asio::steady_timer timer{NetworkThread::GetContext()};
    asio::generic::datagram_protocol::socket ping{NetworkThread::GetContext()};
    tcp::socket connection{NetworkThread::GetContext()};
};

/// Addresses of IPv6 come in brackets, as those of pages have them.
void FindAddress(const std::string& written, const std::function<void(const std::string&)>& found)
{
    const bool isBracketed = written.starts_with('[') && written.ends_with(']');
    const std::string host = isBracketed ? written.substr(1, written.size() - 2) : written;
    // An address already known to answer is preferred, then the text itself if it is an address.
    // Only then is a resolver asked.
    const auto known = AnsweringAddresses::Find(host);
    if (const auto address = known ? known : ReadAddress(host))
    {
        found(*address);
        return;
    }
    const auto resolver = std::make_shared<tcp::resolver>(NetworkThread::GetContext());
    // The handler holds the resolver, which would otherwise be destroyed at the end of this
    // function and give up its search. A failure leaves the list empty and is passed on as an
    // empty text; of several addresses the first is taken.
    resolver->async_resolve(host, "",
                            [resolver, found](const std::error_code&, const tcp::resolver::results_type& all)
                            { found(all.empty() ? "" : all.begin()->endpoint().address().to_string()); });
}

} // namespace

Echo::Echo(const std::string& address)
{
    // The ticket is opened here, before anything is posted. The Ref is tested only when the result
    // is back, since the Echo may be gone by then.
    const auto take = [ticket = OpenLoose(), self = Ref<Echo>(this)](std::optional<int> measured)
    {
        Background::Finish(ticket,
                           [self, measured]
                           {
                               if (self)
                               {
                                   self->time = measured;
                               }
                           });
    };
    // The trip is made on the network thread, because its sockets and timer are used there.
    NetworkThread::Post([address, take] { std::make_shared<Trip>(take)->Start(address); });
}

void Echo::Resolve(const std::string& host, std::function<void(const std::string&)> found)
{
    const auto take = [ticket = OpenLoose(), host, found = std::move(found)](const std::string& address)
    {
        Background::Finish(ticket,
                           [host, address, found]
                           {
                               // The caller's function isn't called when no address was found;
                               // there is only the warning.
                               if (address.empty())
                               {
                                   Log::Warning("no address for " + host);
                                   return;
                               }
                               found(address);
                           });
    };
    NetworkThread::Post([host, take] { FindAddress(host, take); });
}

} // namespace Engine
