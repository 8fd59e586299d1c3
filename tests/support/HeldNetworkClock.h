#pragma once

#include "engine/net/NetworkClock.h"
#include "engine/net/NetworkThread.h"
#include "engine/net/NetworkTimer.h"
#include "tools/server/Settle.h"

#include <future>

namespace Testing
{

/// As long as it lives, what sockets wait by goes on only when the test says so.
class HeldNetworkClock
{
public:
    HeldNetworkClock() { Engine::NetworkClock::Hold(); }
    HeldNetworkClock(const HeldNetworkClock&) = delete;
    ~HeldNetworkClock() { Engine::NetworkClock::Release(); }

    /// What was due by then is done.
    void Pass(std::chrono::milliseconds time) const
    {
        const auto isDone = std::make_shared<std::promise<void>>();
        Engine::NetworkTimer timer;
        Engine::NetworkClock::Advance(time);
        // Overdue for longer than all others, it wakes the thread at once, and they follow.
        timer.Start(-std::chrono::hours(1), [isDone] { isDone->set_value(); });
        isDone->get_future().wait();
        Tools::Settle(Engine::NetworkThread::GetContext());
    }
};

} // namespace Testing
