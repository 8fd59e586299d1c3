/*
 * Fades the widget of a node: Begin takes the present colour as the start, and Show sets the blend
 * for each part of the way.
 */
#include "engine/widgets/ColorTween.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Widget.h"

namespace Engine
{

ColorTween& ColorTween::Begin(Node& node, float duration, const Color& to)
{
    const auto* widget = node.Get<Widget>();
    // Without a widget it starts from a default colour, and Show changes nothing.
    return Start<ColorTween>(node, duration, widget != nullptr ? widget->GetColor() : Color(), to);
}

void ColorTween::Show(float part)
{
    if (auto* widget = Get<Widget>())
    {
        widget->SetColor(Lerp(from, to, part));
    }
}

} // namespace Engine

DESCRIBE(Engine::ColorTween, Engine::Tween)
{
    Field("from", &Self::from);
    Field("to", &Self::to);
    Static(
        "Begin", +[](Engine::Node& node, float duration, Engine::Color to)
                 { return &Self::Begin(node, duration, to); });
}
