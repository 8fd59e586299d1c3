#pragma once

namespace Client
{

/// The game on a desktop: a window that is called after it and takes any size. F11 or Alt+Return fill the
/// screen.
class GameWindow
{
public:
    /// False, with the reason on standard error, when there is no desktop that shows it.
    [[nodiscard]] static bool Open(int width, int height, bool growsWithDesktop = false);
    /// Once a frame: what has happened to it, and in it.
    static void Read();
    /// Nobody sees the game: as on a phone, it stands still until the player is back.
    static bool IsAway();
};

} // namespace Client
