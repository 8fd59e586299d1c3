/*
 * Reads boot time and real time from the system or, while held, hands out two stored values that
 * Advance() moves together; one mutex guards that state.
 */
#include "engine/core/Clock.h"

#include <ctime>

namespace Engine
{

namespace
{

std::mutex mutex; // workers ask for the time too
bool isHeld = false;
double heldElapsed = 0;
double heldWall = 0;

double Read(clockid_t clock)
{
    timespec now{};
    clock_gettime(clock, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

const double programStart = Read(CLOCK_BOOTTIME);

} // namespace

double Clock::Elapsed()
{
    const std::lock_guard lock(mutex);
    return isHeld ? heldElapsed : Read(CLOCK_BOOTTIME) - programStart;
}

double Clock::Wall()
{
    const std::lock_guard lock(mutex);
    return isHeld ? heldWall : Read(CLOCK_REALTIME);
}

int Clock::LocalOffset(double wall)
{
    const auto seconds = static_cast<time_t>(wall);
    tm local{};
    localtime_r(&seconds, &local);
    return static_cast<int>(local.tm_gmtoff);
}

void Clock::Hold(double wall)
{
    // Asked before locking, as Elapsed() takes the same mutex, which is not recursive. Holding
    // again keeps the elapsed time where it stands and changes only the wall time.
    const double elapsed = Elapsed();
    const std::lock_guard lock(mutex);
    isHeld = true;
    heldElapsed = elapsed;
    heldWall = wall;
}

void Clock::Advance(double seconds)
{
    const std::lock_guard lock(mutex);
    heldElapsed += seconds;
    heldWall += seconds;
}

void Clock::Release()
{
    const std::lock_guard lock(mutex);
    isHeld = false;
}

} // namespace Engine
