#pragma once

#include "client/skills/warheads/Aim.h"
#include "client/skills/warheads/BallisticCurve.h"
#include "engine/scene/Component.h"

namespace LumoAI
{

/// Flies a warhead along its curve, stretched each step to where its aim is by then. It never ends a flight:
/// who misses flies on until the warhead ends it.
class GuidanceSystem : public Engine::Component, public Swing
{
public:
    float Speed = 5; // along the straight way
    bool Rotate = true;
    TavGamePlay::BallisticCurveType BallisticType{}; // None: it is there in the next step

    void Launch(Engine::Vector3 from, const TavGamePlay::Aim& newAim, int explosionFlag);
    void ResetData() { isLaunched = false; }
    /// All of the way is done, or nothing flies.
    bool HasArrived() const { return !isLaunched || progress >= 1; }
    float GetCruiseTime() const { return isLaunched ? cruiseTime : 0; }
    /// Seconds for that way; 0 for one that does not fly.
    float GetDuration(float distance) const { return Speed > 0 ? distance / Speed : 0; }

private:
    void OnFixedStep() override;

    BallisticCurve curve;
    TavGamePlay::Aim aim;
    Engine::Vector3 launchPosition{0};
    bool isLaunched = false;
    float cruiseTime = 0;
    float progress = 0;
};

} // namespace LumoAI
