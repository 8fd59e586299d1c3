/*
 * Measures how far partners overlap a fighter and turns it into a signed force to one side, as
 * seen from the target. FindWayAside hands that force to a walk under way as a sideways vector;
 * OnFixedStep, once EnableSeperation has switched it on, makes it a short walk round the target
 * through ActorMovement. Both entries collect radius and partners anew, and the fixed steps go on
 * with the list found last.
 */
#include "client/actors/body/ActorSeparation.h"
#include "client/actors/Actor.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/base/GroundPlane.h"
#include "client/battle/Fighters.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace AILocomotion
{

using Client::GroundPlane;
using Engine::Vector3;

namespace
{

constexpr float Gap = 0.1f;        // between two bodies
constexpr size_t LargestCrowd = 5; // of melee enemies that still make room

} // namespace

void ActorSeparation::OnCreated()
{
    actor = Get<TavGamePlay::Actor>();
    movement = Get<ActorMovement>();
}

void ActorSeparation::EnableSeperation()
{
    const TavGamePlay::Actor* target = actor->GetDefaultAttackTarget();
    isChecking = target != nullptr && CheckSeperationState();
    rotateRadius = 0;
    attackTarget = target != nullptr ? &target->GetNode() : nullptr;
    FindPartners();
}

void ActorSeparation::FindPartners()
{
    radius = actor->ActorRadius();
    partners.clear();
    actor->GetFindAttackTargetsAI()->FindPartnersBySide(partners, false);
}

Vector3 ActorSeparation::FindWayAside(Vector3 target)
{
    if (!CheckSeperationState())
    {
        return Vector3(0);
    }
    FindPartners();
    const Vector3 back = GetNode().GetPosition() - target;
    // Height is left out, so x is purely sideways. A force of 0.5 gives a length of 1, which bends
    // the walk by 45 degrees.
    return Engine::LookRotation({back.x, 0, back.z}) * Vector3(2 * GetForce(target), 0, 0);
}

// Five enemies in the battle still make room, with six the melee ones stop doing so. Long range
// fighters and the player's side always do.
bool ActorSeparation::CheckSeperationState() const
{
    return actor->Side == Client::BattleSide::Player ||
           actor->Hero->CharacterItem->AttackRangeType == Client::AttackRangeType::LongRange ||
           TavGamePlay::Fighters::Of(actor->GetBattle()).GetEnemies().size() <= LargestCrowd;
}

/// Above 0: away from a partner on the left, seen from the target.
float ActorSeparation::GetForce(const TavGamePlay::Actor& partner, Vector3 target) const
{
    const Vector3 own = GetNode().GetPosition();
    const Vector3 other = partner.GetNode().GetPosition();
    const float room = partner.ActorRadius() + radius + Gap;
    const float distance = GroundPlane::DistanceForXZ(own, other);
    if (distance >= room)
    {
        return 0;
    }
    // Grows from 0 at the edge of the room to 1 at the same spot: radii of 0.5 each make a room of
    // 1.1, so a distance of 0.55 gives 0.5.
    const float force = 1 - distance / room;
    const Vector3 a = own - target;
    const Vector3 b = other - target;
    // The sign of the cross product tells the side. A partner exactly in line gives 0 and counts
    // as on the right, so he still pushes.
    return a.z * b.x - a.x * b.z < 0 ? force : -force;
}

float ActorSeparation::GetForce(Vector3 target) const
{
    float force = 0;
    for (const auto& partner : partners)
    {
        force += partner && partner != actor ? GetForce(*partner, target) : 0;
    }
    // Partners on both sides cancel out: 0.5 and -0.45 leave 0.05, which is dropped, so he does
    // not tremble between them.
    return std::abs(force) > 0.1f ? std::clamp(force, -1.0f, 1.0f) : 0;
}

void ActorSeparation::OnFixedStep()
{
    if (!isChecking || !attackTarget)
    {
        return;
    }
    const Vector3 target = attackTarget->GetPosition();
    const float force = GetForce(target);
    if (force == 0)
    {
        return;
    }
    const Vector3 own = GetNode().GetPosition();
    const float distance = GroundPlane::DistanceForXZ(own, target);
    // Who stands inside the target's place is led out to a wider circle. Otherwise the first
    // distance is kept until the next EnableSeperation, so that many small arcs do not change the
    // circle.
    if (distance < radius)
    {
        rotateRadius = radius + 0.5f;
    }
    else if (rotateRadius == 0)
    {
        rotateRadius = distance;
    }
    // At full force he moves by about his own radius along the circle. With radius 0.5, circle 2
    // and force 0.5 it is half of 14 degrees, so 7.
    const float angle = force * std::atan2(radius, rotateRadius) * Engine::Degrees;
    const Vector3 forward = Engine::FromEuler({0, angle, 0}) * Vector3(0, 0, 1);
    const Vector3 destination = target + Engine::LookRotation(own - target) * forward * rotateRadius;
    // Replaces the walk that runs, callback included. He keeps facing the target, and a weak force
    // makes a slow walk: 0.5 gives 2.75.
    movement->Move(destination, std::abs(force) * ActorMovement::Normal_Speed, {}, attackTarget.Get());
}

} // namespace AILocomotion

DESCRIBE(AILocomotion::ActorSeparation, Engine::Component) {}
