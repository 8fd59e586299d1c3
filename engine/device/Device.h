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
    /// From now on the system has large blocks again as soon as they are freed. Left to itself, the program
    /// soon keeps what pictures leave behind.
    static void KeepNoLargeBlocks();
    /// What was freed in small pieces stays with the program otherwise. Takes some milliseconds.
    static void GiveBackMemory();
    /// The screen stays on while nobody touches it.
    static void KeepAwake(bool awake);

    enum class Reachability
    {
        None,
        Carrier, // the phone's data network
        LocalNetwork
    };
    static Reachability GetReachability();

    /// 0 to 1; -1 where there is no battery to tell of.
    static float GetBatteryLevel();
    /// Pixels that the keyboard on the screen covers from below, 0 while there is none.
    static int GetKeyboardHeight();
};

} // namespace Engine
