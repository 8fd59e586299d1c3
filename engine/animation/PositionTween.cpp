/*
 * Moves a node in a straight line from where it stands to a target. Begin reads the start in the
 * same space, local or world, that Show later writes in, and reuses a tween that the node already
 * has.
 */
#include "engine/animation/PositionTween.h"
#include "engine/core/Describe.h"

namespace Engine
{

PositionTween& PositionTween::Begin(Node& node, float duration, Vector3 to, bool inWorld)
{
    const Vector3 from = inWorld ? node.GetPosition() : node.GetLocalPosition();
    if (auto* tween = node.Get<PositionTween>())
    {
        tween->isWorld = inWorld; // before the first value is shown
    }
    else
    {
        node.Add<PositionTween>().isWorld = inWorld;
    }
    return Start<PositionTween>(node, duration, from, to);
}

void PositionTween::Show(float part)
{
    // At part 0.25, from 2 to 6 gives 3.
    const Vector3 place = from * (1 - part) + to * part;
    if (isWorld)
    {
        GetNode().SetPosition(place);
    }
    else
    {
        GetNode().SetLocalPosition(place);
    }
}

} // namespace Engine

DESCRIBE(Engine::PositionTween, Engine::Tween)
{
    Field("from", &Self::from);
    Field("to", &Self::to);
    Field("isWorld", &Self::isWorld);
    // A function pointer carries no default arguments, so the form without inWorld is described by
    // itself.
    Static(
        "Begin", +[](Engine::Node& node, float duration, Engine::Vector3 to)
                 { return &Self::Begin(node, duration, to); });
    Static(
        "Begin", +[](Engine::Node& node, float duration, Engine::Vector3 to, bool inWorld)
                 { return &Self::Begin(node, duration, to, inWorld); });
}
