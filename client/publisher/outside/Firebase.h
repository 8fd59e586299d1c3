#pragma once

#include "client/publisher/outside/Outside.h"
#include "engine/core/Json.h"

namespace GameOrvani
{

/// Firebase Analytics.
class Firebase
{
public:
    virtual ~Firebase() = default;
    /// Whether the phone has what it needs. `done` runs on any thread, with what is wrong or nothing.
    virtual void CheckDependencies(std::function<void(const std::string& problem)> done) = 0;
    virtual void EnableCollection() = 0;
    virtual void LogEvent(const std::string& name, const Engine::Json& parameters) = 0;
    virtual void SetUserId(const std::string& id) = 0;
    virtual void SetUserProperty(const std::string& name, const std::string& value) = 0;
};

template <> Firebase& Outside<Firebase>::GetStandIn();

} // namespace GameOrvani
