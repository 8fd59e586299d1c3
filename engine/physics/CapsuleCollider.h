#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{

/// A column with round ends. The height includes the ends.
class CapsuleCollider : public Collider
{
public:
    Vector3 center{0};
    float radius = 0.5f;
    float height = 2;
    /// The axis it stands along: 0 is x, 1 is y, 2 is z.
    int direction = 1;

    Shape GetShape() const override;
    Measures GetMeasures() const override
    {
        return {center.x, center.y, center.z, radius, height, float(direction)};
    }
};

/// A capsule of these measures on that node, in the world.
Capsule PlaceCapsule(const Node& node, Vector3 center, float radius, float height, int direction = 1);

} // namespace Engine
