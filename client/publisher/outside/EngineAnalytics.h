#pragma once

#include "client/publisher/outside/Outside.h"
#include "engine/core/Json.h"

namespace GameOrvani
{

/// The analytics service that belongs to the engine.
class EngineAnalytics
{
public:
    virtual ~EngineAnalytics() = default;
    virtual void CustomEvent(const std::string& name, const Engine::Json& parameters) = 0;
};

template <> EngineAnalytics& Outside<EngineAnalytics>::GetStandIn();

} // namespace GameOrvani
