#pragma once

namespace Engine
{

class Component;

/// Logs the exception being handled with the component's class, its node's path and the hook.
void LogHookException(const Component& component, const char* hook);

/// A failing hook is logged and the frame goes on.
template <class Call> void RunHook(const Component& component, const char* hook, Call&& call)
{
    try
    {
        call();
    }
    catch (...)
    {
        LogHookException(component, hook);
    }
}

} // namespace Engine
