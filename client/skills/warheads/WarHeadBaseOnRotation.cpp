/*
 * Strikes its target once and then turns about itself, circles round the target, or does both
 * until it ends. Launch sets the timers, StartTurning works out the movement for one fixed step,
 * and OnFixedStep applies it. Both flags are cleared at launch, so nothing turns before the strike
 * and the cast time are over.
 */
#include "client/skills/warheads/WarHeadBaseOnRotation.h"
#include "client/actors/Actor.h"
#include "client/base/GroundPlane.h"
#include "client/base/Numbers.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Client::Numbers;
using Client::RotationTypes;
using Engine::Vector3;

namespace
{

void AddYaw(Engine::Node& node, float degrees)
{
    const Vector3 euler = node.GetEuler();
    node.SetEuler({euler.x, euler.y + degrees, euler.z});
}

} // namespace

void WarHeadBaseOnRotation::Launch()
{
    isSpinning = isCircling = false;
    WarHead::Launch();
    const auto strike = [this]
    {
        Send(aim.actor.Get());
        // Counted from the strike: with a DamageTimePoint of 0.5 and a CastTime of 0.3, it turns
        // from 0.8 on.
        CallLater(settings->CastTime, [this] { StartTurning(); });
    };
    CallLater(settings->DamageTimePoint, strike);
    CallLater(settings->DestroyWarHeadTimePoint - settings->ExistedDuration, [this] { End(); });
}

/// In battles that the server decides, it has drawn the direction.
float WarHeadBaseOnRotation::GetDirected(float speed, RotationTypes type, int serverValue) const
{
    // The server's value is a factor on the speed, so -1 turns it the other way. Otherwise
    // clockwise is positive yaw, and a type that is neither way is left to chance.
    if (IsSteered())
    {
        return speed * static_cast<float>(serverValue);
    }
    return type == RotationTypes::Clockwise       ? speed
           : type == RotationTypes::Anticlockwise ? -speed
                                                  : speed * Numbers::RandomPOM1();
}

void WarHeadBaseOnRotation::StartTurning()
{
    const AttackBehaviour::Shot& shot = settings->GetShot();
    if (settings->SelfRotateType != RotationTypes::None)
    {
        const float speed =
            GetDirected(settings->SelfRotateSpeed, settings->SelfRotateType, shot.rotateValue);
        isSpinning = true;
        // Per fixed step: 90 degrees a second with steps of 0.02 gives 1.8.
        spin = speed * Engine::Time::FixedDelta;
        if (IsSteered() && settings->ExistedDuration > 0)
        {
            AddYaw(GetNode(), settings->ExistedDuration * speed); // as far as it would have turned by now
        }
    }
    if (settings->RevolutionRotateType != RotationTypes::None && aim.actor)
    {
        const Vector3 centre = aim.actor->GetNode().GetPosition();
        const Vector3 own = GetNode().GetPosition();
        isCircling = true;
        angular = GetDirected(settings->RevolutionRotateSpeed, settings->RevolutionRotateType,
                              shot.revolutionValue) *
                  Engine::Time::FixedDelta;
        // Bearing and radius are taken from where it is now, so that the circle begins there
        // without a jump.
        bearing = Engine::ToEuler(GroundPlane::LookRotationForXZ(own, centre)).y;
        radius = GroundPlane::DistanceForXZ(centre, own);
    }
}

void WarHeadBaseOnRotation::OnFixedStep()
{
    if (IsEnded())
    {
        return;
    }
    if (isSpinning)
    {
        AddYaw(GetNode(), spin);
    }
    if (isCircling && aim.actor)
    {
        bearing += angular;
        // The target's place is read anew in each step, so the circle moves along with it. A
        // bearing of 90 and a radius of 2 put it 2 units along x from the target; its own height
        // is kept.
        const Vector3 place = aim.actor->GetNode().GetPosition() +
                              Engine::AngleAxis(bearing, {0, 1, 0}) * Vector3(0, 0, 1) * radius;
        GetNode().SetPosition({place.x, GetNode().GetPosition().y, place.z});
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnRotation, TavGamePlay::WarHead) {}
