#pragma once

#include "engine/core/Json.h"

namespace Tools
{

/// What a player's client says; his own may be a changed one, and the server is everybody's. Nothing for what
/// is no JSON, or longer or deeper than any order.
std::optional<Engine::Json> ReadOrder(std::string_view text);

} // namespace Tools
