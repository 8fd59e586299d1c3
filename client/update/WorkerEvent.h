#pragma once

#include <mutex>

namespace Client
{

/// News from a worker's thread. Handlers come and go on any thread; a call runs the list as it stood. Copies
/// share their handlers: a worker has its own, which outlives whoever started it.
template <class... Arguments> class WorkerEvent
{
public:
    using Handler = std::function<void(Arguments...)>;

    void Add(Handler handler)
    {
        const std::lock_guard lock(shared->mutex);
        shared->handlers.push_back(std::make_shared<Handler>(std::move(handler)));
    }
    void Clear()
    {
        const std::lock_guard lock(shared->mutex);
        shared->handlers.clear();
    }
    void operator()(Arguments... arguments) const
    {
        std::vector<std::shared_ptr<Handler>> standing;
        {
            const std::lock_guard lock(shared->mutex);
            standing = shared->handlers;
        }
        for (const auto& handler : standing)
        {
            (*handler)(arguments...);
        }
    }

private:
    struct Shared
    {
        std::mutex mutex;
        std::vector<std::shared_ptr<Handler>> handlers;
    };
    std::shared_ptr<Shared> shared = std::make_shared<Shared>();
};

} // namespace Client
