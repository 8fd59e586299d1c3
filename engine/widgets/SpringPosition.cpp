/*
 * Draws a node towards its target late in each frame until it is less than half a unit away, then
 * puts it exactly there, switches itself off and tells its listeners. Derived springs replace
 * MoveTo to move something else along.
 */
#include "engine/widgets/SpringPosition.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Engine
{

SpringPosition& SpringPosition::Begin(Node& node, Vector3 target, float strength)
{
    auto* found = node.Get<SpringPosition>();
    // A node's spring is used again, so a second call redirects the one that is running.
    SpringPosition& spring = found != nullptr ? *found : node.Add<SpringPosition>();
    spring.target = target;
    spring.strength = strength;
    spring.SetEnabled(true);
    return spring;
}

void SpringPosition::MoveTo(Vector3 place)
{
    GetNode().SetLocalPosition(place);
}

void SpringPosition::OnLateFrame()
{
    const Vector3 place = GetNode().GetLocalPosition();
    if (Distance(place, target) < 0.5f)
    {
        MoveTo(target);
        // Switched off before the listeners run, so that one of them can begin the next pull
        // without losing it.
        SetEnabled(false);
        onFinished.CallEach("spring finished");
        return;
    }
    // The share makes up for the frame's length: at strength 10, 0.1 seconds cover 63 percent of
    // the way, in one frame or in two.
    MoveTo(Lerp(place, target, 1 - std::exp(-strength * Time::UnscaledDelta())));
}

} // namespace Engine

DESCRIBE(Engine::SpringPosition, Engine::Component)
{
    Field("target", &Self::target);
    Field("strength", &Self::strength);
    Event("onFinished", &Self::onFinished);
    Static(
        "Begin", +[](Engine::Node& node, Engine::Vector3 target, float strength)
                 { return &Self::Begin(node, target, strength); });
}
