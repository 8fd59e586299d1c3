#pragma once

namespace Engine
{

/// The program that the speakers of a desktop belong to. The mixer looks for one only when it is first used:
/// that has to wait until there is one.
struct SoundServer
{
    /// Also when it is out of sight, on another machine.
    static bool IsThere();
};

} // namespace Engine
