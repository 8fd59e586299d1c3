/*
 * Runs a repeating timer whose ticks either send a beat or report the server lost, by the time
 * since the last resetTimeout().
 */
#include "client/net/session/HeartBeatService.h"

namespace Client
{

void HeartBeatService::start(std::chrono::milliseconds interval, std::function<void()> beat,
                             std::function<void()> lost)
{
    using std::chrono::milliseconds;
    if (interval < milliseconds(1000))
    {
        return;
    }
    resetTimeout();
    timer.Start(
        interval,
        [last = lastTime, interval, beat = std::move(beat), lost = std::move(lost)]
        {
            // With an interval of 10 s, 20,000 ms of silence still sends a beat; 20,001 ms calls
            // lost.
            const auto silence = std::chrono::duration_cast<milliseconds>(Clock::now() - last->load());
            IsLost(silence, interval) ? lost() : beat();
        },
        true);
}

} // namespace Client
