/*
 * Tells whether a point lies inside a shape on the ground. FindShape looks the type up in one
 * table, which holds both how many numbers the shape needs and the test that it uses. Contains
 * measures the flat distance once and passes it to that test; fans and rectangles also use the
 * centre's rotation.
 */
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

/// A new shape is a line here, with a number of its own.
const EffectRange::Shape* EffectRange::FindShape(BuffEffectRangeType type)
{
    using enum BuffEffectRangeType;
    using Range = const EffectRange&;
    using Centre = const Place&;
    static constexpr Shape shapes[] = {
        {Circle_InSide, 1, [](Range r, Centre, Vector3, float distance) { return distance <= r.first; }},
        {Circle_OutSide, 1, [](Range r, Centre, Vector3, float distance) { return distance >= r.first; }},
        {Annulus, 2,
         [](Range r, Centre, Vector3, float distance)
         { return r.first <= distance && distance <= r.second; }},
        {FanShape, 2,
         [](Range r, Centre c, Vector3 point, float distance) { return r.IsInFan(c, point, distance); }},
        {Rectangle, 2, [](Range r, Centre c, Vector3 point, float) { return r.IsInRectangle(c, point); }},
        {EveryOne, 0, [](Range, Centre, Vector3, float) { return true; }}};
    const auto* const found = std::ranges::find(shapes, type, &Shape::type);
    return found != std::end(shapes) ? found : nullptr;
}

size_t EffectRange::CountNumbers(BuffEffectRangeType type)
{
    // An unknown type needs 0 numbers, so a count that suffices doesn't prove that the shape
    // exists; IsShape tells that.
    const Shape* const shape = FindShape(type);
    return shape != nullptr ? shape->numbers : 0;
}

bool EffectRange::Contains(const Place& centre, Vector3 point) const
{
    const Shape* const shape = FindShape(type);
    return shape != nullptr &&
           shape->contains(*this, centre, point, GroundPlane::DistanceForXZ(centre.position, point));
}

bool EffectRange::IsInFan(const Place& centre, Vector3 point, float distance) const
{
    // The opening angle is split evenly about the axis: 90 degrees reach 45 to each side.
    const Vector3 axis = centre.rotation * (Turn(turn) * Vector3(0, 0, 1));
    return start <= distance && distance <= second &&
           GroundPlane::AngleForXZ(axis, point - centre.position) <= first / 2;
}

/// Behind its near side, and within the right angles at the corners.
bool EffectRange::IsInRectangle(const Place& centre, Vector3 point) const
{
    const Vector3 axis = centre.rotation * (Turn(turn) * Vector3(0, 0, 1));
    // Half the width, to one side. This turns in the other order than the axis does, and the two
    // stay at right angles as long as the centre is rotated about the vertical only.
    const Vector3 side = Turn(turn) * (centre.rotation * Vector3(1, 0, 0)) * (first / 2);
    const Vector3 near = centre.position + axis * start;
    const auto isWithin = [&](Vector3 border)
    { return GroundPlane::AngleForXZ(point - border, near - border) <= 90; };
    // With width 4, length 10 and start 1 it reaches 2 to each side and from 1 to 11 ahead. An
    // angle over 90 degrees at a border's middle means that the point lies beyond that border.
    return glm::dot(axis, point - near) >= 0 && isWithin(near - side) && isWithin(near + side) &&
           isWithin(near + axis * second);
}

} // namespace TavGamePlay
