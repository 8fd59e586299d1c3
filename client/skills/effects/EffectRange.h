#pragma once

#include "client/records/BuffEnums.h"
#include "engine/core/Math.h"

namespace TavGamePlay
{

/// A shape on the ground with its numbers, as they are at this moment. Distances are cut down to one decimal
/// and bounds count as inside.
struct EffectRange
{
    /// What the shape is laid on: its place, and where it looks.
    struct Place
    {
        Engine::Vector3 position{0};
        Engine::Quaternion rotation{1, 0, 0, 0};
    };

    Client::BuffEffectRangeType type{};
    float first = 0;  // radius, inner radius, opening angle or width
    float second = 0; // outer radius, radius or length
    float turn = 0;   // degrees, of the axis of fans and rectangles
    float start = 0;  // how far from the centre these two begin

    /// The fewest that such a shape needs. With less it reaches nobody.
    static size_t CountNumbers(Client::BuffEffectRangeType type);
    /// False for none, and for a number that this build doesn't know.
    static bool IsShape(Client::BuffEffectRangeType type) { return FindShape(type) != nullptr; }
    bool Contains(const Place& centre, Engine::Vector3 point) const;

private:
    struct Shape
    {
        Client::BuffEffectRangeType type;
        size_t numbers;
        bool (*contains)(const EffectRange& range, const Place& centre, Engine::Vector3 point,
                         float distance);
    };
    static const Shape* FindShape(Client::BuffEffectRangeType type);

    bool IsInFan(const Place& centre, Engine::Vector3 point, float distance) const;
    bool IsInRectangle(const Place& centre, Engine::Vector3 point) const;
};

} // namespace TavGamePlay
