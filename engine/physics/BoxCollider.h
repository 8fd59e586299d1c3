#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{

/// A box, turned and scaled with its node.
class BoxCollider : public Collider
{
public:
    Vector3 center{0};
    Vector3 size{1};

    Shape GetShape() const override;
    Measures GetMeasures() const override { return {center.x, center.y, center.z, size.x, size.y, size.z}; }
};

} // namespace Engine
