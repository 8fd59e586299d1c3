#pragma once

namespace TavGamePlay
{

/// When the ticks of a buff or a skill effect fall due, in seconds from its start. Whoever has them gives at
/// most one a frame.
struct Ticks
{
    /// The numbers of the tables; any other is one tick a frame, from the start on.
    enum Rule
    {
        AtStartOfInterval = 1,
        AtEndOfInterval
    };

    int rule = 0;
    int count = 0;      // over the duration
    float duration = 0; // of the record
    int64_t extra = 0;  // that extensions have added
    int done = 0;

    bool IsOver() const { return done >= count + extra; }
    bool IsDue(float time) const { return !IsOver() && time >= GetNextTime(); }
    float GetInterval() const { return count > 0 ? duration / static_cast<float>(count) : 0; }
    float GetNextTime() const
    {
        const int passed = rule == AtEndOfInterval ? done + 1 : rule == AtStartOfInterval ? done : 0;
        // The last one at the end to the bit, or it would be lost there.
        return passed > 0 && passed == count ? duration : static_cast<float>(passed) * GetInterval();
    }
};

} // namespace TavGamePlay
