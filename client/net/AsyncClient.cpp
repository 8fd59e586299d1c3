/*
 * Keeps one datagram link to the battle server, from the search for it until close. The state
 * leaves CONNECTING once, and whoever changes it through Finish runs the start callback. Once
 * connected, texts go out through the stream, which numbers them, and a timer repeats what stays
 * unconfirmed. Timers, sockets and callers may come from different threads, so the stream and the
 * time of the last sending are used under the mutex.
 */
#include "client/net/AsyncClient.h"
#include "engine/core/Log.h"

namespace Client
{

using namespace std::chrono_literals;

namespace
{

constexpr auto StartTime = 8000ms;  // for finding the server
constexpr auto RepeatTime = 1000ms; // without a sign that our last text has come
constexpr auto CheckTime = 250ms;

int CountLinks()
{
    static std::atomic<int> count = 0;
    // The first link gets 1, which leaves 0 free to mean no link.
    return ++count;
}

} // namespace

AsyncClient::AsyncClient(std::string serverHost, int serverPort)
    : Number(CountLinks()), host(std::move(serverHost)), port(serverPort)
{
    if (host.empty() || port <= 0 || port > 0xFFFF)
    {
        // An unusable address is settled here, so start opens nothing and calls back at once.
        netWorkState = UdpNetWorkState::ERROR;
    }
}

void AsyncClient::start(std::function<void()> callBack)
{
    if (netWorkState != UdpNetWorkState::CONNECTING)
    {
        callBack();
        return;
    }
    started = std::move(callBack);
    // The callbacks hold the client weakly: they neither keep it alive nor touch it once it is
    // gone.
    const auto opened = [self = weak_from_this()](bool ok)
    {
        if (const auto client = self.lock())
        {
            client->Finish(ok ? UdpNetWorkState::CONNECTED : UdpNetWorkState::ERROR,
                           ok ? nullptr : "the battle server cannot be found: ");
        }
    };
    const auto received = [self = weak_from_this()](std::string_view datagram)
    {
        if (const auto client = self.lock())
        {
            client->Receive(datagram);
        }
    };
    const auto isLate = [self = weak_from_this()]
    {
        if (const auto client = self.lock())
        {
            client->Finish(UdpNetWorkState::TIMEOUT, "nobody says where the battle server is: ");
        }
    };
    const auto repeat = [self = weak_from_this()]
    {
        if (const auto client = self.lock())
        {
            client->RepeatUnheard();
        }
    };
    patience.Start(StartTime, isLate);
    repeating.Start(CheckTime, repeat, true);
    connection.Open(host, port, {opened, received});
}

/// The first word counts, of those who look for the server and of the clock.
void AsyncClient::Finish(UdpNetWorkState state, const char* problem)
{
    auto expected = UdpNetWorkState::CONNECTING;
    // Success, failure and the time limit may race. Only the one that still finds CONNECTING goes
    // on, so a limit that runs out after the connection changes nothing.
    const bool isFirst = netWorkState.compare_exchange_strong(expected, state);
    if (isFirst && problem != nullptr)
    {
        Engine::Log::Error(problem + host);
    }
    if (isFirst)
    {
        std::exchange(started, nullptr)();
    }
}

void AsyncClient::send(std::string_view text)
{
    if (netWorkState == UdpNetWorkState::CONNECTED)
    {
        const std::lock_guard lock(mutex);
        connection.Send(stream.Pack(text));
        lastSent = Engine::NetworkClock::now();
    }
}

int AsyncClient::GetAwaited() const
{
    const std::lock_guard lock(mutex);
    return stream.GetAwaited();
}

void AsyncClient::RepeatUnheard()
{
    if (netWorkState != UdpNetWorkState::CONNECTED)
    {
        return;
    }
    const std::lock_guard lock(mutex);
    const auto now = Engine::NetworkClock::now();
    // Looked at every 250 ms, so a repeat leaves about 1000 to 1250 ms after the last sending.
    // Setting lastSent anew makes the next one wait as long.
    if (stream.GetAwaited() != 0 && now - lastSent >= RepeatTime)
    {
        lastSent = now;
        connection.Send(stream.Repeat());
    }
}

void AsyncClient::Receive(std::string_view datagram)
{
    // Counted before the flood check, so that dropped datagrams still show the server is there.
    ++heard;
    if (IsFlooded)
    {
        return;
    }
    DatagramStream::Delivery delivery;
    {
        const std::lock_guard lock(mutex);
        delivery = stream.Unpack(datagram);
        if (delivery.isRepeated) // our answer was lost, not what it says
        {
            connection.Send(stream.Confirm());
        }
    }
    // The lock is released by now: a handler may call send, which takes the same mutex and would
    // otherwise block for good.
    const bool isAnswered = !delivery.texts.empty();
    for (std::string& text : delivery.texts)
    {
        HandleProtocolCallBack(Number, std::move(text));
    }
    if (isAnswered)
    {
        send({});
    }
}

void AsyncClient::close()
{
    // Set first, so that a result still on its way is ignored by Finish and nothing more is sent.
    netWorkState = UdpNetWorkState::DISCONNECTED;
    patience.Stop();
    repeating.Stop();
    connection.Close();
}

} // namespace Client
