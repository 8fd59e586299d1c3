/*
 * Holds callbacks that wait for one answer and listeners that stay for their route, all under one
 * mutex. Both Invoke methods take what they need under the lock and call it after the release, so
 * a callback may itself add, remove or clear without locking the mutex twice.
 */
#include "client/net/session/EventManager.h"

namespace Client
{

void EventManager::AddCallBack(uint32_t id, Callback callback)
{
    if (id != 0 && callback)
    {
        const std::lock_guard lock(mutex);
        // An id that is still waiting keeps its first callback; emplace doesn't replace it.
        callBackMap.emplace(id, std::move(callback));
    }
}

void EventManager::RemoveCallBack(uint32_t id)
{
    const std::lock_guard lock(mutex);
    callBackMap.erase(id);
}

void EventManager::InvokeCallBack(uint32_t id, const Engine::Json& data)
{
    decltype(callBackMap)::node_type waiting;
    {
        const std::lock_guard lock(mutex);
        // Taking the entry out makes it run at most once; an unknown id gives an empty node.
        waiting = callBackMap.extract(id);
    }
    if (!waiting.empty())
    {
        waiting.mapped()(data);
    }
}

void EventManager::AddOnEvent(const std::string& route, Callback listener)
{
    const std::lock_guard lock(mutex);
    eventMap[route].push_back(std::move(listener));
}

void EventManager::SetCommonCallBack(Callback listener)
{
    const std::lock_guard lock(mutex);
    commonCallBack = std::move(listener);
}

void EventManager::InvokeOnEvent(const std::string& route, const Engine::Json& data)
{
    // A copy, so listeners may change the map during the round.
    std::vector<Callback> listeners;
    {
        const std::lock_guard lock(mutex);
        const auto found = eventMap.find(route);
        if (found == eventMap.end())
        {
            return;
        }
        if (commonCallBack)
        {
            listeners.push_back(commonCallBack);
        }
        listeners.insert(listeners.end(), found->second.begin(), found->second.end());
    }
    for (const Callback& listener : listeners)
    {
        listener(data);
    }
}

void EventManager::Clear()
{
    const std::lock_guard lock(mutex);
    callBackMap.clear();
    eventMap.clear();
    commonCallBack = nullptr;
}

} // namespace Client
