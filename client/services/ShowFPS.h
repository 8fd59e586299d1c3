#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Time.h"

namespace Client
{

/// Frame rate, frame time, player and network at the screen's left edge.
class ShowFPS : public Engine::Component
{
    void OnEnabled() override;
    void OnFrame() override { passed += Engine::Time::Delta(); }
    void OnGui() override;

    Engine::Routine CountPictures();

    static constexpr double updateInterval = 0.5;

    double lastInterval = 0; // when the rate was last computed, in real time
    int frames = 0;          // since then
    double fps = 0;
    float frameTime = 0;
    float passed = 0; // since the last picture
};

} // namespace Client
