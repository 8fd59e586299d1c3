/*
 * Walks a node to its goal by one controller move a fixed step, turning it to face the way, until
 * the level distance left is within one step. FindGround() serves to pick a place to stand: it
 * looks straight down at a point and then on widening rings around it, using rays alone.
 */
#include "engine/physics/Walker.h"
#include "engine/core/Describe.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Engine
{

std::optional<Vector3> Walker::FindGround(Vector3 point, float maxDistance)
{
    constexpr int Rings = 4;
    constexpr int Directions = 8;
    constexpr float SteepestUp = 0.7f; // of the ground's normal: 45 degrees
    const auto look = [&](Vector3 place) -> std::optional<Vector3>
    {
        // Starting this far above and looking twice as far down covers the same height on both
        // sides of the place.
        const Vector3 above = place + Vector3(0, maxDistance, 0);
        const auto hit = Physics::Raycast({above, {0, -1, 0}}, 2 * maxDistance);
        return hit && hit->normal.y >= SteepestUp ? std::optional(hit->point) : std::nullopt;
    };
    std::optional<Vector3> best = look(point);
    for (int ring = 1; !best && ring <= Rings; ++ring)
    {
        for (int i = 0; i < Directions; ++i)
        {
            const Vector3 way = FromEuler({0, 360.0f / Directions * static_cast<float>(i), 0}) *
                                Vector3(0, 0, maxDistance * static_cast<float>(ring) / Rings);
            const auto found = look(point + way);
            // Ground on a ring may also lie higher or lower, so its true distance can exceed
            // maxDistance.
            if (found && Distance(*found, point) <= maxDistance &&
                (!best || Distance(*found, point) < Distance(*best, point)))
            {
                best = found;
            }
        }
    }
    return best;
}

void Walker::OnFixedStep()
{
    constexpr float Fall = 5; // metres a second
    auto* const character = Get<CharacterController>();
    if (!goal || character == nullptr)
    {
        return;
    }
    const Vector3 way = *goal - GetNode().GetPosition();
    const Vector3 flat(way.x, 0, way.z);
    const float step = speed * Time::FixedDelta;
    // Stopping within one step avoids overshooting the goal, and leaves a direction to turn to
    // below.
    if (Length(flat) <= step)
    {
        Stop();
        return;
    }
    GetNode().SetRotation(LookRotation(flat));
    // The steady pull down keeps the character on falling ground; a move counts as grounded only
    // while it goes down.
    character->Move(Normalized(flat) * step + Vector3(0, -Fall * Time::FixedDelta, 0));
}

} // namespace Engine

DESCRIBE(Engine::Walker, Engine::Component)
{
    Field("speed", &Self::speed);
    Method("GoTo", &Self::GoTo);
    Method("Stop", &Self::Stop);
    Property("isWalking", &Self::IsWalking);
}
