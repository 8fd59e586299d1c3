/*
 * Blends a node's local scale linearly, each axis by itself; a part beyond 1, which the curve may
 * give, overshoots: from 1 to 2, a part of 1.1 shows 2.1.
 */
#include "engine/animation/ScaleTween.h"
#include "engine/core/Describe.h"

namespace Engine
{

ScaleTween& ScaleTween::Begin(Node& node, float duration, Vector3 to)
{
    return Start<ScaleTween>(node, duration, node.GetLocalScale(), to);
}

void ScaleTween::Show(float part)
{
    GetNode().SetLocalScale(from * (1 - part) + to * part);
}

} // namespace Engine

DESCRIBE(Engine::ScaleTween, Engine::Tween)
{
    Field("from", &Self::from);
    Field("to", &Self::to);
    Static(
        "Begin", +[](Engine::Node& node, float duration, Engine::Vector3 to)
                 { return &Self::Begin(node, duration, to); });
}
