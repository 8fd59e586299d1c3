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
    /// The player enters the game: through another connection, as his was lost, or anew.
    void OnEnter(int uid, bool isBack);
    /// He has got his account, and whatever he still waits for comes next.
    void OnEntered(int uid);
    /// Nothing for an order that is new.
    std::optional<Engine::Json> FindAnswer(int uid, const Connector::Request& order);
    void Keep(int uid, const Connector::Request& order, const Engine::Json& answer);

private:
    struct Last
    {
        std::string route = {};
        Engine::Json body = {};
        std::string answer = {};
        std::optional<ServerClock::time_point> entry = {};         // until he has entered
        std::optional<ServerClock::time_point> repeatedUntil = {}; // and until the next order
    };
    std::map<int, Last> players; // by uid
};

} // namespace Tools
