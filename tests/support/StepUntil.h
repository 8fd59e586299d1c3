#pragma once

#include <chrono>
#include <thread>

namespace Testing
{

/// Steps until something is so; false when it never was. A server lives in real time, and the test's world
/// does not: each step leaves it a millisecond. A busy machine takes its time, and makes few steps in it.
template <class Step, class Condition> bool StepUntil(Step step, Condition isSo, double patience = 60)
{
    constexpr int least = 6000; // steps: two minutes of the game
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double>(patience);
    for (int steps = 0; !isSo(); ++steps)
    {
        const auto now = Clock::now();
        if (now > end && steps >= least)
        {
            return false;
        }
        step();
        std::this_thread::sleep_until(now + std::chrono::milliseconds(1));
    }
    return true;
}

} // namespace Testing
