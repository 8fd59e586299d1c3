#include "client/render/pipeline/CameraShake.h"
#include "engine/scene/Node.h"

#include <random>

namespace TavRender
{

void CameraShake::Start(float newRange, float newDuration)
{
    range = newRange;
    duration = newDuration > 0 ? newDuration : 0;
    time = 0;
}

void CameraShake::Move(Engine::Node& camera, float delta)
{
    if (duration <= 0 || delta <= 0) // the game may stand still
    {
        return;
    }
    time += delta;
    const float reach = std::max(0.0f, range * (1 - std::min(time, duration) / duration));
    // Chance of its own: what a fight decides must not depend on its picture.
    static std::minstd_rand chance;
    const auto draw = [](float limit)
    { return std::uniform_real_distribution<float>(-limit, limit)(chance); };
    const float across = draw(reach);
    const float up = draw(reach / 2);
    place = camera.GetPosition();
    isMoved = true;
    camera.SetPosition(camera.ToWorld({across, up, 0}));
}

void CameraShake::PutBack(Engine::Node& camera)
{
    if (std::exchange(isMoved, false))
    {
        camera.SetPosition(place);
    }
    if (time >= duration)
    {
        duration = 0;
    }
}

} // namespace TavRender
