/*
 * Makes and reads curves that are lists of keys ordered by time. A lookup finds the two keys
 * around a time and blends them with a cubic Hermite polynomial.
 */
#include "engine/core/Curve.h"
#include "engine/core/Describe.h"

namespace Engine
{

Curve Curve::Line(float from, float to, float seconds)
{
    // Without a positive duration the slope is 0, which spares a division by zero.
    const float slope = seconds > 0 ? (to - from) / seconds : 0;
    return {{{0, from, slope, slope}, {seconds, to, slope, slope}}};
}

float Curve::Evaluate(float time) const
{
    // The first key later than time: of keys with equal times the last one counts, and length
    // below is above 0.
    const auto after = std::upper_bound(keys.begin(), keys.end(), time,
                                        [](float wanted, const Key& key) { return wanted < key.time; });
    if (after == keys.begin())
    {
        return keys.empty() ? 0 : keys.front().value;
    }
    const Key& a = after[-1];
    if (after == keys.end())
    {
        return a.value;
    }
    const Key& b = *after;
    const float length = b.time - a.time;
    if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) // a step
    {
        return a.value;
    }
    const float t = (time - a.time) / length;
    const float t2 = t * t;
    const float t3 = t2 * t;
    // Line(0, 10, 2) at time 1 gives 0 + 1.25 + 5 - 1.25 = 5.
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.outTangent +
           (3 * t2 - 2 * t3) * b.value + (t3 - t2) * length * b.inTangent;
}

} // namespace Engine

DESCRIBE(Engine::Curve::Key)
{
    Field("time", &Self::time);
    Field("value", &Self::value);
    Field("inTangent", &Self::inTangent);
    Field("outTangent", &Self::outTangent);
}

DESCRIBE(Engine::Curve)
{
    Field("keys", &Self::keys);
    Method("Evaluate", &Self::Evaluate);
}
