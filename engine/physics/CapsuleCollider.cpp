/*
 * Places a capsule in the world as two end points and a thickness, from a node's place, turn and
 * scale.
 */
#include "engine/physics/CapsuleCollider.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace Engine
{

Capsule PlaceCapsule(const Node& node, Vector3 center, float radius, float height, int direction)
{
    const int along = std::clamp(direction, 0, 2);
    const Vector3 scale = glm::abs(node.GetScale());
    // The larger scale of the two axes across it.
    const float thickness = radius * std::max(scale[(along + 1) % 3], scale[(along + 2) % 3]);
    Vector3 reach{0};
    // The height includes the round ends: height 2 and radius 0.5 give 0.5 to each side. A height
    // that is too small leaves a sphere.
    reach[along] = std::max(height * scale[along] / 2 - thickness, 0.0f);
    const Vector3 middle = node.ToWorld(center);
    const Vector3 way = node.GetRotation() * reach;
    return {middle - way, middle + way, thickness};
}

Shape CapsuleCollider::GetShape() const
{
    return PlaceCapsule(GetNode(), center, radius, height, direction);
}

} // namespace Engine

DESCRIBE(Engine::CapsuleCollider, Engine::Collider)
{
    Field("center", &Self::center);
    Field("radius", &Self::radius);
    Field("height", &Self::height);
    Field("direction", &Self::direction);
}
