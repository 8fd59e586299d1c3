#pragma once

#include "engine/core/Clock.h"

#include <chrono>

namespace Tools
{

/// The server's time as the standard library wants it. Like all other time it can be held: then a fight, and
/// what the server waits for, go on as fast as a test moves it.
struct ServerClock
{
    using duration = std::chrono::nanoseconds;
    using rep = duration::rep;
    using period = duration::period;
    using time_point = std::chrono::time_point<ServerClock>;
    static constexpr bool is_steady = true;

    static time_point now()
    {
        return time_point(
            std::chrono::duration_cast<duration>(std::chrono::duration<double>(Engine::Clock::Elapsed())));
    }

    /// What players' data is stamped with: seconds since 1970.
    static int Stamp() { return static_cast<int>(Engine::Clock::Wall()); }
    /// Seconds that this machine's own time is ahead of UTC: its midnight begins the players' day.
    static int Zone() { return Engine::Clock::LocalOffset(Engine::Clock::Wall()); }

    /// How long a timer may sleep before it looks again: nobody wakes it when the clock is moved.
    static duration to_wait_duration(duration left)
    {
        return std::min<duration>(left, std::chrono::milliseconds(1));
    }
    static duration to_wait_duration(time_point due) { return to_wait_duration(due - now()); }
};

} // namespace Tools
