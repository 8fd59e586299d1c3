#pragma once

#include "client/battle/ActorList.h"
#include "engine/core/Math.h"

namespace TavGamePlay
{

/// What a warhead aims at: somebody, and the place where that one was last seen, which always answers.
struct Aim
{
    Engine::Ref<Actor> actor;
    int part = 2; // of the actor's model
    Engine::Vector3 lastPlace{0};

    Engine::Vector3 GetPlace();
    /// Nobody is there any more, not even a corpse.
    bool IsLost() const;
    /// Markers and the soul of a team are places without one.
    bool HasBody() const;
};

} // namespace TavGamePlay
