#pragma once

namespace Engine
{

/// For what doesn't work yet, and is dear to try: it is due every so many seconds, and not each frame.
class Retry
{
public:
    explicit Retry(float interval) : interval(interval), left(interval) {}

    bool isWanted = false; // until it works

    /// To be called each frame.
    bool IsDue(float passed)
    {
        left -= isWanted ? passed : 0;
        const bool isDue = left <= 0;
        left = isDue ? interval : left;
        return isDue;
    }

private:
    float interval;
    float left;
};

} // namespace Engine
