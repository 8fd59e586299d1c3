/*
 * Opens one TCP connection, keeps its fate in an atomic state and feeds the bytes that arrive to a
 * PackageStream. The constructor decides whether the address can be tried at all; from then on the
 * state moves only through Change(), which tells the listener. processPackage, onReceived and
 * onDisconnect must be set before start(), as they are called without a check.
 */
#include "client/net/session/Transporter.h"

namespace Client
{

Transporter::Transporter(std::string serverHost, int serverPort)
    : host(std::move(serverHost)), port(serverPort)
{
    const bool isUsable = !host.empty() && port > 0 && port <= 0xFFFF;
    netWorkState = isUsable ? NetWorkState::CONNECTING : NetWorkState::ERROR;
}

void Transporter::start(std::function<void()> ended)
{
    if (netWorkState != NetWorkState::CONNECTING)
    {
        ended();
        return;
    }
    using Outcome = Engine::TcpConnection::Outcome;
    // Weak, since the connection is a member and its functions would otherwise keep their own
    // owner alive.
    const auto opened = [self = weak_from_this(), ended = std::move(ended)](Outcome outcome)
    {
        if (const auto transporter = self.lock())
        {
            transporter->isDistrusted = outcome == Outcome::Distrusted; // before anybody hears of the end
            // Only from CONNECTING: when close() was faster, DISCONNECTED stays, and ended finds
            // that state.
            transporter->Change(NetWorkState::CONNECTING,
                                outcome == Outcome::Connected  ? NetWorkState::CONNECTED
                                : outcome == Outcome::TimedOut ? NetWorkState::TIMEOUT
                                                               : NetWorkState::ERROR);
            ended();
        }
    };
    const auto received = [self = weak_from_this()](std::string_view bytes)
    {
        if (const auto transporter = self.lock())
        {
            transporter->onReceived();
            transporter->packages.Feed(bytes, transporter->processPackage);
            using Clock = Engine::NetworkClock;
            // The zero time point means that no package is half received; IsReceiving() relies on
            // it.
            transporter->lastPart = transporter->packages.IsWhole() ? Clock::time_point() : Clock::now();
        }
    };
    const auto lost = [self = weak_from_this()]
    {
        if (const auto transporter = self.lock())
        {
            transporter->onDisconnect();
        }
    };
    connection.Open(host, port, Patience, {opened, received, lost});
}

void Transporter::close()
{
    connection.Close();
    // The state may be either of the two. TIMEOUT and ERROR are left as they are, so the reason of
    // a failure survives the closing.
    if (!Change(NetWorkState::CONNECTED, NetWorkState::DISCONNECTED))
    {
        Change(NetWorkState::CONNECTING, NetWorkState::DISCONNECTED);
    }
}

bool Transporter::Change(NetWorkState from, NetWorkState to)
{
    if (!netWorkState.compare_exchange_strong(from, to))
    {
        return false;
    }
    // Held during the call, which is how SetStateListener() waits for it to finish. A listener
    // must therefore not set another one or change the state itself: the mutex cannot be locked
    // twice by one thread.
    const std::lock_guard lock(mutex);
    if (stateListener)
    {
        stateListener(to);
    }
    return true;
}

bool Transporter::IsReceiving() const
{
    constexpr std::chrono::seconds pause{5}; // on a bad line
    const auto last = lastPart.load();
    return netWorkState == NetWorkState::CONNECTED && last != Engine::NetworkClock::time_point() &&
           Engine::NetworkClock::now() - last < pause;
}

void Transporter::SetStateListener(std::function<void(NetWorkState)> listener)
{
    const std::lock_guard lock(mutex);
    stateListener = std::move(listener);
}

} // namespace Client
