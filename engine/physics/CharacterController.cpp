/*
 * Moves an upright capsule by a wished displacement and adds what was possible of it to the node's
 * position. Move() builds a Walk for that one call: it collects nearby solid shapes, then Go()
 * slides sideways, tries to climb if that was blocked, and slides vertically last. Slide() takes
 * short strides and PushOut() undoes the overlap after each. The obstacle list is static and
 * refilled by each Walk, so two of them must not be in use at once.
 */
#include "engine/physics/CharacterController.h"
#include "engine/core/Describe.h"
#include "engine/physics/Bodies.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/scene/Node.h"

#include <glm/geometric.hpp>

namespace Engine
{

/// One move among the solid colliders near it.
class CharacterController::Walk
{
public:
    Walk(const CharacterController& controller, Vector3 displacement);

    Vector3 Go(Vector3 displacement);
    bool IsGrounded() const { return isGrounded; }

private:
    void CollectObstacles(const Bounds& reach);
    /// In strides short enough to pass through nothing; false when something stood in the way.
    bool Slide(Vector3 way);
    bool PushOut(bool isFalling);
    void ClimbStep(Vector3 start, Vector3 way);

    Capsule body;
    float stepOffset;
    float leastFlat; // of ground that can be walked on
    bool isGrounded = false;
    static inline std::vector<Shape> obstacles; // of one move at a time; kept for its memory
};

CharacterController::Walk::Walk(const CharacterController& controller, Vector3 displacement)
    : body(std::get<Capsule>(controller.GetShape())), stepOffset(std::max(controller.stepOffset, 0.0f)),
      leastFlat(std::cos(controller.slopeLimit * Radians))
{
    Bounds reach = GetBounds(body).Grown(displacement);
    // ClimbStep() rises this far above the path, so what hangs there has to be collected too.
    reach.max.y += stepOffset;
    CollectObstacles(reach);
}

void CharacterController::Walk::CollectObstacles(const Bounds& reach)
{
    obstacles.clear();
    for (Bodies::Body& other : Bodies::All())
    {
        if (other.IsTrigger() || (other.isOfCharacter && other.placeVersion != 0))
        {
            continue;
        }
        other.Follow();
        if (!other.isOfCharacter && reach.Touches(other.bounds))
        {
            obstacles.push_back(other.shape);
        }
    }
}

Vector3 CharacterController::Walk::Go(Vector3 displacement)
{
    const Vector3 start = body.from;
    if (obstacles.empty())
    {
        return displacement;
    }
    const Vector3 aside(displacement.x, 0, displacement.z);
    if (!Slide(aside) && stepOffset > 0)
    {
        ClimbStep(start, aside);
    }
    Slide({0, displacement.y, 0});
    return body.from - start;
}

bool CharacterController::Walk::Slide(Vector3 way)
{
    const float length = glm::length(way);
    const float stride = std::max(body.radius / 2, 0.01f);
    // With a radius of 0.5 the stride is 0.25, so a way of 1 takes 4 + 1 strides of 0.2. The inner
    // limit keeps the cast to int in range, the outer one bounds the work.
    const int count = std::clamp(static_cast<int>(std::min(length / stride, 1e6f)) + 1, 1, 1000);
    bool isFree = true;
    for (int i = 0; i < count; ++i)
    {
        body.from += way / static_cast<float>(count);
        body.to += way / static_cast<float>(count);
        // PushOut() stands first in the condition, or it would be skipped once something had
        // blocked the way.
        isFree = PushOut(way.y < 0) && isFree;
    }
    return isFree;
}

bool CharacterController::Walk::PushOut(bool isFalling)
{
    bool isFree = true;
    // Leaving one obstacle can press the body into another, so the rounds go on until one finds
    // nothing, four at most.
    for (int round = 0; round < 4; ++round)
    {
        bool isClear = true;
        for (const Shape& obstacle : obstacles)
        {
            const auto push = FindPush(body, obstacle);
            if (!push || push->depth < 1e-5f)
            {
                continue;
            }
            isClear = false;
            Vector3 way = push->direction;
            // The edge of a ledge is ground too, or nobody could step onto it bit by bit.
            const float foot = std::min(body.from.y, body.to.y) - body.radius;
            // The lift is depth / way.y, which the 0.05 keeps bounded: a depth of 0.1 on a slope
            // of 45 degrees lifts by 0.14. Contacts higher than a step above the foot push aside
            // instead.
            if (push->flatness >= leastFlat && way.y > 0.05f && push->point.y <= foot + stepOffset + 0.001f)
            {
                // Straight up: who stands on a slope doesn't creep down.
                way = {0, push->depth / way.y, 0};
                isGrounded = isGrounded || isFalling;
            }
            else
            {
                isFree = false;
                const Vector3 aside = Normalized({way.x, 0, way.z});
                // Under a level ceiling nothing of the push points sideways, so its full direction
                // is used.
                way = (aside != Vector3(0) ? aside : way) * push->depth;
            }
            body.from += way;
            body.to += way;
        }
        if (isClear)
        {
            break;
        }
    }
    return isFree;
}

// Tries again from the start: up, along, and down by the height gained. With a step of 0.2 and a
// stepOffset of 0.3 the body sinks by 0.3 but is pushed up to rest at 0.2.
void CharacterController::Walk::ClimbStep(Vector3 start, Vector3 way)
{
    const Capsule blocked = body;
    const Vector3 column = body.to - body.from;
    body.from = start;
    body.to = start + column;
    Slide({0, stepOffset, 0});
    // A ceiling may cut the rise short; going down by more than was gained would sink below the
    // start.
    const float lift = body.from.y - start.y;
    Slide(way);
    Slide({0, -lift, 0});
    const Vector3 reached = body.from - start;
    const Vector3 before = blocked.from - start;
    if (glm::dot(reached, way) <= glm::dot(before, way) + 1e-4f)
    {
        body = blocked; // too high, or nothing gained
    }
}

void CharacterController::Move(Vector3 displacement)
{
    Walk walk(*this, displacement);
    Node& node = GetNode();
    node.SetPosition(node.GetPosition() + walk.Go(displacement));
    isGrounded = walk.IsGrounded();
}

Shape CharacterController::GetShape() const
{
    return PlaceCapsule(GetNode(), center, radius, height);
}

} // namespace Engine

DESCRIBE(Engine::CharacterController, Engine::Collider)
{
    Field("center", &Self::center);
    Field("radius", &Self::radius);
    Field("height", &Self::height);
    Field("stepOffset", &Self::stepOffset);
    Field("slopeLimit", &Self::slopeLimit);
    Property("isGrounded", &Self::IsGrounded);
    Method("Move", &Self::Move);
}
