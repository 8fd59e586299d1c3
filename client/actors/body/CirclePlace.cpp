/*
 * Keeps a place on a circle round a boss as an angle and a radius, so that it can be found again
 * after the boss has moved, and counts the pauses and checks of the walk there. Remember has to
 * come before Turn, which uses its radius.
 */
#include "client/actors/body/CirclePlace.h"
#include "client/base/GroundPlane.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Engine::Vector3;

void CirclePlace::Remember(Vector3 boss, Vector3 centre, Vector3 marker)
{
    const Vector3 toCentre = centre - boss;
    const Vector3 toMarker = marker - boss;
    const float between = GroundPlane::AngleForXZ(toCentre, toMarker);
    // The cross product gives the angle its sign, so left and right of the centre stay apart.
    angle = GroundPlane::CrossForXZ(toCentre, toMarker).y < 0 ? -between : between;
    radius = GroundPlane::DistanceForXZ(marker, boss);
}

Vector3 CirclePlace::Turn(Vector3 boss, Vector3 from, float degrees) const
{
    // Read from the right: a point at the radius, swung towards `from`, then by the degrees. With
    // 0 it lies on the line from the boss to `from`.
    return boss + Engine::FromEuler({0, degrees, 0}) * GroundPlane::LookRotationForXZ(from, boss) *
                      Vector3(0, 0, radius);
}

void CirclePlace::Stop()
{
    isOnTheWay = isSliding = false;
    stopTime = 0;
}

bool CirclePlace::WaitAfterStop()
{
    constexpr float wait = 0.5f;
    stopTime += Engine::Time::FixedDelta;
    const bool isOver = stopTime >= wait;
    // Set back so that the next wait is a full one.
    stopTime = isOver ? 0 : stopTime;
    return isOver;
}

bool CirclePlace::CountToCheck()
{
    constexpr float interval = 0.1f;
    if (isOnTheWay)
    {
        checkTime += Engine::Time::FixedDelta;
    }
    // Stays true in later steps on the way until checkTime is set back.
    return isOnTheWay && checkTime >= interval;
}

} // namespace TavGamePlay
