#pragma once

#include "client/actors/body/Soaring.h"
#include "engine/core/Math.h"
#include "engine/scene/Routine.h"

namespace TavGamePlay
{

class Actor;

/// How others move a fighter: buffs spin him on the spot or lift him for a while, and skills push or put him
/// elsewhere.
class ForcedMotion
{
public:
    explicit ForcedMotion(Actor& actor) : actor(actor) {}

    /// So many more buffs spin him, or fewer.
    void Spin(int change);
    void EndSpin() { sources = 0; }

    void Lift(float seconds);
    void Drop();
    void OnStep();

    /// At once, and onto the ground there; who soars soars on. False, without a move, where there is none.
    bool MoveTo(Engine::Vector3 place);

private:
    Engine::Routine KeepSpinning();

    Actor& actor;
    int sources = 0;
    Engine::RoutineHandle spinning;
    Soaring soaring;
};

} // namespace TavGamePlay
