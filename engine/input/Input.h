#pragma once

#include "engine/input/KeyCode.h"

namespace Engine
{

/// A finger on the screen. Positions are pixels from the lower left corner, y up.
struct Touch
{
    enum class Phase
    {
        Began,
        Moved,
        Stationary,
        Ended // still listed in the frame in which it ends
    };

    int finger = 0; // the lowest number that was free when it came down
    Vector2 position{0};
    Vector2 start{0};
    Vector2 delta{0}; // since the last frame
    Phase phase = Phase::Began;
};

/// What the player does, whoever feeds it: the window, a script or a test. What is fed takes effect at the
/// start of the next frame, in the order in which it came. The left mouse button is finger 0.
class Input
{
public:
    static void PressTouch(int finger, Vector2 position);
    static void MoveTouch(int finger, Vector2 position);
    static void ReleaseTouch(int finger, Vector2 position);
    /// The mouse without a button down.
    static void MovePointer(Vector2 position);
    static void PressButton(int button); // 1 right, 2 middle
    static void ReleaseButton(int button);
    static void TurnWheel(float amount);
    static void PressKey(KeyCode key);
    static void ReleaseKey(KeyCode key);
    static void TypeText(std::string text);
    /// Letters that an input method is still putting together; nothing ends it.
    static void ComposeText(std::string text);
    /// How a device that can tell is held, in a right-handed frame: x to its right, y up along it, z out of
    /// the screen.
    static void TurnDevice(const Quaternion& attitude);

    // This frame's state.
    static const std::vector<Touch>& GetTouches();
    static int GetTouchCount() { return static_cast<int>(GetTouches().size()); }
    /// Of the mouse, or of the last touch.
    static Vector2 GetPointerPosition();
    static bool IsButtonDown(int button); // 0: finger 0 or the left mouse button
    static bool WentButtonDown(int button);
    static bool WentButtonUp(int button);
    static bool IsKeyDown(KeyCode key);
    static bool WentKeyDown(KeyCode key);
    static bool WentKeyUp(KeyCode key);

    /// Nothing on a machine that cannot tell.
    static std::optional<Quaternion> GetAttitude();

    /// The last thing used: decides whether controls show that the pointer is over them.
    enum class Scheme
    {
        Touch,
        Mouse,
        Controller
    };
    static Scheme GetScheme();
    static void SetScheme(Scheme value);

    // For those that take part in handling input, each frame in this order: widgets, gestures.
    struct Happening
    {
        enum class Kind
        {
            TouchDown,
            TouchMove,
            TouchUp,
            PointerMove,
            ButtonDown,
            ButtonUp,
            Wheel,
            KeyDown,
            KeyUp,
            Text,
            Composition
        };
        Kind kind;
        int number = 0; // finger, button or key
        Vector2 position{0};
        float amount = 0;
        std::string text = {};
        bool isCancelled = false; // the finger was taken away from us: it neither taps nor clicks
        bool isTaken = false; // it went down on a widget: the scene hears nothing of it until it is lifted
    };
    static const std::vector<Happening>& GetHappenings();
    /// One of this frame's, by a widget.
    static void Take(const Happening& press);
    /// A key that a widget has used went down for nobody after it.
    static void TakeKey(KeyCode key);

    /// Whether a text field waits for text: phones then show their keyboard. One that is no longer wanted
    /// ends what an input method has in hand, also where the next field wants text at once.
    static void WantText(bool wanted);
    static bool IsTextWanted();
    /// Since the last call, a field that waited for text was left.
    static bool TakeTextLeft();
    /// Where the caret stands, in pixels from the lower left: an input method shows its choices there.
    static void SetTextPlace(const Rect& place);
    static const Rect& GetTextPlace();

    /// Ends everything that is down, for a window that lost its focus: what is released elsewhere is never
    /// reported.
    static void Cancel();
};

} // namespace Engine
