/*
 * Leads the conversation over a Transporter: start() opens it, SendHandshake() greets, and
 * TakeHandshake() installs the route numbers, starts the heartbeat and acknowledges. Only then do
 * send() and TakeData() let messages through. The state moves on by compare-and-exchange, so that
 * a close() from another thread is not undone by a step that was under way. The mutex guards the
 * codec and the handshake callback, which are fetched under it and used after it is released.
 */
#include "client/net/session/Protocol.h"
#include "client/base/Numbers.h"
#include "client/net/session/HandShakeService.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Client
{

using Engine::Json;

Protocol::Protocol(const std::string& host, int port, Owner user)
    : owner(std::move(user)), transporter(std::make_shared<Transporter>(host, port))
{
}

void Protocol::start(const Json& user, Callback handshaken)
{
    // Held weakly: this object owns the transporter, and a shared_ptr in the transporter's
    // functions would be a cycle that frees neither. weak_from_this() is still empty in a
    // constructor, so this wiring has to wait for start().
    transporter->processPackage = [self = weak_from_this()](std::string_view package)
    {
        const auto protocol = self.lock();
        return protocol && protocol->processMessage(package);
    };
    // Not only whole packages: a long one on a slow line takes longer than the heartbeat's patience.
    transporter->onReceived = [self = weak_from_this()]
    {
        if (const auto protocol = self.lock())
        {
            protocol->heartBeat.resetTimeout();
        }
    };
    transporter->onDisconnect = owner.disconnect;
    // The greeting is written here: the user's value may change on this thread.
    const std::string request = HandShakeService::MakeRequest(user).Write();
    transporter->start(
        [self = weak_from_this(), request, handshaken = std::move(handshaken)]
        {
            if (const auto protocol = self.lock())
            {
                protocol->SendHandshake(request, handshaken);
            }
        });
}

void Protocol::SendHandshake(const std::string& request, const Callback& handshaken)
{
    if (transporter->GetState() != NetWorkState::CONNECTED)
    {
        if (handshaken)
        {
            handshaken(nullptr);
        }
        return;
    }
    {
        // Stored before the handshake is sent, so that it is in place when the reply arrives.
        const std::lock_guard lock(mutex);
        handshakeCallback = handshaken;
    }
    auto expected = ProtocolState::start;
    // Fails when close() has come first, and then nothing is sent.
    if (state.compare_exchange_strong(expected, ProtocolState::handshaking))
    {
        transporter->send(PackageProtocol::encode(PackageType::PKG_HANDSHAKE, request));
    }
}

void Protocol::send(const std::string& route, uint32_t id, const Json& data)
{
    // Encoded before the state is looked at, so a route that is too long throws in every state.
    const std::string message = GetMessages()->encode(route, id, data);
    if (state == ProtocolState::working)
    {
        transporter->send(PackageProtocol::encode(PackageType::PKG_DATA, message));
    }
}

void Protocol::close()
{
    // Set first, so that a handshake still being read on the network thread cannot go on to
    // working.
    state = ProtocolState::closed;
    heartBeat.stop();
    transporter->close();
    const std::lock_guard lock(mutex);
    handshakeCallback = nullptr;
}

// Gets each whole package on the network thread. One that does not suit the state is ignored, such
// as data before the handshake is done. A heartbeat from the server needs no case of its own,
// because onReceived has already reset the timeout.
bool Protocol::processMessage(std::string_view bytes)
{
    const Package package = PackageProtocol::decode(bytes);
    switch (package.type)
    {
    case PackageType::PKG_HANDSHAKE:
        if (state == ProtocolState::handshaking)
        {
            TakeHandshake(package.body);
        }
        break;
    case PackageType::PKG_DATA:
        if (state == ProtocolState::working)
        {
            TakeData(package.body);
        }
        break;
    case PackageType::PKG_KICK:
        // Set before the owner hears of the end, so that it can already ask IsReplaced().
        isReplaced = true;
        owner.disconnect();
        break;
    default:
        break;
    }
    return state != ProtocolState::closed;
}

void Protocol::TakeHandshake(std::string_view body)
{
    Callback handshaken;
    Json greeting;
    try
    {
        const Json reply = Json::Parse(body).value_or(nullptr);
        const Json sys = HandShakeService::ReadReply(reply);
        greeting = reply.Has("user") ? reply["user"] : Json::Empty();
        // From 0 to one day. With 0 the interval is below a second, and start() sets no timer.
        const int seconds = std::clamp(IntOf(sys["heartbeat"]), 0, 86'400);
        {
            const std::lock_guard lock(mutex);
            // A new codec instead of a change to the old one: a thread that got the old one from
            // GetMessages() can finish with it undisturbed.
            messages = std::make_shared<MessageProtocol>(sys["dict"]);
            handshaken = std::exchange(handshakeCallback, nullptr);
        }
        heartBeat.start(
            std::chrono::seconds(seconds),
            [way = transporter] { way->send(PackageProtocol::encode(PackageType::PKG_HEARTBEAT)); },
            owner.disconnect);
    }
    catch (const std::exception& error)
    {
        Engine::Log::Error(error.what());
        owner.disconnect();
        return;
    }
    // Sent before the state becomes working, so that send() cannot put data ahead of it.
    transporter->send(PackageProtocol::encode(PackageType::PKG_HANDSHAKE_ACK));
    auto expected = ProtocolState::handshaking; // unless it was closed meanwhile
    if (state.compare_exchange_strong(expected, ProtocolState::working) && handshaken)
    {
        handshaken(greeting);
    }
}

/// What cannot be read is passed over: whoever waits for it gives up in time.
void Protocol::TakeData(std::string_view body)
{
    try
    {
        if (const auto message = GetMessages()->decode(body))
        {
            owner.processMessage(*message);
        }
    }
    catch (const std::exception& error)
    {
        // Only the first damaged message is logged; a run of them would flood the log.
        if (!hasLoggedDamage.exchange(true))
        {
            Engine::Log::Error(Engine::Concat("the game server's message is passed over: ", error.what()));
        }
    }
}

std::shared_ptr<MessageProtocol> Protocol::GetMessages()
{
    const std::lock_guard lock(mutex);
    return messages;
}

} // namespace Client
