/*
 * Opens a graphics device, either without a window through EGL or with one through SDL, and owns
 * the texture that stands for the screen. Both ways first give the device a new generation and
 * then set the size, which makes the target, clears it and tells the listeners. With a window, a
 * frame goes from FollowWindow through drawing into the target to Present, which copies it into
 * the window. Close undoes whichever way was taken, also one that failed halfway, so it checks
 * each handle before releasing it.
 */
#include "engine/graphics/Display.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/graphics/Desktop.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Images.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/SceneFences.h"
#include "engine/graphics/Texture2D.h"

#include <cstdlib>
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl32.h>
#include <SDL.h>

namespace Engine
{

namespace
{

int width = 1280;
int height = 720;
// Goes on counting across Close, which sets only `generation` to 0: the second device gets 2, not
// 1 again, so what was made on the first can be told apart.
uint32_t lastGeneration = 0;
EGLDisplay eglDisplay = EGL_NO_DISPLAY;
EGLContext eglContext = EGL_NO_CONTEXT;
SDL_Window* window = nullptr;
SDL_GLContext windowContext = nullptr;
Held<RenderTexture> target;

// Null when all went well, otherwise the reason. Whatever it had made by then stays in the globals
// for Close to release.
const char* OpenEgl()
{
    eglDisplay = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (eglDisplay == EGL_NO_DISPLAY || !eglInitialize(eglDisplay, nullptr, nullptr) ||
        !eglBindAPI(EGL_OPENGL_ES_API))
    {
        return "there is no graphics device";
    }
    const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT,
                             EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 0, EGL_NONE};
    if (!eglChooseConfig(eglDisplay, wanted, &config, 1, &count) || count < 1)
    {
        return "the graphics device has no OpenGL ES 3";
    }
    eglContext = eglCreateContext(eglDisplay, config, EGL_NO_CONTEXT, version);
    if (eglContext == EGL_NO_CONTEXT ||
        !eglMakeCurrent(eglDisplay, EGL_NO_SURFACE, EGL_NO_SURFACE, eglContext))
    {
        return "the graphics device can't be used";
    }
    return nullptr;
}

// A static is initialised once, so opening several times still registers Close only once.
void CloseAtExit()
{
    // Before the driver's own end, which was registered while it opened: what dies later touches no device.
    static const int registered = std::atexit(&Display::Close);
    static_cast<void>(registered);
}

} // namespace

bool Display::OpenHeadless(int newWidth, int newHeight)
{
    // An open device without a window is kept and only resized. One with a window is closed first,
    // since its context belongs to SDL.
    if (!IsOpen() || window != nullptr)
    {
        Close();
        if (const char* reason = OpenEgl())
        {
            Log::Error(Concat("No display: ", reason));
            Close();
            return false;
        }
        CloseAtExit();
        // Before SetSize, which makes the target only while IsOpen holds, that is while the
        // generation isn't 0.
        generation = ++lastGeneration;
    }
    SetSize(newWidth, newHeight);
    return true;
}

namespace
{

/// Without a desktop that can be reached SDL would draw for nobody, unless it is told to.
bool IsSeen()
{
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    // A driver named in the environment counts as a wish, even one that shows nothing.
    return (driver != "offscreen" && driver != "dummy" && driver != "evdev") ||
           std::getenv("SDL_VIDEODRIVER") != nullptr;
}

/// The largest of that shape that the screen has room for, with its frame, and in the middle of it.
SDL_Rect FitToScreen(int newWidth, int newHeight, float desktopScale)
{
    SDL_Rect room;
    if (SDL_GetDisplayUsableBounds(0, &room) != 0)
    {
        return {SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, newWidth, newHeight};
    }
    const int frame = CeilToInt(44 * desktopScale); // no desktop's is higher
    // The smallest ratio wins and is at most 1, so nothing grows here. For 1280 x 720 in a room of
    // 1366 x 584 at desktop scale 1, the height decides: (584 - 44) / 720 = 0.75, which gives 960
    // x 540 at x 203 and y 0 within the room.
    const float scale = std::min({1.0f, static_cast<float>(room.w - frame) / static_cast<float>(newWidth),
                                  static_cast<float>(room.h - frame) / static_cast<float>(newHeight)});
    const int fitWidth = FloorToInt(static_cast<float>(newWidth) * scale);
    const int fitHeight = FloorToInt(static_cast<float>(newHeight) * scale);
    return {room.x + (room.w - fitWidth) / 2, room.y + (room.h - frame - fitHeight) / 2, fitWidth, fitHeight};
}

} // namespace

bool Display::OpenWindow(int newWidth, int newHeight, const char* title, bool growsWithDesktop)
{
    Close();
    Desktop::NameProgram(title);
    // All hints come before video starts, because SDL reads some of them only then.
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_APP_NAME, title);
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH,
                "1"); // the click that comes from another window counts, too
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1"); // or a long composition comes in parts
    std::string reason;
    // Three outcomes: video that began but reaches nobody is ended again, video that works gets a
    // window, and when it didn't start both branches are passed over and SDL's own error is logged
    // below.
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0 && !IsSeen())
    {
        reason = "the display can't be reached";
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    else if (SDL_WasInit(SDL_INIT_VIDEO) != 0)
    {
        const float scale = Desktop::GetScale();
        const float growth = growsWithDesktop ? scale : 1;
        // Asked for 1280 x 720 on a desktop that draws at 1.5, a growing window starts from 1920 x
        // 1080 before it is fitted.
        const SDL_Rect place = FitToScreen(RoundToInt(static_cast<float>(newWidth) * growth),
                                           RoundToInt(static_cast<float>(newHeight) * growth), scale);
        // Before the window is made, since SDL picks its pixel format by these.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        window = SDL_CreateWindow(title, place.x, place.y, place.w, place.h,
                                  SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
        windowContext = window != nullptr ? SDL_GL_CreateContext(window) : nullptr;
    }
    // Covers a missing window too, as no context is made without one.
    if (windowContext == nullptr)
    {
        Log::Error(Concat("No window: ", reason.empty() ? SDL_GetError() : reason.c_str()));
        Close();
        return false;
    }
    SDL_GL_SetSwapInterval(0);
    SDL_SetWindowMinimumSize(window, 480, 270);
    Desktop::Watch(*window);
    CloseAtExit();
    generation = ++lastGeneration;
    // The size comes from the window itself: it may have been fitted, and its pixels can be more
    // than its units.
    FollowWindow();
    return true;
}

void Display::SetIcon(const Texture2D& icon)
{
    const std::vector<uint8_t>& pixels = icon.GetPixels();
    const size_t row = pixels.size() / static_cast<size_t>(icon.GetHeight());
    std::vector<uint8_t> bytes; // from the top down
    // The last row is copied first. With 4 rows of 16 bytes `end` goes 64, 48, 32, 16 and stops at
    // 0. Without the test of `row`, an icon without pixels would loop for ever at 0 >= 0.
    for (size_t end = pixels.size(); end >= row && row > 0; end -= row)
    {
        bytes.insert(bytes.end(), pixels.data() + end - row, pixels.data() + end);
    }
    // The surface only borrows `bytes`, so it has to be freed before they go.
    SDL_Surface* const surface = SDL_CreateRGBSurfaceWithFormatFrom(
        bytes.data(), icon.GetWidth(), icon.GetHeight(), 32, icon.GetWidth() * 4, SDL_PIXELFORMAT_RGBA32);
    if (window != nullptr && surface != nullptr)
    {
        SDL_SetWindowIcon(window, surface);
    }
    SDL_FreeSurface(surface);
}

void Display::ToggleFullScreen()
{
    if (window != nullptr)
    {
        const bool isFull = (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP) != 0;
        SDL_SetWindowFullscreen(window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    }
}

void Display::FollowWindow()
{
    int newWidth = 0;
    int newHeight = 0;
    if (window != nullptr)
    {
        SDL_GL_GetDrawableSize(window, &newWidth, &newHeight);
    }
    // Without a window, or when it reports no area, the last size stays.
    if (newWidth > 0 && newHeight > 0)
    {
        SetSize(newWidth, newHeight);
    }
}

float Display::GetPixelsPerUnit()
{
    int units = 0;
    if (window != nullptr)
    {
        SDL_GetWindowSize(window, &units, nullptr);
    }
    // A picture 2560 pixels wide in a window of 1280 units gives 2.
    return units > 0 ? static_cast<float>(width) / static_cast<float>(units) : 1.0f;
}

void Display::Close()
{
    // Dropped first, while the device and its generation are still there.
    target = nullptr;
    generation = 0;
    // Asked before Leave, which forgets the connection that the answer depends on. Handles of a
    // desktop that has gone are only dropped: destroying them would mean talking to it.
    if (Desktop::HasGone())
    {
        windowContext = nullptr; // what they were went with it
        window = nullptr;
    }
    Desktop::Leave();
    if (windowContext != nullptr)
    {
        SDL_GL_DeleteContext(std::exchange(windowContext, nullptr));
    }
    // The handles are set to null as they are released, so that closing again, as at exit, does
    // nothing.
    if (window != nullptr)
    {
        SDL_DestroyWindow(std::exchange(window, nullptr));
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    if (eglDisplay != EGL_NO_DISPLAY)
    {
        // EGL puts off destroying a context for as long as it is current, so it is released first.
        eglMakeCurrent(eglDisplay, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (eglContext != EGL_NO_CONTEXT)
        {
            eglDestroyContext(eglDisplay, std::exchange(eglContext, EGL_NO_CONTEXT));
        }
        eglDisplay = EGL_NO_DISPLAY; // stays initialised: the driver loses memory whenever it is unloaded
    }
}

int Display::GetWidth()
{
    return width;
}

int Display::GetHeight()
{
    return height;
}

void Display::SetSize(int newWidth, int newHeight)
{
    // Compared after clamping and before the old size is overwritten: 20000 counts as 16384, and
    // asking for it twice calls nobody the second time.
    const bool isOther = width != std::clamp(newWidth, 1, 16384) || height != std::clamp(newHeight, 1, 16384);
    width = std::clamp(newWidth, 1, 16384);
    height = std::clamp(newHeight, 1, 16384);
    // After opening there is no target, so one is made even when the size is the same as before.
    if (IsOpen() && (!target || target->GetWidth() != width || target->GetHeight() != height))
    {
        target = MakeAsset<RenderTexture>("display", width, height, 0); // depths come when they are needed
        Graphics::SetTarget(nullptr);
        Graphics::Clear(true, true, {0, 0, 0, 1});
    }
    // Last, so that listeners find the new size and the new target in place.
    if (isOther)
    {
        onResized.CallEach("the screen's new size");
    }
}

SDL_Window* Display::GetWindow()
{
    return window;
}

void Display::Present()
{
    if (window == nullptr)
    {
        return;
    }
    int shownWidth = 0;
    int shownHeight = 0;
    SDL_GL_GetDrawableSize(window, &shownWidth, &shownHeight);
    // Binds our target and lifts the clip, which would cut the copy as well. The next line then
    // turns only the drawing side to the window, and reading stays with the target.
    Graphics::SetTarget(nullptr);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // Pixel for pixel where the sizes agree. They differ when the window was resized after the
    // last FollowWindow, and then the picture is stretched.
    glBlitFramebuffer(0, 0, width, height, 0, 0, shownWidth, shownHeight, GL_COLOR_BUFFER_BIT,
                      shownWidth == width && shownHeight == height ? GL_NEAREST : GL_LINEAR);
    if (!Desktop::HasGone()) // Mesa's software renderer would go on sending the picture for minutes
    {
        SDL_GL_SwapWindow(window);
    }
    SceneFences::Hold();
    // The window's framebuffer was bound behind the back of Graphics; this binds our own target
    // again.
    Graphics::SetTarget(nullptr);
}

RenderTexture* Display::GetTarget()
{
    return target.Get();
}

bool Display::SavePicture(const std::filesystem::path& file)
{
    if (!IsOpen())
    {
        Log::Error(Concat("No picture ", file.string(), ": no display is open"));
        return false;
    }
    Images::Pixels pixels{width, height, target->ReadBytes()};
    // Four bytes a pixel with alpha last: 3, 7, 11 and so on.
    for (size_t i = 3; i < pixels.bytes.size(); i += 4)
    {
        pixels.bytes[i] = 255; // what passes left there is nothing that a player sees
    }
    return Images::WritePng(file, pixels);
}

} // namespace Engine

DESCRIBE(Engine::Display)
{
    StaticProperty("width", &Self::GetWidth);
    StaticProperty("height", &Self::GetHeight);
}
