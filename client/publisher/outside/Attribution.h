#pragma once

#include "client/publisher/outside/Outside.h"
#include "engine/core/Json.h"

namespace GameOrvani
{

/// Tells which advertisement has brought a player.
class Attribution
{
public:
    struct Setup
    {
        std::string key;
        std::string appId;
        bool isSandbox = false;
        std::string callbackObject = "AppsFlyerTrackerCallbacks";
        bool collectsDeviceIds = false; // Android's own and the phone's
    };

    virtual ~Attribution() = default;
    virtual void Start(const Setup& setup) = 0;
    virtual void SetCustomerUserId(const std::string& id) = 0;
    virtual void LogEvent(const std::string& name, const Engine::Json& texts) = 0;
    /// Empty before it is started.
    virtual std::string GetDeviceId() const = 0;
};

template <> Attribution& Outside<Attribution>::GetStandIn();

} // namespace GameOrvani
