#pragma once

#include <chrono>
#include <thread>

namespace Testing
{

/// Steps until something is so; false when it never was. A server lives in real time, and the test's world
/// does not; a busy machine takes its time.
template <class Step, class Condition> bool StepUntil(Step step, Condition isSo, double patience = 60)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(patience);
    while (!isSo())
    {
        if (std::chrono::steady_clock::now() > end)
        {
            return false;
        }
        step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

} // namespace Testing
