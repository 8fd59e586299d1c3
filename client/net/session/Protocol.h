#pragma once

#include "client/net/session/HeartBeatService.h"
#include "client/net/session/MessageProtocol.h"
#include "client/net/session/Transporter.h"

namespace Client
{

enum class ProtocolState
{
    start = 1,
    handshaking,
    working,
    closed
};

/// What is said on the game connection, from the handshake to the end: it answers packages, keeps the
/// heartbeat and passes on messages. Any thread may use it. Held by a shared_ptr.
class Protocol : public std::enable_shared_from_this<Protocol>
{
public:
    /// Both are called on the network thread.
    struct Owner
    {
        std::function<void(const Message&)> processMessage;
        std::function<void()> disconnect; // it is for the owner to close
    };
    using Callback = std::function<void(const Engine::Json&)>;

    Protocol(const std::string& host, int port, Owner owner);

    /// `handshaken` hears the server's greeting, or null when there is no connection. After a refused
    /// handshake it hears nothing; the connection ends.
    void start(const Engine::Json& user, Callback handshaken);
    /// A request, or a notice for the id 0. Dropped while the connection does not work.
    void send(const std::string& route, uint32_t id, const Engine::Json& data);
    void close();

    Transporter& GetTransporter() const { return *transporter; }
    /// The server has ended it: another log-in has taken its place.
    bool IsReplaced() const { return isReplaced; }

private:
    void SendHandshake(const std::string& request, const Callback& handshaken);
    bool processMessage(std::string_view package);
    void TakeHandshake(std::string_view body);
    void TakeData(std::string_view body);
    std::shared_ptr<MessageProtocol> GetMessages();

    const Owner owner;
    const std::shared_ptr<Transporter> transporter;
    std::atomic<ProtocolState> state = ProtocolState::start;
    HeartBeatService heartBeat;
    std::atomic<bool> hasLoggedDamage = false;
    std::atomic<bool> isReplaced = false;

    std::mutex mutex; // over what follows
    std::shared_ptr<MessageProtocol> messages = std::make_shared<MessageProtocol>();
    Callback handshakeCallback;
};

} // namespace Client
