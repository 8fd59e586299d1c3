/*
 * Calls a function on the network thread after a delay, once or repeatedly. Start() replaces the
 * last Wait with a new one and posts its beginning; Stop() sets the flag at once and posts the
 * cancelling. Handlers hold the Wait, so it may outlive its owner.
 */
#include "engine/net/NetworkTimer.h"
#include "engine/core/Guard.h"
#include "engine/net/NetworkClock.h"
#include "engine/net/NetworkThread.h"

#include <asio/basic_waitable_timer.hpp>
#include <asio/io_context.hpp>
#include <atomic>

namespace Engine
{

struct NetworkTimer::Wait : std::enable_shared_from_this<Wait>
{
    void Begin(NetworkClock::time_point due)
    {
        timer.expires_at(due);
        timer.async_wait(
            [self = shared_from_this(), due](const std::error_code& error)
            {
                // A handler that was already queued when cancel() ran comes without an error, so
                // the flag counts too.
                if (error || self->isStopped)
                {
                    return;
                }
                Guard("timer", self->call);
                // The call itself may have stopped the timer. With a delay of 100, a beat due at
                // 1000 and done at 1030 is followed by 1100; done at 1250, by one at once.
                if (self->isRepeated && !self->isStopped)
                {
                    // Measured from when it was due, so that it does not drift; beats missed in sleep are
                    // left out.
                    self->Begin(std::max(due + self->delay, NetworkClock::now()));
                }
            });
    }

    asio::basic_waitable_timer<NetworkClock, NetworkClock> timer{NetworkThread::GetContext()};
    std::chrono::milliseconds delay{};
    std::function<void()> call;
    bool isRepeated = false;
    std::atomic<bool> isStopped = false;
};

void NetworkTimer::Start(std::chrono::milliseconds delay, std::function<void()> call, bool isRepeated)
{
    // Before the lock, because Stop() takes the same mutex.
    Stop();
    const auto next = std::make_shared<Wait>();
    next->delay = delay;
    next->call = std::move(call);
    next->isRepeated = isRepeated;
    const std::lock_guard lock(mutex);
    wait = next;
    NetworkThread::Post([next, due = NetworkClock::now() + delay] { next->Begin(due); });
}

void NetworkTimer::Stop()
{
    const std::lock_guard lock(mutex);
    if (wait)
    {
        wait->isStopped = true;
        NetworkThread::Post([ended = std::move(wait)] { ended->timer.cancel(); });
        wait.reset();
    }
}

} // namespace Engine
