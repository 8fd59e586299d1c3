#pragma once

namespace LumoplayChannel
{

/// The families of languages that texts, numbers and voices differ by.
enum class LanguageType
{
    ZH_CN,
    EN_US
};

} // namespace LumoplayChannel

namespace Client
{

/// What the player reads and hears. Whoever sells the game chooses it (GameChannels).
struct Language
{
    using LanguageType = LumoplayChannel::LanguageType;

    static inline LanguageType type = LanguageType::ZH_CN;
    static bool IsEnglish() { return type == LanguageType::EN_US; }
    static inline std::string locale = "en_us"; // names the file of texts
};

} // namespace Client
