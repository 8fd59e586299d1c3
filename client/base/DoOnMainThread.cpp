/*
 * Static calls put actions into one queue for the whole process, and the component's frame
 * callback takes them out one by one and runs them.
 */
#include "client/base/DoOnMainThread.h"
#include "client/base/ActionQueue.h"
#include "engine/core/Describe.h"

namespace Client
{

namespace
{

ActionQueue& GetQueue()
{
    static auto& queue = *new ActionQueue(); // threads may still add to it while the program ends
    return queue;
}

} // namespace

void DoOnMainThread::ExecuteOnMainThread(std::function<void()> action)
{
    // An empty function must not get into the queue: OnFrame() would either stop at it early or
    // throw when calling it.
    if (action)
    {
        GetQueue().Post(std::move(action));
    }
}

void DoOnMainThread::ClearThread()
{
    GetQueue().Clear();
}

void DoOnMainThread::OnFrame()
{
    while (const auto action = GetQueue().Take())
    {
        action();
    }
}

} // namespace Client

DESCRIBE(Client::DoOnMainThread, Engine::Component)
{
    Static("ClearThread", &Self::ClearThread);
}
