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
};

} // namespace Engine
