/*
 * Turns SIGINT and SIGTERM into a flag to be polled, since a handler may do little more than set a
 * sig_atomic_t.
 */
#include "engine/device/StopSignals.h"

#include <csignal>

namespace Engine
{

namespace
{

volatile std::sig_atomic_t hasArrived = 0;

} // namespace

void StopSignals::Take()
{
    struct sigaction action = {};
    action.sa_handler = [](int) { hasArrived = 1; };
    // The handler is gone after its first run, so the same signal again meets the default action.
    action.sa_flags = static_cast<int>(SA_RESETHAND);
    sigaction(SIGINT, &action, nullptr);
    sigaction(SIGTERM, &action, nullptr);
}

bool StopSignals::Arrived()
{
    return hasArrived != 0;
}

} // namespace Engine
