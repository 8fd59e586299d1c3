#pragma once

#include "engine/core/Json.h"

namespace Client
{

class SessionClient;

/// What the server says without being asked: each route has its row of what becomes of it.
class NetWorkEventsListener
{
public:
    /// On each new connection, before it is opened. A message that was held back is dropped.
    static void RegisterListener(SessionClient& client);
    /// The battle is loaded: what waited for that happens now.
    static void ExcuteDelayListener();

private:
    static void OnUpdateCacheEvent(const Engine::Json& message);
};

} // namespace Client
