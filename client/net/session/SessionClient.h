#pragma once

#include "client/net/session/Transporter.h"
#include "engine/core/Json.h"
#include "engine/core/Object.h"
#include "engine/net/NetworkTimer.h"

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

/// The client's end of one game connection: requests with their answers, notices, and the server's pushes.
/// Used on the main thread, and once: each log-in makes another.
///
/// What is given to it as a function runs on the network thread, and may go there: it must hold nothing of
/// the main thread's, and hand its work over with DoOnMainThread.
class SessionClient : public Engine::Object
{
public:
    using Callback = std::function<void(const Engine::Json&)>;

    /// How long a connection outlives the application's stay in the background.
    static inline std::chrono::milliseconds BackgroundLimit{30'000};

    SessionClient();
    ~SessionClient() override;

    /// Runs `done` at once: the transporter's state is CONNECTING when the address will do.
    void initClient(const std::string& host, int port, const std::function<void()>& done = {});
    Transporter& GetTransporter() const;
    bool IsConnected() const;
    bool IsReceiving() const; // see Transporter
    bool IsReplaced() const;  // see Protocol

    /// `handshaken` hears once: the server's greeting, or null when there is no connection.
    bool connect(Callback handshaken = {}, const Engine::Json& user = Engine::Json::Object());
    /// Throws for a route that is too long. Lost, without a word, while the connection does not work.
    void request(const std::string& route, const Engine::Json& body, Callback callback);
    void notify(const std::string& route, const Engine::Json& body);
    /// Listeners of pushes, to be set before connect().
    void on(const std::string& route, Callback listener);
    void onCommon(Callback listener);

    /// Ends a live connection; nothing happens to one that is not.
    void disconnect();
    /// Ends it in any state, without a word to anybody.
    void Dispose();

    /// After each end of a live connection.
    std::function<void()> disconnected;

private:
    void OnEnterBackground(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnEnterForeground(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void EndOnMainThread();

    /// What goes on other threads.
    struct Link;
    std::shared_ptr<Link> link;
    std::function<void()> lost; // for the network thread: ends a live connection
    uint32_t reqId = 1;
    bool isDisposed = false;
    Engine::NetworkTimer backgroundTimer;
};

} // namespace Client
