#pragma once

namespace Client
{

/// What the clocks of the interface go by, besides the battle's speed.
struct HudTime
{
    /// The battle of the device stands still for a story.
    static bool IsStoryPlaying();
    /// The team walks to its next fight: nothing can be cast.
    static bool IsPatrolling();
};

} // namespace Client
