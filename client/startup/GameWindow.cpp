/*
 * Opens the desktop window and, once a frame, passes what SDL reports on to the engine. Read first
 * looks whether the desktop is still there, then updates the keyboard, empties the event queue,
 * and last compares the window's state with that of the frame before. Sound and the pause hook
 * follow that comparison, not single window events.
 */
#include "client/startup/GameWindow.h"
#include "client/publisher/sdk/OrvaniSetting.h"
#include "engine/audio/AudioOutput.h"
#include "engine/graphics/Desktop.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Texture2D.h"
#include "engine/input/WindowInput.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Hooks.h"
#include "engine/scene/World.h"

#include <cstdio>
#include <SDL.h>

namespace Client
{

using Engine::Display;
using Engine::Hooks;

namespace
{

void TakeWindowEvent(int event)
{
    switch (event)
    {
    case SDL_WINDOWEVENT_FOCUS_GAINED:
    case SDL_WINDOWEVENT_FOCUS_LOST:
        Hooks::RaiseFocus(event == SDL_WINDOWEVENT_FOCUS_GAINED);
        break;
    default:
        break;
    }
}

/// By the window itself: it is "restored", too, when it was only larger than before.
void TellWhetherAway()
{
    static bool wasAway = false;
    const bool isAway = GameWindow::IsAway();
    // Stores the new state and compares it with the old one in one step, so sound and hooks are
    // told once per change and not in each frame.
    if (std::exchange(wasAway, isAway) != isAway)
    {
        Engine::AudioOutput::Halt(isAway);
        Hooks::RaisePause(isAway);
    }
}

bool AsksForFullScreen(const SDL_Event& event)
{
    // Repeats of a held key don't count, or the window would flip to and fro while F11 is down.
    return event.type == SDL_KEYDOWN && event.key.repeat == 0 &&
           (event.key.keysym.sym == SDLK_F11 ||
            (event.key.keysym.sym == SDLK_RETURN && (event.key.keysym.mod & KMOD_ALT) != 0));
}

} // namespace

bool GameWindow::Open(int width, int height, bool growsWithDesktop)
{
    const auto game = GameOrvani::OrvaniSetting::Load();
    if (!Display::OpenWindow(width, height, game.productName.c_str(), growsWithDesktop))
    {
        std::fprintf(stderr, "--headless plays without a window\n");
        return false;
    }
    if (const auto icon = Engine::AssetSource::Find<Engine::Texture2D>(game.icon))
    {
        Display::SetIcon(*icon);
    }
    return true;
}

void GameWindow::Read()
{
    // A run without a window has no events to read, and ends here.
    if (Display::GetWindow() == nullptr)
    {
        return;
    }
    if (Engine::Desktop::HasGone())
    {
        Engine::World::Quit();
        return;
    }
    Engine::WindowInput::UpdateKeyboard(Display::GetHeight(), Display::GetPixelsPerUnit());
    SDL_Event event;
    while (SDL_PollEvent(&event) != 0)
    {
        if (AsksForFullScreen(event))
        {
            Display::ToggleFullScreen();
            // The key press is used up here: the game's input never sees the Return of Alt+Return.
            continue;
        }
        if (event.type == SDL_QUIT)
        {
            // The loop goes on after this, so the events still queued are read in the same frame.
            Engine::World::Quit();
        }
        else if (event.type == SDL_WINDOWEVENT)
        {
            TakeWindowEvent(event.window.event);
        }
        Engine::WindowInput::Feed(event, Display::GetWidth(), Display::GetHeight(),
                                  Display::GetPixelsPerUnit());
    }
    Engine::Desktop::AskForAlt();
    // Comes after the queue is empty, so that the flags it asks for take in what has just been
    // read.
    TellWhetherAway();
    Display::FollowWindow();
}

bool GameWindow::IsAway()
{
    // One that fills the desktop is only hidden while it is minimized.
    SDL_Window* const window = Display::GetWindow();
    // Without a window the answer is false, so a headless run doesn't count as away.
    return window != nullptr &&
           (SDL_GetWindowFlags(window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN)) != 0;
}

} // namespace Client
