#pragma once

#include "engine/core/Math.h"

namespace Client
{

/// Of words and numbers over a fight.
struct HudColors
{
    static constexpr Engine::Color White{1, 1, 1, 1};
    static constexpr Engine::Color Red{1, 0, 0, 1};
    static constexpr Engine::Color Yellow{1, 0.92f, 0.016f, 1};
    static constexpr Engine::Color Green{0, 1, 0, 1};
};

} // namespace Client
