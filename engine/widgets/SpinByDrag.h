#pragma once

#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{

/// Turns a node about the upright axis by a finger on its own: models in menus.
class SpinByDrag : public Component, public PointerTarget
{
public:
    Link<Node> target; // none: its own node
    float speed = 1;

    void OnDrag(Vector2 delta) override;
};

} // namespace Engine
