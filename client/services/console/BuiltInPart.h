#pragma once

#include "engine/core/Math.h"

namespace Engine
{
class Node;
}

namespace DeviceRuntimeDebug
{

/// A copy of a built-in template under a node, seen by the same cameras. Null, with an error logged, when
/// there is no such template.
Engine::Node* AddBuiltInPart(const std::string& name, Engine::Node& parent, Engine::Vector3 localPosition);

} // namespace DeviceRuntimeDebug
