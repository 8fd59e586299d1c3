#pragma once

namespace Engine
{

/// A driver that draws on the processor (llvmpipe) frees the fence of a finished scene while the thread that
/// has drawn it may still hold the fence's lock. Where a busy machine stops the thread just there, it goes on
/// in memory that has become somebody else's. A fence that is held until a later one is done has been left by
/// all threads.
class SceneFences
{
public:
    /// To be called once all is drawn into a target, before the next one is made current.
    static void Hold();
    /// The current device has such a driver.
    static bool AreToBeHeld();
};

} // namespace Engine
