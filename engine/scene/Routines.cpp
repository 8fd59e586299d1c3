/*
 * Starts, resumes and ends the coroutines of components. Start() runs a routine up to its first
 * wait, RunSlice() notes from when that wait counts, and Run() walks the list, asks IsDue() and
 * resumes what is ready. An ended routine leaves its entry behind without a handle, so that
 * indices hold during a walk; the outermost Run() erases such entries.
 */
#include "engine/scene/Routines.h"
#include "engine/core/Guard.h"
#include "engine/scene/Component.h"
#include "engine/scene/HookGuard.h"
#include "engine/scene/Time.h"

namespace Engine
{

struct Routines::Running
{
    Component* owner = nullptr;
    std::string name;
    std::coroutine_handle<Routine::promise_type>
        handle; // none: it has ended, its place is cleared after the walk
    int frame = 0;
    double due = 0;
    bool isInSlice = false;
    bool isStopped = false;
};

namespace
{

constexpr double Slack = 1e-5; // half a second is over after 25 frames of 0.02
uint64_t lastId = 0;
int walks = 0;             // nobody is removed from the list while it is walked
bool isEndAwaited = false; // of this frame, by one of them at least

} // namespace

std::vector<Routines::Entry>& Routines::All()
{
    static std::vector<Entry> all; // by id
    return all;
}

Routines::Running* Routines::Find(uint64_t id)
{
    auto& all = All();
    // Ids only grow and entries are appended, so the list stays sorted. An ended entry that is not
    // erased yet counts as not found.
    const auto found = std::ranges::lower_bound(all, id, {}, &Entry::id);
    return found != all.end() && found->id == id && found->running->handle ? found->running.get() : nullptr;
}

RoutineHandle Routines::Start(Component& owner, Routine routine, std::string_view name)
{
    All().push_back({++lastId, std::make_unique<Running>()});
    Running& running = *All().back().running;
    running.owner = &owner;
    ++owner.routineCount;
    running.name = name;
    // Ownership moves here; otherwise the destructor of the parameter would destroy the coroutine
    // on return.
    running.handle = std::exchange(routine.handle, nullptr);
    // Taken before the slice, since a routine started within it raises lastId.
    const RoutineHandle handle(lastId);
    ++walks;
    RunSlice(running);
    --walks;
    return handle;
}

void Routines::RunSlice(Running& running)
{
    running.isInSlice = true;
    running.handle.resume();
    running.isInSlice = false;
    auto& promise = running.handle.promise();
    if (promise.error)
    {
        RunHook(*running.owner, "routine",
                [&] { std::rethrow_exception(std::exchange(promise.error, nullptr)); });
    }
    if (running.handle.done() || running.isStopped)
    {
        End(running);
        return;
    }
    // With the frame noted, a wait of 0 seconds begun in frame 7 ends in frame 8 at the earliest.
    running.frame = Time::GetFrame();
    const Wait& wait = promise.wait;
    isEndAwaited |= wait.kind == Wait::Kind::EndOfFrame;
    running.due = wait.seconds + (wait.kind == Wait::Kind::RealSeconds ? Time::UnscaledNow() : Time::Now());
}

void Routines::End(Running& running)
{
    // A coroutine may be destroyed only while it is suspended, so one that stops itself is just
    // marked, and RunSlice() ends it afterwards.
    if (running.isInSlice)
    {
        running.isStopped = true; // it may finish what it is doing
        return;
    }
    // Taken first: what the frame's variables do when they go may come back here.
    const auto handle = std::exchange(running.handle, nullptr);
    if (handle)
    {
        --running.owner->routineCount;
        handle.destroy();
    }
}

void Routines::Stop(uint64_t id)
{
    if (Running* running = Find(id))
    {
        End(*running);
    }
}

void Routines::StopNamed(const Component& owner, std::string_view name)
{
    // By index, with the size read each time: destroying a coroutine runs destructors, which may
    // start routines and make the list grow.
    for (size_t i = 0; owner.routineCount > 0 && i < All().size(); ++i)
    {
        Running& running = *All()[i].running;
        if (running.owner == &owner && running.handle && running.name == name)
        {
            End(running);
        }
    }
}

void Routines::StopAll(const Component& owner)
{
    for (size_t i = 0; owner.routineCount > 0 && i < All().size(); ++i)
    {
        Running& running = *All()[i].running;
        if (running.owner == &owner && running.handle)
        {
            End(running);
        }
    }
}

bool Routines::IsRunning(uint64_t id)
{
    const Running* running = Find(id);
    return running != nullptr && !running->isStopped;
}

bool Routines::IsDue(const Running& running, bool atEndOfFrame)
{
    const Wait& wait = running.handle.promise().wait;
    if ((wait.kind == Wait::Kind::EndOfFrame) != atEndOfFrame)
    {
        return false;
    }
    if (atEndOfFrame)
    {
        return true;
    }
    if (Time::GetFrame() <= running.frame)
    {
        return false;
    }
    switch (wait.kind)
    {
    case Wait::Kind::Seconds:
        return Time::Now() >= running.due - Slack;
    case Wait::Kind::RealSeconds:
        return Time::UnscaledNow() >= running.due - Slack;
    case Wait::Kind::Operation:
        return wait.operation == nullptr || wait.operation->IsDone();
    case Wait::Kind::Routine:
        // An id that is 0, has ended or is marked as stopped counts as over, so nobody waits for
        // it forever.
        return !IsRunning(wait.routine);
    case Wait::Kind::Condition:
        return wait.condition(wait.context);
    default:
        return true;
    }
}

void Routines::Run(bool atEndOfFrame)
{
    // Reset before the walk, so that a routine which awaits the end of a frame again sets it for
    // the next one.
    if (atEndOfFrame && !std::exchange(isEndAwaited, false))
    {
        return;
    }
    auto& all = All();
    ++walks;
    // The count is fixed first: routines started during the walk have had their first slice and
    // wait for the next walk.
    for (size_t i = 0, count = all.size(); i < count; ++i)
    {
        Running& running = *all[i].running;
        if (!running.handle || running.isInSlice)
        {
            continue;
        }
        bool isDue = false;
        RunHook(*running.owner, "routine", [&] { isDue = IsDue(running, atEndOfFrame); });
        // The condition may have stopped this very routine, so the handle is looked at again.
        if (isDue && running.handle)
        {
            RunSlice(running);
        }
    }
    --walks;
    if (walks == 0)
    {
        std::erase_if(all, [](const Entry& entry) { return !entry.running->handle; });
    }
}

void Routines::Clear()
{
    // A coroutine handle frees nothing by itself; clearing the list alone would leak the
    // coroutines and leave routineCount too high.
    for (size_t i = 0; i < All().size(); ++i)
    {
        End(*All()[i].running);
    }
    All().clear();
}

bool RoutineHandle::IsRunning() const
{
    return id != 0 && Routines::IsRunning(id);
}

} // namespace Engine
