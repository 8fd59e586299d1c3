/*
 * Moves the fill amount of a node's sprite: Begin takes the present amount as the start, Show sets
 * the one between.
 */
#include "engine/widgets/FillTween.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Sprite.h"

namespace Engine
{

FillTween& FillTween::Begin(Node& node, float duration, float to)
{
    const auto* sprite = node.Get<Sprite>();
    return Start<FillTween>(node, duration, sprite != nullptr ? sprite->GetFillAmount() : 0, to);
}

void FillTween::Show(float part)
{
    if (auto* sprite = Get<Sprite>())
    {
        // From 0.2 to 1, half the way gives 0.6. Without a sprite nothing is set.
        sprite->SetFillAmount(from + (to - from) * part);
    }
}

} // namespace Engine

DESCRIBE(Engine::FillTween, Engine::Tween)
{
    Field("from", &Self::from);
    Field("to", &Self::to);
    Static(
        "Begin",
        +[](Engine::Node& node, float duration, float to) { return &Self::Begin(node, duration, to); });
}
