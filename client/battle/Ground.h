#pragma once

#include "engine/core/Math.h"

namespace TavGamePlay
{

/// How high the ground lies there, up to a step above the place or some way below it; nothing where one would
/// fall. Fighters are no ground.
std::optional<float> FindGround(Engine::Vector3 place);

} // namespace TavGamePlay
