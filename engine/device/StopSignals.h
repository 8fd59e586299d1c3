#pragma once

namespace Engine
{

/// Ctrl-C and a request to terminate end the program as its last frame does: what is open is written. A
/// second one ends it at once.
class StopSignals
{
public:
    static void Take();
    static bool Arrived();
};

} // namespace Engine
