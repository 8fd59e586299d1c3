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

// Of snakes and spirals.
constexpr float Radius = 2;
constexpr float Cycle = 2.0f / 30; // the share of the way that one round takes
constexpr float DampingStartAt = 0.5f;

constexpr float ArcBack = 3; // how far an arc swings back before it goes
constexpr float BezierHigh = 6;
constexpr float BezierMiddle = 0.05f;

float Damp(float t)
{
    return t < DampingStartAt ? 1 : (1 - t) / (1 - DampingStartAt);
}

} // namespace

void BallisticCurve::Reset(Type newType, int explosionFlag, Vector3 newUp)
{
    type = newType;
    up = newUp;
    heightPeak = -1;
    if (type == Type::Arc)
    {
        arc = {};
        arc.x = Random::Range(3.0f, 10.0f);
        arc.y = Random::Range(1.0f, 10.0f);
        arc.percent = Random::Range(0.25f, 0.4f);
        const float side = Random::Range(-1.0f, 1.0f);
        arc.x *= side > 0.3f ? 1.0f : side < -0.3f ? -1.0f : 0.0f;
    }
    else if (type == Type::Bezier)
    {
        rotate = Random::Range(0, 2) == 1 ? Random::Range(-80.0f, -60.0f) : Random::Range(60.0f, 80.0f);
    }
    else if (type == Type::BezierPower3)
    {
        const int turn = 80 * explosionFlag;
        rotate = static_cast<float>(turn >= 136 && turn <= 224 ? turn + 90 : turn);
    }
}

Vector3 BallisticCurve::PointAt(float t, float range)
{
    const float angle = 2 * Engine::Pi * t / Cycle;
    switch (type)
    {
    case Type::Parabolic:
        if (heightPeak < 0)
        {
            heightPeak = std::clamp(range / 1.2f, 3.0f, 8.0f);
        }
        return {0, (1.2f * t - 1.2f * t * t) * heightPeak, range * t};
    case Type::Arc:
        return PointOfArc(t, range);
    case Type::Snake:
        return {std::sin(angle) * Radius * Damp(t), 0, range * t};
    case Type::Spiral:
        return {std::sin(angle) * Radius * Damp(t), std::cos(angle) * Radius * Damp(t), range * t};
    case Type::Bezier:
        return PointOfBezier(std::min(t, 1.0f), range);
    case Type::BezierPower3:
        return PointOfBezierPower3(std::min(t, 1.0f), range);
    default:
        return {0, 0, range * t};
    }
}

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
    const Vector3 first = AngleAxis(rotate, -Forward) * up * (reach * 0.6f) + end * 0.5f;
    const Vector3 second = AngleAxis(-rotate, Forward) * -up * (reach * 0.4f) + end * 0.5f;
    const float s = 1 - t;
    return 3 * s * s * t * first + 3 * s * t * t * second + t * t * t * end;
}

} // namespace LumoAI
