/*
 * Delivers events from outside the scene to the hooks of components, and only to those that are on
 * when their turn comes. Events of one node go over a snapshot of its components, application
 * events over references to the components of the whole scene, and the GUI through the ticks. Each
 * hook is guarded by itself, so a failing one does not keep the event from the rest.
 */
#include "engine/scene/Hooks.h"
#include "engine/scene/HookGuard.h"
#include "engine/scene/Node.h"
#include "engine/scene/Ticks.h"

namespace Engine
{

namespace
{

/// Over a snapshot, since hooks may add and remove components. Hooks raise hooks: the snapshots lie one
/// behind the other in memory that is kept.
template <class Call> void ForEachOn(Node& node, const char* name, Call&& call)
{
    // One list for all calls, so hooks must be raised from one thread.
    static std::vector<Component*> snapshots;
    const size_t start = snapshots.size();
    node.AddComponentsTo(snapshots);
    // Fixed before the first hook runs. If this call holds 0 to 3, one nested in a hook takes 3 to
    // 5 and cuts the list back to 3, leaving these entries alone.
    const size_t end = snapshots.size();
    for (size_t i = start; i < end; ++i)
    {
        // Read by index each time, because a nested call may have grown the list and moved its
        // memory.
        Component& component = *snapshots[i]; // what ends meanwhile is off; its memory goes later
        Ticks::Start(component);              // it may have come since the frame's starts
        if (component.IsOn())
        {
            RunHook(component, name, [&] { call(component); });
        }
    }
    snapshots.resize(start);
}

template <class Call> void ForEachOfAll(const char* name, Call&& call)
{
    // References, not pointers, as a hook may end components whose turn is still to come.
    std::vector<Ref<Component>> all;
    for (Component* component : Node::FindComponents<Component>())
    {
        all.emplace_back(component);
    }
    for (const Ref<Component>& component : all)
    {
        if (component && component->IsOn())
        {
            RunHook(*component, name, [&] { call(*component); });
        }
    }
}

} // namespace

void Hooks::Raise(Node& node, Contact contact, Collider& other)
{
    switch (contact)
    {
    case Contact::Enter:
        ForEachOn(node, "trigger enter", [&](Component& component) { component.OnTriggerEnter(other); });
        break;
    case Contact::Stay:
        ForEachOn(node, "trigger stay", [&](Component& component) { component.OnTriggerStay(other); });
        // Asked after the hooks, since the empty OnTriggerStay() clears its component's flag when
        // called. A component that was off has not been called, so its flag still stands and the
        // node goes on hearing. Node::Attach() sets the node's flag again.
        node.hearsStays =
            std::ranges::any_of(node.components, [](const auto& each) { return each->hearsStays; });
        break;
    case Contact::Exit:
        ForEachOn(node, "trigger exit", [&](Component& component) { component.OnTriggerExit(other); });
        break;
    }
}

bool Hooks::HearsStays(const Node& node)
{
    return node.hearsStays;
}

void Hooks::Raise(Node& node, Camera moment)
{
    switch (moment)
    {
    case Camera::BeforeCull:
        ForEachOn(node, "before cull", [](Component& component) { component.OnBeforeCull(); });
        break;
    case Camera::BeforeRender:
        ForEachOn(node, "before render", [](Component& component) { component.OnBeforeRender(); });
        break;
    case Camera::AfterRender:
        ForEachOn(node, "after render", [](Component& component) { component.OnAfterRender(); });
        break;
    }
}

void Hooks::RaisePointerDown(Node& node)
{
    ForEachOn(node, "pointer down", [](Component& component) { component.OnPointerDown(); });
}

void Hooks::RaiseGui()
{
    // Ticks know which components have an empty OnGui(), so no walk over the scene is needed.
    Ticks::Run(Ticks::Gui);
}

void Hooks::RaisePause(bool paused)
{
    ForEachOfAll("application pause",
                 [paused](Component& component) { component.OnApplicationPause(paused); });
}

void Hooks::RaiseFocus(bool focused)
{
    ForEachOfAll("application focus",
                 [focused](Component& component) { component.OnApplicationFocus(focused); });
}

void Hooks::RaiseQuit()
{
    ForEachOfAll("application quit", [](Component& component) { component.OnApplicationQuit(); });
}

} // namespace Engine
