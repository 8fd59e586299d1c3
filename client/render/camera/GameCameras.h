#pragma once

namespace Engine
{
class Node;
}

namespace TavRender
{

/// Cameras by the bit.
enum class CameraType
{
    None = 0,
    Main = 1,
    CutScenes = 2,
    UI = 4
};

/// Which of the game's cameras are on, and how much of the screen they fill.
struct GameCameras
{
    static inline CameraType CurrentActiveCameras = CameraType::None;
    /// Cameras that the mask does not name stay as they are; but EnableCamera(None) switches all three off,
    /// and DisableCamera(None) on.
    static void EnableCamera(CameraType mask);
    static void DisableCamera(CameraType mask);
    /// The cut-scene camera goes off first; the others are only ever switched on.
    static void SetActiveCameras(CameraType mask);
    static void SetCutSceneCamera(Engine::Node* camera);
    static void ResetCameraState();

    /// Whether the pointer is over a widget, and not over the scene.
    static bool IsRaycastOnUI();

    static inline float ScreenWidth = 0; // in pixels, until the cameras fit the view to the screen
    static inline float ScreenHeight = 0;
};

} // namespace TavRender
