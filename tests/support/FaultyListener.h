#pragma once

#include "client/base/NotificationCenter.h"
#include "engine/core/Object.h"

/// Fails whenever it is told something. Whoever tells has to go on.
struct FaultyListener : Engine::Object
{
    int heard = 0;
    void Fail(Engine::Object*, TavNotification::TavEventArgs*)
    {
        ++heard;
        throw std::runtime_error("a handler's error");
    }
};
