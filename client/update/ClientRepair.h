#pragma once

namespace Client
{

/// Starts over with nothing of what was downloaded: offered on a button until the scripts run, and where
/// nothing else helps.
struct ClientRepair
{
    static void ShowButton();
    static void Ask();
    static void Run();
    static inline bool IsOffered = true;
    static inline bool IsRunning = false; // until the scripts start
};

} // namespace Client
