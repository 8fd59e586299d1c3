#pragma once

namespace Engine
{

// A plain cast from a real to a whole number is undefined beyond the range: these saturate, and NaN gives 0.
int32_t ToInt(double value); // truncates toward zero
int64_t ToLong(double value);

// The rules that the game's numbers are rounded by. Choose by name, never std::round or a cast.
double RoundHalfEven(double value);
float RoundHalfEven(float value);
double RoundHalfAway(double value);
double RoundHalfEven(double value, int decimals);
double RoundHalfAway(double value, int decimals);

inline int32_t RoundToInt(double value)
{
    return ToInt(RoundHalfEven(value));
}
inline int32_t FloorToInt(double value)
{
    return ToInt(std::floor(value));
}
inline int32_t CeilToInt(double value)
{
    return ToInt(std::ceil(value));
}

/// A narrower whole number, or nothing when it does not fit.
template <class To, class From> std::optional<To> Narrow(From value)
{
    if (!std::in_range<To>(value))
    {
        return std::nullopt;
    }
    return static_cast<To>(value);
}

/// The nearest value that the narrower type holds.
template <class To, class From> To Saturate(From value)
{
    if (std::cmp_less(value, std::numeric_limits<To>::min()))
    {
        return std::numeric_limits<To>::min();
    }
    if (std::cmp_greater(value, std::numeric_limits<To>::max()))
    {
        return std::numeric_limits<To>::max();
    }
    return static_cast<To>(value);
}

} // namespace Engine
