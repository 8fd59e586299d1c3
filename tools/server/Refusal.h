#pragma once

#include "engine/core/Json.h"

namespace Tools
{

/// An answer whose reason the player reads, in his language: `text` is a key of "program.json". Other codes
/// only tell him that something has failed.
inline Engine::Json Refuse(const char* text)
{
    constexpr int told = 1012; // and not asked again
    return Engine::Json::Object({{"code", told}, {"data", text}});
}

} // namespace Tools
