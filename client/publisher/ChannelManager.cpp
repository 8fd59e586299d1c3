/*
 * Passes the game's account requests on as static events, to whoever listens. Init puts a
 * ChannelOrvani on the "daemon" node, and that component subscribes to the events, so it hears
 * only requests made after Init.
 */
#include "client/publisher/ChannelManager.h"
#include "client/publisher/ChannelOrvani.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace LumoplayChannel
{

ChannelManager& ChannelManager::GetInstance()
{
    static ChannelManager instance;
    return instance;
}

void ChannelManager::Init(const Callback& callBack)
{
    Engine::Node* const daemon = Engine::Node::Find("daemon");
    // With no such node, or with the component already on it, nothing is started and the callback
    // runs directly.
    if (daemon != nullptr && daemon->Get<ChannelOrvani>() == nullptr)
    {
        // Set before the component's Init, which runs the callback at once: a callback that
        // toggles the menu already needs the flag.
        IsSDKUsed = true;
        daemon->Add<ChannelOrvani>().Init(callBack);
    }
    else if (callBack)
    {
        callBack();
    }
}

void ChannelManager::ToggleFloatingMenu(bool toggleOn)
{
    if (IsSDKUsed)
    {
        OnToggleFloatingMenu.CallEach("floating menu", toggleOn);
    }
}

} // namespace LumoplayChannel

DESCRIBE(LumoplayChannel::ChannelManager, Engine::Object)
{
    Static("GetInstance", &Self::GetInstance);
    Method("Init", &Self::Init);
    Method("StartLogin", &Self::StartLogin);
    Method("SwitchAccount", &Self::SwitchAccount);
    Method("Logout", &Self::Logout);
    Method("AnalyticsLoginInfo", &Self::AnalyticsLoginInfo);
    Method("ToggleFloatingMenu", &Self::ToggleFloatingMenu);
    Method("OpenFacebookApp", &Self::OpenFacebookApp);
    Field("IsSDKTest", &Self::IsSDKTest);
    Field("IsSDKUsed", &Self::IsSDKUsed);
    Event("OnChannelSDKLogin", &Self::OnChannelSDKLogin);
    Event("OnChannelSDKSwitchAccount", &Self::OnChannelSDKSwitchAccount);
    Event("OnChannelSDKLogout", &Self::OnChannelSDKLogout);
    Event("OnAnalyticsLoginInfo", &Self::OnAnalyticsLoginInfo);
    Event("OnToggleFloatingMenu", &Self::OnToggleFloatingMenu);
    Event("OnOpenFBApp", &Self::OnOpenFBApp);
}
