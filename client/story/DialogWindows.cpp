/*
 * Shakes a dialogue window shortly after it starts and scales windows with their distance from the
 * camera. The shake is handed to NodeShaker, which runs it on the window's node; the scale follows
 * the distance between the node's root and the camera, measured in late frames.
 */
#include "client/story/DialogWindows.h"
#include "client/base/Services.h"
#include "client/story/NodeShaker.h"
#include "engine/core/Describe.h"
#include "engine/core/Random.h"
#include "engine/scene/Template.h"

namespace Client
{

using Engine::Random;

void DialogEffect::OnStarted()
{
    constexpr float untilItStands = 0.1f;
    if (Type != DialogEffectType::Shake)
    {
        return;
    }
    const auto shake = [this]
    {
        // Range is copied, so changing it later leaves a running shake as it was.
        const auto draw = [range = Range]
        { return Engine::Vector3(Random::Look(-range, range), Random::Look(-range, range), 0); };
        NodeShaker::Start(GetNode(), {.draw = draw, .duration = Time});
    };
    CallLater(untilItStands, shake);
}

void DialogWindow::OnLateFrame()
{
    constexpr float ratio = 500; // the distance at which it has its own size
    const auto& camera = GameCamera ? GameCamera : Services::mainCamera;
    if (!camera)
    {
        return;
    }
    const float now = Engine::Distance(GetNode().GetRoot().GetLocalPosition(), camera->GetLocalPosition());
    // The initial -1 matches no distance, so the first measurement sets the scale; 250 gives 0.5.
    if (std::exchange(distance, now) != now)
    {
        GetNode().SetLocalScale({now / ratio, now / ratio, 0});
    }
}

} // namespace Client

DESCRIBE(Client::DialogEffect, Engine::Component)
{
    Field("Time", &Self::Time);
    Field("Range", &Self::Range);
    Field("Type", &Self::Type);
}

DESCRIBE(Client::DialogWindow, Engine::Component)
{
    Field("GameCamera", &Self::GameCamera);
}
