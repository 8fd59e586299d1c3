#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Sprite;
class Widget;
} // namespace Engine

namespace Client
{

/// A dial that empties, with a pointer on its edge.
class CountDownClock : public Engine::Component
{
public:
    Engine::Link<Engine::Sprite> Progress;
    Engine::Link<Engine::Widget> Pointer;

    void StartCountDown(float seconds);

private:
    void OnCreated() override { Reset(); }
    void OnFrame() override;
    void Reset();
    void Show(float fill) const;

    float duration = 0;
    bool isCounting = false;
};

} // namespace Client
