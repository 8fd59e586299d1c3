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

void RepeatedOrders::OnEnter(int uid, bool isBack)
{
    players[uid].entry = isBack ? std::optional(ServerClock::now()) : std::nullopt;
}

/// The order takes about as long as the player's way here, or longer where the line loses something.
void RepeatedOrders::OnEntered(int uid)
{
    constexpr std::chrono::seconds fastestPlayer{1}; // in which nobody orders by hand
    Last& last = players[uid];
    if (const auto entry = std::exchange(last.entry, std::nullopt))
    {
        const auto now = ServerClock::now();
        last.repeatedUntil = now + fastestPlayer + 2 * (now - *entry);
    }
}

std::optional<Json> RepeatedOrders::FindAnswer(int uid, const Connector::Request& order)
{
    if (!order.hasAnswer)
    {
        return std::nullopt; // a notice
    }
    Last& last = players[uid];
    const auto until = std::exchange(last.repeatedUntil, std::nullopt);
    const bool isAtOnce = until && ServerClock::now() < *until;
    return isAtOnce && order.route == last.route && WithoutNumber(order.body) == last.body
               ? Json::Parse(last.answer)
               : std::nullopt;
}

/// Without what it has changed: that comes with the account, which may be newer.
void RepeatedOrders::Keep(int uid, const Connector::Request& order, const Json& answer)
{
    if (order.hasAnswer)
    {
        const Json kept = Json::Object({{"code", answer["code"]}, {"data", answer["data"]}});
        players[uid] = {.route = order.route, .body = WithoutNumber(order.body), .answer = kept.Write()};
    }
}

} // namespace Tools
