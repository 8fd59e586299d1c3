#pragma once

#include "engine/scene/Call.h"
#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{

/// Plays the tweens of a node when its own is clicked, pressed or hovered over.
class PlayTween : public Component, public PointerTarget
{
public:
    enum class Trigger
    {
        OnClick,
        OnPress, // forward while pressed, then back
        OnHover
    };

    Link<Node> target; // none: its own node
    int group = 0;     // the tweens with that number
    Trigger trigger = Trigger::OnClick;
    bool playsForward = true;
    bool resetsOnPlay = false;
    bool showsTarget = true; // switches it on first
    Calls onFinished;        // all of them have ended

    void Play(bool forward);
    void OnClick() override;
    void OnPress(bool isPressed) override;
    void OnHover(bool isOver) override;

private:
    void CountDown();

    int playing = 0;
};

} // namespace Engine
