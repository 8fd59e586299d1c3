/*
 * Turns a slider's value into a setting of the main camera and shows the outcome on labels. The
 * two Change methods are registered by name and read the slider on their own node through
 * GetShare; one writes the lens directly, the other goes through the camera controller and depends
 * on its view type. OnFrame separately keeps the second label on the camera's position.
 */
#include "client/base/Services.h"
#include "client/render/camera/MainCameraController.h"
#include "client/render/camera/PoseText.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Slider.h"

namespace Client
{

using Engine::Vector3;
using TavRender::CameraViewType;
using TavRender::PoseText;

/// On a slider whose change notice calls one of its methods: the main camera's lens, or its tilt.
class CameraScale : public Engine::Component
{
public:
    void ChangeScale()
    {
        if (Services::mainCameraComponent)
        {
            // A slider from 0 to 1 gives 30 to 90 degrees: 0.5 * 60 + 30 = 60.
            const float angle = GetShare() * 60 + 30;
            Services::mainCameraComponent->fieldOfView = angle;
            Show(label, Engine::Concat("FOV: ", angle));
        }
    }
    void ChangeRotateY()
    {
        if (!Services::mainCameraController || !Services::mainCamera)
        {
            return;
        }
        auto& controller = *Services::mainCameraController;
        const Vector3 angles = Services::mainCamera->GetEuler();
        if (controller.ViewType == CameraViewType::Static)
        {
            // Pitch falls from 60 degrees at share 0 to 10 at share 1; yaw is kept and roll
            // cleared.
            controller.StaticRotation = Engine::FromEuler({60 - 50 * GetShare(), angles.y, 0});
        }
        else if (controller.ViewType == CameraViewType::FollowMultiTargets)
        {
            // Runs from 30 down to -20; a share of 0.5 gives 5.
            controller.FollowingXOffset = 30 - 50 * GetShare();
        }
        Show(label, PoseText('R', angles));
    }

    Engine::Ref<Engine::Label> label;
    Engine::Ref<Engine::Label> label1;

private:
    void OnFrame() override
    {
        if (label1 && Services::mainCamera)
        {
            Show(label1, PoseText('P', Services::mainCamera->GetPosition()));
        }
    }
    float GetShare() const
    {
        const auto* const slider = Get<Engine::Slider>();
        // Without a slider the share counts as 1, which means 90 degrees for the lens.
        return slider != nullptr ? slider->GetValue() : 1;
    }
    static void Show(const Engine::Ref<Engine::Label>& label, const std::string& text)
    {
        if (label)
        {
            label->SetText(text);
        }
    }
};

} // namespace Client

DESCRIBE(Client::CameraScale, Engine::Component)
{
    Field("label", &Self::label);
    Field("label1", &Self::label1);
    Method("ChangeScale", &Self::ChangeScale);
    Method("ChangeRotateY", &Self::ChangeRotateY);
}
