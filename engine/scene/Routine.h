#pragma once

#include "engine/core/AsyncOperation.h"
#include "engine/core/Ref.h"

#include <coroutine>

namespace Engine
{

class Component;

/// What a routine waits for: told once a frame, in the order in which routines were started.
struct Wait
{
    enum class Kind : uint8_t
    {
        Frame,
        EndOfFrame,
        Seconds,     // of scaled game time
        RealSeconds, // of unscaled time
        Operation,
        Routine,
        Condition
    };

    Kind kind = Kind::Frame;
    double seconds = 0;
    std::shared_ptr<AsyncOperation> operation = {};
    uint64_t routine = 0;
    bool (*condition)(void*) = nullptr;
    void* context = nullptr;

    bool await_ready() const { return false; }
    template <class Promise> void await_suspend(std::coroutine_handle<Promise> handle)
    {
        handle.promise().wait = std::move(*this);
    }
    void await_resume() const {}
};

/// Names a running routine: comparable, harmless when it has ended.
class RoutineHandle
{
public:
    RoutineHandle() = default;
    explicit RoutineHandle(uint64_t id) : id(id) {}

    bool IsRunning() const;
    explicit operator bool() const { return IsRunning(); }
    uint64_t GetId() const { return id; }
    friend bool operator==(const RoutineHandle&, const RoutineHandle&) = default;

private:
    uint64_t id = 0;
};

/// A function that goes on over many frames. A component starts it with StartRoutine(); it runs at once up to
/// its first co_await, and ends with its component. It may take parameters, by value only.
class [[nodiscard]] Routine
{
public:
    struct promise_type
    {
        Wait wait;
        std::exception_ptr error;

        Routine get_return_object()
        {
            return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        Wait await_transform(Wait value) { return value; }
        Wait await_transform(RoutineHandle other)
        {
            return {.kind = Wait::Kind::Routine, .routine = other.GetId()};
        }
        Wait await_transform(std::shared_ptr<AsyncOperation> operation)
        {
            return {.kind = Wait::Kind::Operation, .operation = std::move(operation)};
        }
    };

    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Routine& operator=(Routine&&) = delete;
    ~Routine()
    {
        if (handle)
        {
            handle.destroy();
        }
    }

private:
    friend class Routines;
    explicit Routine(std::coroutine_handle<promise_type> handle) : handle(handle) {}

    std::coroutine_handle<promise_type> handle;
};

/// Resumes on the next frame, after the frame updates.
inline Wait NextFrame()
{
    return {};
}
/// After everything of this frame is drawn.
inline Wait EndOfFrame()
{
    return {.kind = Wait::Kind::EndOfFrame};
}
/// Scaled game time; zero or less waits for the next frame.
inline Wait WaitSeconds(double seconds)
{
    return {.kind = Wait::Kind::Seconds, .seconds = seconds};
}
inline Wait WaitRealSeconds(double seconds)
{
    return {.kind = Wait::Kind::RealSeconds, .seconds = seconds};
}
/// Asks once a frame. The condition is a variable of the routine: this compiler destroys a temporary lambda
/// in a co_await expression twice.
template <class Condition> Wait WaitUntil(Condition&& condition)
{
    static_assert(std::is_lvalue_reference_v<Condition>, "name the condition on the line above");
    return {.kind = Wait::Kind::Condition,
            .condition = [](void* context)
            { return bool((*static_cast<std::remove_reference_t<Condition>*>(context))()); },
            .context = const_cast<void*>(static_cast<const void*>(&condition))};
}

} // namespace Engine
