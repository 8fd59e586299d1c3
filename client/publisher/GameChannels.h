#pragma once

namespace LumoplayChannel
{

/// The families of languages that texts, numbers and voices differ by.
enum class LanguageType
{
    ZH_CN,
    EN_US
};

/// Through whom the game is sold, and what follows from that.
struct GameChannels
{
    /// The name that the game server knows it by.
    static std::string GetCurrentChannel();
    /// Chooses texts and voices by the channel.
    static void ConfigLanguage();

    static inline LanguageType GameLanguageType = LanguageType::ZH_CN;
    static bool IsEnglish() { return GameLanguageType == LanguageType::EN_US; }
};

} // namespace LumoplayChannel
