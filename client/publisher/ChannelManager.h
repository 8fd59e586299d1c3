#pragma once

#include "engine/core/Event.h"

namespace LumoplayChannel
{

/// The game's one door to the publisher's accounts. Whoever serves a channel listens to the events.
class ChannelManager : public Engine::Object
{
public:
    using LoginCallback = std::function<void(const std::string& userId, const std::string& loginToken)>;
    using Callback = std::function<void()>;

    static ChannelManager& GetInstance();

    /// Starts the channel once; the callback runs each time.
    void Init(const Callback& callBack);
    void StartLogin(const LoginCallback& callBack) { OnChannelSDKLogin.CallEach("log-in", callBack); }
    void SwitchAccount(const LoginCallback& callBack)
    {
        OnChannelSDKSwitchAccount.CallEach("other account", callBack);
    }
    void Logout() { OnChannelSDKLogout.CallEach("log-out"); }
    /// Tells who plays. The callback is never called.
    void AnalyticsLoginInfo(const Callback& callBack) { OnAnalyticsLoginInfo.CallEach("role", callBack); }
    void ToggleFloatingMenu(bool toggleOn);
    void OpenFacebookApp() { OnOpenFBApp.CallEach("fan group"); }

    bool IsSDKTest = false; // against the publisher's test servers, as the version check says
    bool IsSDKUsed = false;

    static inline Engine::Event<LoginCallback> OnChannelSDKLogin;
    static inline Engine::Event<LoginCallback> OnChannelSDKSwitchAccount;
    static inline Engine::Event<> OnChannelSDKLogout;
    static inline Engine::Event<Callback> OnAnalyticsLoginInfo;
    static inline Engine::Event<bool> OnToggleFloatingMenu;
    static inline Engine::Event<> OnOpenFBApp;
};

} // namespace LumoplayChannel
