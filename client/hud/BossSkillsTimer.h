#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class ColorTween;
class Label;
} // namespace Engine

namespace Client
{

/// When the boss casts a skill again: it slides along the bar above it, and blinks at the end.
class BossSkillsTimer : public Engine::Component
{
public:
    float MaxTime = 30; // at the far end of the bar
    float CutTime = 10; // in its middle
    float UseTime = 0;  // seconds
    std::string Icon = "Png/SkillIcon/shabao";

    void ResetData();

    /// Where it stands with so many seconds left.
    float GetPlace(float left) const;

private:
    void OnStarted() override;
    void OnFrame() override;

    Engine::Link<Engine::Label> label;
    Engine::Link<Engine::ColorTween> blinking;
    float halfWay = 0;
    float offset = 0;
    double startTime = 0;
};

} // namespace Client
