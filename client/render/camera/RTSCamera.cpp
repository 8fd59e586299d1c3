/*
 * Runs a view from above out of a single frame callback. A press first records where it began and
 * may choose a walker, a held button then moves the node, and the result is clamped to the bounds.
 * The right button is looked at last, so an order goes to a walker chosen in the same frame.
 */
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Walker.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Client
{

using Engine::Input;
using Engine::Vector2;
using Engine::Vector3;

/// From above: the left button drags the view and selects a walker, the right one sends it over the ground.
class RTSCamera : public Engine::Component
{
public:
    Engine::Ref<Engine::Camera> Cam;
    Engine::Vector4 Bounds; // least and greatest x, least and greatest z
    Engine::Ref<Engine::Walker> Agent;

private:
    void OnFrame() override
    {
        if (!Cam)
        {
            return;
        }
        const Vector2 pointer = Input::GetPointerPosition();
        if (Input::WentButtonDown(0))
        {
            pressed = pointer;
            if (auto* const walker = FindWalker(pointer))
            {
                // A press that hits no walker keeps the former one, so dragging the view doesn't
                // lose the selection.
                Agent = walker;
            }
        }
        if (Input::IsButtonDown(0))
        {
            // Measured from the press, not from the last frame: a pointer held 100 to the right
            // adds up to 100 units in each second, even at rest.
            const Vector2 way = (pointer - pressed) * Engine::Time::Delta();
            GetNode().Translate({way.x, 0, way.y});
        }
        const Vector3 position = GetNode().GetPosition();
        GetNode().SetPosition({std::max(std::min(position.x, Bounds.y), Bounds.x), position.y,
                               std::max(std::min(position.z, Bounds.w), Bounds.z)});
        if (Input::WentButtonDown(1) && Agent)
        {
            Send(pointer);
        }
    }
    std::optional<Engine::RayHit> Hit(Vector2 pointer) const
    {
        return Engine::Physics::Raycast(Cam->ScreenToRay({pointer, 0}));
    }
    Engine::Walker* FindWalker(Vector2 pointer) const
    {
        const auto hit = Hit(pointer);
        return hit ? hit->collider->GetNode().GetInParents<Engine::Walker>() : nullptr;
    }
    void Send(Vector2 pointer) const
    {
        constexpr float Reach = 2;
        const auto hit = Hit(pointer);
        // Without a hit on something tagged "Terrain", or without ground found for that point, the
        // order is dropped and the walker gets no new goal.
        if (hit && hit->collider->GetNode().GetTag() == "Terrain")
        {
            if (const auto ground = Engine::Walker::FindGround(hit->point, Reach))
            {
                Agent->GoTo(*ground);
            }
        }
    }

    Vector2 pressed;
};

} // namespace Client

DESCRIBE(Client::RTSCamera, Engine::Component)
{
    Field("Cam", &Self::Cam);
    Field("Bounds", &Self::Bounds);
    Field("Agent", &Self::Agent);
}
