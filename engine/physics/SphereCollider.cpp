/*
 * Gives a ball as a capsule whose ends coincide, sparing the shape tests a case for it.
 */
#include "engine/physics/SphereCollider.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace Engine
{

Shape SphereCollider::GetShape() const
{
    const Node& node = GetNode();
    // A mirrored node must not turn the radius negative: scale (1, -3, 2) makes 0.5 into 1.5.
    const Vector3 scale = glm::abs(node.GetScale());
    const Vector3 middle = node.ToWorld(center);
    return Capsule{middle, middle, radius * std::max({scale.x, scale.y, scale.z})};
}

} // namespace Engine

DESCRIBE(Engine::SphereCollider, Engine::Collider)
{
    Field("center", &Self::center);
    Field("radius", &Self::radius);
}
