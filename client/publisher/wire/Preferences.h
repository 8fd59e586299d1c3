#pragma once

#include "engine/core/Json.h"

namespace GameOrvani
{

/// Numbers and texts by key, kept from one start to the next.
struct Preferences
{
    static bool Has(std::string_view key);
    static std::string ReadText(std::string_view key);
    static int ReadInt(std::string_view key, int otherwise = 0);
    static void Write(std::string_view key, const Engine::Json& value);
};

} // namespace GameOrvani
