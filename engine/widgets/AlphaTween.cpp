/*
 * Moves the alpha of a node's Area between two values: Begin passes the present alpha to Start,
 * and Show sets the blend.
 */
#include "engine/widgets/AlphaTween.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Area.h"

namespace Engine
{

AlphaTween& AlphaTween::Begin(Node& node, float duration, float to)
{
    // Without an Area it starts from 1, and Show does nothing.
    const auto* area = node.Get<Area>();
    return Start<AlphaTween>(node, duration, area != nullptr ? area->GetAlpha() : 1, to);
}

void AlphaTween::Show(float part)
{
    if (auto* area = Get<Area>())
    {
        area->SetAlpha(from + (to - from) * part);
    }
}

} // namespace Engine

DESCRIBE(Engine::AlphaTween, Engine::Tween)
{
    Field("from", &Self::from);
    Field("to", &Self::to);
    Static(
        "Begin",
        +[](Engine::Node& node, float duration, float to) { return &Self::Begin(node, duration, to); });
}
