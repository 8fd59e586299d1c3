#include "engine/core/Rounding.h"

namespace Engine
{

namespace
{

template <class T> T ToWhole(double value)
{
    // The limits as reals: the upper one of a long is one more than fits.
    constexpr double low = static_cast<double>(std::numeric_limits<T>::min());
    constexpr double high = static_cast<double>(std::numeric_limits<T>::max());
    if (std::isnan(value))
    {
        return 0;
    }
    if (value <= low)
    {
        return std::numeric_limits<T>::min();
    }
    return value >= high ? std::numeric_limits<T>::max() : static_cast<T>(value);
}

template <class T> T HalfEven(T value)
{
    const T floor = std::floor(value);
    const T fraction = value - floor;
    if (fraction != T(0.5))
    {
        return fraction < T(0.5) ? floor : floor + 1;
    }
    return std::fmod(floor, T(2)) == 0 ? floor : floor + 1;
}

/// Scaled up by a power of ten, rounded, scaled down; beyond 15 digits there is nothing to round.
double AtDecimals(double value, int decimals, double (*round)(double))
{
    const double scale = std::pow(10.0, std::clamp(decimals, 0, 15));
    return std::abs(value) < 1e15 / scale ? round(value * scale) / scale : value;
}

} // namespace

int32_t ToInt(double value)
{
    return ToWhole<int32_t>(value);
}

int64_t ToLong(double value)
{
    return ToWhole<int64_t>(value);
}

double RoundHalfEven(double value)
{
    return HalfEven(value);
}

float RoundHalfEven(float value)
{
    return HalfEven(value);
}

double RoundHalfAway(double value)
{
    return std::round(value);
}

double RoundHalfEven(double value, int decimals)
{
    return AtDecimals(value, decimals, &RoundHalfEven);
}

double RoundHalfAway(double value, int decimals)
{
    return AtDecimals(value, decimals, &RoundHalfAway);
}

} // namespace Engine
