#include "engine/graphics/Desktop.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

#include <poll.h>
#include <SDL.h>
#include <SDL_syswm.h>

namespace Engine
{

namespace
{

Display* watched = nullptr; // null also for one whose end SDL itself takes for a closed window
bool hasRefused = false;

/// Somebody else has destroyed the window, or it asks for what there isn't. Xlib would end the program.
int HearRefusal(Display* display, XErrorEvent* error)
{
    std::array<char, 256> reason{};
    XGetErrorText(display, error->error_code, reason.data(), static_cast<int>(reason.size()));
    Log::Error(
        Concat("The desktop refused request ", static_cast<int>(error->request_code), ": ", reason.data()));
    hasRefused = true;
    return 0;
}

} // namespace

void Desktop::Watch(SDL_Window& window)
{
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (SDL_GetWindowWMInfo(&window, &info) != SDL_TRUE || info.subsystem != SDL_SYSWM_X11)
    {
        return;
    }
    watched = info.info.x11.display;
    hasRefused = false;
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

bool Desktop::HasGone()
{
    pollfd connection{watched != nullptr ? ConnectionNumber(watched) : -1, 0, 0};
    return watched != nullptr &&
           (hasRefused || poll(&connection, 1, 0) > 0); // it tells of nothing but its end
}

} // namespace Engine
