#include "client/skills/effects/EffectRange.h"
#include "client/base/GroundPlane.h"

namespace TavGamePlay
{

using Client::BuffEffectRangeType;
using Client::GroundPlane;
using Engine::Vector3;

namespace
{

Engine::Quaternion Turn(float degrees)
{
    return glm::angleAxis(glm::radians(degrees), Vector3(0, 1, 0));
}

} // namespace

size_t EffectRange::CountNumbers(BuffEffectRangeType type)
{
    switch (type)
    {
    case BuffEffectRangeType::Circle_InSide:
    case BuffEffectRangeType::Circle_OutSide:
        return 1;
    case BuffEffectRangeType::Annulus:
    case BuffEffectRangeType::FanShape:
    case BuffEffectRangeType::Rectangle:
        return 2;
    default:
        return 0;
    }
}

bool EffectRange::Contains(const Place& centre, Vector3 point) const
{
    const float distance = GroundPlane::DistanceForXZ(centre.position, point);
    switch (type)
    {
    case BuffEffectRangeType::Circle_InSide:
        return distance <= first;
    case BuffEffectRangeType::Circle_OutSide:
        return distance >= first;
    case BuffEffectRangeType::Annulus:
        return first <= distance && distance <= second;
    case BuffEffectRangeType::FanShape:
        return IsInFan(centre, point, distance);
    case BuffEffectRangeType::Rectangle:
        return IsInRectangle(centre, point);
    case BuffEffectRangeType::EveryOne:
        return true;
    default:
        return false;
    }
}

bool EffectRange::IsInFan(const Place& centre, Vector3 point, float distance) const
{
    const Vector3 axis = centre.rotation * (Turn(turn) * Vector3(0, 0, 1));
    return start <= distance && distance <= second &&
           GroundPlane::AngleForXZ(axis, point - centre.position) <= first / 2;
}

/// Behind its near side, and within the right angles at the corners.
bool EffectRange::IsInRectangle(const Place& centre, Vector3 point) const
{
    const Vector3 axis = centre.rotation * (Turn(turn) * Vector3(0, 0, 1));
    const Vector3 side = Turn(turn) * (centre.rotation * Vector3(1, 0, 0)) * (first / 2);
    const Vector3 near = centre.position + axis * start;
    const auto isWithin = [&](Vector3 border)
    { return GroundPlane::AngleForXZ(point - border, near - border) <= 90; };
    return glm::dot(axis, point - near) >= 0 && isWithin(near - side) && isWithin(near + side) &&
           isWithin(near + axis * second);
}

} // namespace TavGamePlay
