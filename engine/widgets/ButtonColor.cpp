#include "engine/widgets/ButtonColor.h"
#include "engine/core/Describe.h"
#include "engine/widgets/ColorTween.h"
#include "engine/widgets/Widget.h"

namespace Engine
{

namespace
{

Color Multiply(const Color& a, const Color& b)
{
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}

} // namespace

Widget* ButtonColor::FindTarget() const
{
    return target ? target.Get() : Get<Widget>();
}

void ButtonColor::OnCreated()
{
    if (const Widget* widget = FindTarget())
    {
        normal = widget->GetColor();
    }
}

void ButtonColor::OnEnabled()
{
    ShowState(true);
}

void ButtonColor::OnDisabled()
{
    isOver = isPressed = false;
    ShowState(true);
}

void ButtonColor::OnHover(bool value)
{
    isOver = value;
    ShowState(false);
}

void ButtonColor::OnPress(bool value)
{
    isPressed = value;
    ShowState(false);
}

void ButtonColor::ShowState(bool atOnce)
{
    Widget* widget = FindTarget();
    if (widget == nullptr || !normal || !widget->IsAlive())
    {
        return;
    }
    const Color state = !IsEnabled() ? disabled : isPressed ? pressed : isOver ? hover : Color();
    const Color goal = Multiply(*normal, state);
    if (atOnce || !widget->IsOn())
    {
        widget->SetColor(goal);
        return;
    }
    ColorTween::Begin(widget->GetNode(), duration, goal);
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
