/*
 * Takes the player through signing in and out. startLogin sets the handlers and readies the
 * floating menu, which shows its banner first; loginAfterBanner is the later step that opens the
 * login page. On success OnLoginSuccessDefault stores the player in SDKData, reports the login and
 * brings the social network to this game's application. ForgetPlayer clears the server and closes
 * the menu.
 */
#include "client/publisher/sdk/Account.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/outside/SocialNetwork.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/sdk/FanPage.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/sdk/StartUpRequests.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"

namespace GameOrvani
{

using Engine::AndroidBridge;
using Engine::Concat;
using Engine::Log;

Account::Account(OrvaniSDK& sdk, StartUpRequests& startUp) : sdk(sdk), startUp(startUp)
{
    // Added here too, so that a success without a startLogin before it is still stored.
    OnLoginSuccess.Add<&Account::OnLoginSuccessDefault>(*this);
}

void Account::GooglePlayLogin()
{
    Engine::Guard("sign-in with the store",
                  []
                  {
                      auto& android = AndroidBridge::Get();
                      android.CallStatic("GoogleActivity", "start", {android.GetActivity()});
                  });
}

void Account::startLogin(const decltype(OnLoginSuccess)::Handler& onLoginSuccess)
{
    if (!sdk.IsSetUp())
    {
        return;
    }
    // Cleared first, so that handlers of earlier attempts don't pile up and get called again.
    OnLoginSuccess.Clear();
    OnLoginSuccess.Add<&Account::OnLoginSuccessDefault>(*this);
    if (onLoginSuccess)
    {
        OnLoginSuccess.Add(onLoginSuccess);
    }
    AfterGetPermission();
}

void Account::AfterGetPermission()
{
    Log::Info("After Get Permission");
    SDKFloatingMenu& menu = sdk.GetMenu();
    menu.SetUserNotHide();
    // An open menu makes way for the login page and is marked to return after it. If it was
    // closed, the mark stays as it was.
    if (menu.bIsShow)
    {
        menu.ToggleMenu(false);
        menu.bShowMenuAfterWebview = true;
    }
    menu.ShowBannerBeforeLogin();
}

void Account::loginAfterBanner()
{
    OrvaniSDK::log("call  startLogin");
    OrvaniSDK::log("game object'name is" + sdk.GetNode().GetName());
    OrvaniSDK::log(Concat("version is", SDKData::Version));
    sdk.GetPage().open(MRP::LOGIN, true, true, {{"deviceID", ""}, {"version", SDKData::Version}}, false);
}

std::string Account::DescribeLogin(const Texts& login)
{
    std::string text = "login success:";
    for (const auto& [key, value] : login)
    {
        // The token, and any value with an "@" as in an e-mail address, stays out of the text
        // along with its key: userId 7 and a loginToken give "login success:userId=7 ".
        const bool isSecret = key == "loginToken" || value.find('@') != std::string::npos;
        text += isSecret ? "" : Concat(key, "=", value, " ");
    }
    return text;
}

void Account::OnLoginSuccessDefault(const Texts& login)
{
    SDKData& data = SDKData::Get();
    for (const auto& [key, value] : login)
    {
        if (key == "userId")
        {
            // Compared before UserId is overwritten, as the kept address belongs to the player
            // before. The same player signing in again keeps it.
            if (value != data.UserId)
            {
                sdk.GetFanPage().ForgetEmail();
            }
            data.UserId = value;
        }
        else if (key == "userName")
        {
            data.UserName = value;
        }
    }
    OrvaniAnalytics::MRLoginFinish();
    SocialNetwork& network = Outside<SocialNetwork>::Get();
    const std::string game = data.GetFB(FBData::GAME_APP_ID);
    // A session of another application is ended before the switch; afterwards the two identifiers
    // would no longer tell it apart.
    if (network.IsLoggedIn() && network.GetAppId() != game)
    {
        network.LogOut();
    }
    network.SwitchAppId(game);
    startUp.HandleUpdateNotify();
}

void Account::logout()
{
    Engine::Guard("sign-out from the store",
                  [] { AndroidBridge::Get().CallStatic("GoogleActivity", "stop", {}); });
}

void Account::ForgetPlayer()
{
    SDKData::Get().ServerId.clear();
    // Without set-up the menu is left alone. The mark is cleared as well, or the menu could come
    // back after a page for a player who has left.
    if (sdk.IsSetUp())
    {
        sdk.GetMenu().ToggleMenu(false);
        sdk.GetMenu().bShowMenuAfterWebview = false;
    }
    sdk.OnCloseWindow.CallEach("page closed"); // it may speak in the player's name
}

} // namespace GameOrvani
