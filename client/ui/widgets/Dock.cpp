/*
 * Switches the slide camera of the node "camera_cutscenes" between sliding and rotating. The
 * camera is looked up once, at the start; if the node or its camera is not there by then, a press
 * does nothing.
 */
#include "client/render/camera/SlideCamera.h"
#include "engine/core/Describe.h"

namespace TavGameUI
{

using TavRender::SlideCamera;

/// A button for what a finger on the scene does to its camera.
class Dock : public Engine::Component
{
public:
    void OnSwitchSlideMode()
    {
        if (slideCamera)
        {
            using enum SlideCamera::SlideType;
            // Any mode other than Horizontal leads to Horizontal, not just Rotation.
            slideCamera->SlideMode = slideCamera->SlideMode == Horizontal ? Rotation : Horizontal;
        }
    }

private:
    void OnStarted() override
    {
        const Engine::Node* const cutscenes = Engine::Node::Find("camera_cutscenes");
        slideCamera = cutscenes != nullptr ? cutscenes->Get<SlideCamera>() : nullptr;
    }

    Engine::Ref<SlideCamera> slideCamera;
};

} // namespace TavGameUI

DESCRIBE(TavGameUI::Dock, Engine::Component)
{
    Method("OnSwitchSlideMode", &Self::OnSwitchSlideMode);
}
