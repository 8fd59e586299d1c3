#pragma once

#include "engine/core/Math.h"

namespace TavRender
{

/// What start-up and scene changes ask of the main camera. The render master and the camera's driver set
/// these.
struct SceneRendering
{
    /// Safe mode draws straight to the screen, without targets and effects.
    static inline std::function<void(bool safe)> ToggleGraphicsPipelineSafeMode = [](bool) {};
    /// Off where a screen covers all of it.
    static inline std::function<void(bool on)> ToggleSceneContentRendering = [](bool) {};
    /// Takes the lights and settings of the scene that has just been loaded.
    static inline std::function<void()> ConnectWithScene = [] {};

    /// The camera stands there from now on.
    static inline std::function<void(Engine::Vector3 position, const Engine::Quaternion& rotation)>
        SwitchToStatic = [](Engine::Vector3, const Engine::Quaternion&) {};
    static inline std::function<void()> ResetCameraData = [] {};
};

} // namespace TavRender
