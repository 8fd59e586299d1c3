#pragma once

#include "client/hud/CastPhases.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Grid;
class Label;
class Picture;
class ProgressBar;
class Widget;
} // namespace Engine

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

class CountDownLabel;

/// What the boss casts, on the panel of the battle: how far it is, what the player can do about it, and how
/// many hits it takes to stop it.
class SkillProgresBar : public Engine::Component
{
public:
    Engine::Link<Engine::Widget> Widget;
    Engine::Link<Engine::Label> NameLabel;
    Engine::Link<Engine::Picture> SkillIcon;       // may be missing
    Engine::Link<Engine::Node> SkillIconContainer; // where a flying icon lands
    Engine::Link<CountDownLabel> CountDownGo;
    Engine::Link<Engine::Label> OP_Hint;            // may be missing
    Engine::Link<Engine::ProgressBar> NormalSlider; // for what one hit stops
    Engine::Link<Engine::Grid> MultistageInterruptGrid;
    Engine::Link<Engine::ProgressBar> MultistageInterruptSlider; // may be missing
    Engine::Link<Engine::Widget> MultistageInterruptTemplate;

    void InitProgressBar(TavGamePlay::Actor& actor);

    static constexpr int SegmentsWidth = 594;

private:
    void OnEnabled() override;
    void OnFrame() override;
    void OnInterrupting(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnInterruptCount(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnPlayAgain(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    void ShowSkill();
    void ChooseSlider();
    void LayOutSegments(int count);
    void StartClock() const;
    void SetForeground(const char* picture) const;
    void ConfigNoneMode();

    CastPhases cast;
    Engine::Link<Engine::ProgressBar> slider; // the one in use
    std::vector<Engine::Link<Engine::Widget>> segments;
    Engine::RoutineHandle ending;
    bool isShowing = false; // a cast, or for half a second that it was interrupted
};

} // namespace Client
