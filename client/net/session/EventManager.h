#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// Who waits for an answer, by the request's id, and who listens to the server's pushes, by their route.
/// Everybody is called on the thread on which messages arrive.
class EventManager
{
public:
    using Callback = std::function<void(const Engine::Json&)>;

    /// An id of 0 and a missing function are ignored.
    void AddCallBack(uint32_t id, Callback callback);
    void RemoveCallBack(uint32_t id);
    void InvokeCallBack(uint32_t id, const Engine::Json& data);

    void AddOnEvent(const std::string& route, Callback listener);
    /// Hears every push of a route that has listeners, before them.
    void SetCommonCallBack(Callback listener);
    void InvokeOnEvent(const std::string& route, const Engine::Json& data);

    void Clear();

private:
    std::mutex mutex;
    std::unordered_map<uint32_t, Callback> callBackMap;
    std::unordered_map<std::string, std::vector<Callback>> eventMap;
    Callback commonCallBack;
};

} // namespace Client
