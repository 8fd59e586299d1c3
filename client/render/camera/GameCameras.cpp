/*
 * Switches the main, interface and cut-scene cameras by bit mask. Enabling, disabling and setting
 * first update CurrentActiveCameras, then let Switch set the camera nodes active or inactive. The
 * mask is a record of what was asked: it takes bits for cameras that are null too, and a cut-scene
 * camera set later isn't brought in line with it.
 */
#include "client/render/camera/GameCameras.h"
#include "client/base/Services.h"
#include "client/render/camera/MainCameraController.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/InterfaceCamera.h"

namespace TavRender
{

using Client::Services;

namespace
{

Engine::Ref<Engine::Node> cutScenesCamera;

bool Has(CameraType mask, CameraType camera)
{
    return (static_cast<int>(mask) & static_cast<int>(camera)) != 0;
}

/// The cameras that the mask names, or all for none.
void Switch(CameraType mask, bool on)
{
    const std::pair<CameraType, Engine::Ref<Engine::Node>&> cameras[] = {
        {CameraType::Main, Services::mainCamera},
        {CameraType::UI, Services::uiCamera},
        {CameraType::CutScenes, cutScenesCamera}};
    for (const auto& [type, camera] : cameras)
    {
        if (camera && (mask == CameraType::None || Has(mask, type)))
        {
            camera->SetActive(on);
        }
    }
}

} // namespace

void GameCameras::EnableCamera(CameraType mask)
{
    CurrentActiveCameras =
        static_cast<CameraType>(static_cast<int>(CurrentActiveCameras) | static_cast<int>(mask));
    // None adds no bits, so the recorded mask stays as it was although the cameras go off.
    Switch(mask, mask != CameraType::None);
}

void GameCameras::DisableCamera(CameraType mask)
{
    CurrentActiveCameras =
        static_cast<CameraType>(static_cast<int>(CurrentActiveCameras) & ~static_cast<int>(mask));
    Switch(mask, mask == CameraType::None);
}

void GameCameras::SetActiveCameras(CameraType mask)
{
    CurrentActiveCameras = mask;
    Switch(CameraType::CutScenes, false);
    // Without this test Switch would take None for all cameras and turn them on.
    if (mask != CameraType::None)
    {
        Switch(mask, true);
    }
}

void GameCameras::SetCutSceneCamera(Engine::Node* camera)
{
    cutScenesCamera = camera;
}

void GameCameras::ResetCameraState()
{
    if (Services::mainCameraController)
    {
        Services::mainCameraController->ResetCameraData();
    }
}

bool GameCameras::IsRaycastOnUI()
{
    const Engine::Node* const hovered = Engine::InterfaceCamera::GetHovered();
    // The node of this name doesn't count as a widget, so the pointer over it still belongs to the
    // scene.
    return hovered != nullptr && hovered->GetName() != "camera_ui";
}

} // namespace TavRender

DESCRIBE_ENUM(TavRender::CameraType, None, Main, CutScenes, UI)
