#pragma once

#include <chrono>

namespace Engine
{

/// What sockets wait by. It goes on in real time, as servers do, whatever becomes of the game's own clock; a
/// test may hold it, and then moves it by hand.
struct NetworkClock
{
    using duration = std::chrono::steady_clock::duration;
    using rep = duration::rep;
    using period = duration::period;
    using time_point = std::chrono::time_point<NetworkClock>;
    static constexpr bool is_steady = true;

    static time_point now();

    static void Hold();
    static void Advance(duration time);
    static void Release();

    /// How long a timer may sleep before it looks again: nobody wakes it when the clock is moved.
    static duration to_wait_duration(duration left);
    static duration to_wait_duration(time_point due) { return to_wait_duration(due - now()); }
};

} // namespace Engine
