#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Picture;
class Sprite;
class Widget;
} // namespace Engine

namespace Client
{

class SkillProgresBar;

/// The picture of a skill that bursts over whom it hits, or flies to the bar of the boss's cast.
class SkillIconFloating : public Engine::Component
{
public:
    enum class SkillIconFloatingType
    {
        None,
        FloatingOnActor,
        FloatingToProgressBar,
        SpreadOnActor
    };

    Engine::Link<Engine::Picture> SkillIcon;
    Engine::Link<Engine::Sprite> SkillBorder;
    Engine::Link<Engine::Widget> Widget;

    /// `start` is a place of the scene; for a flight to a bar one of the interface.
    void ConfigDisplayInfo(int skillId, Engine::Vector3 start, SkillIconFloatingType newType,
                           SkillProgresBar* target = nullptr);

private:
    void OnFrame() override;
    void Spread();
    void End(float delay = 0);

    SkillIconFloatingType type{};
    Engine::Ref<SkillProgresBar> progressBar;
    Engine::Vector3 end{0};
    float displayTime = 0;
    bool isMoving = false;
};

} // namespace Client
