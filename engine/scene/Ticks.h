#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

/// Who gets which hook each frame. Components run in the order in which they were created.
class Ticks
{
public:
    enum Kind : uint8_t
    {
        Fixed = 1,
        Frame = 2,
        Late = 4,
        Gui = 8
    };

    /// Gives a component its place in the order: last.
    static void Enlist(Component& component);
    /// It went on: it will start before the next steps and frames, then tick.
    static void Join(Component& component);
    static void Leave(Component& component);
    /// Its hook turned out to be the empty one, or has nothing to do until it is marked as used.
    static void MarkUnused(Component& component, Kind kind) { component.unusedTicks |= kind; }
    static void MarkUsed(Component& component, Kind kind);

    static void RunStarts();
    /// Now, if it is on and has not started: another hook must not come first.
    static void Start(Component& component)
    {
        if (component.isOn && !component.isStarted)
        {
            RunStart(component);
        }
    }
    static void Run(Kind kind);
    static void Clear();

private:
    static void RunStart(Component& component);
};

} // namespace Engine
