#include "engine/graphics/Desktop.h"
#include "engine/graphics/Display.h"

#include <SDL.h>
#include <SDL_syswm.h>

namespace
{

/// The number of its process, or 0 when there is none.
pid_t OpenOnADesktop()
{
    FILE* const desktop = popen("echo $$; exec timeout 60 Xvfb -displayfd 1 2>/dev/null", "r");
    pid_t process = 0;
    int number = 0;
    if (std::fscanf(desktop, "%d %d", &process, &number) != 2)
    {
        return 0;
    }
    setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);
    setenv("SDL_VIDEODRIVER", "x11", 1);
    return Engine::Display::OpenWindow(640, 360, "Test") ? process : 0;
}

/// Whoever asks for copied text may be gone before he gets it.
TEST(DesktopDeathTest, TheWindowsOfOthersMayGo)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a program of its own: SDL keeps a desktop that has gone
    const auto play = []
    {
        const pid_t desktop = OpenOnADesktop();
        if (desktop == 0)
        {
            std::_Exit(1);
        }
        SDL_SysWMinfo info;
        SDL_VERSION(&info.version);
        SDL_GetWindowWMInfo(Engine::Display::GetWindow(), &info);
        ::Display* const display = info.info.x11.display;
        const ::Window own = info.info.x11.window;
        const auto hasGoneWithout = [display](::Window window)
        {
            XDestroyWindow(display, window);
            XMapWindow(display, window);
            XSync(display, False);
            return Engine::Desktop::HasGone();
        };
        const ::Window others = XCreateSimpleWindow(display, own, 0, 0, 1, 1, 0, 0, 0);
        const bool isRight = !hasGoneWithout(others) && hasGoneWithout(own);
        kill(desktop, SIGTERM);
        std::_Exit(isRight ? 0 : 1);
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

} // namespace
