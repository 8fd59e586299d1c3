/*
 * Computes where an animated value stands at time t, from a base b, a change c and a duration d.
 * The public methods lead to Run(), which turns t into a share of the duration, asks a curve for
 * the share of the change and scales it. Nothing is kept between calls.
 */
#include "client/base/LumoTween.h"

namespace Client
{

namespace
{

/// From 0 at u = 0 to 1 at u = 1, as it eases in. Easing out is the same backwards, and in-out half of each;
/// there two of the curves have a shape of their own.
using Curve = float (*)(float u, bool isInOut);

float Linear(float u, bool)
{
    return u;
}
float Quad(float u, bool)
{
    return u * u;
}
float Cubic(float u, bool)
{
    return u * u * u;
}
float Quart(float u, bool)
{
    return u * u * u * u;
}
float Quint(float u, bool)
{
    return u * u * u * u * u;
}
float Sine(float u, bool)
{
    return 1 - std::cos(u * Engine::Pi / 2);
}
float Expo(float u, bool)
{
    // The formula gives 1/1024 at u = 0, which would show as a small jump at the start.
    return u == 0 ? 0 : std::exp2(10 * (u - 1));
}
float Circle(float u, bool)
{
    return 1 - std::sqrt(1 - u * u);
}
float Elastic(float u, bool isInOut)
{
    if (u == 0 || u == 1)
    {
        return u;
    }
    const float period = isInOut ? 0.45f : 0.3f;
    // The swing grows towards the end, and the shift by a quarter period puts its peak of exactly
    // 1 at u = 1.
    return -std::exp2(10 * (u - 1)) * std::sin((u - 1 - period / 4) * 2 * Engine::Pi / period);
}
float Back(float u, bool isInOut)
{
    const float overshoot = isInOut ? 1.70158f * 1.525f : 1.70158f;
    // Negative until u reaches about 0.63, so the value first moves away from its goal: -0.088 at
    // u = 0.5.
    return u * u * ((overshoot + 1) * u - overshoot);
}
float Bounce(float u, bool)
{
    // Follows a falling ball backwards in time, each bounce a parabola around `fall`. For u = 0.5,
    // back lies in the second: 0.015625 + 0.75 leaves 0.234375.
    const float back = 1 - u;
    float fall = 0;
    float floor = 0;
    if (back >= 1 / 2.75f)
    {
        const bool isSecond = back < 2 / 2.75f;
        const bool isThird = back < 2.5f / 2.75f;
        fall = (isSecond ? 1.5f : isThird ? 2.25f : 2.625f) / 2.75f;
        floor = isSecond ? 0.75f : isThird ? 0.9375f : 0.984375f;
    }
    return 1 - (7.5625f * (back - fall) * (back - fall) + floor);
}

// Indexed by LumoTween::Type, so the order here must be that of the enum.
constexpr Curve Curves[] = {Linear, Quad, Cubic, Quart, Quint, Sine, Expo, Circle, Elastic, Back, Bounce};

float Run(LumoTween::Type type, LumoTween::Direction direction, float t, float b, float c, float d)
{
    // Without a duration the end is reached at once, and the division below is avoided.
    if (d == 0)
    {
        return b + c;
    }
    const Curve in = Curves[type];
    const float u = t / d;
    float share = 0;
    if (direction == LumoTween::EASEIN)
    {
        // LINEAR is a case of its own: it falls from b + c to b here, and in-out it rises until
        // half time and returns.
        share = type == LumoTween::LINEAR ? 1 - u : in(u, false);
    }
    else if (direction == LumoTween::EASEOUT)
    {
        share = 1 - in(1 - u, false);
    }
    else if (type == LumoTween::LINEAR)
    {
        share = u <= 0.5f ? 2 * u : 2 - 2 * u;
    }
    else
    {
        // Each half runs the curve at double speed and half height. Quad gives 0.125 at u = 0.25
        // and 0.875 at 0.75; the halves meet at 0.5.
        share = u < 0.5f ? in(2 * u, true) / 2 : 1 - in(2 - 2 * u, true) / 2;
    }
    return b + c * share;
}

} // namespace

float LumoTween::TweenRun(Type type, Direction direction, float t, float b, float c, float d, float, float)
{
    // The check keeps the index inside Curves; an unknown type leaves the value at b. Times past d
    // count as d.
    return type < LINEAR || type > BOUNCE ? b : Run(type, direction, std::min(t, d), b, c, d);
}

#define TWEEN(NAME, TYPE)                                                                                    \
    float LumoTween::NAME##EaseIn(float t, float b, float c, float d)                                        \
    {                                                                                                        \
        return Run(TYPE, EASEIN, std::min(t, d), b, c, d);                                                   \
    }                                                                                                        \
    float LumoTween::NAME##EaseOut(float t, float b, float c, float d)                                       \
    {                                                                                                        \
        return Run(TYPE, EASEOUT, std::min(t, d), b, c, d);                                                  \
    }                                                                                                        \
    float LumoTween::NAME##EaseInOut(float t, float b, float c, float d)                                     \
    {                                                                                                        \
        return Run(TYPE, EASEINOUT, std::min(t, d), b, c, d);                                                \
    }

TWEEN(Linear, LINEAR)
TWEEN(Quad, QUAD)
TWEEN(Cubic, CUBIC)
TWEEN(Quart, QUART)
TWEEN(Quint, QUINT)
TWEEN(Sine, SINE)
TWEEN(Expo, EXPO)
TWEEN(Circle, CIRCLE)
TWEEN(Back, BACK)
TWEEN(Bounce, BOUNCE)
#undef TWEEN

float LumoTween::ElasticEaseIn(float t, float b, float c, float d, float, float)
{
    // Written out because of two more parameters, which don't affect the result. t is not held to
    // d here, so the caller keeps it within.
    return Run(ELASTIC, EASEIN, t, b, c, d);
}

float LumoTween::ElasticEaseOut(float t, float b, float c, float d, float, float)
{
    return Run(ELASTIC, EASEOUT, t, b, c, d);
}

float LumoTween::ElasticEaseInOut(float t, float b, float c, float d, float, float)
{
    return Run(ELASTIC, EASEINOUT, t, b, c, d);
}

} // namespace Client
