#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Toggle;
}

namespace TavAux
{

/// For testers, on the start screen: a choice of two routes, and then the version check.
class SwitchNetworkRoute : public Engine::Component
{
public:
    Engine::Link<Engine::Toggle> toggle1;
    Engine::Link<Engine::Toggle> toggle2;

    void OnConfirmed();

private:
    void OnStarted() override;
    void OnChanged();

    int flag = 0; // changes since the addresses were built: a switch changes both toggles
};

} // namespace TavAux
