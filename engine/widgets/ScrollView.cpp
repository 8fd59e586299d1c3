/*
 * Slides content under a view that stays put, by moving the panel's node one way and its clip
 * offset the other. Drags, the wheel, momentum, bars and springs all end in Move, while GetExcess
 * tells how far the content lies outside its limits. Whoever feels the finger calls Press(true),
 * then Drag, then Press(false); OnLateFrame measures the speed while the finger is down and lets
 * the content glide afterwards.
 */
#include "engine/widgets/ScrollView.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"
#include "engine/scene/Time.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/ScrollBar.h"
#include "engine/widgets/SpringPanel.h"

#include <glm/geometric.hpp>

namespace Engine
{

Panel& ScrollView::GetPanel() const
{
    auto* panel = Get<Panel>();
    // A node without a panel gets one here, so even a mere question about the view can add a
    // component.
    return panel != nullptr ? *panel : GetNode().Add<Panel>();
}

Widget::Bounds ScrollView::GetBounds() const
{
    return Widget::MeasureBounds(GetNode(), GetNode());
}

Vector2 ScrollView::Limit(Vector2 way) const
{
    return {movement == Movement::Vertical ? 0 : way.x, movement == Movement::Horizontal ? 0 : way.y};
}

bool ScrollView::CanMove(const Widget::Bounds& bounds) const
{
    const Vector2 room = GetPanel().GetViewSize();
    const Vector2 size = bounds.GetSize();
    // Half a unit is let through, so content of 400.3 in a view of 400 still counts as fitting.
    return !staysWhenFitting || (movement != Movement::Vertical && size.x > room.x + 0.5f) ||
           (movement != Movement::Horizontal && size.y > room.y + 0.5f);
}

Vector2 ScrollView::GetExcess(const Widget::Bounds& bounds) const
{
    const Rect view = GetPanel().GetSides();
    const Vector2 low(view.x, view.y);
    const Vector2 high(view.x + view.width, view.y + view.height);
    const int pivot = static_cast<int>(contentPivot);
    // Pivots are counted in rows of three from the top left, and y goes up: 0 gives (0, 1) and 5
    // gives (1, 0.5). The division by 3 has to stay one of integers.
    const Vector2 share(static_cast<float>(pivot % 3) / 2, 1 - static_cast<float>(pivot / 3) / 2);
    Vector2 excess(0);
    // Empty bounds have no usable corners; their excess stays 0.
    for (int axis = 0; axis < 2 && !bounds.isEmpty; ++axis)
    {
        const float room = high[axis] - low[axis];
        const float size = bounds.max[axis] - bounds.min[axis];
        if (size <= room) // it stays where it starts
        {
            excess[axis] = low[axis] + (room - size) * share[axis] - bounds.min[axis];
        }
        else
        {
            // At most one of the two terms isn't 0, as the content is longer than the view. In a
            // view from 0 to 100, content from 20 to 200 has to go back by -20.
            excess[axis] =
                std::min(low[axis] - bounds.min[axis], 0.0f) + std::max(high[axis] - bounds.max[axis], 0.0f);
        }
    }
    return Limit(excess);
}

void ScrollView::Move(Vector2 way)
{
    Node& node = GetNode();
    Panel& panel = GetPanel();
    const Vector3 scale = node.GetLocalScale();
    // `way` is in the node's own space, but its position is in the parent's, hence the scale. The
    // clip offset below takes `way` unscaled.
    node.SetLocalPosition(node.GetLocalPosition() + Vector3(way.x * scale.x, way.y * scale.y, 0));
    panel.SetClipOffset(panel.GetClipOffset() - way); // the view itself stays
    UpdateBars();
}

bool ScrollView::KeepWithinLimits(bool atOnce)
{
    const Vector2 excess = GetExcess(GetBounds());
    if (glm::length(excess) < 0.5f)
    {
        return false;
    }
    // Otherwise the glide would go on pushing against the end that the content is brought back to.
    momentum = Vector2(0);
    if (atOnce)
    {
        Move(excess);
    }
    else
    {
        const Node& node = GetNode();
        // The spring wants a place in the parent's space, so the excess is scaled as in Move.
        SpringPanel::Begin(*this, node.GetLocalPosition() + Vector3(excess, 0) * node.GetLocalScale(), 12);
    }
    return true;
}

void ScrollView::SetPosition(Vector2 share)
{
    // Noted even if there is no content yet, so that OnStarted doesn't put the view back to its
    // start.
    isPlaced = true;
    if (auto* spring = Get<SpringPanel>())
    {
        // A spring still running would pull the content away from the new place.
        spring->SetEnabled(false);
    }
    momentum = Vector2(0);
    const auto bounds = GetBounds();
    if (bounds.isEmpty)
    {
        return;
    }
    const Rect view = GetPanel().GetSides();
    const Vector2 hidden = glm::max(bounds.GetSize() - Vector2(view.width, view.height), Vector2(0));
    // The share is one of what doesn't fit. Content 300 high in a view of 100 hides 200, so a
    // share of 0.5 puts its top 100 above the view's top.
    const Vector2 goal(view.x - hidden.x * share.x, view.y + view.height + hidden.y * share.y);
    Move(Limit({goal.x - bounds.min.x, goal.y - bounds.max.y}));
    KeepWithinLimits(true); // content that fits has a place of its own
}

void ScrollView::ResetPosition()
{
    const int pivot = static_cast<int>(contentPivot);
    // Here y counts from the top, as SetPosition wants it, and not from the bottom as in
    // GetExcess.
    SetPosition({static_cast<float>(pivot % 3) / 2, static_cast<float>(pivot / 3) / 2});
}

Vector2 ScrollView::GetPosition() const
{
    const auto bounds = GetBounds();
    const Rect view = GetPanel().GetSides();
    const Vector2 hidden = bounds.GetSize() - Vector2(view.width, view.height);
    // Undoes the sum in SetPosition. A direction with nothing to hide reports 0, which also avoids
    // dividing by zero.
    return {hidden.x > 0.5f ? Clamp01((view.x - bounds.min.x) / hidden.x) : 0,
            hidden.y > 0.5f ? Clamp01((bounds.max.y - view.y - view.height) / hidden.y) : 0};
}

void ScrollView::Press(bool pressed)
{
    isPressed = pressed;
    if (pressed)
    {
        // A finger put down catches the content, whether it glides or is being pulled by a spring.
        momentum = Vector2(0);
        if (auto* spring = Get<SpringPanel>())
        {
            spring->SetEnabled(false);
        }
        return;
    }
    // Only a press that became a drag is reported as finished, and only once.
    if (std::exchange(isDragged, false))
    {
        onDragFinished.CallEach("scroll view let go");
    }
    if (!IsPulled()) // by whoever heard that it was let go
    {
        KeepWithinLimits(!springsBack);
    }
}

bool ScrollView::IsPulled() const
{
    const auto* spring = Get<SpringPanel>();
    return spring != nullptr && spring->IsEnabled();
}

void ScrollView::Drag(Vector2 from, Vector2 to)
{
    const auto bounds = GetBounds();
    if (!CanMove(bounds))
    {
        return;
    }
    // Content that can't move never gets here, so it reports neither a start nor an end.
    if (!std::exchange(isDragged, true))
    {
        onDragStarted.CallEach("scroll view dragged");
    }
    const Node& space = GetNode();
    Vector2 way = Limit(InterfaceCamera::ToLocal(space, to) - InterfaceCamera::ToLocal(space, from));
    // Added up before the pull is weakened below, so the momentum follows the finger and not the
    // slowed content.
    moved += way;
    const Vector2 excess = GetExcess(bounds);
    for (int axis = 0; axis < 2; ++axis)
    {
        // Opposite signs mean that the content goes further out: with an excess of -20, a way of
        // 10 becomes 4. The way back is not slowed.
        way[axis] *= excess[axis] * way[axis] < 0 ? 0.4f : 1.0f; // it pulls against the end
    }
    Move(way);
    if (!springsBack)
    {
        KeepWithinLimits(true);
    }
}

void ScrollView::Scroll(float amount)
{
    if (CanMove(GetBounds()))
    {
        // A positive amount moves the content down, or to the right if it only goes sideways. The
        // wheel stops hard at the ends, even where springsBack is set.
        Move(Limit(Vector2(movement == Movement::Horizontal ? amount : 0, -amount) * wheelStep));
        KeepWithinLimits(true);
    }
}

void ScrollView::OnCreated()
{
    for (ScrollBar* bar : {horizontalBar.Get(), verticalBar.Get()})
    {
        if (bar != nullptr)
        {
            bar->onChange.Add<&ScrollView::FollowBars>(*this);
        }
    }
}

void ScrollView::OnStarted()
{
    // A place that was set before the first frame is kept.
    if (!isPlaced)
    {
        ResetPosition();
    }
}

void ScrollView::OnLateFrame()
{
    const float time = Time::UnscaledDelta();
    if (isPressed && Input::GetTouchCount() == 0)
    {
        Press(false); // the item under the finger went away and couldn't tell
    }
    if (isPressed)
    {
        // What the finger did lately counts more.
        momentum = time > 0 ? glm::mix(momentum, moved / time, 0.5f) : momentum;
        // Started anew each frame, so a finger that rests halves the momentum frame by frame and
        // lets go without a throw.
        moved = Vector2(0);
        isMoving = true;
        return;
    }
    if (!hasMomentum || IsPulled() || glm::length(momentum) < 5)
    {
        momentum = Vector2(0);
        // While a spring pulls, the content hasn't stopped yet; onStopped waits for a later frame
        // and comes once per press.
        if (isMoving && !IsPulled())
        {
            isMoving = false;
            onStopped.CallEach("scroll view stopped");
        }
        return;
    }
    Move(momentum * time);
    // The exponent makes the slowing independent of the frame rate: about 2 percent of the speed
    // is left after a second.
    momentum *= std::exp(-4 * time);
    // Gliding past an end drops the momentum in there, and the spring takes over if springsBack is
    // set.
    KeepWithinLimits(!springsBack);
}

void ScrollView::UpdateBars()
{
    // Setting a bar's value runs its onChange, which leads to FollowBars. The flag keeps that from
    // moving the content again in the middle of an update.
    if (std::exchange(isUpdatingBars, true))
    {
        return;
    }
    // At least 1, as the view's size is divided by it. Content smaller than the view gives more
    // than 1, which SetBarSize clamps.
    const Vector2 size = glm::max(GetBounds().GetSize(), Vector2(1));
    const Vector2 seen = GetPanel().GetViewSize() / size;
    const Vector2 place = GetPosition();
    if (horizontalBar)
    {
        horizontalBar->SetBarSize(seen.x);
        horizontalBar->SetValue(place.x);
    }
    if (verticalBar)
    {
        verticalBar->SetBarSize(seen.y);
        verticalBar->SetValue(place.y);
    }
    isUpdatingBars = false;
}

void ScrollView::FollowBars()
{
    if (!isUpdatingBars)
    {
        const Vector2 place = GetPosition();
        // A direction without a bar keeps the place it has.
        SetPosition({horizontalBar ? horizontalBar->GetValue() : place.x,
                     verticalBar ? verticalBar->GetValue() : place.y});
    }
}

} // namespace Engine

DESCRIBE(Engine::ScrollView, Engine::Component)
{
    Enum<Self::Movement>("Movement", {{"Horizontal", Self::Movement::Horizontal},
                                      {"Vertical", Self::Movement::Vertical},
                                      {"Free", Self::Movement::Free}});
    Field("movement", &Self::movement);
    Field("hasMomentum", &Self::hasMomentum);
    Field("staysWhenFitting", &Self::staysWhenFitting);
    Field("springsBack", &Self::springsBack);
    Field("wheelStep", &Self::wheelStep);
    Field("horizontalBar", &Self::horizontalBar);
    Field("verticalBar", &Self::verticalBar);
    Field("contentPivot", &Self::contentPivot);
    Event("onDragStarted", &Self::onDragStarted);
    Event("onDragFinished", &Self::onDragFinished);
    Event("onStopped", &Self::onStopped);
    Property("panel", &Self::GetPanel);
    Property("position", &Self::GetPosition, &Self::SetPosition);
    Method("ResetPosition", &Self::ResetPosition);
    Method("Move", &Self::Move);
}
