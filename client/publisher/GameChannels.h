#pragma once

namespace LumoplayChannel
{

/// The families of languages that texts, numbers and voices differ by.
enum class LanguageType
{
    ZH_CN,
    EN_US
};

struct GameChannels
{
    static inline LanguageType GameLanguageType = LanguageType::ZH_CN;
    static bool IsEnglish() { return GameLanguageType == LanguageType::EN_US; }
};

} // namespace LumoplayChannel
