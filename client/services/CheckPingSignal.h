#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class Sprite;
} // namespace Engine

namespace TavAux
{

/// Shows how long the gateway's answer takes, measured by itself once a second: green, yellow or red.
class CheckPingSignal : public Engine::Component
{
public:
    CheckPingSignal();
    ~CheckPingSignal() override;

    void Init(const std::string& gatewayHost);

    Engine::Link<Engine::Sprite> Icon;
    Engine::Link<Engine::Label> PingValue;

private:
    Engine::Routine Measure(std::string address);
    void Show(int milliseconds);

    Engine::RoutineHandle measuring;
};

} // namespace TavAux
