#pragma once

#include "engine/core/Json.h"

namespace Client
{

class AsyncClient;

/// The way to the battle server, for one battle's room: JSON values out, and an end. What comes in goes past
/// it, see AsyncClient.
class BattleLinkClient
{
public:
    BattleLinkClient() = default;
    BattleLinkClient(const BattleLinkClient&) = delete;
    ~BattleLinkClient() { disconnect(); }

    /// `started` runs on the main thread, on a later frame, whether the server was found or not.
    void InitClient(const std::string& host, int port, std::function<void()> started = {});
    /// Dropped while there is no connection.
    void send(const Engine::Json& message);
    void sendRaw(std::string_view text);
    bool IsConnected() const;
    /// See AsyncClient; 0 without a link.
    int GetNumber() const;
    int GetAwaited() const;
    int CountHeard() const;
    /// From any thread; once.
    void disconnect();

private:
    mutable std::mutex mutex;
    std::shared_ptr<AsyncClient> asyncClient;
};

} // namespace Client
