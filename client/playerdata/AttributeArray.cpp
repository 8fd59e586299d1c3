/*
 * Turns the attribute numbers and text keys of rows into range-checked indexes, and adds bonuses
 * onto attribute arrays.
 */
#include "client/playerdata/AttributeArray.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace Client
{

namespace
{

size_t Check(int index)
{
    // With 37 attributes, 0 to 36 pass, while -1 and 37 throw; the test on the signed value keeps
    // a negative one from becoming a huge size_t.
    if (index < 0 || index >= static_cast<int>(std::tuple_size_v<AttributeArray>))
    {
        throw std::out_of_range(Engine::Concat("there is no hero attribute ", index));
    }
    return static_cast<size_t>(index);
}

} // namespace

size_t AttributeIndex(float fromRow)
{
    return Check(Engine::ToInt(fromRow));
}

size_t AttributeIndex(const std::string& fromKey)
{
    const auto index = Engine::ParseInt(fromKey);
    // Text that does not parse ends here; a parsed "37" fails in Check instead.
    if (!index)
    {
        throw std::out_of_range(Engine::Concat("\"", fromKey, "\" names no hero attribute"));
    }
    return Check(*index);
}

void AddAttributes(AttributeArray& to, const std::vector<std::pair<std::string, float>>& bonus, float factor)
{
    AttributeArray sum = to; // a row with a wrong key changes nothing
    for (const auto& [key, value] : bonus)
    {
        // A key listed twice counts twice: 10 and 10 at factor 0.5 add 10.
        sum[AttributeIndex(key)] += factor * value;
    }
    to = sum;
}

void AddAttributes(AttributeArray& to, const AttributeArray& bonus)
{
    for (size_t i = 0; i < to.size(); ++i)
    {
        to[i] += bonus[i];
    }
}

} // namespace Client
