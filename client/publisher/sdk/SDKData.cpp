/*
 * Fills the one SDKData from the settings file, the phone and the stored preferences, and answers
 * from it afterwards. Init() builds a separate object step by step and moves it into m_instance
 * when it is complete. The language setters change memory and preferences together, so that
 * RestoreLanguage() finds the same state at the next start.
 */
#include "client/publisher/sdk/SDKData.h"
#include "client/base/Settings.h"
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Preferences.h"
#include "engine/core/Text.h"
#include "engine/net/Url.h"

namespace GameOrvani
{

using Client::Settings;

SDKData SDKData::m_instance;

void SDKData::Init(const std::string& gameCode, bool test, bool a_bThird)
{
    if (m_instance.exists)
    {
        return;
    }
    SDKData data;
    data.exists = true;
    data.GameCode = gameCode;
    data.TestMode = test;
    data.IsThird = a_bThird;
    // Reads TestMode, so it has to follow that assignment; in the same way RestoreLanguage() below
    // needs Setting.
    data.InitURL();
    data.SetFB(FBData::MR_APP_ID, Settings::GetText(test ? "publisher.testAppId" : "publisher.appId"));
    data.SystemLanguage = SDKSystemInfo::SystemLanguage();
    data.SystemCountry = SDKSystemInfo::SystemCountry();
    data.Setting = OrvaniSetting::Load();
    data.RestoreLanguage();
    m_instance = std::move(data);
}

void SDKData::InitURL()
{
    // The test flag changes only the login server; the records go to the same place either way.
    // Paths are appended with their own slash, so the settings should hold none at the end.
    const std::string login = Settings::GetText(TestMode ? "publisher.testLogin" : "publisher.login");
    const std::string records = Settings::GetText("publisher.data");
    urls = {{MRP::LOGIN, login + "/MobileStartV8.shtml"},
            {MRP::CUSTOMER_SERVICE, login + "/sdkServiceV8.shtml"},
            {MRP::FBLOGIN, login + "/MobileLoginFBV8.shtml"},
            {MRP::GET_PROMOTE_INFO, login + "/m_get_promo_info.shtml"},
            {MRP::GET_BANNER_INFO, login + "/getSDKBanner.shtml"},
            {MRP::GET_MENU_INFO, login + "/getFtMenu.shtml"},
            {MRP::FB_COMMUNITY, login + "/fbCommStartV8.shtml"},
            {MRP::ANALYTICS_LOGIN, records + "/LoginServerRec"},
            {MRP::ANALYTICS_INSTALL, records + "/InstallRec"},
            {MRP::CHECK_LANGUAGE, login + "/checkLanguage.shtml"},
            {MRP::SELECT_LANGUAGE, login + "/selectLanguageV8.shtml"},
            {MRP::RESOURCE_LANGUAGE, login + "/resourceLanguage.shtml"},
            {MRP::ANALYTICS_CUSTOMEVENT, records + "/CustomRec"},
            {MRP::ONEKEY_CAPTURE, login + "/MobileOneKeyCaptureV8.shtml"}};
}

// Static and free of the instance, because the environment check runs before Init() has filled it.
std::string SDKData::GetCheckEnvURL()
{
    return Settings::GetText("publisher.data") + "/CheckEnv";
}

bool SDKData::IsPublisherURL(const std::string& url) const
{
    const std::string origin = Engine::Url::GetOrigin(url);
    // Origins are compared whole and paths don't count. An empty origin is turned away first, or
    // it would match an entry whose own origin is empty.
    return !origin.empty() && std::ranges::any_of(urls, [&origin](const auto& entry)
                                                  { return Engine::Url::GetOrigin(entry.second) == origin; });
}

void SDKData::RestoreLanguage()
{
    selectLanguage = Preferences::ReadText(GameOrvaniString::MR_LANGUAGE);
    const auto texts = Engine::Json::Parse(Preferences::ReadText(GameOrvaniString::MR_LANGUAGE_MAP));
    // Texts and version are taken only together. If either is absent, langResVer stays "0" and
    // doesn't vouch for texts that were never loaded.
    if (texts && texts->IsObject() && Preferences::Has(GameOrvaniString::MR_LANGUAGE_VER))
    {
        langResVer = Preferences::ReadText(GameOrvaniString::MR_LANGUAGE_VER);
        GameOrvaniString::SetLang(*texts);
    }
    // Otherwise the language comes from the game, through OrvaniSDK::Init().
    if (Setting.USE_MR_LANGUAGE)
    {
        Language = Preferences::ReadText(GameOrvaniString::MR_GAME_LANGUAGE);
    }
}

void SDKData::SetUserSelectLanguage(const std::string& value)
{
    // Must run before the assignment, as it compares old with new. From "en" to "zh-TW" the
    // version falls back to "0"; from "" or "0" to "zh-TW" it stays, as there was no earlier
    // choice.
    if (selectLanguage != value && selectLanguage != "0" && !selectLanguage.empty())
    {
        SetLanguageResVer("0");
    }
    selectLanguage = value;
    Preferences::Write(GameOrvaniString::MR_LANGUAGE, value);
}

std::string SDKData::GetUserSelectLanguage_b() const
{
    return Engine::Replace(selectLanguage, "-", "_");
}

void SDKData::SetLanguageResVer(const std::string& value)
{
    langResVer = value;
    Preferences::Write(GameOrvaniString::MR_LANGUAGE_VER, value);
}

} // namespace GameOrvani
