/*
 * Turns attribute numbers, whether from code, table rows or text keys, into checked places in the
 * array, adds bonuses to it, and shows it to scripts as a map from int to float. The overloads for
 * rows and keys end in the one for int, which holds the range check. The script access functions
 * use it too, so a wrong number throws instead of touching other memory.
 */
#include "client/heroes/AttributeArray.h"
#include "engine/core/Convert.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace Client
{

size_t AttributeIndex(int number)
{
    // With 37 attributes, 0 to 36 pass. The sign is tested before the cast, because -1 as a size_t
    // would become a huge index.
    if (number < 0 || number >= static_cast<int>(std::tuple_size_v<AttributeArray>))
    {
        throw std::out_of_range(Engine::Concat("there is no hero attribute ", number));
    }
    return static_cast<size_t>(number);
}

size_t AttributeIndex(double fromRow)
{
    return AttributeIndex(Engine::ToInt(fromRow));
}

size_t AttributeIndex(const std::string& fromKey)
{
    const auto index = Engine::ParseInt(fromKey);
    if (!index)
    {
        throw std::out_of_range(Engine::Concat("\"", fromKey, "\" names no hero attribute"));
    }
    return AttributeIndex(*index);
}

void AddAttributes(AttributeArray& to, const std::vector<std::pair<std::string, float>>& bonus, float factor)
{
    AttributeArray sum = to; // a row with a wrong key changes nothing
    for (const auto& [key, value] : bonus)
    {
        // A factor of 0.5 and a value of 10 add 5. A key that occurs twice is added twice.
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

namespace Engine
{

using Client::AttributeArray;
using Client::AttributeIndex;

Type Conversion<AttributeArray>::GetType()
{
    // Static, because the returned Type keeps a pointer to it.
    static constexpr ContainerAccess access{
        [](const void*) { return std::tuple_size_v<AttributeArray>; },
        [](const void* array) { return To(*static_cast<const AttributeArray*>(array)); },
        nullptr,
        nullptr,
        nullptr,
        nullptr,
        [](const void* array, const Value& number) {
            return Value::OfFloat(
                (*static_cast<const AttributeArray*>(array))[AttributeIndex(number.AsInt())]);
        },
        [](const void*, const Value& number) {
            // Tests the range itself instead of calling AttributeIndex, so that asking for 37
            // answers false and doesn't throw.
            return number.AsInt() >= 0 &&
                   number.AsInt() < static_cast<int>(std::tuple_size_v<AttributeArray>);
        },
        [](void* array, const Value& number, const Value& value)
        { (*static_cast<AttributeArray*>(array))[AttributeIndex(number.AsInt())] = value.AsFloat(); },
        [](void*, const Value&) -> bool
        { throw ConversionError("an attribute can be 0, but it cannot be removed"); }};
    return {Type::Kind::Map, nullptr, &TypeOf<float>(), &TypeOf<int>(), &access};
}

Value Conversion<AttributeArray>::To(const AttributeArray& values)
{
    Value::Map entries;
    for (size_t i = 0; i < values.size(); ++i)
    {
        entries.emplace_back(Value::OfInt(static_cast<int>(i)), Value::OfFloat(values[i]));
    }
    return Value::OfMap(std::move(entries));
}

AttributeArray Conversion<AttributeArray>::From(const Value& value)
{
    const auto& entries = value.AsMap();
    AttributeArray values{};
    // A map with 36 entries is refused, not filled up with 0.
    if (entries.size() != values.size())
    {
        throw ConversionError(Concat("the attributes 0 to ", uint64_t(values.size() - 1), " are wanted, not ",
                                     uint64_t(entries.size()), " values"));
    }
    for (const auto& [number, attribute] : entries)
    {
        // Entries are placed by their key, so their order in the map doesn't matter.
        values[AttributeIndex(number.AsInt())] = attribute.AsFloat();
    }
    return values;
}

} // namespace Engine
