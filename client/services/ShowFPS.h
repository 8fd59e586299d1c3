#pragma once

#include "engine/scene/Component.h"

namespace Client
{

/// Frame rate, frame time, player and network at the screen's left edge.
class ShowFPS : public Engine::Component
{
    void OnStarted() override;
    void OnFrame() override;
    void OnGui() override;

    static constexpr double updateInterval = 0.5;

    double lastInterval = 0; // when the rate was last computed, in real time
    int frames = 0;          // since then
    double fps = 0;
    float frameTime = 0;
};

} // namespace Client
