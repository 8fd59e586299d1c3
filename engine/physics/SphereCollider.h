#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{

/// A ball; its radius grows with the largest scale of its node.
class SphereCollider : public Collider
{
public:
    Vector3 center{0};
    float radius = 0.5f;

    Shape GetShape() const override;
    Measures GetMeasures() const override { return {center.x, center.y, center.z, radius}; }
};

} // namespace Engine
