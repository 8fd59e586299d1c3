#pragma once

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// Walks the character controller beside it to a point, straight ahead and along what stands in the way.
class Walker : public Component
{
public:
    /// The nearest place to stand on, at most so far from the point.
    static std::optional<Vector3> FindGround(Vector3 point, float maxDistance);

    void GoTo(Vector3 point) { goal = point; }
    void Stop() { goal.reset(); }
    bool IsWalking() const { return goal.has_value(); }

    float speed = 3.5f;

private:
    void OnFixedStep() override;

    std::optional<Vector3> goal;
};

} // namespace Engine
