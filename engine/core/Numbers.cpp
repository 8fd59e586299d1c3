#include "engine/core/Numbers.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

#include <charconv>

namespace Engine
{

namespace
{

template <class T> std::string General(T value, int digits)
{
    if (std::isnan(value))
    {
        return "NaN";
    }
    if (std::isinf(value))
    {
        return value > 0 ? "Infinity" : "-Infinity";
    }
    if (value == 0)
    {
        return "0"; // also for -0
    }
    char text[64];
    return {text, std::to_chars(text, text + sizeof(text), value, std::chars_format::general, digits).ptr};
}

template <class T> std::string Whole(T value)
{
    char text[32];
    return {text, std::to_chars(text, text + sizeof(text), value).ptr};
}

/// Of a number that its type can't hold: whether it is too small, not too large.
bool IsTiny(std::string_view text)
{
    const size_t sign = std::min(text.find_first_of("eE"), text.size());
    const std::string_view digits = text.substr(0, sign);
    int64_t exponent = 0;
    if (sign < text.size())
    {
        const std::string_view power = text.substr(sign + 1);
        const bool isSmall = power.starts_with('-');
        const char* start = power.data() + (isSmall || power.starts_with('+') ? 1 : 0);
        if (std::from_chars(start, power.data() + power.size(), exponent).ec != std::errc())
        {
            return isSmall;
        }
        exponent = isSmall ? -exponent : exponent;
    }
    const size_t first = digits.find_first_of("123456789");
    const size_t point = std::min(digits.find('.'), digits.size());
    return first == std::string_view::npos ||
           exponent < static_cast<int64_t>(first) - static_cast<int64_t>(point);
}

template <class T> std::optional<T> Parse(std::string_view text)
{
    text = Trim(text);
    if (text.starts_with('+') && !text.starts_with("+-"))
    {
        text.remove_prefix(1);
    }
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if constexpr (std::is_floating_point_v<T>)
    {
        if (error == std::errc::result_out_of_range && end == text.data() + text.size() && IsTiny(text))
        {
            return T(0);
        }
    }
    if (text.empty() || error != std::errc() || end != text.data() + text.size())
    {
        return std::nullopt;
    }
    return value;
}

} // namespace

std::string ToText(float value)
{
    return General(value, 7);
}

std::string ToText(double value)
{
    return General(value, 15);
}

std::string ToText(int32_t value)
{
    return Whole(value);
}

std::string ToText(uint32_t value)
{
    return Whole(value);
}

std::string ToText(int64_t value)
{
    return Whole(value);
}

std::string ToText(uint64_t value)
{
    return Whole(value);
}

std::string ToText(bool value)
{
    return value ? "True" : "False";
}

std::string ToFixedText(double value, int decimals)
{
    decimals = std::clamp(decimals, 0, 15);
    if (!std::isfinite(value))
    {
        return General(value, 15);
    }
    char text[400];
    const double rounded = RoundHalfAway(value, decimals);
    return {text, std::to_chars(text, text + sizeof(text), rounded == 0 ? 0.0 : rounded,
                                std::chars_format::fixed, decimals)
                      .ptr};
}

double ThroughText(float value)
{
    return std::isfinite(value) ? *ParseDouble(ToText(value)) : static_cast<double>(value);
}

std::optional<int32_t> ParseInt(std::string_view text)
{
    return Parse<int32_t>(text);
}

std::optional<int64_t> ParseLong(std::string_view text)
{
    return Parse<int64_t>(text);
}

std::optional<float> ParseFloat(std::string_view text)
{
    return Parse<float>(text);
}

std::optional<double> ParseDouble(std::string_view text)
{
    return Parse<double>(text);
}

} // namespace Engine
