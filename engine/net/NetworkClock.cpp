/*
 * Gives the steady clock plus an offset, or, while held, a fixed time that only Advance() moves.
 */
#include "engine/net/NetworkClock.h"

#include <atomic>

namespace Engine
{

namespace
{

std::atomic<bool> isHeld = false;
std::atomic<NetworkClock::duration> held;
std::atomic<NetworkClock::duration> ahead; // of the system's, by what it was advanced

} // namespace

NetworkClock::time_point NetworkClock::now()
{
    return time_point(isHeld ? held.load()
                             : std::chrono::steady_clock::now().time_since_epoch() + ahead.load());
}

void NetworkClock::Hold()
{
    // Set before the flag, so that no thread sees the clock held without its time.
    held = now().time_since_epoch();
    isHeld = true;
}

void NetworkClock::Advance(duration time)
{
    held = held.load() + time;
}

void NetworkClock::Release()
{
    // Keeps time from running backwards: advanced by 5 s while 2 s really passed, the offset grows
    // by 3 s; advanced by less than what passed, it stays.
    ahead = std::max(held.load() - std::chrono::steady_clock::now().time_since_epoch(), ahead.load());
    isHeld = false;
}

NetworkClock::duration NetworkClock::to_wait_duration(duration left)
{
    return isHeld ? std::min<duration>(left, std::chrono::milliseconds(1)) : left;
}

} // namespace Engine
