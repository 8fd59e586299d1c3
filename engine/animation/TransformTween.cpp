/*
 * Blends world position, world rotation and local scale towards another node, reading both ends
 * anew at each step, so that the motion follows ends that move. Without a `from` node, the first
 * step shown records where the node stands and later steps start from that.
 */
#include "engine/animation/TransformTween.h"
#include "engine/core/Describe.h"

namespace Engine
{

TransformTween& TransformTween::Begin(Node& node, float duration, Node& to)
{
    if (auto* tween = node.Get<TransformTween>())
    {
        // Must come before Start, which shows part 0 at once: that call then records the present
        // place instead of keeping the former run's.
        tween->hasStart = false;
    }
    return Start<TransformTween>(node, duration, Link<Node>(), Link<Node>(to));
}

void TransformTween::Show(float part)
{
    if (!to)
    {
        return;
    }
    Node& node = GetNode();
    if (!std::exchange(hasStart, true))
    {
        startPosition = node.GetPosition();
        startRotation = node.GetRotation();
        startScale = node.GetLocalScale();
    }
    const Vector3 position = from ? from->GetPosition() : startPosition;
    const Quaternion rotation = from ? from->GetRotation() : startRotation;
    const Vector3 scale = from ? from->GetLocalScale() : startScale;
    node.SetPosition(position * (1 - part) + to->GetPosition() * part);
    node.SetRotation(Slerp(rotation, to->GetRotation(), part));
    node.SetLocalScale(scale * (1 - part) + to->GetLocalScale() * part);
}

} // namespace Engine

DESCRIBE(Engine::TransformTween, Engine::Tween)
{
    Field("from", &Self::from);
    Field("to", &Self::to);
    Static(
        "Begin", +[](Engine::Node& node, float duration, Engine::Node& to)
                 { return &Self::Begin(node, duration, to); });
}
