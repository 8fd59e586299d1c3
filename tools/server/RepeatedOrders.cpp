#include "tools/server/RepeatedOrders.h"

namespace Tools
{

using Engine::Json;

namespace
{

/// Each time that an order is sent it gets another number.
Json WithoutNumber(const Json& body)
{
    Json order = body.Clone();
    order.Remove("transId");
    return order;
}

} // namespace

void RepeatedOrders::OnReturn(int uid)
{
    players[uid].returned = ServerClock::now();
}

std::optional<Json> RepeatedOrders::FindAnswer(int uid, const Connector::Request& order, double delay)
{
    constexpr double fastestPlayer = 1; // seconds, in which nobody orders by hand
    if (!order.hasAnswer)
    {
        return std::nullopt; // a notice
    }
    Last& last = players[uid];
    const auto returned = std::exchange(last.returned, std::nullopt);
    const bool isAtOnce = returned && ServerClock::now() - *returned <
                                          std::chrono::duration<double>(
                                              fastestPlayer + delay * 2); // of both that enter the game
    return isAtOnce && order.route == last.route && WithoutNumber(order.body) == last.body
               ? Json::Parse(last.answer)
               : std::nullopt;
}

void RepeatedOrders::Keep(int uid, const Connector::Request& order, const Json& answer)
{
    if (order.hasAnswer)
    {
        players[uid] = {.route = order.route, .body = WithoutNumber(order.body), .answer = answer.Write()};
    }
}

} // namespace Tools
