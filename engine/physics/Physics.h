#pragma once

#include "engine/core/Ref.h"

namespace Engine
{

class Collider;
class Node;

/// What a ray met first.
struct RayHit
{
    Ref<Collider> collider;
    Vector3 point{0};
    Vector3 normal{0};
    float distance = 0;
};

/// Contacts and rays among the colliders that are on.
class Physics
{
public:
    /// While it is off, triggers report nothing; characters still walk and rays still hit. On when a world
    /// begins.
    static void SetStepping(bool stepping);
    static bool IsStepping();

    /// Every layer but the one that rays ignore.
    static constexpr uint32_t DefaultLayers = ~(1u << 2);

    /// The nearest solid collider on those layers (bit n stands for layer n).
    static std::optional<RayHit> Raycast(const Ray& ray,
                                         float maxDistance = std::numeric_limits<float>::infinity(),
                                         uint32_t layers = DefaultLayers);
    /// A pointer went down along this ray: the components on the node of the collider that it meets get
    /// OnPointerDown. Null when it meets none.
    static Node* Press(const Ray& ray, uint32_t layers = DefaultLayers);
};

} // namespace Engine
