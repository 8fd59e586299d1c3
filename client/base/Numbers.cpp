/*
 * Rounds, converts and reads numbers. The decimal roundings share Scaled(), which shifts the point
 * to the right, rounds to a whole number and shifts back; they differ only in the rounding they
 * hand in. The two JSON readers go by the value's text and throw through Parsed(), while IntOf()
 * goes by AsNumber() and does not use it.
 */
#include "client/base/Numbers.h"
#include "engine/core/Random.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace Client
{

namespace
{

constexpr std::array<float, 7> PowersOfTen = {1, 10, 100, 1000, 10000, 100000, 1000000};

/// Through whole numbers, in single precision.
template <class Round> float Scaled(float number, int point, Round round)
{
    // `point` counts decimals; at() throws for one over 6, and for a negative one, which turns
    // into a huge index. With 2.75 and 1 the product is 27.5: floor makes it 27 and so 2.7,
    // half-even makes it 28 and so 2.8.
    const float power = PowersOfTen.at(static_cast<size_t>(point));
    return static_cast<float>(Engine::ToLong(round(number * power))) / power;
}

template <class Number> Number Parsed(std::optional<Number> number, const Engine::Json& data)
{
    if (!number)
    {
        throw std::invalid_argument(Engine::Concat("\"", data.ToText(), "\" is no number"));
    }
    return *number;
}

} // namespace

float Numbers::FormatFloat(float number, int point)
{
    return Scaled(number, point, [](float value) { return std::floor(value); });
}

float Numbers::FormatFloatByRoundMode(float number, int point)
{
    return Scaled(number, point, [](float value) { return Engine::RoundHalfEven(value); });
}

float Numbers::FormatAttributesValue(float currentValue, int format)
{
    if (format == 1)
    {
        return static_cast<float>(Engine::RoundHalfAway(static_cast<double>(currentValue)));
    }
    // Format 2 keeps one decimal, so 0.25 becomes 0.2, as 2.5 goes to the even 2.
    return format >= 2 && format <= 4 ? FormatFloatByRoundMode(currentValue, format - 1) : 0;
}

std::vector<int> Numbers::ConvertFloatArrayToIntArray(const std::vector<float>& values)
{
    std::vector<int> whole;
    whole.reserve(values.size());
    std::transform(values.begin(), values.end(), std::back_inserter(whole), &Engine::ToInt);
    return whole;
}

float Numbers::RandomPOM1()
{
    // Rounding gives 0 or 1, which becomes -1 or +1; exactly 0.5 goes to the even 0 and so to -1.
    return Engine::RoundHalfEven(Engine::Random::Value()) * 2 - 1;
}

float Numbers::ConvertJsondataToFloat(const Engine::Json& data)
{
    return Parsed(Engine::ParseFloat(data.ToText()), data);
}

double Numbers::ConvertJsondataToDouble(const Engine::Json& data)
{
    return Parsed(Engine::ParseDouble(data.ToText()), data);
}

int IntOf(const Engine::Json& value)
{
    return Engine::ToInt(value.AsNumber());
}

} // namespace Client
