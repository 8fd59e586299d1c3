#pragma once

#include "tools/server/Connector.h"
#include "tools/server/ServerClock.h"

namespace Tools
{

/// Where the connection ended before an answer came, the client orders the same once more as soon as it is
/// back. What was done is not done again: the answer is.
class RepeatedOrders
{
public:
    /// The player's connection was lost, and he has another one.
    void OnReturn(int uid);
    /// Nothing for an order that is new. The server may let each answer wait for `delay` seconds.
    std::optional<Engine::Json> FindAnswer(int uid, const Connector::Request& order, double delay);
    void Keep(int uid, const Connector::Request& order, const Engine::Json& answer);

private:
    struct Last
    {
        std::string route = {};
        Engine::Json body = {};
        std::string answer = {};
        std::optional<ServerClock::time_point> returned = {}; // until the next order
    };
    std::map<int, Last> players; // by uid
};

} // namespace Tools
