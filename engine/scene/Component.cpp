/*
 * Carries a component through its life and keeps its flags in step with its hooks. RunCreated()
 * must have run before Refresh() does anything; Refresh() then switches until `isOn` agrees with
 * the component's own switch and the node's activity, and End() closes what is still open. Flags
 * are set before the hook they belong to, since a hook may call back into any of these methods.
 * Hooks go through RunHook(), so the steps after a failing one still happen.
 */
#include "engine/scene/Component.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/scene/Graveyard.h"
#include "engine/scene/HookGuard.h"
#include "engine/scene/Node.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Ticks.h"
#include "engine/scene/Time.h"

namespace Engine
{

void LogHookException(const Component& component, const char* hook)
{
    std::string path;
    for (const Node* node = &component.GetNode(); node != nullptr; node = node->GetParent())
    {
        // Built from the component's node upwards, so each parent goes in front: "/Hand" becomes
        // "/Arm/Hand".
        path = "/" + node->GetName() + path;
    }
    const Class* type = FindClass(typeid(component));
    LogCurrentException(
        Concat(path, " ", type != nullptr ? type->GetName() : typeid(component).name(), " (", hook, ")"));
}

Component::~Component() = default;

void Component::SetEnabled(bool enabled)
{
    isEnabled = enabled;
    Refresh();
}

void Component::RunCreated()
{
    if (!isCreated && IsAlive() && node->IsActive())
    {
        isCreated = true;
        RunHook(*this, "created", [this] { OnCreated(); });
    }
}

void Component::Refresh()
{
    if (isSwitching || !isCreated)
    {
        return; // the switch that is running looks again when its hook returns
    }
    // A loop, because a hook may flip the switch again: if OnEnabled() calls SetEnabled(false),
    // `isOn` is true but no longer wanted, and a second pass runs the disabled hooks.
    while (IsAlive() && !isEnding && isOn != (isEnabled && node->IsActive()))
    {
        isSwitching = true;
        if (isOn)
        {
            RunDisabled();
        }
        else
        {
            isOn = true;
            Ticks::Join(*this);
            RunHook(*this, "enabled", [this] { OnEnabled(); });
        }
        isSwitching = false;
    }
}

void Component::RunDisabled()
{
    isOn = false;
    Ticks::Leave(*this);
    // Taken out first, so each action runs once, and one that an action adds waits for the next
    // time off.
    for (const auto& action : std::exchange(whenOff, {}))
    {
        RunHook(*this, "disabled", action);
    }
    RunHook(*this, "disabled", [this] { OnDisabled(); });
}

void Component::End()
{
    // Set before any hook: a hook that destroys the component again ends here, and neither
    // Refresh() nor StartRoutine() does anything from now on.
    if (std::exchange(isEnding, true))
    {
        return;
    }
    if (isOn)
    {
        RunDisabled();
    }
    Routines::StopAll(*this);
    if (isCreated)
    {
        RunHook(*this, "destroyed", [this] { OnDestroyed(); });
    }
    EndLife();
}

void Component::Destroy()
{
    if (!IsAlive() || isEnding)
    {
        return;
    }
    End();
    auto& siblings = node->components;
    // Searched only after End(), whose hooks may have added or removed siblings.
    const auto place = std::find_if(siblings.begin(), siblings.end(),
                                    [this](const auto& other) { return other.get() == this; });
    Graveyard::Bury(std::move(*place));
    siblings.erase(place);
}

void Component::Destroy(float delay)
{
    Graveyard::DestroyLater(*this, delay);
}

RoutineHandle Component::StartRoutine(Routine routine, std::string_view name)
{
    // The node must be active, but the component may be disabled.
    const bool canRun = IsAlive() && !isEnding && node->IsActive();
    return canRun ? Routines::Start(*this, std::move(routine), name) : RoutineHandle();
}

void Component::StopRoutine(RoutineHandle routine)
{
    Routines::Stop(routine.GetId());
}

void Component::StopRoutines(std::string_view name)
{
    Routines::StopNamed(*this, name);
}

void Component::StopAllRoutines()
{
    Routines::StopAll(*this);
}

namespace
{

// The function is taken by value, so that it lives in the coroutine's frame across the waits.
Routine CallAfter(float delay, std::function<void()> function, float period)
{
    double due = Time::Now() + delay;
    co_await WaitSeconds(delay);
    function();
    while (period > 0)
    {
        // From when it was due, not from when a frame came: a countdown must not lag.
        due = std::max(due + period, Time::Now());
        co_await WaitSeconds(due - Time::Now());
        function();
    }
}

} // namespace

RoutineHandle Component::CallLater(float delay, std::function<void()> function, float period,
                                   std::string_view name)
{
    return StartRoutine(CallAfter(delay, std::move(function), period), name);
}

void Component::OnFixedStep()
{
    // Reached only when the class has no override, as with the three hooks below.
    Ticks::MarkUnused(*this, Ticks::Fixed);
}

void Component::OnFrame()
{
    Ticks::MarkUnused(*this, Ticks::Frame);
}

void Component::OnLateFrame()
{
    Ticks::MarkUnused(*this, Ticks::Late);
}

void Component::OnGui()
{
    Ticks::MarkUnused(*this, Ticks::Gui);
}

} // namespace Engine

DESCRIBE(Engine::Component, Engine::Object)
{
    Property("gameObject", &Self::GetNode);
    Property("enabled", &Self::IsEnabled, &Self::SetEnabled);
}
