#pragma once

#include "engine/core/Json.h"

namespace Tools
{

/// Where the connection ended before an answer came, the client orders the same once more as soon as it is
/// back, and "repeats" names the number that this had the first time. What was done is not done again: the
/// account knows its last order, and the answer.
struct RepeatedOrders
{
    using Json = Engine::Json;

    /// Of an order as its client counts, however often that was sent.
    static int GetNumber(const Json& order);
    /// Nothing for an order that has not been carried out.
    static std::optional<Json> FindAnswer(const Json& account, const Json& order);
    static void Keep(const Json& account, int number, const Json& answer);
    /// Another client of his, or the same started anew, counts from the beginning.
    static void Forget(const Json& account);
};

} // namespace Tools
