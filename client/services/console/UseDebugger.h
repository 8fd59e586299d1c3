#pragma once

#include "engine/scene/Component.h"

namespace DeviceRuntimeDebug
{

/// Tries the console out: the key A starts a minute of values and log lines.
class UseDebugger : public Engine::Component
{
    void OnFrame() override;

    Engine::Routine Run();
};

} // namespace DeviceRuntimeDebug
