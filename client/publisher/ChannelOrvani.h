#pragma once

#include "client/publisher/ChannelManager.h"
#include "client/publisher/sdk/Account.h"
#include "client/publisher/sdk/OrvaniSDK.h"

namespace TavNotification
{
class TavEventArgs;
}

namespace LumoplayChannel
{

/// The channel of the one publisher there is.
class ChannelOrvani : public Engine::Component
{
public:
    using Callback = ChannelManager::Callback;
    using LoginCallback = ChannelManager::LoginCallback;

    /// Calls back at once: the publisher's servers are still being asked.
    void Init(const Callback& callBack);

private:
    void OnDestroyed() override;

    void StartLogin(LoginCallback callBack);
    void onLoginSuccess(const GameOrvani::Account::Texts& data);
    void OnLogout();
    void OnGameLeft(Engine::Object*, TavNotification::TavEventArgs*);
    void AnalyticsLoginInfo(Callback callBack);
    void ShowFloatingMenu(bool toggleOn);
    void OpenFacebookApp();

    LoginCallback _loginCallBack; // of the latest log-in
};

} // namespace LumoplayChannel
