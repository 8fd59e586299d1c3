/*
 * Fits the picture to the screen's shape, at the start and again after each resize.
 * CameraViewManager looks for a centred band on screens narrower than 16 to 9 and hands it to the
 * render master's agent, while SetCameraViewPortRect sets the viewport of the camera on its own
 * node. Both write the picture's pixel size to GameCameras, so whichever ran last decides it.
 */
#include "client/render/camera/CameraViewManager.h"
#include "client/base/Services.h"
#include "client/render/camera/GameCameras.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/scene/Node.h"
#include "engine/widgets/InterfaceRoot.h"

namespace Client
{

using Engine::Rect;
using TavRender::GameCameras;

namespace
{

constexpr float Shape = 16.0f / 9; // width to height

Rect Center(float width, float height)
{
    // The margins are split evenly: width 1 and height 0.75 give {0, 0.125, 1, 0.75}.
    return {(1 - width) / 2, (1 - height) / 2, width, height};
}

} // namespace

Rect CameraViewManager::GetSafeArea()
{
    return {0, 0, static_cast<float>(Engine::Display::GetWidth()),
            static_cast<float>(Engine::Display::GetHeight())};
}

std::optional<Rect> CameraViewManager::FindBattleViewRect(float width, float height)
{
    // For 1024 by 768 the ratio 1.33 is below 1.78, so the band is 1024 / 1.78 = 576 pixels high,
    // a share of 0.75.
    return width / height < Shape ? std::optional(Center(1, width / Shape / height)) : std::nullopt;
}

void CameraViewManager::OnStarted()
{
    FitScreen();
    Engine::Display::onResized.Add<&CameraViewManager::FitScreen>(*this);
}

void CameraViewManager::FitScreen()
{
    const Rect area = GetSafeArea();
    GameCameras::ScreenWidth = area.width;
    GameCameras::ScreenHeight = area.height;
    const auto view = FindBattleViewRect(area.width, area.height);
    if (view)
    {
        GameCameras::ScreenHeight = area.height * view->height;
        if (Services::uiRoot)
        {
            Services::uiRoot->fitsWidth = false;
        }
    }
    // The full view is sent only if a band was set before, so a resize to a wide screen removes
    // the band, and a screen that never had one leaves the viewport alone.
    if (view || isBand)
    {
        TavRender::LumoplayRenderMasterControlAgent::SetupViewport(view.value_or(Rect{0, 0, 1, 1}));
    }
    isBand = view.has_value();
}

Rect SetCameraViewPortRect::FindView(float width, float height)
{
    // On a 2400 by 1080 screen the width share is 1920 / 2400 = 0.8, with black at the sides.
    return width / height <= Shape ? Center(1, width / Shape / height) : Center(height * Shape / width, 1);
}

void SetCameraViewPortRect::OnCreated()
{
    FitScreen();
    Engine::Display::onResized.Add<&SetCameraViewPortRect::FitScreen>(*this);
}

void SetCameraViewPortRect::FitScreen()
{
    const Rect area = CameraViewManager::GetSafeArea();
    const Rect view = FindView(area.width, area.height);
    if (auto* camera = Get<Engine::Camera>())
    {
        camera->viewport = view;
    }
    GameCameras::ScreenWidth = area.width * view.width;
    GameCameras::ScreenHeight = area.height * view.height;
}

/// Its object outlives every scene.
class UICameraController : public Engine::Component
{
private:
    void OnCreated() override { GetNode().KeepAcrossScenes(); }
};

} // namespace Client

DESCRIBE(Client::CameraViewManager, Engine::Component)
{
    Method(
        "GetSafeArea", +[](Self&) { return Self::GetSafeArea(); });
}
DESCRIBE(Client::SetCameraViewPortRect, Engine::Component) {}
DESCRIBE(Client::UICameraController, Engine::Component) {}
