#pragma once

#include "engine/graphics/Images.h"

namespace GameOrvani
{

/// A line of text on a dark band at the foot of a picture.
struct Caption
{
    static void Write(Engine::Images::Pixels& picture, std::string_view text);
};

} // namespace GameOrvani
