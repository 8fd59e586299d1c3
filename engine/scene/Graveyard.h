#pragma once

#include "engine/scene/Node.h"

namespace Engine
{

/// Keeps what was destroyed until the end of the frame, so that whoever is walking over it can finish.
class Graveyard
{
public:
    static void Bury(std::unique_ptr<Node> node);
    static void Bury(std::unique_ptr<Component> component);

    /// After scaled seconds; 0 or less means on the next frame.
    static void DestroyLater(Node& node, float delay);
    static void DestroyLater(Component& component, float delay);
    static void DestroyDue();

    static void Free();
    static void Clear();
};

} // namespace Engine
