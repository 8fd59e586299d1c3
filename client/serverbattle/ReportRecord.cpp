/*
 * Reads the places of one JSON record as typed values. The methods that take a place fetch it
 * through Get and pass it to the static converters, which callers can also use on lists nested
 * inside a record. A place or value that does not fit leaves as a JsonError.
 */
#include "client/serverbattle/ReportRecord.h"
#include "engine/core/Text.h"

namespace Client
{

using Engine::Json;
using Engine::JsonError;

Json ReportRecord::Get(size_t place) const
{
    if (!items.IsArray() || place >= items.Size())
    {
        throw JsonError(Engine::Concat("the record has no place ", static_cast<int>(place)));
    }
    return items.At(place);
}

int ReportRecord::ToInt(const Json& value)
{
    return value.AsInt();
}

float ReportRecord::ToFloat(const Json& value)
{
    // NaN stands in for whatever is no number, so the one check below catches that case as well as
    // a value that turned infinite in the narrowing to float.
    const auto number = static_cast<float>(value.AsNumber(std::numeric_limits<double>::quiet_NaN()));
    if (!std::isfinite(number))
    {
        throw JsonError("a number is missing in a record: " + value.ToText().substr(0, 50));
    }
    return number;
}

Json ReportRecord::ToList(const Json& value)
{
    if (!value.IsArray())
    {
        throw JsonError("a list is missing in a record");
    }
    return value;
}

ReportRecord::Ints ReportRecord::ToInts(const Json& value)
{
    Ints numbers;
    for (const Json& item : ToList(value).Items())
    {
        numbers.push_back(ToInt(item));
    }
    return numbers;
}

std::vector<float> ReportRecord::ToFloats(const Json& value)
{
    std::vector<float> numbers;
    for (const Json& item : ToList(value).Items())
    {
        numbers.push_back(ToFloat(item));
    }
    return numbers;
}

Engine::Vector2 ReportRecord::ToPoint(const Json& value, bool isMirrored) const
{
    const Json point = ToList(value);
    // Only x is mirrored: with a mirror of -1, [3, 5] becomes (-3, 5), and unmirrored it stays (3,
    // 5).
    return {ToFloat(point.At(0)) * (isMirrored ? field.mirror : 1), ToFloat(point.At(1))};
}

Engine::Vector2 ReportRecord::GetPoint(size_t place, bool isMirrored) const
{
    return ToPoint(Get(place), isMirrored);
}

} // namespace Client
