#pragma once

#include "engine/core/Event.h"

namespace Engine
{

/// What fingers do to the scene. A touch that began on a widget makes no gesture. Positions are pixels from
/// the lower left corner, y up.
class Gestures
{
public:
    using FingerEvent = Event<int, Vector2>;        // finger, position
    using MoveEvent = Event<int, Vector2, Vector2>; // finger, position, and a second vector

    static FingerEvent& FingerDown();
    static FingerEvent& FingerUp();
    /// Up again where it came down.
    static FingerEvent& Tap();
    /// With the point where the finger came down.
    static MoveEvent& DragBegin();
    /// At most once a frame for each finger, with the way since the last of them.
    static MoveEvent& DragMove();
    static FingerEvent& DragEnd();

    /// A finger that went less far, in pixels, taps; one that went further drags.
    static inline float dragThreshold = 10;
};

} // namespace Engine
