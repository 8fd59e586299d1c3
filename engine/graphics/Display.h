#pragma once

struct SDL_Window;

namespace Engine
{

class RenderTexture;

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
    [[nodiscard]] static bool OpenWindow(int width, int height, const char* title);
    static void Close();
    static bool IsOpen() { return generation != 0; }
    /// Another one for each graphics device that was opened, 0 while none is: what was made on an earlier one
    /// is gone.
    static uint32_t GetGeneration() { return generation; }

    /// The size that was asked for last, also while no display is open (1280 x 720 at first).
    static int GetWidth();
    static int GetHeight();
    static void SetSize(int width, int height);

    /// Null without a window. engine/input reads its events.
    static SDL_Window* GetWindow();

    /// Shows the frame in the window, without waiting for the screen: whoever runs the frames paces them.
    static void Present();

    /// The colour and depth that all cameras without a target draw into. Null while no display is open.
    static RenderTexture* GetTarget();

    /// As PNG; false, with the reason logged, when it can't be written.
    [[nodiscard]] static bool SavePicture(const std::filesystem::path& file);

private:
    static inline uint32_t generation = 0;
};

} // namespace Engine
