#pragma once

#include "engine/scene/Component.h"

namespace TavDaemon
{

/// Stands in "LoadingScene" and loads the awaited scene from there.
class AsyncLoadLevel : public Engine::Component
{
    void OnStarted() override;

    Engine::Routine Load(std::string scene);
};

} // namespace TavDaemon
