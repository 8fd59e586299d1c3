#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class PositionTween;
}

namespace TavAux
{

/// Opens the log-in scene: its object slides into place, the logo appears, and the way to the server begins.
class UILoadingController : public Engine::Component
{
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;

    void PlayLogoAnimation();
    void ShowSwitchNetworkPanel();

    bool canPlayLogoAnimation = false;
    bool canSwitchNetwork = false;
    float timer = 0;
    Engine::Ref<Engine::PositionTween> tween;
};

} // namespace TavAux
