/*
 * Checks a text's length before parsing it, and the depth of what came out before handing it on.
 */
#include "tools/server/ReadOrder.h"

namespace Tools
{

using Engine::Json;

namespace
{

constexpr size_t Longest = 2 * 1024 * 1024; // bytes: reports of long fights have some hundred thousand
constexpr int Deepest = 16;

bool IsFlat(const Json& value, int levels)
{
    const size_t size = value.Size();
    for (size_t i = 0; i < size; ++i)
    {
        // With one level left, [1] passes, but [[1]] fails at its inner list.
        if (levels == 0 || !IsFlat(value.At(i), levels - 1))
        {
            return false;
        }
    }
    return true;
}

} // namespace

std::optional<Json> ReadOrder(std::string_view text)
{
    auto order = text.size() <= Longest ? Json::Parse(text) : std::nullopt;
    return order && IsFlat(*order, Deepest) ? order : std::nullopt;
}

} // namespace Tools
