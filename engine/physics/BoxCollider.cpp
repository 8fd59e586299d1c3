/*
 * Turns a box collider's centre and size into a box in the world, and describes both fields.
 */
#include "engine/physics/BoxCollider.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace Engine
{

Shape BoxCollider::GetShape() const
{
    const Node& node = GetNode();
    const Quaternion rotation = node.GetRotation();
    // Half lengths, positive even when mirrored: size 4 with scale -1 gives 2.
    return Box{node.ToWorld(center),
               {rotation * Vector3(1, 0, 0), rotation * Vector3(0, 1, 0), rotation * Vector3(0, 0, 1)},
               glm::abs(size * node.GetScale()) / 2.0f};
}

} // namespace Engine

DESCRIBE(Engine::BoxCollider, Engine::Collider)
{
    Field("center", &Self::center);
    Field("size", &Self::size);
}
