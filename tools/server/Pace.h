#pragma once

#include "tools/server/ServerClock.h"

namespace Tools
{

/// How often a player's client reaches all the others: some times at once, then only so often.
class Pace
{
public:
    Pace(ServerClock::duration pause, int atOnce) : pause(pause), ahead(pause * atOnce) {}

    bool Allows(int uid)
    {
        const auto now = ServerClock::now();
        auto& next = players.try_emplace(uid, now).first->second;
        next = std::max(next, now);
        const bool isAllowed = next < now + ahead;
        next += isAllowed ? pause : ServerClock::duration();
        return isAllowed;
    }

private:
    const ServerClock::duration pause;
    const ServerClock::duration ahead;
    std::map<int, ServerClock::time_point> players; // up to when each has used his times
};

} // namespace Tools
