#pragma once

#include "client/story/PlotEvent.h"
#include "engine/scene/Component.h"

namespace Client
{

// Parts of the windows in which plots talk.

/// Shakes a window that has just come up: somebody shouts.
class DialogEffect : public Engine::Component
{
public:
    float Time = 0.8f;
    float Range = 0.1f;
    DialogEffectType Type{};

private:
    void OnStarted() override;
};

/// Keeps a window of the scene readable, however far the camera goes.
class DialogWindow : public Engine::Component
{
public:
    Engine::Ref<Engine::Node> GameCamera; // the game's own, unless it is set

private:
    void OnLateFrame() override;

    float distance = -1; // as last measured
};

} // namespace Client
