#include "client/battle/CameraTriggerBehaviour.h"
#include "client/render/camera/MainCameraController.h"
#include "engine/core/Describe.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Node.h"

namespace TavAux
{

/// A volume from which on the camera goes along a path, whose points scripts give it.
class PlayCameraPath : public Engine::Component
{
public:
    Engine::Ref<Engine::Node> CamPath;
    Engine::Ref<CameraTriggerBehaviour> CloseLastTrigger; // no longer moves its target
    float SpeedThreshold = 1.2f;
    bool IsFollowingActor = false;

private:
    void OnTriggerEnter(Engine::Collider& other) override
    {
        if (other.GetNode().GetTag() != "Player" || !CamPath)
        {
            return;
        }
        if (CloseLastTrigger)
        {
            CloseLastTrigger->SetFollowRange(false);
        }
        const Engine::Node* const camera = Engine::Node::Find("camera_main");
        auto* const controller = camera != nullptr ? camera->Get<TavRender::MainCameraController>() : nullptr;
        if (IsFollowingActor && controller != nullptr)
        {
            controller->SpeedThreshold = SpeedThreshold;
            controller->UpdateMode = TavRender::CameraUpdateMode::Interpolated;
            controller->ViewType = TavRender::CameraViewType::FollowCameraPathPoint;
            controller->SetEnabled(true);
        }
        GetNode().SetActive(false);
    }
};

/// The camera's paths in a scene and the volumes that start them, for those who edit it.
class CameraPathManagerBehaviour : public Engine::Component
{
public:
    std::vector<Engine::Ref<Engine::Node>> CamPathList;
    std::vector<Engine::Ref<Engine::Node>> TriggerList;
};

} // namespace TavAux

DESCRIBE(TavAux::PlayCameraPath, Engine::Component)
{
    Field("CamPath", &Self::CamPath);
    Field("CloseLastTrigger", &Self::CloseLastTrigger);
    Field("SpeedThreshold", &Self::SpeedThreshold);
    Field("IsFollowingActor", &Self::IsFollowingActor);
}

DESCRIBE(TavAux::CameraPathManagerBehaviour, Engine::Component)
{
    Field("CamPathList", &Self::CamPathList);
    Field("TriggerList", &Self::TriggerList);
}
