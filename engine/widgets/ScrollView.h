#pragma once

#include "engine/core/Event.h"
#include "engine/widgets/Panel.h"

namespace Engine
{

class ScrollBar;

/// Moves the content of the clipping panel on its node, by fingers, by the wheel or by scroll bars.
class ScrollView : public Component
{
public:
    enum class Movement
    {
        Horizontal,
        Vertical,
        Free
    };

    Movement movement = Movement::Vertical;
    bool hasMomentum = true;
    /// Content that fits its view can't be dragged.
    bool staysWhenFitting = true;
    /// Content pulled past its end springs back; else it stops there.
    bool springsBack = true;
    float wheelStep = 120; // units for one notch
    Link<ScrollBar> horizontalBar;
    Link<ScrollBar> verticalBar;
    /// A Widget::Pivot: which corner of the content lies at that corner of the view at the start.
    Widget::Pivot contentPivot = Widget::Pivot::TopLeft;

    Event<> onDragStarted{Listeners::WhileAlive};
    Event<> onDragFinished{Listeners::WhileAlive};
    Event<> onStopped{Listeners::WhileAlive}; // no longer moving by itself

    /// Back to the start.
    void ResetPosition();
    /// 0 to 1 along each way, from the left and from the top.
    void SetPosition(Vector2 share);
    Vector2 GetPosition() const;
    /// By so many units, whatever the limits.
    void Move(Vector2 way);
    /// Brings content that was pulled past its end back. False: there was nothing to do.
    bool KeepWithinLimits(bool atOnce);

    /// False where all of the content is seen, and stays.
    bool CanMove() const { return CanMove(GetBounds()); }

    /// Of the content, in the panel's space.
    Widget::Bounds GetBounds() const;
    Panel& GetPanel() const;

    // From whoever feels the finger: see DragScrollView.
    void Press(bool isPressed);
    void Drag(Vector2 from, Vector2 to); // pixels
    void Scroll(float amount);

private:
    void OnCreated() override;
    void OnStarted() override;
    void OnLateFrame() override;

    /// How far the content would have to move to be within its limits.
    Vector2 GetExcess(const Widget::Bounds& bounds) const;
    Vector2 Limit(Vector2 way) const; // along the ways that it moves
    bool CanMove(const Widget::Bounds& bounds) const;
    bool IsPulled() const; // to a place of its own
    void FollowBars();
    void UpdateBars();

    Vector2 momentum{0};   // units a second
    Vector2 moved{0};      // by the finger, in this frame
    bool isPlaced = false; // by somebody, maybe before the first frame
    bool isPressed = false;
    bool isDragged = false;
    bool isMoving = false;
    bool isUpdatingBars = false;
};

} // namespace Engine
