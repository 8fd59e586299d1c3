#pragma once

#include "client/publisher/sdk/OrvaniSetting.h"

namespace GameOrvani
{

/// The publisher's pages and endpoints.
enum class MRP
{
    LOGIN = 0,
    CUSTOMER_SERVICE = 4,
    FBLOGIN = 5,
    GET_PROMOTE_INFO = 7,
    GET_BANNER_INFO = 8,
    GET_MENU_INFO = 9,
    FB_COMMUNITY = 10,
    ANALYTICS_LOGIN = 11,
    ANALYTICS_INSTALL = 13,
    CHECK_LANGUAGE = 14,
    SELECT_LANGUAGE = 15,
    RESOURCE_LANGUAGE = 16,
    ANALYTICS_CUSTOMEVENT = 17,
    ONEKEY_CAPTURE = 19
};

/// What the social network knows the publisher and the game by.
enum class FBData
{
    MR_APP_ID,
    GAME_APP_ID,
    FANS_ID,
    TWITTER_ID
};

/// The newest version of the game, and where it is.
enum class NotifyData
{
    GOOLGE_VERSION,
    APK_VERSION,
    GOOGLE_PACKAGE_NAME,
    APK_URL
};

/// All that the publisher's layer knows while the program runs: addresses, the player, the language.
class SDKData
{
public:
    static constexpr const char* Version = "8"; // of the protocol
    static constexpr const char* userPlatform = "Android";
    static constexpr const char* userOSType = "0";

    /// Once; later calls change nothing. `test` takes the publisher's test servers.
    static void Init(const std::string& gameCode, bool test, bool a_bThird);
    static bool InstanceExist() { return m_instance.exists; }
    /// Empty before Init().
    static SDKData& Get() { return m_instance; }
    /// As before Init().
    static void Forget() { m_instance = {}; }
    /// Where the environment check is answered.
    static std::string GetCheckEnvURL();

    std::string GameCode;
    bool TestMode = false;
    bool IsThird = false; // sold outside of the phone maker's own store
    OrvaniSetting Setting;

    std::string SystemLanguage;
    std::string SystemCountry;
    std::string Language; // the game's own
    std::string FCMToken; // for pushed notices
    std::string ServerId;
    std::string UserId;
    std::string RoleId;
    std::string UserName;

    /// The publisher's language for this player. Another one makes the texts that are here stale.
    const std::string& GetUserSelectLanguage() const { return selectLanguage; }
    void SetUserSelectLanguage(const std::string& value);
    std::string GetUserSelectLanguage_b() const; // zh_TW for zh-TW
    /// The version of the texts that are here.
    const std::string& GetLanguageResVer() const { return langResVer; }
    void SetLanguageResVer(const std::string& value);

    std::string GetURL(MRP page) const { return Read(urls, page); }
    /// The address is on one of the publisher's servers.
    bool IsPublisherURL(const std::string& url) const;
    std::string GetFB(FBData key) const { return Read(social, key); }
    void SetFB(FBData key, const std::string& value) { social[key] = value; }
    std::string GetNotify(NotifyData key) const { return Read(notify, key); }
    void SetNotify(NotifyData key, const std::string& value) { notify[key] = value; }

private:
    static SDKData m_instance;

    template <class Key> static std::string Read(const std::map<Key, std::string>& texts, Key key)
    {
        const auto found = texts.find(key);
        return found != texts.end() ? found->second : "";
    }
    void InitURL();
    void RestoreLanguage();

    bool exists = false;
    std::string selectLanguage;
    std::string langResVer = "0";
    std::map<MRP, std::string> urls;
    std::map<FBData, std::string> social;
    std::map<NotifyData, std::string> notify;
};

} // namespace GameOrvani
