/*
 * Keeps the team's Centre on a circle round the boss, facing it. Measure sets the Radius and
 * PlaceCentre puts the Centre in front of the boss, so they are needed in that order; each Turn
 * then moves it on by Angle. Block notes in Wall the direction in which the team cannot go on, and
 * Turn refuses that direction until a turn the other way clears it.
 */
#include "client/battle/BossCircle.h"
#include "client/actors/Actor.h"
#include "client/base/GroundPlane.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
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

float BossCircle::GetBossRadius() const
{
    return boss && boss->Hero && boss->Hero->CharacterItem ? boss->Hero->CharacterItem->PositionRadius : 0;
}

void BossCircle::Measure()
{
    if (boss)
    {
        // A boss with a radius of 2 gives 7.5. Without a boss the last Radius stays.
        Radius = GetBossRadius() + CentreDistance;
    }
}

void BossCircle::PlaceCentre()
{
    if (!boss || !Centre)
    {
        return;
    }
    const Engine::Node& node = boss->GetNode();
    Vector3 place = node.GetPosition() + node.GetForward() * Radius;
    // The Centre keeps its own height, even if the boss stands higher or lower.
    place.y = Centre->GetPosition().y;
    Centre->SetPosition(place);
    // Half a turn from the boss's own yaw, so that the two face each other: 30 becomes 210.
    Centre->SetEuler({0, node.GetEuler().y + 180, 0});
}

bool BossCircle::IsBlocked(float angle) const
{
    return (Wall == AroundDirection::Clockwise && angle > 0) ||
           (Wall == AroundDirection::Anticlockwise && angle < 0);
}

void BossCircle::Turn()
{
    if (IsBlocked(Angle) || !Centre || !boss)
    {
        return;
    }
    // This turn leads away from the wall, or there was none, so both directions are open again.
    Wall = AroundDirection::None;
    const Vector3 middle = boss->GetNode().GetPosition();
    const Vector3 centre = Centre->GetPosition();
    const Quaternion direction =
        Engine::AngleAxis(Angle, {0, 1, 0}) * GroundPlane::LookRotationForXZ(centre, middle);
    // Measured out from the boss anew each time, so that errors of many small turns do not add up
    // and a changed Radius takes effect.
    Vector3 place = middle + direction * Vector3(0, 0, Radius);
    place.y = centre.y;
    Centre->SetPosition(place);
    Centre->SetRotation(GroundPlane::LookRotationForXZ(middle, place));
}

bool BossCircle::LeadsTo(Vector3 place, Vector3 from) const
{
    if (!boss)
    {
        return true;
    }
    const Vector3 arm = from - boss->GetNode().GetPosition();
    const Vector3 way = place - from;
    // The bracket is the upward part of the cross product of arm and way, positive for a clockwise
    // way. With arm (0, 0, 5) and way (1, 0, 0) it is 5, which agrees with an Angle above 0. A way
    // straight to or from the boss gives 0 and is accepted.
    return (arm.z * way.x - arm.x * way.z) * Angle >= 0;
}

bool BossCircle::Block()
{
    const AroundDirection direction = Angle > 0   ? AroundDirection::Clockwise
                                      : Angle < 0 ? AroundDirection::Anticlockwise
                                                  : AroundDirection::None;
    // A wall on the other side is kept, and the caller learns that this one was not noted.
    if (Wall != AroundDirection::None && Wall != direction)
    {
        return false;
    }
    Wall = Angle > 0 ? AroundDirection::Clockwise : AroundDirection::Anticlockwise;
    return true;
}

float BossCircle::GetBuff(TeamBuffAttribute attribute, int members) const
{
    // The team's value is shared among its members: 0.6 for three gives 0.2. Without members it is
    // 0, which also avoids the division.
    return members > 0 ? TeamBuffs[static_cast<size_t>(attribute)] / static_cast<float>(members) : 0;
}

float BossCircle::GetClockwiseSpeed(int members) const
{
    const float direction = GetBuff(TeamBuffAttribute::DisturbDirection, members) > 0 ? -1.0f : 1.0f;
    // With a share of 0.2 the speed is 1.2 * 0.5 = 0.6, or -0.6 while the direction is disturbed.
    return (1 + GetBuff(TeamBuffAttribute::MoveSpeedPercent, members)) * TurnSpeed * direction;
}

void BossCircle::Carry(int type, float angle, Engine::Node& target) const
{
    constexpr int fromWhereItStands = 1;
    if (!boss)
    {
        return;
    }
    const Vector3 middle = boss->GetNode().GetPosition();
    // For type 1 the angle is added to where the target stands. Otherwise it counts from the
    // world's z axis at the same distance: 4 away and 90 degrees puts the target at x + 4 from the
    // boss.
    const Vector3 way = type == fromWhereItStands
                            ? target.GetPosition() - middle
                            : Vector3(0, 0, GroundPlane::DistanceForXZ(middle, target.GetPosition()));
    const Vector3 place = middle + Engine::AngleAxis(angle, {0, 1, 0}) * way;
    target.SetPosition({place.x, target.GetPosition().y, place.z}); // the boss may be in the air
    target.SetRotation(GroundPlane::LookRotationForXZ(middle, target.GetPosition()));
}

} // namespace TavGamePlay
