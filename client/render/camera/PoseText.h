#pragma once

#include "engine/core/Math.h"

namespace TavRender
{

/// For the panels that tune the camera: "Px:1.5\nPy:0\nPz:-2.25".
std::string PoseText(char letter, Engine::Vector3 vector);

} // namespace TavRender
