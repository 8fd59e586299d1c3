#pragma once

namespace GameOrvani
{

struct Util
{
    /// Whole seconds of the device's local clock since 1970: every signed request and packet carries them.
    static int64_t getTimeStampSeconds();
};

} // namespace GameOrvani
