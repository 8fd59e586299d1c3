#pragma once

namespace TavAux
{

/// Names, paths and numbers that are fixed in the client. Scripts may change those that are no constants.
struct GlobalConstants
{
#define CONSTANT(TYPE, NAME, VALUE) static constexpr TYPE NAME = VALUE;
#include "client/config/GlobalConstants.inc"
#undef CONSTANT

    static inline int PlayerTeamMemberNum = 5;
    /// Where objects are parked out of sight.
    static inline Engine::Vector3 Vector3_OutSideWorld{9999, 9999, 9999};
    /// Of the player's speed levels 1, 2 and 3.
    static inline std::vector<float> BattleTimeScale{1.0f, 1.4f, 1.8f};
    /// By job type: RRGGBBAA.
    static inline std::vector<std::string> JobColorHexCode{"24DAFFFF", "F94421FF", "26CCEDFF", "27ED42FF"};
    static inline std::vector<std::string> JobColor{
        "",           "sky_blue", "dark_gray",   "dark_purple", "deep_red", "deep_blue",    "fire_red",
        "leaf_green", "gray",     "soil_yellow", "light_green", "white",    "golden_yellow"};
};

} // namespace TavAux
