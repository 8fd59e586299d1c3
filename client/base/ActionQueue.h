#pragma once

namespace Client
{

/// What other threads hand over, in order.
class ActionQueue
{
public:
    using Action = std::function<void()>;

    void Post(Action action)
    {
        const std::lock_guard lock(mutex);
        actions.push_back(std::move(action));
    }
    /// None when there is nothing to do.
    Action Take()
    {
        const std::lock_guard lock(mutex);
        if (actions.empty())
        {
            return {};
        }
        auto first = std::move(actions.front());
        actions.pop_front();
        return first;
    }
    void Clear()
    {
        std::deque<Action> dropped; // destroyed after the lock is given back: it runs foreign code
        const std::lock_guard lock(mutex);
        dropped.swap(actions);
    }

private:
    std::mutex mutex;
    std::deque<Action> actions;
};

} // namespace Client
