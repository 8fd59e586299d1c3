#pragma once

namespace TavRender
{

/// What start-up and scene changes ask of the render master, which sets these.
struct SceneRendering
{
    /// Safe mode draws straight to the screen, without targets and effects.
    static inline std::function<void(bool safe)> ToggleGraphicsPipelineSafeMode = [](bool) {};
    /// Off where a screen covers all of it.
    static inline std::function<void(bool on)> ToggleSceneContentRendering = [](bool) {};
    /// Takes the lights and settings of the scene that has just been loaded.
    static inline std::function<void()> ConnectWithScene = [] {};
};

} // namespace TavRender
