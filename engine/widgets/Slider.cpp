/*
 * Lets a finger set the value of a bar. OnPress and OnDrag hand the pointer's position to Follow,
 * GetShare measures it along the track, and SetValue clamps, rounds and reports it like any other
 * value.
 */
#include "engine/widgets/Slider.h"
#include "engine/core/Describe.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Widget.h"

namespace Engine
{

float Slider::GetShare(Vector2 screenPoint) const
{
    const Widget* track = GetTrack();
    if (track == nullptr)
    {
        // With no track to measure on, the value stays as it is.
        return GetValue();
    }
    const Vector2 place = InterfaceCamera::ToLocal(track->GetNode(), screenPoint);
    const Rect sides = track->GetSides();
    // Not clamped here: on a track from -50 to 50, a finger at 70 gives 1.2.
    const float share = IsHorizontal() ? (place.x - sides.x) / std::max(sides.width, 1.0f)
                                       : (place.y - sides.y) / std::max(sides.height, 1.0f);
    return IsInverted() ? 1 - share : share;
}

void Slider::Follow(Vector2 screenPoint)
{
    SetValue(GetShare(screenPoint));
}

void Slider::OnPress(bool isPressed)
{
    if (const auto* pointer = InterfaceCamera::GetCurrent(); pointer != nullptr && isPressed)
    {
        Follow(pointer->position);
    }
    if (!isPressed)
    {
        // Comes with each release, even if the finger never moved.
        onDragFinished.CallEach("slider let go");
    }
}

void Slider::OnDrag(Vector2)
{
    if (const auto* pointer = InterfaceCamera::GetCurrent())
    {
        // The place counts, not the delta, so small errors can't add up.
        Follow(pointer->position);
    }
}

} // namespace Engine

DESCRIBE(Engine::Slider, Engine::ProgressBar)
{
    Event("onDragFinished", &Self::onDragFinished);
}
