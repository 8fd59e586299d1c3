/*
 * Opens a real SDL window on the offscreen video driver and checks what passes between it and the
 * engine. Events are pushed into SDL's queue, GameWindow::Read takes them from there, and after a
 * Step the tests look at Input, Display or World. The queue, the window and the wish for text are
 * global, so the fixture closes the window and takes back the wish when a test ends.
 */
#include "client/startup/GameWindow.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/input/Input.h"
#include "engine/input/KeyCode.h"
#include "tests/support/Content.h"
#include "tests/support/SteppedWorld.h"

#include <GLES3/gl3.h>
#include <SDL.h>

namespace
{

using namespace Engine;
using Client::GameWindow;
using Kind = Input::Happening::Kind;

/// On a desktop that nobody sees.
class Window : public Testing::SteppedWorld
{
protected:
    // SDL looks at this variable when its video part starts, so it has to be set before a test
    // calls Open.
    Window() { setenv("SDL_VIDEODRIVER", "offscreen", 1); }
    ~Window() override
    {
        Input::WantText(false);
        Display::Close();
        unsetenv("SDL_VIDEODRIVER");
    }

    // SDL_PushEvent copies the event, so a caller may change and send the same one again. The
    // checks that follow look at the frame of this Step.
    void Send(SDL_Event event)
    {
        SDL_PushEvent(&event);
        GameWindow::Read();
        Step();
    }
    void Press(SDL_Keycode key, int modifier = 0)
    {
        SDL_Event event{};
        event.key.keysym.sym = key;
        event.key.keysym.mod = static_cast<Uint16>(modifier);
        // Both halves of the key press are queued before the one Read, so the key goes down and up
        // within a single frame, and WentKeyDown still has to report it.
        for (const Uint32 type : {SDL_KEYDOWN, SDL_KEYUP})
        {
            event.type = type;
            SDL_PushEvent(&event);
        }
        GameWindow::Read();
        Step();
    }
    static bool IsFull() { return (SDL_GetWindowFlags(Display::GetWindow()) & SDL_WINDOW_FULLSCREEN) != 0; }
    static bool HasHappened(Kind kind, const std::string& text, float amount = 0)
    {
        // The amount is compared exactly and is 0 unless given, so a text matches only a happening
        // that carries no amount.
        return std::ranges::any_of(Input::GetHappenings(), [&](const Input::Happening& one)
                                   { return one.kind == kind && one.text == text && one.amount == amount; });
    }

    void Compose(const char* text)
    {
        SDL_Event event{};
        event.type = SDL_TEXTEDITING;
        // SDL keeps 32 bytes here with the closing zero, so the text may have 31 at most. Longer
        // ones need the EXT event, whose text lies on the heap.
        std::strcpy(event.edit.text, text);
        SDL_PushEvent(&event);
    }
    void Write(const char* text)
    {
        SDL_Event event{};
        event.type = SDL_TEXTINPUT;
        std::strcpy(event.text.text, text);
        SDL_PushEvent(&event);
    }
    /// All text, with a "|" where a key went down.
    static std::string GetWritten()
    {
        // Other kinds, compositions among them, add nothing, so the result shows just the order of
        // keys and finished text.
        std::string written;
        for (const Input::Happening& one : Input::GetHappenings())
        {
            written += one.kind == Kind::KeyDown ? "|" : one.kind == Kind::Text ? one.text : "";
        }
        return written;
    }

private:
    Testing::Content content;
};

TEST_F(Window, ThePictureTakesItsSizeAndFillsTheScreen)
{
    ASSERT_TRUE(GameWindow::Open(640, 360));
    EXPECT_EQ(Display::GetWidth(), 640);
    SDL_SetWindowSize(Display::GetWindow(), 800, 500);
    GameWindow::Read();
    EXPECT_EQ(Display::GetWidth(), 800);
    EXPECT_EQ(Display::GetHeight(), 500);
    Press(SDLK_F11);
    EXPECT_TRUE(IsFull());
    // Counted from F1, which is 1, ten further is F11; two further, below, is F3.
    EXPECT_FALSE(Input::WentKeyDown(static_cast<KeyCode>(static_cast<int>(KeyCode::F1) + 10)))
        << "the game has no part in it";
    Press(SDLK_F3);
    EXPECT_TRUE(Input::WentKeyDown(static_cast<KeyCode>(static_cast<int>(KeyCode::F1) + 2)));
    Press(SDLK_RETURN, KMOD_LALT);
    EXPECT_FALSE(IsFull());
    Press(SDLK_RETURN);
    EXPECT_FALSE(IsFull());
    EXPECT_TRUE(Input::WentKeyDown(KeyCode::Return));

    // What was drawn is what it shows.
    Graphics::SetTarget(nullptr);
    Graphics::Clear(true, true, {0, 1, 0, 1});
    Display::Present();
    std::array<uint8_t, 4> pixel{};
    // Framebuffer 0 is the window's own, so this reads what was presented and not the engine's
    // target.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glReadPixels(600, 300, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel.data());
    EXPECT_EQ(pixel, (std::array<uint8_t, 4>{0, 255, 0, 255}));

    // No larger than the screen with a title bar, in the shape that was asked for.
    SDL_Rect room;
    SDL_GetDisplayUsableBounds(0, &room);
    ASSERT_TRUE(GameWindow::Open(4 * 1000, 3 * 1000));
    // 40 pixels are left for the title bar. The shape is 4 to 3, so a quarter of the width and a
    // third of the height may differ by 1 through rounding.
    EXPECT_LE(Display::GetHeight() + 40, room.h);
    EXPECT_NEAR(Display::GetWidth() / 4, Display::GetHeight() / 3, 1);
}

/// One that fills the desktop isn't called minimized by all of them.
TEST_F(Window, IsAwayWhileItsDesktopHidesIt)
{
    ASSERT_TRUE(GameWindow::Open(640, 360));
    // The second round shows that a window which was hidden and shown again counts as present, and
    // that it can go away once more.
    for (int i = 0; i < 2; ++i)
    {
        GameWindow::Read();
        EXPECT_FALSE(GameWindow::IsAway());
        SDL_HideWindow(Display::GetWindow());
        GameWindow::Read();
        EXPECT_TRUE(GameWindow::IsAway());
        SDL_ShowWindow(Display::GetWindow());
    }
}

TEST_F(Window, TellsTheGameWhatHappensInIt)
{
    ASSERT_TRUE(GameWindow::Open(640, 360));
    SDL_Event event{};
    event.type = SDL_MOUSEWHEEL;
    event.wheel.y = -2;
    Send(event);
    EXPECT_TRUE(HasHappened(Kind::Wheel, "", -2));
    event = {};
    event.type = SDL_TEXTEDITING;
    std::strcpy(event.edit.text, "a");
    Send(event);
    EXPECT_TRUE(HasHappened(Kind::Composition, "a"));
    event = {};
    event.type = SDL_TEXTINPUT;
    std::strcpy(event.text.text, "ä");
    Send(event);
    EXPECT_TRUE(HasHappened(Kind::Text, "ä"));
    for (const bool isWanted : {true, false})
    {
        Input::WantText(isWanted);
        GameWindow::Read();
        EXPECT_EQ(SDL_IsTextInputActive() == SDL_TRUE, isWanted);
    }
    // The Read between the two wishes lets text input begin for the first field. The change after
    // it ends with the same wish as before, so comparing only the last state would miss that
    // another field is meant.
    Input::WantText(true);
    GameWindow::Read();
    Input::WantText(false); // the field is left and chosen again within a frame
    Input::WantText(true);
    event = {};
    event.type = SDL_TEXTEDITING;
    std::strcpy(event.edit.text, "rest");
    Send(event);
    EXPECT_FALSE(HasHappened(Kind::Composition, "rest")) << "it belongs to the field that was left";

    event = {};
    event.type = SDL_TEXTEDITING_EXT;
    const std::string sentence = "a sentence of more than thirty-one bytes";
    // SDL's own events of this kind carry text from SDL's allocator, to be released by whoever
    // takes the event, hence the copy by SDL_strdup.
    event.editExt.text = SDL_strdup(sentence.c_str());
    Send(event);
    EXPECT_TRUE(HasHappened(Kind::Composition, sentence));
    // The field is left with the sentence still composed. It has 40 bytes, so the loop below sends
    // it as two parts of 20, and neither may arrive as new text.
    Input::WantText(false);
    Input::WantText(true);
    GameWindow::Read();
    event = {};
    event.type = SDL_TEXTINPUT;
    for (const size_t place : {0, 20}) // some input methods send it once more, in parts
    {
        std::strcpy(event.text.text, sentence.substr(place, 20).c_str());
        Send(event);
        EXPECT_FALSE(HasHappened(Kind::Text, event.text.text)) << "the field has it already";
    }
    // The sentence begins with this letter too. It gets through because the two parts have used up
    // what was to be held back.
    std::strcpy(event.text.text, "a");
    Send(event);
    EXPECT_TRUE(HasHappened(Kind::Text, "a"));
    Input::WantText(false);

    event = {};
    event.type = SDL_FINGERDOWN;
    event.tfinger.x = 0.5f;
    event.tfinger.y = 0.5f;
    Send(event);
    event.type = SDL_FINGERMOTION;
    event.tfinger.x = 0.75f;
    Send(event);
    ASSERT_EQ(Input::GetTouchCount(), 1);
    // The positions of SDL are shares of the window: 0.75 of 640 is 480 and 0.5 of 360 is 180.
    // Both events have the same finger number, so they make one touch.
    EXPECT_EQ(Input::GetTouches()[0].position, Vector2(480, 180));
    event = {};
    event.type = SDL_WINDOWEVENT;
    event.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
    Send(event);
    Step();
    EXPECT_EQ(Input::GetTouchCount(), 0) << "nobody would tell when it is lifted";
    event = {};
    event.type = SDL_QUIT;
    EXPECT_FALSE(World::IsQuitting());
    Send(event);
    EXPECT_TRUE(World::IsQuitting());
}

TEST_F(Window, WhatIsComposedStandsBeforeWhatAKeyDoesThatTheInputMethodLetsThrough)
{
    ASSERT_TRUE(GameWindow::Open(640, 360));
    Input::WantText(true);
    GameWindow::Read();
    // Queues a key, its own letter, the end of the composition and the chosen text, in this order,
    // before a single Read. The result shows how the window has put them in order within the
    // frame.
    const auto press = [this](SDL_Keycode key, const char* letter, const char* chosen)
    {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym.sym = key;
        SDL_PushEvent(&event);
        Write(letter);
        Compose("");
        Write(chosen);
        GameWindow::Read();
        Step();
        return GetWritten();
    };
    Compose("\uad6d");
    GameWindow::Read();
    Step();
    EXPECT_EQ(press(SDLK_SPACE, " ", "\uad6d"), "\uad6d| ") << "it is chosen only after the key's own letter";
    // Nothing was being composed this time, so the text stays where it was sent, behind the key
    // and its letter.
    EXPECT_EQ(press(SDLK_SPACE, " ", "\uad6d"), "| \uad6d") << "another one";

    // Some input methods go on with what the field has by then: text input begins anew.
    Compose("\u4e16");
    GameWindow::Read();
    Step();
    EXPECT_EQ(press(SDLK_LSHIFT, "", ""), "|") << "held while one composes";
    // The press before has sent an empty composition, so there has to be a new one for F5 to meet.
    Compose("\u4e16");
    GameWindow::Read();
    Step();
    EXPECT_EQ(press(SDLK_F5, "", ""), "\u4e16|");
    // F5 has already put the first character into the field. A composition that still begins with
    // it is held back, while the next one, without it, is let through.
    Compose("\u4e16\u754c");
    GameWindow::Read();
    Step();
    EXPECT_FALSE(HasHappened(Kind::Composition, "\u4e16\u754c"));
    Compose("\u6211");
    GameWindow::Read();
    Step();
    EXPECT_TRUE(HasHappened(Kind::Composition, "\u6211"));
}

} // namespace
