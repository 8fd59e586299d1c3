#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// On the node that holds a scroll view's items: when the finger lets go, the item nearest to the middle
/// moves there.
class CenterOnChild : public Component
{
public:
    float strength = 8;
    Event<Node&> onCenter{Listeners::WhileAlive}; // the item that it goes to

    void Recenter();
    void CenterOn(Node& child);
    Node* GetCentered() const { return centered.Get(); }

private:
    void OnStarted() override;

    Ref<Node> centered;
};

} // namespace Engine
