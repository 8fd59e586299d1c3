#pragma once

#include "engine/core/Math.h"

namespace Client
{

/// Distances and directions on the ground: height never counts. Battle results depend on how they round.
struct GroundPlane
{
    using Vector3 = Engine::Vector3;

    /// Cut down to `point` decimals.
    static float DistanceForXZ(Vector3 v1, Vector3 v2, int point = 1);
    /// Looks from v2 towards v1.
    static Engine::Quaternion LookRotationForXZ(Vector3 v1, Vector3 v2);
    static float AngleForXZ(Vector3 v1, Vector3 v2);
    /// Only y is not zero; its sign tells on which side of v1 v2 lies.
    static Vector3 CrossForXZ(Vector3 v1, Vector3 v2);
};

} // namespace Client
