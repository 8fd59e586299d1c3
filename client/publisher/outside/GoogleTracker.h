#pragma once

#include "client/publisher/outside/Outside.h"

namespace GameOrvani
{

/// Google Analytics.
class GoogleTracker
{
public:
    struct Setup
    {
        std::string trackingCode;
        std::string productName;
        std::string bundleIdentifier;
        std::string bundleVersion;
        bool isEnabled = false; // sends the start of the program, and the advertising identifier
    };
    struct Hit
    {
        std::string category;
        std::string action;
        std::string label;
        int64_t value = 0;
        std::string userId = {}; // its custom dimension 1, if there is one
    };

    virtual ~GoogleTracker() = default;
    virtual void Start(const Setup& setup) = 0;
    virtual void LogEvent(const Hit& hit) = 0;
};

template <> GoogleTracker& Outside<GoogleTracker>::GetStandIn();

} // namespace GameOrvani
