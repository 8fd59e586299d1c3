#pragma once

#include "engine/net/NetworkClock.h"
#include "engine/net/NetworkTimer.h"

#include <atomic>

namespace Client
{

/// Tells the server at even intervals that the client lives, and notices when the server no longer does. In
/// real time: the server knows no other.
class HeartBeatService
{
public:
    using Clock = Engine::NetworkClock;

    /// For an interval below a second there is no heartbeat at all. Both functions run on the network thread.
    void start(std::chrono::milliseconds interval, std::function<void()> beat, std::function<void()> lost);
    /// Something has come from the server.
    void resetTimeout() { *lastTime = Clock::now(); }
    void stop() { timer.Stop(); }

    /// After exactly two intervals there is still hope.
    static bool IsLost(std::chrono::milliseconds silence, std::chrono::milliseconds interval)
    {
        return silence > 2 * interval;
    }

private:
    // Shared with a beat that may still run when this object goes.
    std::shared_ptr<std::atomic<Clock::time_point>> lastTime =
        std::make_shared<std::atomic<Clock::time_point>>(Clock::now());
    Engine::NetworkTimer timer;
};

} // namespace Client
