/*
 * Tints a widget by the state of its button. Hover and press only set flags; OnFrame moves `shown`
 * towards the colour GetGoal picks, and Show multiplies it onto the widget's own colour.
 */
#include "engine/widgets/ButtonColor.h"
#include "engine/core/Describe.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Widget.h"

namespace Engine
{

Widget* ButtonColor::FindTarget() const
{
    return target ? target.Get() : Get<Widget>();
}

Color ButtonColor::GetGoal() const
{
    // The order decides: disabled beats pressed, and pressed beats hover.
    return !IsEnabled() ? disabled : isPressed ? pressed : isOver ? hover : Color();
}

void ButtonColor::Show(const Color& tint)
{
    Widget* widget = FindTarget();
    if (widget == nullptr || !widget->IsAlive())
    {
        return;
    }
    // Remembered before the first tint, or each frame would multiply onto the last one's result.
    if (!normal)
    {
        normal = widget->GetColor();
    }
    shown = tint;
    // The widget's present alpha is kept, so a fade running meanwhile goes on.
    widget->SetColor({normal->r * tint.r, normal->g * tint.g, normal->b * tint.b, widget->GetAlpha()});
    if (tint == Color())
    {
        normal.reset(); // whoever colours it now means its own colour
    }
}

void ButtonColor::OnEnabled()
{
    Show(Color());
}

void ButtonColor::OnDisabled()
{
    isOver = isPressed = false;
    Show(GetGoal());
}

void ButtonColor::OnHover(bool value)
{
    isOver = value;
}

void ButtonColor::OnPress(bool value)
{
    isPressed = value;
}

void ButtonColor::OnFrame()
{
    const Color goal = GetGoal();
    if (shown == goal)
    {
        return;
    }
    // With a duration of 0.2 and a frame of 0.05, each channel moves by at most 0.25.
    const float step = duration > 0 ? Time::UnscaledDelta() / duration : 1;
    const auto approach = [step](float from, float to) { return from + std::clamp(to - from, -step, step); };
    Show({approach(shown.r, goal.r), approach(shown.g, goal.g), approach(shown.b, goal.b), 1});
}

} // namespace Engine

DESCRIBE(Engine::ButtonColor, Engine::Component)
{
    Field("target", &Self::target);
    Field("hover", &Self::hover);
    Field("pressed", &Self::pressed);
    Field("disabled", &Self::disabled);
    Field("duration", &Self::duration);
}
