/*
 * Animates a widget's height between two whole numbers: Begin takes the present height as the
 * start, and Show sets the height for a part of the way.
 */
#include "engine/widgets/HeightTween.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Widget.h"

namespace Engine
{

HeightTween& HeightTween::Begin(Node& node, float duration, int to)
{
    // Without a widget the tween still runs, from 0, and Show changes nothing.
    const auto* widget = node.Get<Widget>();
    return Start<HeightTween>(node, duration, widget != nullptr ? widget->GetHeight() : 0, to);
}

void HeightTween::Show(float part)
{
    if (auto* widget = Get<Widget>())
    {
        // Rounded to the nearest: from 100 to 105, half the way is 102.5 and gives 103.
        widget->SetHeight(
            static_cast<int>(std::lround(static_cast<float>(from) + static_cast<float>(to - from) * part)));
    }
}

} // namespace Engine

DESCRIBE(Engine::HeightTween, Engine::Tween)
{
    Field("from", &Self::from);
    Field("to", &Self::to);
    Static(
        "Begin",
        +[](Engine::Node& node, float duration, int to) { return &Self::Begin(node, duration, to); });
}
