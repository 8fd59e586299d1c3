#pragma once

namespace Engine
{

/// Where all time comes from. Only this class asks the system; with Hold() a test or a run with a fixed
/// frame time moves it by hand, and nobody ever sleeps.
class Clock
{
public:
    /// Seconds since the program started, counted while the device sleeps too, never set back.
    static double Elapsed();
    /// Seconds since 1970, UTC, as the device's user has set it.
    static double Wall();
    /// Seconds that local time is ahead of UTC at that moment.
    static int LocalOffset(double wall);

    /// From now on time stands still but for Advance().
    static void Hold(double wall);
    static void Advance(double seconds);
    static void Release();
};

} // namespace Engine
