#pragma once

#include "engine/core/Json.h"
#include "engine/io/Files.h"

namespace Engine
{

/// A whole file as JSON; null for one that isn't there, can't be read or is damaged.
inline Json ReadJson(const Files::Path& file)
{
    return Json::Parse(Files::Read(file).value_or("")).value_or(Json());
}

} // namespace Engine
