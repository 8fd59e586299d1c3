#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/scene/World.h"

namespace Engine
{

namespace
{

bool Shows(const Camera& camera, Vector2 position)
{
    const Rect& part = camera.viewport;
    const Vector2 place = position / Vector2(Display::GetWidth(), Display::GetHeight());
    return !camera.target && place.x >= part.x && place.x <= part.x + part.width && place.y >= part.y &&
           place.y <= part.y + part.height;
}

/// The first finger, or the left mouse button, went down on the scene: what it meets under the uppermost
/// camera that shows something there is told.
void Press(Vector2 position)
{
    const auto cameras = Camera::GetAll();
    for (auto camera = cameras.rbegin(); camera != cameras.rend(); ++camera)
    {
        const auto layers = static_cast<uint32_t>((*camera)->cullingMask) & Physics::DefaultLayers;
        if (Shows(**camera, position) && Physics::Press((*camera)->ScreenToRay(Vector3(position, 0)), layers))
        {
            return;
        }
    }
}

void PressScene(float)
{
    const auto happenings = Input::GetHappenings();
    for (const Input::Happening& happening : happenings)
    {
        if (happening.kind == Input::Happening::Kind::TouchDown && happening.number == 0 &&
            !happening.isTaken)
        {
            Press(happening.position);
        }
    }
}

const World::System scenePressTurn(World::Turn::ScenePress, "scene press", &PressScene);

} // namespace

} // namespace Engine
