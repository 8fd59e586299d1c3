/*
 * Keeps actions from several threads in order under one mutex. The receiving thread takes them
 * singly and runs them after the lock is released, so an action may itself post another.
 */
#pragma once

#include "client/update/UpdateManager.h"

namespace Client
{

/// What other threads hand over to the update's main thread.
class UpdateManager::Queue
{
public:
    void Post(std::function<void()> action)
    {
        const std::lock_guard lock(mutex);
        actions.push_back(std::move(action));
    }
    std::function<void()> Take()
    {
        const std::lock_guard lock(mutex);
        if (actions.empty())
        {
            // An empty function means that nothing waits; it has to be tested, as calling it
            // throws.
            return {};
        }
        auto first = std::move(actions.front());
        actions.pop_front();
        return first;
    }

private:
    std::mutex mutex;
    std::deque<std::function<void()>> actions;
};

} // namespace Client
