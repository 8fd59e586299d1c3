#pragma once

namespace Engine
{

/// What the program may ask of the machine that it runs on.
class Device
{
public:
    /// The same on every start, and another on every machine.
    static std::string GetUniqueId();
    /// One short buzz, where the machine can.
    static void Vibrate();
    /// The screen stays on while nobody touches it.
    static void KeepAwake(bool awake);

    enum class Reachability
    {
        None,
        Carrier, // the phone's data network
        LocalNetwork
    };
    static Reachability GetReachability();
};

} // namespace Engine
