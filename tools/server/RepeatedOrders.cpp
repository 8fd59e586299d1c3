#include "tools/server/RepeatedOrders.h"
#include "client/base/Numbers.h"

namespace Tools
{

namespace
{

constexpr const char* Last = "lastOrder"; // in an account

} // namespace

int RepeatedOrders::GetNumber(const Json& order)
{
    return Client::IntOf(order[order.Has("repeats") ? "repeats" : "transId"]);
}

std::optional<Engine::Json> RepeatedOrders::FindAnswer(const Json& account, const Json& order)
{
    const Json last = account[Last];
    return order.Has("repeats") && last["number"] == Json(GetNumber(order)) ? std::optional(last["answer"])
                                                                            : std::nullopt;
}

/// Without what it has changed: that comes with the account, which may be newer.
void RepeatedOrders::Keep(const Json& account, int number, const Json& answer)
{
    const Json kept = Json::Object({{"code", answer["code"]}, {"data", answer["data"]}});
    Json(account).Set(Last, Json::Object({{"number", number}, {"answer", kept}}));
}

void RepeatedOrders::Forget(const Json& account)
{
    Json(account).Remove(Last);
}

} // namespace Tools
