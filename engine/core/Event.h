#pragma once

#include "engine/core/Delegate.h"
#include "engine/core/Guard.h"

namespace Engine
{

/// How long an event keeps receivers that live in a pool.
enum class Listeners
{
    UntilPooled,
    WhileAlive // for the events of parts of a template, which others of its parts listen to
};

/// Handlers in the order in which they were added. A call runs the list as it stood: one removed meanwhile
/// still runs, one whose receiver is gone does not, one added waits for the next call.
template <class... Arguments> class Event
{
public:
    using Handler = Delegate<void(Arguments...)>;

    Event() = default;
    explicit Event(Listeners listeners) : listeners(listeners) {}

    void Add(Handler handler) { Own().push_back(std::move(handler)); }
    /// Takes back the latest equal one.
    void Remove(const Handler& handler)
    {
        auto& list = Own();
        const auto found = std::find(list.rbegin(), list.rend(), handler);
        if (found != list.rend())
        {
            list.erase(std::next(found).base());
        }
    }
    template <auto Method, class Receiver> void Add(Receiver& receiver)
    {
        Add(MakeHandler<Method>(receiver));
    }
    template <auto Method, class Receiver> void Remove(Receiver& receiver)
    {
        Remove(MakeHandler<Method>(receiver));
    }
    /// In place of all that are there.
    void Set(Handler handler)
    {
        Clear();
        if (handler)
        {
            Add(std::move(handler));
        }
    }
    template <auto Method, class Receiver> void Set(Receiver& receiver)
    {
        Set(MakeHandler<Method>(receiver));
    }
    void Clear() { handlers.reset(); }
    bool IsEmpty() const
    {
        return !handlers || std::none_of(handlers->begin(), handlers->end(), [](auto& h) { return bool(h); });
    }

    /// An error in a handler ends the call and reaches the caller.
    void operator()(Arguments... arguments) const
    {
        const auto standing = handlers;
        if (!standing)
        {
            return;
        }
        for (const Handler& handler : *standing)
        {
            handler(arguments...);
        }
    }
    /// An error in a handler is logged and the next one runs.
    void CallEach(const char* name, Arguments... arguments) const
    {
        const auto standing = handlers;
        if (!standing)
        {
            return;
        }
        for (const Handler& handler : *standing)
        {
            Guard(name, [&] { handler(arguments...); });
        }
    }

private:
    template <auto Method, class Receiver> Handler MakeHandler(Receiver& receiver) const
    {
        return listeners == Listeners::WhileAlive ? Handler::template ToPart<Method>(receiver)
                                                  : Handler::template To<Method>(receiver);
    }

    /// The list, for writing: a copy while a call runs over it. Handlers that are gone leave with it.
    std::vector<Handler>& Own()
    {
        if (!handlers)
        {
            handlers = std::make_shared<std::vector<Handler>>();
        }
        else if (handlers.use_count() > 1)
        {
            handlers = std::make_shared<std::vector<Handler>>(*handlers);
        }
        std::erase_if(*handlers, [](const Handler& handler) { return handler.IsGone(); });
        return *handlers;
    }

    std::shared_ptr<std::vector<Handler>> handlers;
    Listeners listeners = Listeners::UntilPooled;
};

} // namespace Engine
