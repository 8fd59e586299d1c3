#pragma once

namespace GameOrvani
{

/// What the phone tells of itself, asked once.
class SDKSystemInfo
{
public:
    static constexpr int ANDROID_VER_N = 24; // from here on it has a list of languages

    /// "en"; Chinese with its country: "zh-TW".
    static std::string SystemLanguage() { return GetLocale().language; }
    static std::string SystemCountry() { return GetLocale().country; }
    /// The advertising identifier, "0" where there is none.
    static std::string RDID();
    static bool IsAppInstalled(const std::string& bundleID, const std::string& appScheme);
    /// Nothing when it can't be read.
    static std::optional<int> GetApiLevel();
    /// For another phone.
    static void Forget();

private:
    struct Locale
    {
        std::string language;
        std::string country;
    };
    static const Locale& GetLocale();

    static inline Locale locale;
    static inline std::string rdid;
};

} // namespace GameOrvani
