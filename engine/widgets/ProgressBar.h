#pragma once

#include "engine/scene/Call.h"
#include "engine/scene/Component.h"

namespace Engine
{

class Widget;

/// Shows a share: a filled sprite by its fill amount, any other widget by the part of it that is drawn.
class ProgressBar : public Component
{
public:
    enum class Direction
    {
        LeftToRight,
        RightToLeft,
        BottomToTop,
        TopToBottom
    };

    /// 0 to 1; what lies beyond is shown as the nearer end.
    float GetValue() const { return value; }
    void SetValue(float newValue);
    /// Of the foreground and the background together.
    float GetAlpha() const;
    void SetAlpha(float alpha);

    Link<Widget> foreground;
    Link<Widget> background;
    Link<Node> thumb; // follows the end of the foreground
    Direction direction = Direction::LeftToRight;
    int steps = 0; // of the value; below 2: any value
    Calls onChange;

protected:
    virtual void ShowValue();
    /// The rectangle that the value goes through, and its node.
    const Widget* GetTrack() const;
    bool IsHorizontal() const { return direction <= Direction::RightToLeft; }
    bool IsInverted() const
    {
        return direction == Direction::RightToLeft || direction == Direction::TopToBottom;
    }

private:
    void OnCreated() override;

    float value = 1;
    bool isReady = false;
};

} // namespace Engine
