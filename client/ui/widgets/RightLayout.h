#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class ProgressBar;
class Sprite;
} // namespace Engine

namespace Client
{

/// The bar at the screen's side: how good the network is, the battery, the chat and the way home.
class RightLayout : public Engine::Component
{
public:
    Engine::Link<Engine::Sprite> NetworkSignal;
    Engine::Link<Engine::ProgressBar> Electric;
    Engine::Link<Engine::Node> RedPoint; // the scripts show it when there is news for `IGBId`
    int IGBId = 0;

    void OnChat();
    void OnMain();

    static const char* GetSignalSprite(int ping); // milliseconds

private:
    void OnEnabled() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

    void ShowSignal();
    void ShowBattery();

    float wifiTimer = 1;
    float electricTimer = 1;
};

} // namespace Client
