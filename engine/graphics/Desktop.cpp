#include "engine/graphics/Desktop.h"
#include "engine/core/Log.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"

#include <poll.h>
#include <SDL.h>
#include <SDL_syswm.h>

namespace Engine
{

namespace
{

Display* watched = nullptr; // null also for one whose end SDL itself takes for a closed window
XID shown = 0;
bool isDestroyed = false;

/// Xlib would end the program. Other windows may go at any time: that of a program that asks for copied text
/// and doesn't wait for it. Only the game's own is the end.
int HearRefusal(Display* display, XErrorEvent* error)
{
    std::array<char, 256> reason{};
    XGetErrorText(display, error->error_code, reason.data(), static_cast<int>(reason.size()));
    Log::Warning(
        Concat("The desktop refused request ", static_cast<int>(error->request_code), ": ", reason.data()));
    const bool isMissing = error->error_code == BadWindow || error->error_code == BadDrawable;
    isDestroyed |= isMissing && error->resourceid == shown;
    return 0;
}

} // namespace

void Desktop::NameProgram(const std::string& name)
{
    if (name.empty())
    {
        return;
    }
    constexpr int replaces = 0;
    setenv("SDL_VIDEO_WAYLAND_WMCLASS", name.c_str(), replaces);
    std::string latin; // X11 knows no other letters there
    for (const char16_t letter : ToUtf16(name))
    {
        if (letter > 0xFF)
        {
            return;
        }
        latin += static_cast<char>(letter);
    }
    setenv("SDL_VIDEO_X11_WMCLASS", latin.c_str(), replaces);
}

float Desktop::GetScale()
{
    Display* const display =
        std::string_view(SDL_GetCurrentVideoDriver()) == "x11" ? XOpenDisplay(nullptr) : nullptr;
    if (display == nullptr)
    {
        return 1;
    }
    // The size of letters is where all desktops say it; what the screen itself measures says nothing.
    const char* const dots = XGetDefault(display, "Xft", "dpi");
    constexpr float usual = 96;
    const float scale = ParseFloat(dots != nullptr ? dots : "").value_or(usual) / usual;
    XCloseDisplay(display);
    return scale > 1 ? std::min(scale, 4.0f) : 1;
}

void Desktop::Watch(SDL_Window& window)
{
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (SDL_GetWindowWMInfo(&window, &info) != SDL_TRUE || info.subsystem != SDL_SYSWM_X11)
    {
        return;
    }
    watched = info.info.x11.display;
    shown = info.info.x11.window;
    isDestroyed = false;
    XSetErrorHandler(&HearRefusal);
    // Both call exit, unless they return: whatever else is asked of the display does nothing then.
    XSetIOErrorHandler([](Display*) { return 0; });
    XSetIOErrorExitHandler(
        watched, [](Display*, void*) {}, nullptr);
}

void Desktop::Leave()
{
    if (watched != nullptr)
    {
        XSetIOErrorExitHandler(std::exchange(watched, nullptr), nullptr, nullptr);
    }
}

void Desktop::AskForKeys()
{
    if (watched != nullptr)
    {
        XEvent event{}; // as a window gets it with the keyboard: behind all keys until now, SDL compares them
        event.type = KeymapNotify;
        XSendEvent(watched, shown, False, NoEventMask, &event);
    }
}

void Desktop::AskForAlt()
{
    if (watched == nullptr || (SDL_GetModState() & KMOD_ALT) == 0)
    {
        return;
    }
    std::array<char, 32> held{};
    XQueryKeymap(watched, held.data());
    // Of a key that went up in the usual way a word has come before that answer.
    if (std::ranges::count(held, 0) == std::ssize(held) && XPending(watched) == 0)
    {
        AskForKeys();
    }
}

bool Desktop::HasGone()
{
    pollfd connection{watched != nullptr ? ConnectionNumber(watched) : -1, 0, 0};
    return watched != nullptr &&
           (isDestroyed || poll(&connection, 1, 0) > 0); // it tells of nothing but its end
}

} // namespace Engine
