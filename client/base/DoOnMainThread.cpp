#include "client/base/DoOnMainThread.h"
#include "engine/core/Describe.h"

namespace Client
{

namespace
{

struct Queue
{
    std::mutex mutex;
    std::deque<std::function<void()>> actions;
};
Queue& GetQueue()
{
    static auto& queue = *new Queue(); // threads may still add to it while the program ends
    return queue;
}

std::function<void()> Take()
{
    Queue& queue = GetQueue();
    const std::lock_guard lock(queue.mutex);
    if (queue.actions.empty())
    {
        return {};
    }
    auto action = std::move(queue.actions.front());
    queue.actions.pop_front();
    return action;
}

} // namespace

void DoOnMainThread::ExecuteOnMainThread(std::function<void()> action)
{
    if (!action)
    {
        return;
    }
    Queue& queue = GetQueue();
    const std::lock_guard lock(queue.mutex);
    queue.actions.push_back(std::move(action));
}

void DoOnMainThread::ClearThread()
{
    std::deque<std::function<void()>> dropped; // destroyed after the lock is given back: it runs foreign code
    Queue& queue = GetQueue();
    const std::lock_guard lock(queue.mutex);
    dropped.swap(queue.actions);
}

void DoOnMainThread::OnFrame()
{
    while (const auto action = Take())
    {
        action();
    }
}

} // namespace Client

DESCRIBE(Client::DoOnMainThread, Engine::Component)
{
    Static("ClearThread", &Self::ClearThread);
}
