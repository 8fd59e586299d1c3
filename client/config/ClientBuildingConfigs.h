#pragma once

namespace Client
{

/// The values of one build.
struct ClientBuildingConfigs
{
    static constexpr const char* BuildVersion = "20";
    static constexpr int Resourceversion = 3110; // of the assets that ship with the application
    static constexpr const char* GameChannel = "orvani_na_android";
};

} // namespace Client
