#pragma once

#include "engine/graphics/Images.h"

namespace GameOrvani
{

/// A line of white text in a picture that nobody draws on a screen.
struct TextStamp
{
    static float Measure(std::string_view text, float size);
    /// It begins at `x` and stands on `y`, in pixels from the lower left.
    static void Write(Engine::Images::Pixels& picture, std::string_view text, float x, float y, float size);
    /// Towards a grey value, by a share of 0 to 255.
    static void Blend(Engine::Images::Pixels& picture, int x, int y, int grey, int share);
};

} // namespace GameOrvani
