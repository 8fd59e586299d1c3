#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/phone/OrvaniSDKPlugin.h"
#include "client/publisher/sdk/Account.h"
#include "client/publisher/sdk/FanPage.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/net/Url.h"

namespace GameOrvani
{

using Engine::Log;
using Engine::ToValue;

void SDKFloatingMenu::OnCreated()
{
    OrvaniSDKPlugin::CallProxy("initBannerAndMenuObject", {ToValue(GetNode().GetName())});
}

void SDKFloatingMenu::ToggleMenu(bool isShow)
{
    if (bUserHide)
    {
        return;
    }
    bIsShow = isShow;
    bShowMenuAfterWebview = false;
    OrvaniSDKPlugin::CallProxy("toggleMenu", {ToValue(isShow)});
}

void SDKFloatingMenu::ReturnAfterWebview()
{
    if (bShowMenuAfterWebview)
    {
        ToggleMenu(true);
    }
}

void SDKFloatingMenu::ShowBannerBeforeLogin()
{
    OrvaniSDKPlugin::CallProxy("startBanner");
}

void SDKFloatingMenu::SetUpBanner(const std::string& promoteBanner)
{
    OrvaniSDKPlugin::CallProxy("initBanner", {ToValue(promoteBanner)});
}

void SDKFloatingMenu::SetUpMenu(const std::string& promoteMenu)
{
    OrvaniSDKPlugin::CallProxy("initMenu", {ToValue(promoteMenu)});
}

void SDKFloatingMenu::OnMenuUserHide(const std::string&)
{
    bUserHide = true;
}

void SDKFloatingMenu::OnBannerResult(const std::string& res)
{
    Log::Info(res);
    OrvaniSDK::Instance().GetAccount().loginAfterBanner();
}

void SDKFloatingMenu::OnMenuResult(const std::string& res)
{
    Log::Info(res);
    const std::string& server = SDKData::Get().ServerId;
    if (server.empty())
    {
        Log::Info("call menu before log into game");
        return;
    }
    if (res == "Outer")
    {
        ToggleMenu(true);
        return;
    }
    OrvaniSDK& sdk = OrvaniSDK::Instance();
    if (res == "FB")
    {
        bShowMenuAfterWebview = true;
        sdk.GetFanPage().OpenFBCommunity(Engine::ParseInt(server).value_or(0), FbCommOption::FANS_COUNT);
    }
    else if (SDKData::Get().IsPublisherURL(res)) // it gets a packet that tells who the player is
    {
        bShowMenuAfterWebview = true;
        sdk.GetPage().innerServiceWithServerId(server, res);
    }
    else
    {
        Log::Error("the menu leads to a page that is not the publisher's: " + Engine::Url::GetOrigin(res));
    }
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::SDKFloatingMenu, Engine::Component)
{
    Method("OnMenuUserHide", &Self::OnMenuUserHide);
    Method("OnBannerResult", &Self::OnBannerResult);
    Method("OnMenuResult", &Self::OnMenuResult);
}
