/*
 * Draws the foreground as a piece of the track, as long as the share in view and placed by the
 * value, and turns the finger's place back into a value.
 */
#include "engine/widgets/ScrollBar.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Widget.h"

namespace Engine
{

void ScrollBar::SetBarSize(float value)
{
    if (std::exchange(barSize, Clamp01(value)) != Clamp01(value))
    {
        ShowValue();
    }
}

void ScrollBar::ShowValue()
{
    if (!foreground)
    {
        return;
    }
    const float length = std::max(barSize, 0.05f); // still to be seen in a long list
    // The value runs through what the piece leaves free: length 0.2 and value 0.5 show 0.4 to 0.6.
    const float start = (1 - length) * (IsInverted() ? 1 - GetValue() : GetValue());
    foreground->SetShownPart(IsHorizontal() ? Rect{start, 0, length, 1} : Rect{0, start, 1, length});
}

void ScrollBar::Follow(Vector2 screenPoint)
{
    const float length = std::max(barSize, 0.05f);
    // A piece that fills the track can't move, and would make the division below one by zero.
    if (length < 1)
    {
        // The finger holds the middle of the piece; SetValue cuts off what lies beyond the ends.
        SetValue((GetShare(screenPoint) - length / 2) / (1 - length));
    }
}

} // namespace Engine

DESCRIBE(Engine::ScrollBar, Engine::Slider)
{
    Stored("barSize", &Self::GetBarSize, &Self::SetBarSize);
}
