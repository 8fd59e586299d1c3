#pragma once

#include "engine/core/Value.h"

namespace TavNotification
{

/// Where the event bus hands on what is meant for the scripts: their bridge, or a recorder in tests.
class ScriptEvents
{
public:
    virtual ~ScriptEvents() = default;

    /// The scripts have reported that their start-up is complete.
    virtual bool IsReady() const = 0;
    /// Calls the scripts' function "DistributeCSEvents"; `arguments` is a list, or nothing.
    virtual void DistributeCSEvents(int eventId, const Engine::Value& arguments) = 0;
    /// The same with "DistributeIGBEvents".
    virtual void DistributeIGBEvents(int eventId, const Engine::Value& arguments) = 0;
};

} // namespace TavNotification
