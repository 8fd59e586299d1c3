#include "client/battle/BossCircle.h"
#include "client/base/GroundPlane.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Engine::Quaternion;
using Engine::Vector3;

namespace
{

constexpr float TurnSpeed = 0.5f;
constexpr float CentreDistance = 5.5f; // from the boss's edge

} // namespace

void BossCircle::Measure(float bossRadius)
{
    Radius = bossRadius + CentreDistance;
}

void BossCircle::PlaceCentre(const Engine::Node& boss)
{
    Vector3 place = boss.GetPosition() + boss.GetForward() * Radius;
    place.y = Centre->GetPosition().y;
    Centre->SetPosition(place);
    Centre->SetEuler({0, boss.GetEuler().y + 180, 0});
}

bool BossCircle::IsBlocked(float angle) const
{
    return (Wall == AroundDirection::Clockwise && angle > 0) ||
           (Wall == AroundDirection::Anticlockwise && angle < 0);
}

void BossCircle::Turn(const Engine::Node& boss)
{
    if (IsBlocked(Angle) || !Centre)
    {
        return;
    }
    Wall = AroundDirection::None;
    const Vector3 middle = boss.GetPosition();
    const Vector3 centre = Centre->GetPosition();
    const Quaternion direction =
        Engine::AngleAxis(Angle, {0, 1, 0}) * GroundPlane::LookRotationForXZ(centre, middle);
    Vector3 place = middle + direction * Vector3(0, 0, Radius);
    place.y = centre.y;
    Centre->SetPosition(place);
    Centre->SetRotation(GroundPlane::LookRotationForXZ(middle, place));
}

bool BossCircle::Block()
{
    const AroundDirection direction = Angle > 0   ? AroundDirection::Clockwise
                                      : Angle < 0 ? AroundDirection::Anticlockwise
                                                  : AroundDirection::None;
    if (Wall != AroundDirection::None && Wall != direction)
    {
        return false;
    }
    Wall = Angle > 0 ? AroundDirection::Clockwise : AroundDirection::Anticlockwise;
    return true;
}

float BossCircle::GetBuff(TeamBuffAttribute attribute, int members) const
{
    return members > 0 ? TeamBuffs[static_cast<size_t>(attribute)] / static_cast<float>(members) : 0;
}

float BossCircle::GetClockwiseSpeed(int members) const
{
    const float direction = GetBuff(TeamBuffAttribute::DisturbDirection, members) > 0 ? -1.0f : 1.0f;
    return (1 + GetBuff(TeamBuffAttribute::MoveSpeedPercent, members)) * TurnSpeed * direction;
}

} // namespace TavGamePlay
