/*
 * Gathers what is fed between frames and turns it into a state that holds still for a whole frame.
 * The feeding calls append to `waiting`; BeginFrame makes that list this frame's happenings and
 * runs Apply on each, which updates touches, buttons and keys for the queries to read. During the
 * frame only Take and TakeKey alter these results. The attitude, the scheme and the text settings
 * skip the queue and change at once. Everything lives in the one `state`, which Forget replaces
 * for a new world.
 */
#include "engine/input/Input.h"
#include "engine/core/Describe.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"

namespace Engine
{

namespace
{

using Kind = Input::Happening::Kind;

struct State
{
    // Fed since the last BeginFrame; no query sees it yet.
    std::vector<Input::Happening> waiting;
    std::vector<Input::Happening> happenings;
    std::vector<Touch> touches;
    std::set<int> keysDown;
    std::vector<int> keysPressed;
    std::vector<int> keysReleased;
    Vector2 pointer{0};
    std::optional<Quaternion> attitude;
    // One bit for each button. A click that goes down and up within one frame leaves its bit clear
    // here but set in both masks below, so only the Went queries notice it.
    uint32_t buttonsDown = 0;
    uint32_t buttonsPressed = 0;
    uint32_t buttonsReleased = 0;
    Input::Scheme scheme = Input::Scheme::Touch;
    bool isTextWanted = false;
    bool isTextLeft = false;
    Rect textPlace;
};
State state;

// Ended touches are passed over because a finger may lift and come down again in one frame: the
// list then has its number twice, and the live one is meant. The pointer holds only until
// `touches` changes.
Touch* Find(int finger)
{
    const auto found = std::find_if(state.touches.begin(), state.touches.end(),
                                    [finger](const Touch& touch)
                                    { return touch.finger == finger && touch.phase != Touch::Phase::Ended; });
    return found != state.touches.end() ? &*found : nullptr;
}

// Button 2 gives 4. A number outside 0 to 31 gives no bit, so pressing it changes nothing and
// asking for it answers false.
uint32_t Bit(int button)
{
    return button >= 0 && button < 32 ? 1u << button : 0u;
}

void SetButton(int button, bool down)
{
    const uint32_t bit = Bit(button);
    (down ? state.buttonsPressed : state.buttonsReleased) |= bit;
    state.buttonsDown = down ? state.buttonsDown | bit : state.buttonsDown & ~bit;
}

// Takes the happening by reference because a TouchDown writes `isTaken` into it, which the
// gestures read later in the frame.
void Apply(Input::Happening& happening)
{
    switch (happening.kind)
    {
    case Kind::TouchDown:
        state.pointer = happening.position;
        happening.isTaken =
            Find(happening.number) != nullptr; // the mouse may go down beside the first finger
        if (!happening.isTaken)
        {
            state.touches.push_back({happening.number, happening.position, happening.position});
        }
        // Finger 0 doubles as the left button, whether or not its touch was new.
        if (happening.number == 0)
        {
            SetButton(0, true);
        }
        break;
    case Kind::TouchMove:
    case Kind::TouchUp:
        state.pointer = happening.position;
        if (Touch* touch = Find(happening.number))
        {
            // Adds up, since several moves may come in one frame: from 10 to 14 and on to 19 gives
            // 9. It must run before the position is overwritten.
            touch->delta += happening.position - touch->position;
            touch->position = happening.position;
            // A touch that moves in its first frame stays Began, so its start is not missed. Ended
            // beats both: a touch that comes and goes within one frame is only ever listed as
            // Ended.
            touch->phase = happening.kind == Kind::TouchUp       ? Touch::Phase::Ended
                           : touch->phase == Touch::Phase::Began ? Touch::Phase::Began
                                                                 : Touch::Phase::Moved;
        }
        if (happening.kind == Kind::TouchUp && happening.number == 0)
        {
            SetButton(0, false);
        }
        break;
    case Kind::PointerMove:
        state.pointer = happening.position;
        break;
    case Kind::ButtonDown:
    case Kind::ButtonUp:
        SetButton(happening.number, happening.kind == Kind::ButtonDown);
        break;
    case Kind::KeyDown:
        // A key that is already down, as when the keyboard repeats it, is not pressed again. The
        // repeat is still among the happenings for those who read them.
        if (state.keysDown.insert(happening.number).second)
        {
            state.keysPressed.push_back(happening.number);
        }
        break;
    case Kind::KeyUp:
        // A release of a key that is not down counts for nothing, so a second one after Cancel
        // does no harm.
        if (state.keysDown.erase(happening.number) != 0)
        {
            state.keysReleased.push_back(happening.number);
        }
        break;
    // These leave no state behind; whoever wants them reads the happenings.
    case Kind::Wheel:
    case Kind::Text:
    case Kind::Composition:
        break;
    }
}

// The last frame's traces are cleared before the new happenings are applied: ended touches have
// been listed for their one frame, and the others rest until a move says otherwise.
void BeginFrame(float)
{
    std::erase_if(state.touches, [](const Touch& touch) { return touch.phase == Touch::Phase::Ended; });
    for (Touch& touch : state.touches)
    {
        touch.phase = Touch::Phase::Stationary;
        touch.delta = Vector2(0);
    }
    state.buttonsPressed = state.buttonsReleased = 0;
    state.keysPressed.clear();
    state.keysReleased.clear();
    state.happenings.clear();
    // Swapped with a list just emptied: both keep their memory, and what is fed during this frame
    // waits for the next.
    std::swap(state.happenings, state.waiting);
    for (Input::Happening& happening : state.happenings)
    {
        Apply(happening);
    }
}

/// Nothing stays but what was fed for the new world.
void Forget()
{
    State fed;
    fed.waiting = std::move(state.waiting);
    // Not part of the queue, so it is carried over by itself. Keys and touches are not: one that
    // is still held counts as up until it is fed as down again.
    fed.attitude = state.attitude;
    state = std::move(fed);
}

const World::Start inputStart(&Forget);
const World::System inputTurn(World::Turn::Input, "input", &BeginFrame);

bool Contains(const std::vector<int>& list, int value)
{
    return std::find(list.begin(), list.end(), value) != list.end();
}

} // namespace

void Input::PressTouch(int finger, Vector2 position)
{
    state.waiting.push_back({Kind::TouchDown, finger, position});
}

void Input::MoveTouch(int finger, Vector2 position)
{
    state.waiting.push_back({Kind::TouchMove, finger, position});
}

void Input::ReleaseTouch(int finger, Vector2 position)
{
    state.waiting.push_back({Kind::TouchUp, finger, position});
}

void Input::MovePointer(Vector2 position)
{
    state.waiting.push_back({Kind::PointerMove, 0, position});
}

void Input::PressButton(int button)
{
    state.waiting.push_back({Kind::ButtonDown, button});
}

void Input::ReleaseButton(int button)
{
    state.waiting.push_back({Kind::ButtonUp, button});
}

void Input::TurnWheel(float amount)
{
    state.waiting.push_back({Kind::Wheel, 0, Vector2(0), amount});
}

void Input::PressKey(KeyCode key)
{
    state.waiting.push_back({Kind::KeyDown, static_cast<int>(key)});
}

void Input::ReleaseKey(KeyCode key)
{
    state.waiting.push_back({Kind::KeyUp, static_cast<int>(key)});
}

void Input::TypeText(std::string text)
{
    state.waiting.push_back({Kind::Text, 0, Vector2(0), 0, std::move(text)});
}

void Input::ComposeText(std::string text)
{
    state.waiting.push_back({Kind::Composition, 0, Vector2(0), 0, std::move(text)});
}

void Input::TurnDevice(const Quaternion& attitude)
{
    state.attitude = attitude;
}

std::optional<Quaternion> Input::GetAttitude()
{
    return state.attitude;
}

const std::vector<Touch>& Input::GetTouches()
{
    return state.touches;
}

Vector2 Input::GetPointerPosition()
{
    return state.pointer;
}

bool Input::IsButtonDown(int button)
{
    return (state.buttonsDown & Bit(button)) != 0;
}

bool Input::WentButtonDown(int button)
{
    return (state.buttonsPressed & Bit(button)) != 0;
}

bool Input::WentButtonUp(int button)
{
    return (state.buttonsReleased & Bit(button)) != 0;
}

bool Input::IsKeyDown(KeyCode key)
{
    return state.keysDown.contains(static_cast<int>(key));
}

bool Input::WentKeyDown(KeyCode key)
{
    return Contains(state.keysPressed, static_cast<int>(key));
}

bool Input::WentKeyUp(KeyCode key)
{
    return Contains(state.keysReleased, static_cast<int>(key));
}

Input::Scheme Input::GetScheme()
{
    return state.scheme;
}

void Input::SetScheme(Scheme value)
{
    state.scheme = value;
}

const std::vector<Input::Happening>& Input::GetHappenings()
{
    return state.happenings;
}

// `press` must be an element of the list from GetHappenings and not a copy, as its index is worked
// out from its address.
void Input::Take(const Happening& press)
{
    state.happenings.at(static_cast<size_t>(&press - state.happenings.data())).isTaken = true;
}

// Only the press is withdrawn: IsKeyDown stays true, and WentKeyUp will still report the release.
void Input::TakeKey(KeyCode key)
{
    std::erase(state.keysPressed, static_cast<int>(key));
}

void Input::WantText(bool wanted)
{
    // Stays set until TakeTextLeft reads it. When one field gives up the text and the next asks
    // for it in the same frame, `isTextWanted` is true again but the change is still known.
    state.isTextLeft |= state.isTextWanted && !wanted;
    state.isTextWanted = wanted;
}

bool Input::TakeTextLeft()
{
    // Reading clears it, so a second reader would miss the news.
    return std::exchange(state.isTextLeft, false);
}

void Input::SetTextPlace(const Rect& place)
{
    state.textPlace = place;
}

const Rect& Input::GetTextPlace()
{
    return state.textPlace;
}

bool Input::IsTextWanted()
{
    return state.isTextWanted;
}

// Queues releases instead of changing the state, so everything goes up in the next frame, with the
// usual happenings for widgets and gestures to see.
void Input::Cancel()
{
    const auto cancelTouch = [](int finger, Vector2 position) {
        state.waiting.push_back({Kind::TouchUp, finger, position, 0, {}, true});
    };
    // Walks over a copy because the loop appends to `waiting` itself. A press still in the queue
    // is in neither `touches` nor `keysDown`, so the loops below would not release it.
    for (const Happening& fed : std::vector<Happening>(state.waiting)) // down from the next frame on
    {
        if (fed.kind == Kind::TouchDown)
        {
            cancelTouch(fed.number, fed.position);
        }
        else if (fed.kind == Kind::KeyDown)
        {
            ReleaseKey(static_cast<KeyCode>(fed.number));
        }
    }
    for (const Touch& touch : state.touches)
    {
        cancelTouch(touch.finger, touch.position);
    }
    for (const int key : state.keysDown)
    {
        ReleaseKey(static_cast<KeyCode>(key));
    }
    // Button 0 is not here: it goes up with the TouchUp of finger 0.
    for (const int button : {1, 2})
    {
        ReleaseButton(button);
    }
}

} // namespace Engine

DESCRIBE_ENUM(Engine::KeyCode, None, Backspace, Tab, Return, Escape, Space, Alpha0, Alpha9, A, C, V, X, Z,
              Delete, Keypad0, Keypad9, KeypadPeriod, KeypadDivide, KeypadMultiply, KeypadMinus, KeypadPlus,
              KeypadEnter, UpArrow, DownArrow, RightArrow, LeftArrow, Insert, Home, End, PageUp, PageDown, F1,
              F12, RightShift, LeftShift, RightControl, LeftControl, RightAlt, LeftAlt)

DESCRIBE(Engine::Touch)
{
    Field("finger", &Self::finger);
    Field("position", &Self::position);
    Field("start", &Self::start);
    Field("delta", &Self::delta);
    Enum<Self::Phase>("Phase", {{"Began", Self::Phase::Began},
                                {"Moved", Self::Phase::Moved},
                                {"Stationary", Self::Phase::Stationary},
                                {"Ended", Self::Phase::Ended}});
    Field("phase", &Self::phase);
}

DESCRIBE(Engine::Input)
{
    Static("PressTouch", &Self::PressTouch);
    Static("MoveTouch", &Self::MoveTouch);
    Static("ReleaseTouch", &Self::ReleaseTouch);
    Static("MovePointer", &Self::MovePointer);
    Static("TurnWheel", &Self::TurnWheel);
    Static("PressKey", &Self::PressKey);
    Static("ReleaseKey", &Self::ReleaseKey);
    Static("TypeText", &Self::TypeText);
    Static("TurnDevice", &Self::TurnDevice);
    StaticProperty("touches", &Self::GetTouches);
    StaticProperty("touchCount", &Self::GetTouchCount);
    StaticProperty("pointerPosition", &Self::GetPointerPosition);
    Static("IsButtonDown", &Self::IsButtonDown);
    Static("WentButtonDown", &Self::WentButtonDown);
    Static("WentButtonUp", &Self::WentButtonUp);
    Static("IsKeyDown", &Self::IsKeyDown);
    Static("WentKeyDown", &Self::WentKeyDown);
    Static("WentKeyUp", &Self::WentKeyUp);
    Enum<Self::Scheme>("Scheme", {{"Touch", Self::Scheme::Touch},
                                  {"Mouse", Self::Scheme::Mouse},
                                  {"Controller", Self::Scheme::Controller}});
    // Described by its getter alone; SetScheme has no entry here, nor do Take and Cancel.
    StaticProperty("scheme", &Self::GetScheme);
}
