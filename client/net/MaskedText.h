#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// A message as the log may have it: without tokens, signatures and other secrets, wherever in it they stand.
std::string MaskedText(const Engine::Json& message);

} // namespace Client
