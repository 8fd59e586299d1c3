/*
 * Turns SDL's events into calls on Input. Feed handles one event at a time: fingers, mouse, keys,
 * composed text and lost focus. UpdateKeyboard, called once a frame before the events, stops or
 * starts SDL's text input. Both share state that belongs to the process and not to a window: what
 * an input method has in composition, what was kept of it, and which finger has which number. It
 * has no lock, so all calls belong on one thread.
 */
#include "engine/input/WindowInput.h"
#include "engine/graphics/Desktop.h"
#include "engine/input/Input.h"

#include <SDL.h>

namespace Engine
{

namespace
{

// Ranges of keys are tried first, then the table, then the key's place on the board. For None,
// Feed tells Input nothing of the key.
KeyCode ToKey(const SDL_Keysym& pressed)
{
    const SDL_Keycode key = pressed.sym;
    static const std::unordered_map<SDL_Keycode, KeyCode> others{{SDLK_AC_BACK, KeyCode::Escape},
                                                                 {SDLK_KP_PERIOD, KeyCode::KeypadPeriod},
                                                                 {SDLK_KP_DIVIDE, KeyCode::KeypadDivide},
                                                                 {SDLK_KP_MULTIPLY, KeyCode::KeypadMultiply},
                                                                 {SDLK_KP_MINUS, KeyCode::KeypadMinus},
                                                                 {SDLK_KP_PLUS, KeyCode::KeypadPlus},
                                                                 {SDLK_KP_ENTER, KeyCode::KeypadEnter},
                                                                 {SDLK_UP, KeyCode::UpArrow},
                                                                 {SDLK_DOWN, KeyCode::DownArrow},
                                                                 {SDLK_RIGHT, KeyCode::RightArrow},
                                                                 {SDLK_LEFT, KeyCode::LeftArrow},
                                                                 {SDLK_INSERT, KeyCode::Insert},
                                                                 {SDLK_HOME, KeyCode::Home},
                                                                 {SDLK_END, KeyCode::End},
                                                                 {SDLK_PAGEUP, KeyCode::PageUp},
                                                                 {SDLK_PAGEDOWN, KeyCode::PageDown},
                                                                 {SDLK_RSHIFT, KeyCode::RightShift},
                                                                 {SDLK_LSHIFT, KeyCode::LeftShift},
                                                                 {SDLK_RCTRL, KeyCode::RightControl},
                                                                 {SDLK_LCTRL, KeyCode::LeftControl},
                                                                 {SDLK_RALT, KeyCode::RightAlt},
                                                                 {SDLK_LALT, KeyCode::LeftAlt}};
    // SDL's codes below 128 are characters, as those of KeyCode are, so the number carries over:
    // SDLK_a is 97, KeyCode::A. Numbers without a name in KeyCode come through too, such as 98 for
    // b.
    if (key >= 0 && key < 128)
    {
        return static_cast<KeyCode>(key);
    }
    // SDL has the keypad's 0 after its 9, KeyCode has it before the 1, so it can't be part of the
    // range below.
    if (key == SDLK_KP_0)
    {
        return KeyCode::Keypad0;
    }
    // SDLK_KP_3 gives 256 + 1 + 2 = 259.
    if (key >= SDLK_KP_1 && key <= SDLK_KP_9)
    {
        return static_cast<KeyCode>(static_cast<int>(KeyCode::Keypad0) + 1 + (key - SDLK_KP_1));
    }
    // SDLK_F5 gives 282 + 4 = 286.
    if (key >= SDLK_F1 && key <= SDLK_F12)
    {
        return static_cast<KeyCode>(static_cast<int>(KeyCode::F1) + (key - SDLK_F1));
    }
    if (const auto found = others.find(key); found != others.end())
    {
        return found->second;
    }
    // Where a layout has letters of another script, the key's place counts.
    return pressed.scancode >= SDL_SCANCODE_A && pressed.scancode <= SDL_SCANCODE_Z
               ? static_cast<KeyCode>(static_cast<int>(KeyCode::A) + (pressed.scancode - SDL_SCANCODE_A))
               : KeyCode::None;
}

/// The last key went down with Control: it's a command, and no text, whatever letter its layout has there.
bool isCommand = false;

/// What an input method has in hand, and what it had when the field was left, or when a key came that it let
/// through. The field has kept that, but some input methods send it once more then, as if it had been chosen.
std::string composed;
std::string kept;
/// A key came through in this frame while something was composed: the input method may go on with that.
bool hasLetThrough = false;

void Compose(const char* text)
{
    // The composition has been typed already by LetThrough. What the input method still reports of
    // it in this frame would show it a second time.
    if (hasLetThrough)
    {
        return;
    }
    composed = text;
    // Something new in composition means that the old text won't be repeated. An empty text only
    // ends a composition, and the repetition may still follow it, so `kept` stays then.
    if (!composed.empty())
    {
        kept.clear();
    }
    Input::ComposeText(text);
}

// Swallows what repeats the front of `kept`, which the field has already; anything else is typed.
void Write(const std::string& text)
{
    composed.clear();
    if (!kept.empty() && kept.starts_with(text)) // a long one comes in parts
    {
        // With "hello" kept, "hel" leaves "lo" to wait for, and "lo" then leaves nothing.
        kept.erase(0, text.size());
        // Once all of it has come again, the input method is through with it: compositions count
        // again in this frame, and UpdateKeyboard needn't restart text input for it.
        hasLetThrough = hasLetThrough && !kept.empty();
        return;
    }
    if (!hasLetThrough) // else it is the key's own letter, which comes first
    {
        kept.clear();
    }
    Input::TypeText(text);
}

/// Those that are held while one composes end nothing.
bool IsHeldWithOthers(SDL_Keycode key)
{
    constexpr std::array held{SDLK_LSHIFT, SDLK_RSHIFT, SDLK_LALT, SDLK_RALT,
                              SDLK_LGUI,   SDLK_RGUI,   SDLK_MODE, SDLK_CAPSLOCK};
    return std::ranges::find(held, key) != held.end();
}

/// What is being composed stands before what the key does.
void LetThrough(SDL_Keycode key)
{
    // With "ka" in composition, Return types "ka" here, and Feed passes on the key itself
    // afterwards.
    if (!composed.empty() && !IsHeldWithOthers(key))
    {
        Input::TypeText(composed);
        // Emptying `composed` keeps a second key in the same frame from typing it again; `kept`
        // lets Write know the repetition.
        kept = std::exchange(composed, {});
        hasLetThrough = true;
    }
    else if (!hasLetThrough)
    {
        // A later key ends the wait for a repetition. Otherwise a letter that it types would be
        // swallowed if `kept` happened to begin with it.
        kept.clear();
    }
}

/// Fingers as the system names them, at the place of the number that we give them. Nothing: free.
std::vector<std::optional<SDL_FingerID>> fingerIds;

// Gives the number a finger has, or a free one if it goes down. A finger that is unknown and
// doesn't go down gets -1, for instance one that was held when the window lost focus.
int NumberOf(SDL_FingerID id, bool isDown)
{
    const auto known = std::find(fingerIds.begin(), fingerIds.end(), std::optional(id));
    if (known != fingerIds.end() || !isDown)
    {
        return known != fingerIds.end() ? static_cast<int>(known - fingerIds.begin()) : -1;
    }
    // The lowest free number is used before the list grows: with 0 and 1 down and 0 lifted, the
    // next finger is 0 again.
    auto place = std::find(fingerIds.begin(), fingerIds.end(), std::nullopt);
    if (place == fingerIds.end())
    {
        // Growing may move the list, so the iterator is taken anew.
        place = fingerIds.emplace(fingerIds.end());
    }
    *place = id;
    return static_cast<int>(place - fingerIds.begin());
}

} // namespace

void WindowInput::Feed(const SDL_Event& event, int width, int height, float pixelsPerUnit)
{
    // The mouse comes in window units from the top, while Input gets pixels from the bottom. With
    // a height of 1000 and 2 pixels per unit, y = 100 becomes 1000 - 200 = 800.
    const auto fromMouse = [=](int x, int y)
    {
        return Vector2(static_cast<float>(x) * pixelsPerUnit,
                       static_cast<float>(height) - static_cast<float>(y) * pixelsPerUnit);
    };
    switch (event.type)
    {
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
    {
        const int number = NumberOf(event.tfinger.fingerId, event.type == SDL_FINGERDOWN);
        // SDL gives fingers as a fraction of the window, from 0 to 1, so the size in pixels is
        // enough and pixelsPerUnit plays no part.
        const Vector2 position(event.tfinger.x * static_cast<float>(width),
                               (1 - event.tfinger.y) * static_cast<float>(height));
        if (number < 0)
        {
            break;
        }
        Input::SetScheme(Input::Scheme::Touch);
        if (event.type == SDL_FINGERDOWN)
        {
            Input::PressTouch(number, position);
        }
        else if (event.type == SDL_FINGERMOTION)
        {
            Input::MoveTouch(number, position);
        }
        else
        {
            Input::ReleaseTouch(number, position);
            // Without this a lifted finger would hold its number for good, and the next touch
            // would no longer be number 0, the only one that the scene press listens to.
            fingerIds[static_cast<size_t>(number)].reset();
        }
        break;
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
    {
        if (event.button.which == SDL_TOUCH_MOUSEID)
        {
            break; // a finger, which has come already
        }
        const bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
        const Vector2 position = fromMouse(event.button.x, event.button.y);
        Input::SetScheme(Input::Scheme::Mouse);
        // The left button acts as finger 0, so whatever handles touches handles it as well.
        if (event.button.button == SDL_BUTTON_LEFT)
        {
            if (isDown)
            {
                Input::PressTouch(0, position);
            }
            else
            {
                Input::ReleaseTouch(0, position);
            }
        }
        else
        {
            // The right button is 1; the middle one and any further ones share 2.
            const int button = event.button.button == SDL_BUTTON_RIGHT ? 1 : 2;
            if (isDown)
            {
                Input::PressButton(button);
            }
            else
            {
                Input::ReleaseButton(button);
            }
        }
        break;
    }
    case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID)
        {
            const Vector2 position = fromMouse(event.motion.x, event.motion.y);
            Input::SetScheme(Input::Scheme::Mouse);
            // With the left button held this is a drag of touch 0, otherwise only the pointer
            // moves.
            if ((event.motion.state & SDL_BUTTON_LMASK) != 0)
            {
                Input::MoveTouch(0, position);
            }
            else
            {
                Input::MovePointer(position);
            }
        }
        break;
    case SDL_MOUSEWHEEL:
        Input::TurnWheel(static_cast<float>(event.wheel.y));
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        // Remembered for the text event that may follow the key. Every other key event, a release
        // too, takes the mark away.
        isCommand = event.type == SDL_KEYDOWN && (event.key.keysym.mod & KMOD_CTRL) != 0 &&
                    (event.key.keysym.mod & KMOD_ALT) == 0; // with both, some layouts write
        if (event.type == SDL_KEYDOWN)
        {
            LetThrough(event.key.keysym.sym);
        }
        if (const KeyCode key = ToKey(event.key.keysym); key != KeyCode::None)
        {
            if (event.type == SDL_KEYDOWN)
            {
                Input::PressKey(key);
            }
            else
            {
                Input::ReleaseKey(key);
            }
        }
        break;
    case SDL_TEXTEDITING:
        Compose(event.edit.text);
        break;
    case SDL_TEXTEDITING_EXT:
        Compose(event.editExt.text);
        // SDL leaves the longer text of this event for its receiver to free, so nobody may read it
        // from the event after Feed.
        SDL_free(event.editExt.text);
        break;
    case SDL_TEXTINPUT:
        // The mark is used up here: one command suppresses one text.
        if (!std::exchange(isCommand, false))
        {
            Write(event.text.text);
        }
        break;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
        {
            // The fingers' releases may never arrive here, so their numbers are forgotten. One
            // that is still down counts again only when it next goes down.
            fingerIds.clear();
            Input::Cancel();
        }
        break;
    default:
        break;
    }
}

// Stops text input when a field was left, when a key was let through in the last frame, or when no
// field wants text. If one does want it, input starts again further down in the same call, so the
// input method begins afresh.
void WindowInput::UpdateKeyboard(int height, float pixelsPerUnit)
{
    const bool wasLeft = Input::TakeTextLeft();
    // Not as soon as the key came: SDL throws away what waits behind it.
    const bool goesOn = std::exchange(hasLetThrough, false);
    if (SDL_IsTextInputActive() == SDL_TRUE && (wasLeft || goesOn || !Input::IsTextWanted()))
    {
        // After a key was let through, LetThrough has filled `kept` and `composed` is empty: the
        // exchange would lose what is to be recognised.
        if (!goesOn)
        {
            kept = std::exchange(composed, {});
        }
        SDL_StopTextInput();
        Desktop::AskForKeys();
    }
    if (!Input::IsTextWanted())
    {
        return;
    }
    static Rect shown;
    // The exchange stores the new place while comparing it with the old one, so SDL hears only of
    // changes.
    if (const Rect& place = Input::GetTextPlace(); std::exchange(shown, place) != place)
    {
        const auto toUnits = [=](float pixels) { return static_cast<int>(pixels / pixelsPerUnit); };
        // SDL wants the upper edge, in units from the top. With a height of 1000, a place at y =
        // 300 that is 40 high and 2 pixels per unit, that is (1000 - 300 - 40) / 2 = 330.
        const SDL_Rect caret{toUnits(place.x), toUnits(static_cast<float>(height) - place.y - place.height),
                             toUnits(place.width), toUnits(place.height)};
        SDL_SetTextInputRect(&caret);
    }
    if (SDL_IsTextInputActive() == SDL_FALSE)
    {
        SDL_StartTextInput();
    }
}

} // namespace Engine
