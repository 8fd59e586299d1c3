#pragma once

#include "engine/scene/Time.h"

namespace Client
{

/// 60 pictures a second behind the loading screen, else 30.
struct FrameRate
{
    static void Enable60FPSMode() { Set(1); }
    static void Disable60FPSMode() { Set(2); }

private:
    static void Set(int verticalSyncCount)
    {
        Engine::Time::verticalSyncCount = verticalSyncCount;
        Engine::Time::targetFrameRate = 60;
    }
};

} // namespace Client
