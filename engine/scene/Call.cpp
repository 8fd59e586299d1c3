/*
 * Runs what is bound to an event. A call holds a function, which takes precedence, or a method
 * name that is looked up among the components of its target. The list is run from a copy while a
 * stack records the calls in progress, so a handler may change the list or raise the same event
 * again.
 */
#include "engine/scene/Call.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/HookGuard.h"
#include "engine/scene/Node.h"

namespace Engine
{

void Call::Run() const
{
    if (function)
    {
        function();
        return;
    }
    if (!target || method.empty())
    {
        return;
    }
    for (Component* component : target->GetComponents())
    {
        // The first component that has the method gets the call; later ones hear nothing of it.
        if (Perform(*component, method, arguments))
        {
            return;
        }
    }
    Log::Error(Concat("nothing on ", target->GetName(), " has a method ", method));
}

bool Call::Perform(Component& component, std::string_view method, std::span<const Value> arguments)
{
    const Class* type = FindClass(typeid(component));
    if (type == nullptr)
    {
        return false;
    }
    auto found = type->FindFunctions(method, arguments.size());
    if (found.empty() && !arguments.empty())
    {
        found = type->FindFunctions(method, 0); // the receiver has no use for them
    }
    if (found.empty())
    {
        return false;
    }
    const Class::Callable& function = *found.front();
    RunHook(component, function.name.c_str(), [&] { function.thunk(&component, arguments); });
    // True means found, not succeeded: RunHook() has caught whatever was thrown, so a failure does
    // not send the call on to the next component.
    return true;
}

bool Call::IsSame(const Call& other) const
{
    // The arguments do not count: while SetPage(1) runs, a nested SetPage(2) on the same target is
    // passed over too.
    return target == other.target && method == other.method && function == other.function;
}

void Calls::Set(Delegate<void()> function, bool once)
{
    Clear();
    Add(std::move(function), once);
}

void Calls::Add(Delegate<void()> function, bool once)
{
    if (function)
    {
        // Entries with neither method nor function would do nothing, so they make way for the new
        // one.
        std::erase_if(calls, [](const Call& call) { return call.method.empty() && !call.function; });
        calls.push_back({nullptr, {}, {}, std::move(function), once});
    }
}

void Calls::Remove(const Delegate<void()>& function)
{
    std::erase_if(calls, [&](const Call& call) { return call.method.empty() && call.function == function; });
}

void Calls::Run(const char* name)
{
    if (calls.empty())
    {
        return;
    }
    const std::vector<Call> standing = calls;
    // One-time calls go before anything runs, so a nested run cannot find them and one added by a
    // handler is kept.
    std::erase_if(calls, [](const Call& call) { return call.isOnce; });
    for (const Call& call : standing)
    {
        if (std::ranges::any_of(running, [&call](const Call& outer) { return outer.IsSame(call); }))
        {
            continue;
        }
        running.push_back(call);
        Guard(name, [&] { call.Run(); });
        running.pop_back();
    }
}

Calls Conversion<Calls>::From(const Value& value)
{
    Calls calls;
    calls.SetList(FromValue<std::vector<Call>>(value));
    return calls;
}

} // namespace Engine

// `function` and `isOnce` are left out, so what content writes is always a lasting call by method
// name.
DESCRIBE(Engine::Call)
{
    Field("target", &Self::target);
    Field("method", &Self::method);
    Field("arguments", &Self::arguments);
}
