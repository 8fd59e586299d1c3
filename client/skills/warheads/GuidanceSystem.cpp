/*
 * Moves the node along a curve that is laid anew in each fixed step from the launch place to where
 * the aim is by then. Launch must come first: it resets the clock and the curve, and OnFixedStep
 * then turns the time flown into a share of the way.
 */
#include "client/skills/warheads/GuidanceSystem.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace LumoAI
{

using Engine::Vector3;

void GuidanceSystem::Launch(Vector3 from, const TavGamePlay::Aim& newAim, int explosionFlag)
{
    aim = newAim;
    launchPosition = from;
    isLaunched = true;
    cruiseTime = 0;
    progress = 0;
    curve.Reset(BallisticType, explosionFlag, GetNode().GetUp(), *this);
}

void GuidanceSystem::OnFixedStep()
{
    if (!isLaunched)
    {
        return;
    }
    const Vector3 target = aim.GetPlace();
    if (BallisticType == TavGamePlay::BallisticCurveType::None)
    {
        GetNode().SetPosition(target);
        isLaunched = false;
        return;
    }
    cruiseTime += Engine::Time::FixedDelta;
    const Vector3 way = target - launchPosition;
    const float range = Engine::Length(way);
    // No way has no direction, and the division below needs a range.
    if (range == 0)
    {
        progress = 1;
        return;
    }
    // Not capped at 1: 2 seconds at Speed 5 over 8 metres give 1.25, past the target.
    progress = cruiseTime * Speed / range;
    const Vector3 before = GetNode().GetPosition();
    const Vector3 place = launchPosition + Engine::LookRotation(way) * curve.PointAt(progress, range);
    GetNode().SetPosition(place);
    if (Rotate && place != before)
    {
        GetNode().SetRotation(Engine::LookRotation(place - before));
    }
}

} // namespace LumoAI

DESCRIBE(LumoAI::GuidanceSystem, Engine::Component)
{
    Field("Radius", &Self::Radius);
    Field("CycleRange", &Self::CycleRange);
    Field("DampingStartAt", &Self::DampingStartAt);
}
