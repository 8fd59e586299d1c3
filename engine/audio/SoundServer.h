#pragma once

namespace Engine
{

/// The program that the speakers of a desktop belong to. The mixer looks for one only once, the first time
/// that it is used.
struct SoundServer
{
    /// Also when it is out of sight, on another machine.
    static bool IsThere();
};

} // namespace Engine
