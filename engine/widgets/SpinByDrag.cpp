/*
 * Turns a node by the sideways part of a drag.
 */
#include "engine/widgets/SpinByDrag.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/InterfaceCamera.h"

namespace Engine
{

void SpinByDrag::OnDrag(Vector2 delta)
{
    // Without this, letting go after a turn could also count as a click.
    InterfaceCamera::CancelClick();
    Node& node = target ? *target : GetNode();
    // Multiplied from the left, the turn is about the parent's upright axis, however the node is
    // tilted.
    node.SetLocalRotation(FromEuler({0, -0.5f * delta.x * speed, 0}) * node.GetLocalRotation());
}

} // namespace Engine

DESCRIBE(Engine::SpinByDrag, Engine::Component)
{
    Field("target", &Self::target);
    Field("speed", &Self::speed);
}
