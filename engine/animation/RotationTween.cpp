/*
 * Blends each local Euler angle by itself instead of slerping, so going from 0 to 720 degrees
 * passes 360 half way; Begin takes the node's present angles as the start.
 */
#include "engine/animation/RotationTween.h"
#include "engine/core/Describe.h"

namespace Engine
{

RotationTween& RotationTween::Begin(Node& node, float duration, Vector3 to)
{
    return Start<RotationTween>(node, duration, node.GetLocalEuler(), to);
}

void RotationTween::Show(float part)
{
    GetNode().SetLocalEuler(from * (1 - part) + to * part);
}

} // namespace Engine

DESCRIBE(Engine::RotationTween, Engine::Tween)
{
    Field("from", &Self::from);
    Field("to", &Self::to);
    Static(
        "Begin", +[](Engine::Node& node, float duration, Engine::Vector3 to)
                 { return &Self::Begin(node, duration, to); });
}
