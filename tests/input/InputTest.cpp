/*
 * Feeds touches, keys and window events into Input and checks both ways of learning about them:
 * asking Input after a frame, and listening to Gestures. What is fed waits until Step runs a
 * frame, so several events before one Step test what happens when they fall into the same frame.
 * Scout writes down each gesture it hears, which lets a test compare order and coordinates at
 * once. WindowInput stands in front of this and turns SDL events into touches and key codes.
 * Input's state is static, so tests that use the mouse set the scheme back to Touch.
 */
#include "engine/input/Input.h"
#include "engine/input/Gestures.h"
#include "engine/input/WindowInput.h"
#include "tests/support/SteppedWorld.h"

#include <SDL.h>

using namespace Engine;

namespace
{

// Turns each gesture into one line: name and finger, position, then a second pair. That pair is
// the starting point for begin, the distance moved for move, and 0,0 for the others.
struct Scout : Component
{
    std::vector<std::string> seen;
    void Note(const char* what, int finger, Vector2 a, Vector2 b = Vector2(0))
    {
        std::ostringstream text;
        text << what << finger << " " << a.x << "," << a.y << " " << b.x << "," << b.y;
        seen.push_back(text.str());
    }
    void OnDown(int finger, Vector2 position) { Note("down", finger, position); }
    void OnTap(int finger, Vector2 position) { Note("tap", finger, position); }
    void OnBegin(int finger, Vector2 position, Vector2 start) { Note("begin", finger, position, start); }
    void OnMove(int finger, Vector2 position, Vector2 delta) { Note("move", finger, position, delta); }
    void OnEnd(int finger, Vector2 position) { Note("end", finger, position); }
};

class InputTest : public Testing::SteppedWorld
{
protected:
    InputTest()
    {
        // The scout is a member and already exists when this body runs.
        Gestures::FingerDown().Add<&Scout::OnDown>(scout);
        Gestures::Tap().Add<&Scout::OnTap>(scout);
        Gestures::DragBegin().Add<&Scout::OnBegin>(scout);
        Gestures::DragMove().Add<&Scout::OnMove>(scout);
        Gestures::DragEnd().Add<&Scout::OnEnd>(scout);
    }
    Scout& scout = Node::Create("scout").Add<Scout>();
};

TEST_F(InputTest, ADragBeginsMovesOnceAFrameAndEnds)
{
    Input::PressTouch(1, {100, 100});
    // 5 units are too few for a drag, so this frame reports the press alone.
    Input::MoveTouch(1, {105, 100});
    Step();
    Input::MoveTouch(1, {120, 100});
    Step();
    Input::MoveTouch(1, {130, 100});
    Input::MoveTouch(1, {150, 110});
    Step();
    Input::ReleaseTouch(1, {160, 110});
    Step();
    // The drag begins 10 units from the start, at 110, and not where the finger was found. The
    // first move therefore covers 120 - 110 = 10. Two moves in one frame become one of 30,10, and
    // the release first reports the remaining 10,0 before it ends.
    EXPECT_THAT(scout.seen,
                testing::ElementsAre("down1 100,100 0,0", "begin1 110,100 100,100", "move1 120,100 10,0",
                                     "move1 150,110 30,10", "move1 160,110 10,0", "end1 160,110 0,0"));
}

TEST_F(InputTest, ADragWithinOneFrameIsOneToo)
{
    Input::PressTouch(0, {100, 100});
    Input::MoveTouch(0, {130, 100});
    Input::MoveTouch(0, {150, 100});
    Step();
    EXPECT_THAT(scout.seen,
                testing::ElementsAre("down0 100,100 0,0", "begin0 110,100 100,100", "move0 150,100 40,0"))
        << "also when the finger rests now";
    scout.seen.clear();
    // The same finger ends one drag and makes another within a frame. The events must keep their
    // order, or the new press would be lost in the old drag.
    Input::ReleaseTouch(0, {150, 100});
    Input::PressTouch(0, {100, 100});
    Input::ReleaseTouch(0, {100, 60});
    Step();
    // From 100,100 up to 100,60 the drag begins at 100,90 and has -30 left to move.
    EXPECT_THAT(scout.seen,
                testing::ElementsAre("end0 150,100 0,0", "down0 100,100 0,0", "begin0 100,90 100,100",
                                     "move0 100,60 0,-30", "end0 100,60 0,0"));
}

TEST_F(InputTest, ATapWithinOneFrameIsSeenByThoseWhoAskAndThoseWhoListen)
{
    Input::PressTouch(0, {10, 20});
    Input::ReleaseTouch(0, {11, 20});
    Step();
    // Down and up are both true in this frame. A touch that was simply removed on release would
    // have escaped those who ask once a frame.
    EXPECT_TRUE(Input::WentButtonDown(0));
    EXPECT_TRUE(Input::WentButtonUp(0));
    ASSERT_EQ(Input::GetTouchCount(), 1);
    // An ended touch stays in the list for this one frame and is gone after the next Step.
    EXPECT_EQ(Input::GetTouches()[0].phase, Touch::Phase::Ended);
    EXPECT_THAT(scout.seen, testing::ElementsAre("down0 10,20 0,0", "tap0 11,20 0,0"));
    Step();
    EXPECT_EQ(Input::GetTouchCount(), 0);
    EXPECT_FALSE(Input::WentButtonDown(0));
}

TEST_F(InputTest, AWindowThatLosesItsFocusLeavesNothingDown)
{
    Input::PressTouch(0, {10, 20});
    Input::PressKey(KeyCode::Escape);
    Step();
    EXPECT_TRUE(Input::WentKeyDown(KeyCode::Escape));
    // Stands for the lost focus. Unlike a release it produces no tap, so nothing is pressed by
    // accident.
    Input::Cancel();
    Step(2);
    EXPECT_EQ(Input::GetTouchCount(), 0);
    EXPECT_FALSE(Input::IsKeyDown(KeyCode::Escape));
    EXPECT_EQ(scout.seen.size(), 1u); // down, but no tap

    // Also what went down within the same frame, as after a long load.
    Input::PressTouch(0, {10, 20});
    Input::PressKey(KeyCode::Escape);
    Input::Cancel();
    Step(2);
    EXPECT_EQ(Input::GetTouchCount(), 0);
    EXPECT_FALSE(Input::IsKeyDown(KeyCode::Escape));
    // The second press was still announced, one line more than before, but again without a tap.
    EXPECT_EQ(scout.seen.size(), 2u);
}

TEST_F(InputTest, AWindowsMouseIsAFingerAndItsKeysHaveTheirNumbers)
{
    SDL_Event event{};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = 30;
    event.button.y = 100;
    WindowInput::Feed(event, 640, 360);
    // SDL_Event is a union, so the mouse's data must be cleared before the same memory describes a
    // key.
    event = {};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_KP_3;
    WindowInput::Feed(event, 640, 360);
    event.key.keysym.sym = SDLK_F12;
    WindowInput::Feed(event, 640, 360);
    event.key.keysym.sym = SDLK_AC_BACK;
    WindowInput::Feed(event, 640, 360);
    Step();
    ASSERT_EQ(Input::GetTouchCount(), 1);
    // SDL counts y from the top and Input from the bottom: 360 - 100 = 260.
    EXPECT_EQ(Input::GetTouches()[0].position, Vector2(30, 260));
    EXPECT_TRUE(Input::WentKeyDown(static_cast<KeyCode>(259)));
    EXPECT_TRUE(Input::WentKeyDown(KeyCode::F12));
    // The back key of a phone arrives as Escape.
    EXPECT_TRUE(Input::WentKeyDown(KeyCode::Escape));
    event.key.repeat = 1; // as long as it is held
    WindowInput::Feed(event, 640, 360);
    Step();
    EXPECT_FALSE(Input::WentKeyDown(KeyCode::Escape)) << "one press closes one screen";
    EXPECT_TRUE(Input::IsKeyDown(KeyCode::Escape));

    // Real fingers get the lowest free numbers, whatever the system calls them.
    for (const SDL_FingerID id : {7001, 7002})
    {
        event = {};
        event.type = SDL_FINGERDOWN;
        event.tfinger.fingerId = id;
        // SDL gives fingers as fractions of the window: 0.5 * 640 = 320, and 360 - 0.25 * 360 =
        // 270.
        event.tfinger.x = 0.5f;
        event.tfinger.y = 0.25f;
        WindowInput::Feed(event, 640, 360);
    }
    Step();
    // The first real finger gets number 0, which the mouse still holds, and the second gets 1.
    EXPECT_EQ(Input::GetTouchCount(), 2) << "the mouse and the first finger are one";
    EXPECT_TRUE(std::ranges::any_of(Input::GetTouches(), [](const Engine::Touch& touch)
                                    { return touch.finger == 1 && touch.position == Vector2(320, 270); }));
    Input::SetScheme(Input::Scheme::Touch);
}

TEST_F(InputTest, CommandsStandWhereTheyDoOnOtherKeyboardsAndWriteNothing)
{
    // One key press: the letter of the layout, the physical place, the modifiers held, and the key
    // and text that should come of it.
    struct Case
    {
        SDL_Keycode letter;
        SDL_Scancode place;
        int modifiers;
        KeyCode key;
        const char* text;
    };
    // A letter outside the Latin alphabet is found by its place, so Ctrl works on the Russian V
    // key. A Latin letter goes by itself, which makes the French A an A although it lies where Q
    // is elsewhere. Ctrl with the right Alt is how AltGr arrives, so that text is kept and not
    // taken for a command.
    const Case cases[]{
        {0x43c, SDL_SCANCODE_V, KMOD_LCTRL, KeyCode::V, ""}, // Russian
        {0x43c, SDL_SCANCODE_V, 0, KeyCode::V, "\u043c"},
        {'a', SDL_SCANCODE_Q, KMOD_RCTRL, KeyCode::A, ""},                             // French
        {'q', SDL_SCANCODE_Q, KMOD_LCTRL | KMOD_RALT, static_cast<KeyCode>('q'), "@"}, // German
    };
    for (const Case& one : cases)
    {
        SDL_Event event{};
        event.type = SDL_KEYDOWN;
        event.key.keysym = {one.place, one.letter, static_cast<Uint16>(one.modifiers), 0};
        WindowInput::Feed(event, 640, 360);
        SDL_Event text{};
        text.type = SDL_TEXTINPUT;
        // Where no text is expected an x is sent all the same, to show that a command swallows it.
        std::strcpy(text.text.text, *one.text != 0 ? one.text : "x");
        WindowInput::Feed(text, 640, 360);
        event.type = SDL_KEYUP;
        WindowInput::Feed(event, 640, 360);
        // Key down, text and key up fall into one frame, and the press must still be noticed.
        Step();
        EXPECT_TRUE(Input::WentKeyDown(one.key)) << one.letter;
        std::string written;
        for (const Input::Happening& happening : Input::GetHappenings())
        {
            written += happening.text;
        }
        EXPECT_EQ(written, one.text) << one.letter;
    }
}

TEST_F(InputTest, AWindowsMouseMovesDragsAndPressesItsOtherButtons)
{
    SDL_Event event{};
    const auto feed = [&event](Uint32 type)
    {
        event.type = type;
        // The type is set here, last, because both helpers below clear the whole event first.
        WindowInput::Feed(event, 640, 360, 2); // two pixels for each of its units
    };
    const auto moveTo = [&](int x, int y, Uint32 buttons)
    {
        event = {};
        event.motion.x = x;
        event.motion.y = y;
        event.motion.state = buttons;
        feed(SDL_MOUSEMOTION);
        Step();
    };
    moveTo(10, 20, 0);
    // Scaled before it is turned over: 10 * 2 = 20 and 360 - 20 * 2 = 320.
    EXPECT_EQ(Input::GetPointerPosition(), Vector2(20, 320));
    // A mouse that moves with no button held is a pointer and not a finger.
    EXPECT_EQ(Input::GetTouchCount(), 0);
    EXPECT_EQ(Input::GetScheme(), Input::Scheme::Mouse);
    const auto press = [&](Uint8 button, bool isDown)
    {
        event = {};
        event.button.button = button;
        event.button.x = 10;
        event.button.y = 20;
        feed(isDown ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP);
        Step();
    };
    for (const auto& [button, number] : {std::pair(SDL_BUTTON_RIGHT, 1), {SDL_BUTTON_MIDDLE, 2}})
    {
        press(static_cast<Uint8>(button), true);
        EXPECT_TRUE(Input::IsButtonDown(number));
        // 3 - number is the other of the two buttons, 2 for 1 and 1 for 2.
        EXPECT_FALSE(Input::IsButtonDown(3 - number));
        press(static_cast<Uint8>(button), false);
        EXPECT_FALSE(Input::IsButtonDown(number));
    }
    // Right and middle count as buttons but do not touch anything.
    EXPECT_EQ(Input::GetTouchCount(), 0);
    press(SDL_BUTTON_LEFT, true);
    moveTo(50, 30, SDL_BUTTON_LMASK);
    ASSERT_EQ(Input::GetTouchCount(), 1);
    EXPECT_EQ(Input::GetTouches()[0].position, Vector2(100, 300));
    press(SDL_BUTTON_LEFT, false);
    // The frame within press still lists the ended touch, so it takes one more to be rid of it.
    Step();
    EXPECT_EQ(Input::GetTouchCount(), 0);
    Input::SetScheme(Input::Scheme::Touch);
}

} // namespace
