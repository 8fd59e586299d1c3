/*
 * Turns the touches that Input lists for a frame into finger, tap and drag events. Recognise
 * follows the fingers that no widget took, from down to up: downs and ups are handled in the order
 * in which they came, while moves only update the position and are reported together at the end by
 * ReportMove. Release first reports the way that is left, so a quick swipe ends as a drag and not
 * as a tap.
 */
#include "engine/input/Gestures.h"
#include "engine/input/Input.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"

#include <glm/geometric.hpp>

namespace Engine
{

namespace
{

using Kind = Input::Happening::Kind;

struct Finger
{
    int number;
    Vector2 start;
    Vector2 position;
    Vector2 reported; // where its last gesture left it
    bool isDragging;
};
std::vector<Finger> fingers;

// With a threshold of 10, a finger that jumps from x = 0 to x = 30 within a frame begins its drag
// at 10 and then moves by 20. One that stops at exactly 10 begins its drag there and sends no
// move.
void ReportMove(Finger& finger)
{
    if (finger.position == finger.reported)
    {
        return;
    }
    if (!finger.isDragging)
    {
        const Vector2 way = finger.position - finger.start;
        // Never zero, so it can divide below: until a drag begins `reported` equals `start`, and a
        // finger still there has returned above.
        const float length = glm::length(way);
        if (length < Gestures::dragThreshold)
        {
            return;
        }
        // All of a quick one may fall into one frame: what lies beyond its beginning is a move.
        finger.isDragging = true;
        finger.reported = finger.start + way * (Gestures::dragThreshold / length);
        Gestures::DragBegin().CallEach("drag begin", finger.number, finger.reported, finger.start);
    }
    const Vector2 delta = finger.position - finger.reported;
    finger.reported = finger.position;
    if (delta != Vector2(0))
    {
        Gestures::DragMove().CallEach("drag move", finger.number, finger.position, delta);
    }
}

// A cancelled finger still ends its drag and sends FingerUp; only the tap is left out.
void Release(Finger finger, bool isCancelled)
{
    ReportMove(finger);
    if (finger.isDragging)
    {
        Gestures::DragEnd().CallEach("drag end", finger.number, finger.position);
    }
    else if (!isCancelled)
    {
        Gestures::Tap().CallEach("tap", finger.number, finger.position);
    }
    Gestures::FingerUp().CallEach("finger up", finger.number, finger.position);
}

void Recognise(float)
{
    for (const auto& happening : Input::GetHappenings())
    {
        const auto found =
            std::find_if(fingers.begin(), fingers.end(),
                         [&](const Finger& finger) { return finger.number == happening.number; });
        // A finger that is taken never enters the list, so its later moves and its release find
        // nothing here.
        if (happening.kind == Kind::TouchDown && found == fingers.end() && !happening.isTaken)
        {
            const Vector2 position = happening.position;
            fingers.push_back({happening.number, position, position, position, false});
            Gestures::FingerDown().CallEach("finger down", happening.number, position);
        }
        else if (happening.kind == Kind::TouchMove && found != fingers.end())
        {
            found->position = happening.position;
        }
        else if (happening.kind == Kind::TouchUp && found != fingers.end())
        {
            Finger finger = *found;
            fingers.erase(found);
            finger.position = happening.position;
            Release(finger, happening.isCancelled);
        }
    }
    for (Finger& finger : fingers)
    {
        ReportMove(finger);
    }
}

// Fingers held from before are dropped without DragEnd or FingerUp.
const World::Start gestureStart([] { fingers.clear(); });
const World::System gestureTurn(World::Turn::Gestures, "gestures", &Recognise);

} // namespace

// Made at the first call, so that statics in other files can already subscribe while they are set
// up.
Gestures::FingerEvent& Gestures::FingerDown()
{
    static FingerEvent event;
    return event;
}

Gestures::FingerEvent& Gestures::FingerUp()
{
    static FingerEvent event;
    return event;
}

Gestures::FingerEvent& Gestures::Tap()
{
    static FingerEvent event;
    return event;
}

Gestures::MoveEvent& Gestures::DragBegin()
{
    static MoveEvent event;
    return event;
}

Gestures::MoveEvent& Gestures::DragMove()
{
    static MoveEvent event;
    return event;
}

Gestures::FingerEvent& Gestures::DragEnd()
{
    static FingerEvent event;
    return event;
}

} // namespace Engine
