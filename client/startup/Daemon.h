#pragma once

#include "engine/scene/Component.h"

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

} // namespace TavRender

namespace TavDaemon
{

/// Where the engine enters the game: the component of the first scene's object "daemon", which outlives every
/// scene. It fills `Client::Services` from its siblings and from the named objects of that scene, sets the
/// engine's switches and loads the log-in scene.
class Daemon : public Engine::Component
{
public:
    using CameraType = TavRender::CameraType;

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

    static void Enable60FPSMode();
    static void Disable60FPSMode();

    /// The way to the log-in, if there is a server.
    static void OnScriptsReady();

    static inline int FirstSceneIndex = 1;
    static inline int GraphicsQualityTiers = 0; // chosen by scripts
    static inline float ScreenWidth = 0;        // in pixels, until the cameras fit the view to the screen
    static inline float ScreenHeight = 0;

    static void QuitGame();
    static void Vibrate();

private:
    void OnCreated() override;
    void OnStarted() override;
    void OnApplicationQuit() override;
};

} // namespace TavDaemon
