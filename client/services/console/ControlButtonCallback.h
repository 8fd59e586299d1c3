#pragma once

#include "engine/core/Delegate.h"

namespace Engine
{
class Node;
}

namespace DeviceRuntimeDebug
{

/// What the buttons of the console do.
class ControlButtonCallback
{
public:
    using Handler = Engine::Delegate<void(Engine::Node&)>;

    /// The one of that pass, else that of the position; none beyond the eighth button.
    static Handler Find(std::string_view passName, size_t position);

    static void OnButtonClick_Blur(Engine::Node&);
    static void OnButtonClick_DoF(Engine::Node&);
    static void OnButtonClick_Bloom(Engine::Node&);
    template <int Position> static void OnButtonClick_Handle(Engine::Node&);
};

} // namespace DeviceRuntimeDebug
