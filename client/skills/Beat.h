#pragma once

#include "engine/scene/Routine.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

/// Waves on a schedule that does not drift with the frames. It begins with the first one.
class Beat
{
public:
    explicit Beat(double interval) : interval(interval) {}

    /// Until the next wave.
    Engine::Wait Next() { return Engine::WaitSeconds(++count * interval - (Engine::Time::Now() - start)); }

private:
    double interval;
    double start = Engine::Time::Now();
    int count = 0;
};

} // namespace TavGamePlay
