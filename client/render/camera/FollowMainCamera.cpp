/*
 * Lets a node trail the main camera: each frame it covers a share of the remaining way, ten times
 * the frame time, in position and rotation alike. At 60 frames a second that is about 0.17.
 */
#include "client/base/Services.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Client
{

/// Its object trails the main camera.
class FollowMainCamera : public Engine::Component
{
private:
    void OnFrame() override
    {
        if (Services::mainCamera)
        {
            constexpr float Smoothness = 10;
            const float share = Smoothness * Engine::Time::Delta();
            Engine::Node& node = GetNode();
            node.SetPosition(Engine::Lerp(node.GetPosition(), Services::mainCamera->GetPosition(), share));
            node.SetRotation(Engine::Lerp(node.GetRotation(), Services::mainCamera->GetRotation(), share));
        }
    }
};

} // namespace Client

DESCRIBE(Client::FollowMainCamera, Engine::Component) {}
