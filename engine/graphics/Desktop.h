#pragma once

struct SDL_Window;

namespace Engine
{

/// What shows the window can end before the program does: with the player's session, or when it crashes.
class Desktop
{
public:
    /// What its bars call the program, before video begins. Whoever starts it may have named it otherwise.
    static void NameProgram(const std::string& name);
    /// How much larger than usual it draws everything, in pixels; 1 also where windows are measured in units
    /// that grow by themselves. Video has begun.
    static float GetScale();
    /// From here on its end doesn't end the program in the middle of whatever it does: whoever runs the
    /// frames asks for it.
    static void Watch(SDL_Window& window);
    /// Before the window is destroyed, which waits for an answer: where none comes, the program ends there.
    static void Leave();
    /// Which keys are still down: an input method may keep it to itself that they went up.
    static void AskForKeys();
    /// Whether Alt is, once a frame: a desktop that has kept Alt+Tab to itself may not tell how it ended.
    static void AskForAlt();
    /// The window isn't shown any more, nor can it be.
    static bool HasGone();
};

} // namespace Engine
