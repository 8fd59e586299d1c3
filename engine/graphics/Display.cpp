#include "engine/graphics/Display.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Images.h"
#include "engine/graphics/RenderTexture.h"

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
uint32_t lastGeneration = 0;
EGLDisplay eglDisplay = EGL_NO_DISPLAY;
EGLContext eglContext = EGL_NO_CONTEXT;
SDL_Window* window = nullptr;
SDL_GLContext windowContext = nullptr;
Held<RenderTexture> target;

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

void CloseAtExit()
{
    // Before the driver's own end, which was registered while it opened: what dies later touches no device.
    static const int registered = std::atexit(&Display::Close);
    static_cast<void>(registered);
}

} // namespace

bool Display::OpenHeadless(int newWidth, int newHeight)
{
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
        generation = ++lastGeneration;
    }
    SetSize(newWidth, newHeight);
    return true;
}

bool Display::OpenWindow(int newWidth, int newHeight, const char* title)
{
    Close();
    SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0)
    {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
        window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, newWidth, newHeight,
                                  SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI);
        windowContext = window != nullptr ? SDL_GL_CreateContext(window) : nullptr;
    }
    if (windowContext == nullptr)
    {
        Log::Error(Concat("No window: ", SDL_GetError()));
        Close();
        return false;
    }
    SDL_GL_SetSwapInterval(0);
    CloseAtExit();
    generation = ++lastGeneration;
    SetSize(newWidth, newHeight);
    return true;
}

void Display::Close()
{
    target = nullptr;
    generation = 0;
    if (windowContext != nullptr)
    {
        SDL_GL_DeleteContext(std::exchange(windowContext, nullptr));
    }
    if (window != nullptr)
    {
        SDL_DestroyWindow(std::exchange(window, nullptr));
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    if (eglDisplay != EGL_NO_DISPLAY)
    {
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
    width = std::clamp(newWidth, 1, 16384);
    height = std::clamp(newHeight, 1, 16384);
    if (IsOpen() && (!target || target->GetWidth() != width || target->GetHeight() != height))
    {
        target = MakeAsset<RenderTexture>("display", width, height, 24);
        Graphics::SetTarget(nullptr);
        Graphics::Clear(true, true, {0, 0, 0, 1});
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
    Graphics::SetTarget(nullptr);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width, height, 0, 0, shownWidth, shownHeight, GL_COLOR_BUFFER_BIT,
                      shownWidth == width && shownHeight == height ? GL_NEAREST : GL_LINEAR);
    SDL_GL_SwapWindow(window);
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
