#pragma once

#include "engine/script/ScriptContext.h"

namespace Engine
{

/// The helpers that every state has: typeof, IsAlive, pairs and ipairs over our lists, maps and JSON values,
/// 64-bit numbers, and the value types (Vector3 and the like).
void AddSupport(ScriptContext& context, lua_State* lua);

} // namespace Engine
