#pragma once

#include "engine/scene/Routine.h"

namespace Engine
{

/// Runs the routines of all components.
class Routines
{
public:
    static RoutineHandle Start(Component& owner, Routine routine, std::string_view name);
    static void Stop(uint64_t id);
    static void StopNamed(const Component& owner, std::string_view name);
    static void StopAll(const Component& owner);
    static bool IsRunning(uint64_t id);

    /// Resumes those that are due, in the order in which they were started.
    static void Run(bool atEndOfFrame);
    static void Clear();

private:
    struct Running;
    struct Entry
    {
        uint64_t id; // beside the others: who looks for one reads nothing else
        std::unique_ptr<Running> running;
    };
    static std::vector<Entry>& All();
    static Running* Find(uint64_t id);
    static bool IsDue(const Running& running, bool atEndOfFrame);
    static void RunSlice(Running& running);
    static void End(Running& running);
};

} // namespace Engine
