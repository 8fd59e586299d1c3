/*
 * Answers ChannelManager's events by means of OrvaniSDK. Init subscribes first, then prepares
 * SDKData and the SDK, and calls back without waiting for a log-in. A log-in runs in two steps:
 * StartLogin stores the caller's callback, and onLoginSuccess later hands it the user id and
 * token. The menu, the log-out and the fan group need no answer and go straight through.
 */
#include "client/publisher/ChannelOrvani.h"
#include "client/base/Language.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/Player.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/sdk/Languages.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/records/BattleTypes.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace LumoplayChannel
{

using Engine::Log;
using GameOrvani::Account;
using GameOrvani::Languages;
using GameOrvani::OrvaniSDK;
using TavNotification::Events;
using TavNotification::NotificationCenter;

void ChannelOrvani::Init(const Callback& callBack)
{
    // Before anybody can ask for something.
    ChannelManager::OnChannelSDKLogin.Add<&ChannelOrvani::StartLogin>(*this);
    ChannelManager::OnChannelSDKSwitchAccount.Add<&ChannelOrvani::StartLogin>(*this);
    ChannelManager::OnChannelSDKLogout.Add<&ChannelOrvani::OnLogout>(*this);
    ChannelManager::OnAnalyticsLoginInfo.Add<&ChannelOrvani::AnalyticsLoginInfo>(*this);
    ChannelManager::OnToggleFloatingMenu.Add<&ChannelOrvani::ShowFloatingMenu>(*this);
    ChannelManager::OnOpenFBApp.Add<&ChannelOrvani::OpenFacebookApp>(*this);

    OrvaniSDK& sdk = OrvaniSDK::Instance();
    const std::function<void(const std::string&)> changed = [](const std::string& code)
    { Log::Info("Change Language : " + code); };
    sdk.GetLanguages().OnChangeLanguage.Add(
        decltype(Languages::OnChangeLanguage)::Handler(Engine::ToValue(changed).AsFunction()));
    constexpr const char* game = "vdn";
    // Read once, here: IsSDKTest has to be set before Init to have an effect on the SDK.
    const bool isTest = ChannelManager::GetInstance().IsSDKTest;
    GameOrvani::SDKData::Init(game, isTest, false); // it reads the setting that chooses the form
    // With this setting the SDK gets no language from the game; without it, the game's own
    // language decides between the two codes.
    if (GameOrvani::SDKData::Get().Setting.USE_MR_LANGUAGE)
    {
        sdk.Init(game, isTest, false);
    }
    else
    {
        sdk.Init(game, isTest, false, Client::Language::IsEnglish() ? "en" : "zh-CN");
    }
    NotificationCenter::GetInstance().AddWhileOn<&ChannelOrvani::OnGameLeft>(Events::LOG_OUT_GAME, *this);
    // The token itself appears only in test mode; otherwise the log merely shows that one came.
    sdk.SetFCMTokenCallBack(
        [](const std::string& token)
        { Log::Info("FCM Token: " + (GameOrvani::SDKData::Get().TestMode ? token : "")); });
    if (callBack)
    {
        callBack();
    }
}

void ChannelOrvani::OnDestroyed()
{
    // ChannelManager outlives this component, so the flag must fall for ToggleFloatingMenu to stop
    // sending.
    ChannelManager::GetInstance().IsSDKUsed = false;
}

/// The publisher's page decides which account it is: another one is a log-in like any other.
void ChannelOrvani::StartLogin(LoginCallback callBack)
{
    // Stored before the SDK is asked, so that it is in place however soon the answer comes. A
    // second log-in replaces the callback of one still running.
    _loginCallBack = std::move(callBack);
    OrvaniSDK::Instance().GetAccount().startLogin(
        decltype(Account::OnLoginSuccess)::Handler::To<&ChannelOrvani::onLoginSuccess>(*this));
}

void ChannelOrvani::onLoginSuccess(const Account::Texts& data)
{
    OrvaniSDK::log(Account::DescribeLogin(data));
    // The copy allows lookup by key, and a key that the answer lacks reads as an empty text.
    std::map<std::string, std::string> login(data.begin(), data.end());
    if (_loginCallBack)
    {
        _loginCallBack(login["userId"], login["loginToken"]);
    }
}

void ChannelOrvani::OnLogout()
{
    Account::logout();
}

void ChannelOrvani::OnGameLeft(Engine::Object*, TavNotification::TavEventArgs*)
{
    OrvaniSDK::Instance().GetAccount().ForgetPlayer();
}

void ChannelOrvani::AnalyticsLoginInfo(Callback)
{
    // Services::player must be set by now, since its UID is what gets reported.
    GameOrvani::OrvaniAnalytics::LoginWithServerId(Engine::ToText(Client::Services::player->UID), 0);
}

void ChannelOrvani::ShowFloatingMenu(bool toggleOn)
{
    OrvaniSDK& sdk = OrvaniSDK::Instance();
    // Hiding the menu also closes an open page, but only with a battle type set. Outside a battle
    // the page stays open and just the menu goes.
    if (!toggleOn && sdk.GetPage().IsOpen() &&
        Client::BattleTerms::Get().type != TavGamePlay::BattleTypes::None)
    {
        sdk.OnCloseWindow.CallEach("page closed"); // a fight begins: he waited for others, and they have come
    }
    sdk.ShowFloatingMenu(toggleOn);
}

void ChannelOrvani::OpenFacebookApp()
{
    const std::string group = Client::Settings::GetText("publisher.fanGroup");
    // The app's own link is used only where the app is installed. Otherwise the same group id is
    // appended to the address of the web page, which opens inside the game.
    if (GameOrvani::SDKSystemInfo::IsAppInstalled("com.facebook.katana", "fbauth2://"))
    {
        OrvaniSDK::OpenURL("fb://group/" + group, {"fb"});
        return;
    }
    // Failing to open the page must not disturb whoever raised the event.
    Engine::Guard("the fan group's page",
                  [&group] {
                      TavAux::GWebManager::openBuildInUrl(
                          Client::Settings::GetText("publisher.fanGroupPage") + group);
                  });
}

} // namespace LumoplayChannel

DESCRIBE(LumoplayChannel::ChannelOrvani, Engine::Component) {}
