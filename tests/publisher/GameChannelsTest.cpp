/*
 * Runs GameChannels::ConfigLanguage over a table of settings and checks the locale it chooses and
 * whether the game then counts as English.
 */
#include "client/publisher/GameChannels.h"
#include "client/base/Language.h"
#include "client/base/Settings.h"
#include "engine/core/Restore.h"

namespace
{

using Client::Language;
using Client::Settings;
using LumoplayChannel::GameChannels;

TEST(GameChannels, ThePlaceOfSaleAndTheSettingsChooseTheLanguage)
{
    // Both values are static; the guards put them back when the test ends.
    const Engine::Restore locale(Language::locale, "");
    const Engine::Restore type(Language::type, Language::LanguageType::ZH_CN);
    // A language that is named wins over the channel: lm_android alone gives cn, but with "de"
    // beside it de, which counts as English.
    const struct
    {
        const char* settings;
        const char* locale;
        bool isEnglish;
    } cases[] = {{"{}", "en_us", true},
                 {R"({"channel": "orvani_na_ios"})", "en_us", true},
                 {R"({"channel": "lm_android"})", "cn", false},
                 {R"({"channel": "lm_android", "language": "de"})", "de", true},
                 {R"({"language": "cn_tap"})", "cn_tap", false}};
    for (const auto& [settings, wanted, isEnglish] : cases)
    {
        Settings::Use(*Engine::Json::Parse(settings));
        GameChannels::ConfigLanguage();
        EXPECT_EQ(Language::locale, wanted) << settings;
        EXPECT_EQ(Language::IsEnglish(), isEnglish) << settings;
    }
    // The settings outlive the test too.
    Settings::Use({});
}

} // namespace
