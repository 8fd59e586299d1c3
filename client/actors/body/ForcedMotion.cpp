/*
 * Applies to a fighter's node what others do to him: a spin, a flight or a sudden change of place.
 * Spin counts its sources and keeps one routine running while there are some; Lift starts a flight
 * that OnStep carries on step by step until Drop puts him on the ground. MoveTo shifts a running
 * flight along with the ground.
 */
#include "client/actors/body/ForcedMotion.h"
#include "client/actors/Actor.h"
#include "client/battle/Ground.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

namespace
{

constexpr float SpinStep = 10; // degrees a frame

} // namespace

void ForcedMotion::Spin(int change)
{
    // EndSpin may have set the count to 0 before the buffs let go; their later Spin(-1) must not
    // push it below.
    sources = std::max(sources + change, 0);
    if (sources > 0 && !spinning.IsRunning())
    {
        spinning = actor.StartRoutine(KeepSpinning());
    }
}

/// Until the last who spins it lets go.
Engine::Routine ForcedMotion::KeepSpinning()
{
    const Engine::Quaternion before = actor.GetNode().GetLocalRotation();
    while (sources > 0)
    {
        actor.GetNode().Rotate({0, SpinStep, 0});
        co_await Engine::NextFrame();
    }
    actor.GetNode().SetLocalRotation(before);
}

bool ForcedMotion::MoveTo(Engine::Vector3 place)
{
    const float height = actor.GetNode().GetPosition().y;
    // Ground is compared with ground, not with his height in the air. Flying at 1.8 over ground at
    // 1, he comes to 2.3 where the ground is at 1.5.
    const float before = soaring.IsOn() ? soaring.GetGround() : height;
    const auto ground = FindGround({place.x, before, place.z});
    if (!ground)
    {
        return false;
    }
    const float rise = *ground - before;
    soaring.Lift(rise);
    actor.GetNode().SetPosition({place.x, height + rise, place.z});
    return true;
}

void ForcedMotion::Lift(float seconds)
{
    soaring.Begin(seconds, actor.GetNode().GetLocalPosition().y);
}

void ForcedMotion::OnStep()
{
    if (!soaring.IsOn())
    {
        return;
    }
    Engine::Vector3 place = actor.GetNode().GetLocalPosition();
    const auto height = soaring.Advance(place.y);
    if (!height)
    {
        Drop();
        return;
    }
    place.y = *height;
    actor.GetNode().SetLocalPosition(place);
    // A turn to the target would fight with the spin.
    if (sources == 0)
    {
        actor.TurnTo(actor.GetDefaultAttackTarget());
    }
}

void ForcedMotion::Drop()
{
    if (soaring.IsOn())
    {
        Engine::Vector3 place = actor.GetNode().GetLocalPosition();
        place.y = soaring.GetGround();
        actor.GetNode().SetLocalPosition(place);
        soaring.End();
    }
}

} // namespace TavGamePlay
