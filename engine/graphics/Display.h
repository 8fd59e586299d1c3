#pragma once

#include "engine/core/Event.h"

#include <atomic>

struct SDL_Window;

namespace Engine
{

class RenderTexture;
class Texture2D;

/// The picture that the player sees. Everything is drawn into a target of our own, which is shown in the
/// window where there is one; without a window the same picture is there to be saved.
///
/// Textures, meshes, materials and components may be made, changed and dropped without an open display: what
/// they hold goes to the graphics device when it is first drawn.
class Display
{
public:
    /// Sizes in pixels. Opening again changes the size and keeps the graphics device. False, with the reason
    /// logged, where the machine can't.
    [[nodiscard]] static bool OpenHeadless(int width, int height);
    /// The window can be resized, and is smaller where the screen has no room for it. One that
    /// `growsWithDesktop` is larger where the desktop draws everything larger.
    [[nodiscard]] static bool OpenWindow(int width, int height, const char* title,
                                         bool growsWithDesktop = false);
    static void Close();
    static bool IsOpen() { return generation != 0; }
    /// Another one for each graphics device that was opened, 0 while none is: what was made on an earlier one
    /// is gone.
    static uint32_t GetGeneration() { return generation; }

    /// The size that was asked for last, also while no display is open (1280 x 720 at first).
    static int GetWidth();
    static int GetHeight();
    static void SetSize(int width, int height);
    static inline Event<> onResized;

    /// Null without a window. engine/input reads its events.
    static SDL_Window* GetWindow();
    static void SetIcon(const Texture2D& icon);
    static void ToggleFullScreen();
    /// Once a frame: the picture takes the size that the window has by now.
    static void FollowWindow();
    /// More than one on fine screens, whose windows are measured in larger units.
    static float GetPixelsPerUnit();

    /// Shows the frame in the window, without waiting for the screen: whoever runs the frames paces them.
    static void Present();

    /// The colour and depth that all cameras without a target draw into. Null while no display is open.
    static RenderTexture* GetTarget();

    /// As PNG; false, with the reason logged, when it can't be written.
    [[nodiscard]] static bool SavePicture(const std::filesystem::path& file);

private:
    static inline std::atomic<uint32_t> generation = 0; // threads that read files ask
};

} // namespace Engine
