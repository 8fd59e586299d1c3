#pragma once

union SDL_Event;

namespace Engine
{

/// Feeds what a window reports into Input. The window's owner passes every event on, with the window's size
/// in pixels, and how many of them its units have.
class WindowInput
{
public:
    static void Feed(const SDL_Event& event, int width, int height, float pixelsPerUnit = 1);
    /// Once a frame, before its events: shows or hides the device's keyboard as text fields want it.
    static void UpdateKeyboard(int height, float pixelsPerUnit = 1);
};

} // namespace Engine
