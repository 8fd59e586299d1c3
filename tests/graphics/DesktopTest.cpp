/*
 * Checks how the game's window gets on with an X11 desktop. Each check runs in a child process
 * that starts an Xvfb server, opens the window there through SDL and hands the raw X display and
 * window to a function that judges them. The verdict comes back as the exit code, 0 for right,
 * since nothing else passes from child to parent.
 */
#include "engine/graphics/Desktop.h"
#include "engine/graphics/Display.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <X11/keysym.h>
#include <X11/Xatom.h>
#include <X11/Xutil.h>

namespace
{

/// In a program of its own: SDL keeps a desktop that has gone.
void PlayOnADesktop(bool (*isRight)(::Display*, ::Window), const char* name = "Test")
{
    // In this style the child starts the test program anew instead of going on from a fork, so no
    // SDL state comes along.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto play = [isRight, name]
    {
        // The shell prints its process number and then becomes timeout, which keeps that number;
        // Xvfb prints its display number once it is ready. Reading both therefore also waits for
        // the server. The 60 seconds end it even if the child hangs.
        FILE* const desktop = popen("echo $$; exec timeout 60 Xvfb -displayfd 1 2>/dev/null", "r");
        pid_t process = 0;
        int number = 0;
        if (std::fscanf(desktop, "%d %d", &process, &number) != 2)
        {
            std::_Exit(1);
        }
        setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);
        setenv("SDL_VIDEODRIVER", "x11", 1);
        ::Display* const settings = XOpenDisplay(nullptr); // stays: Xvfb forgets them with the last one
        // 144 dots per inch are 1.5 times the usual 96, so a window of 640 x 360 has to come out
        // as 960 x 540.
        const std::string larger = "Xft.dpi: 144";
        XChangeProperty(settings, DefaultRootWindow(settings), XA_RESOURCE_MANAGER, XA_STRING, 8,
                        PropModeReplace, reinterpret_cast<const unsigned char*>(larger.data()),
                        static_cast<int>(larger.size()));
        // The server must have the setting before SDL connects and reads it.
        XSync(settings, False);
        const bool isOpen = Engine::Display::OpenWindow(640, 360, name, true);
        SDL_SysWMinfo info;
        SDL_VERSION(&info.version);
        const bool isSeen = isOpen && SDL_GetWindowWMInfo(Engine::Display::GetWindow(), &info) == SDL_TRUE;
        const bool isGood = isSeen && isRight(info.info.x11.display, info.info.x11.window);
        kill(process, SIGTERM);
        std::_Exit(isGood ? 0 : 1);
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

TEST(DesktopDeathTest, CallsTheGameByItsNameAndDrawsItAsLargeAsAllElse)
{
    PlayOnADesktop(
        [](::Display* display, ::Window own)
        {
            XClassHint hint{};
            XWindowAttributes now{};
            // The class is expected in Latin-1, where ß is the single byte DF. The literal is
            // split because the hex escape would otherwise swallow the e.
            return XGetClassHint(display, own, &hint) != 0 &&
                   hint.res_class == std::string("Glut & Stra\xDF"
                                                 "e") &&
                   XGetWindowAttributes(display, own, &now) != 0 && now.width == 960 && now.height == 540;
        },
        "Glut & Straße");
}

/// Whoever asks for copied text may be gone before he gets it.
TEST(DesktopDeathTest, TheWindowsOfOthersMayGo)
{
    PlayOnADesktop(
        [](::Display* display, ::Window own)
        {
            // Mapping a destroyed window makes the server answer with an error, and XSync waits
            // until that has arrived. An error about a foreign window must not count as the
            // desktop's end; one about the game's own must.
            const auto hasGoneWithout = [display](::Window window)
            {
                XDestroyWindow(display, window);
                XMapWindow(display, window);
                XSync(display, False);
                return Engine::Desktop::HasGone();
            };
            return !hasGoneWithout(XCreateSimpleWindow(display, own, 0, 0, 1, 1, 0, 0, 0)) &&
                   hasGoneWithout(own);
        });
}

/// Whether one that SDL takes for held, as the desktop says no more of it, goes up with that.
bool GoesUp(::Display* display, ::Window own, SDL_Scancode key, void (*ask)())
{
    const auto isHeld = [=]
    {
        XSync(display, False);
        SDL_PumpEvents();
        return SDL_GetKeyboardState(nullptr)[key] != 0;
    };
    // The call after this is made for its pumping alone: SDL handles the change of focus before
    // the key comes.
    XSetInputFocus(display, own, RevertToParent, CurrentTime);
    (void)isHeld();
    // A sent event does not touch the server's own record of keys, so SDL takes the key for held
    // while the server knows it as up. No release follows.
    XEvent press{};
    press.xkey = {.type = KeyPress,
                  .display = display,
                  .window = own,
                  .root = DefaultRootWindow(display),
                  .keycode = XKeysymToKeycode(display, key == SDL_SCANCODE_LALT ? XK_Alt_L : XK_Shift_L),
                  .same_screen = True};
    XSendEvent(display, own, False, KeyPressMask, &press);
    const bool wasHeld = isHeld();
    ask();
    // Without wasHeld, a press that never arrived would pass for a key that went up.
    return wasHeld && !isHeld();
}

TEST(DesktopDeathTest, TellsOfAKeyThatWentUpUnheard)
{
    PlayOnADesktop([](::Display* display, ::Window own)
                   { return GoesUp(display, own, SDL_SCANCODE_LSHIFT, &Engine::Desktop::AskForKeys); });
    PlayOnADesktop([](::Display* display, ::Window own)
                   { return GoesUp(display, own, SDL_SCANCODE_LALT, &Engine::Desktop::AskForAlt); });
}

} // namespace
