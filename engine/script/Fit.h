#pragma once

#include "engine/core/Value.h"

namespace Engine
{

/// A script's table can stand for a list, a map, a JSON value or a struct, and a number for a text: the value
/// as the kind that `wanted` names. What fits already, and what cannot fit, comes back as it is.
Value Fit(const Value& value, const Type& wanted);

} // namespace Engine
