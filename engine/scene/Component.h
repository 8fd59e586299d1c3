#pragma once

#include "engine/core/Asset.h"
#include "engine/scene/Routine.h"

namespace Engine
{

class Collider;
class Node;

/// A part of a node's behaviour. Derived classes override the hooks they need; the rest cost nothing. A base
/// of several classes that needs a hook itself makes it final and calls a virtual function of its own.
///
/// Order of a life: created (every sibling is there) → enabled → started (once, before its first fixed step
/// or frame) → fixed steps and frames → disabled → destroyed.
class Component : public Object
{
public:
    ~Component() override;

    Node& GetNode() const { return *node; }

    /// The component's own switch.
    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    /// Switched on, on an active node, and created.
    bool IsOn() const { return isOn; }

    /// Ends its life at once; the node stays.
    void Destroy();
    void Destroy(float delay);

    // Shortcuts to the node's.
    template <class T> T* Get() const;

    /// Runs it at once up to its first wait. None starts where the node is off.
    RoutineHandle StartRoutine(Routine routine, std::string_view name = {});
    void StopRoutine(RoutineHandle routine);
    /// All that run under that name.
    void StopRoutines(std::string_view name);
    void StopAllRoutines();

    /// Calls a function after scaled seconds, and then every `period` if it is above 0. Ends like a routine.
    RoutineHandle CallLater(float delay, std::function<void()> function, float period = 0,
                            std::string_view name = {});

    /// Runs once, when the component next goes off: the end of what it subscribed to.
    void WhenOff(std::function<void()> action) { whenOff.push_back(std::move(action)); }

protected:
    /// Sets fields only: the original of a template is constructed too, and never runs.
    Component() = default;

private:
    // The hooks. Overrides are private too: only the engine calls them.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStarted() {}
    virtual void OnFixedStep();
    virtual void OnFrame();
    virtual void OnLateFrame();
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}

    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerStay(Collider&) { hearsStays = false; }
    virtual void OnTriggerExit(Collider&) {}
    /// A finger or the mouse went down on a collider of this node, with no widget over it.
    virtual void OnPointerDown() {}

    // On the components of a camera's node, around the camera's drawing.
    virtual void OnBeforeCull() {}
    virtual void OnBeforeRender() {}
    virtual void OnAfterRender() {}
    /// Immediate-mode widgets are drawn here, over everything.
    virtual void OnGui();

    virtual void OnApplicationPause(bool) {}
    virtual void OnApplicationFocus(bool) {}
    virtual void OnApplicationQuit() {}

    friend class Hooks;
    friend class Node;
    friend class Routines;
    friend class TemplateBuilder;
    friend class Ticks;

    void RunCreated();
    /// Switches it on or off if it should be, with its hooks.
    void Refresh();
    void RunDisabled();
    void End();

    Node* node = nullptr;
    std::vector<std::function<void()>> whenOff;
    uint64_t order = 0;      // frame updates run in this order
    int routineCount = 0;    // of those that have not ended
    uint8_t unusedTicks = 0; // those whose hook is the empty one here
    bool hearsStays = true;  // until its OnTriggerStay turned out to be the empty one
    bool isEnabled = true;
    bool isCreated = false;
    bool isOn = false;
    bool isStarted = false;
    bool isSwitching = false;
    bool isEnding = false;
};

} // namespace Engine

// A component finds its siblings with Get(): whoever uses one needs the node whole.
#include "engine/scene/Node.h"
