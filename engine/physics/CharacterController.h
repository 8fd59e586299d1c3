#pragma once

#include "engine/physics/Collider.h"

namespace Engine
{

/// Walks a character: an upright capsule that slides along solid colliders and climbs what is low enough. It
/// starts from where its node stands, so the node may be put elsewhere at any time.
///
/// Characters do not stop each other: colliders on or below a node with a controller are no obstacles. The
/// controller itself touches only static triggers (the volumes of a scene), and rays do not see it:
/// projectiles and taps meet the colliders of the character's model.
class CharacterController : public Collider
{
public:
    Vector3 center{0};
    float radius = 0.5f;
    float height = 2;
    /// Obstacles up to this height are climbed.
    float stepOffset = 0.3f;
    /// In degrees; steeper ground is a wall.
    float slopeLimit = 45;

    void Move(Vector3 displacement);
    /// The last move ended on the ground.
    bool IsGrounded() const { return isGrounded; }

    Shape GetShape() const override;
    Measures GetMeasures() const override { return {center.x, center.y, center.z, radius, height}; }

private:
    class Walk;

    bool isGrounded = false;
};

} // namespace Engine
