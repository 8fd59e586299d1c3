/*
 * Gives points of a flight path in a frame of its own: z runs ahead to the target at range, x and
 * y lead off the line, and t goes from 0 at the start to 1 at the target. Reset draws the shape
 * and must come before each flight, since PointAt keeps a height and arc offsets between calls.
 * Past 1 the Bezier curves stay at their end, while the others fly on.
 */
#include "client/skills/warheads/BallisticCurve.h"
#include "client/base/GroundPlane.h"
#include "engine/core/Random.h"

namespace LumoAI
{

using Engine::AngleAxis;
using Engine::Random;
using Engine::Vector3;

namespace
{

constexpr Vector3 Forward{0, 0, 1};

constexpr float SwingWay = 30; // metres: what a swing's numbers refer to, and none is wider

constexpr float ArcBack = 3; // how far an arc swings back before it goes
constexpr float BezierHigh = 6;
constexpr float BezierMiddle = 0.05f;

// With a start of 0.6 the width is full up to there, half at 0.8 and zero at 1; beyond that it
// turns negative, to the other side. A start of 1 or more means no damping and avoids dividing by
// zero.
float Damp(float t, float start)
{
    if (t < start || start >= 1)
    {
        return 1;
    }
    // A swing that narrows late does so fast. It must not widen as fast again behind a target that was
    // missed.
    return (1 - t) / (t <= 1 ? 1 - start : std::max(1 - start, 0.5f));
}

} // namespace

void BallisticCurve::Reset(Type newType, int explosionFlag, Vector3 newUp, const Swing& newSwing)
{
    type = newType;
    up = newUp;
    swing = newSwing;
    heightPeak = -1;
    if (type == Type::Arc)
    {
        arc = {};
        arc.x = Random::Range(3.0f, 10.0f);
        arc.y = Random::Range(1.0f, 10.0f);
        arc.percent = Random::Range(0.25f, 0.4f);
        const float side = Random::Range(-1.0f, 1.0f);
        // A side of 0.5 bends right, -0.5 left, and 0.1 gives an arc that only rises.
        arc.x *= side > 0.3f ? 1.0f : side < -0.3f ? -1.0f : 0.0f;
    }
    else if (type == Type::Bezier)
    {
        rotate = Random::Range(0, 2) == 1 ? Random::Range(-80.0f, -60.0f) : Random::Range(60.0f, 80.0f);
    }
    else if (type == Type::BezierPower3)
    {
        // Flag 1 gives 80 degrees, flag 2 gives 160 and is moved to 250, flag 3 gives 240. Angles
        // near 180 would turn up into down.
        const int turn = 80 * explosionFlag;
        rotate = static_cast<float>(turn >= 136 && turn <= 224 ? turn + 90 : turn);
    }
}

Vector3 BallisticCurve::PointAt(float t, float range)
{
    switch (type)
    {
    case Type::Parabolic:
        // Measured once, at the first point, so a changing range does not make the height jump. A
        // range of 6 gives 5, and the path tops out at 0.3 of that, 1.5, when t is 0.5.
        if (heightPeak < 0)
        {
            heightPeak = std::clamp(range / 1.2f, 3.0f, 8.0f);
        }
        return {0, (1.2f * t - 1.2f * t * t) * heightPeak, range * t};
    case Type::Arc:
        return PointOfArc(t, range);
    case Type::Snake:
        return {GetSwing(t).x, 0, range * t};
    case Type::Spiral:
        return GetSwing(t) + Forward * (range * t);
    case Type::Bezier:
        return PointOfBezier(std::min(t, 1.0f), range);
    case Type::BezierPower3:
        return PointOfBezierPower3(std::min(t, 1.0f), range);
    default:
        return {0, 0, range * t};
    }
}

Vector3 BallisticCurve::GetSwing(float t) const
{
    // A CycleRange of 15 makes two full turns by t = 1, whatever the real range. One of 0 gives no
    // finite angle, and the swing is then left out.
    const float angle = 2 * Engine::Pi * t / (swing.CycleRange / SwingWay);
    const float width = std::clamp(swing.Radius, -SwingWay, SwingWay) * Damp(t, swing.DampingStartAt);
    return std::isfinite(angle) && std::isfinite(width)
               ? Vector3(std::sin(angle) * width, std::cos(angle) * width, 0)
               : Vector3(0);
}

// Up to p the path dips to -3 at p / 2 and is back at 0 at p. The last offsets from that stretch
// are kept and shrink to nothing by t = 1.
Vector3 BallisticCurve::PointOfArc(float t, float range)
{
    const float p = arc.percent;
    if (t <= p)
    {
        arc.offsetX = (t - t * t) * arc.x;
        arc.offsetY = (t - t * t) * arc.y;
        const float fromMiddle = t - p / 2;
        return {arc.offsetX, arc.offsetY, ArcBack * 4 / (p * p) * fromMiddle * fromMiddle - ArcBack};
    }
    const float left = (t - 1) / (p - 1);
    return {left * arc.offsetX, left * arc.offsetY, range * (t - p) / (1 - p)};
}

Vector3 BallisticCurve::PointOfBezier(float t, float range) const
{
    const Vector3 end = Forward * range;
    const Vector3 control = end * BezierMiddle + AngleAxis(rotate, -Forward) * up * BezierHigh;
    return 2 * (1 - t) * t * control + t * t * end;
}

Vector3 BallisticCurve::PointOfBezierPower3(float t, float range) const
{
    const Vector3 end = Forward * range;
    const float reach = Client::GroundPlane::DistanceForXZ(Vector3(0), end);
    // Both control points lie halfway along but on opposite sides, 6 and 4 off the line for a
    // reach of 10, which gives an S-shaped path.
    const Vector3 first = AngleAxis(rotate, -Forward) * up * (reach * 0.6f) + end * 0.5f;
    const Vector3 second = AngleAxis(-rotate, Forward) * -up * (reach * 0.4f) + end * 0.5f;
    const float s = 1 - t;
    return 3 * s * s * t * first + 3 * s * t * t * second + t * t * t * end;
}

} // namespace LumoAI
