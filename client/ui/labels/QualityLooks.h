#pragma once

#include "engine/core/Math.h"

namespace Client
{

/// Frames and colours that show how good a hero or a thing is. Those of the first three count from 1 and
/// throw std::out_of_range beyond their table; the next three take what is outside 1 to 14 for white. A
/// material's level beyond 1 to 4 has no colour at all.
struct QualityLooks
{
    using Color = Engine::Color;

    static constexpr Color WHITE{1, 1, 1, 1};
    static constexpr Color GREEN{0.51171875f, 0.95703125f, 0.28515625f, 1};
    static constexpr Color BLUE{0.19921875f, 0.78515625f, 1, 1};
    static constexpr Color PURPLE{0.91796875f, 0.33984375f, 1, 1};
    static constexpr Color ORANGE{0.9765625f, 0.7265625f, 0.29296875f, 1};

    static std::string GetBorderBoxColor(int index);
    static std::string GetHeroBorder(int index);
    static Color GetNameColor(int index);
    static std::string GetBorderBG(int index);
    static Color GetHeroNameColor(int index);
    static std::string GetNameQuality(int index);
    static Color GetEquipMaterialColor(int level);
};

} // namespace Client
