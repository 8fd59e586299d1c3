#pragma once

struct SDL_Window;

namespace Engine
{

/// What shows the window can end before the program does: with the player's session, or when it crashes.
class Desktop
{
public:
    /// From here on its end doesn't end the program in the middle of whatever it does: whoever runs the
    /// frames asks for it.
    static void Watch(SDL_Window& window);
    /// Before the window is destroyed, which waits for an answer: where none comes, the program ends there.
    static void Leave();
    /// Which keys are still down: an input method may keep it to itself that they went up.
    static void AskForKeys();
    /// The window isn't shown any more, nor can it be.
    static bool HasGone();
};

} // namespace Engine
