#pragma once

#include "engine/core/Event.h"
#include "engine/core/Object.h"

namespace GameOrvani
{

class OrvaniSDK;
class StartUpRequests;

/// With whose account the game is played: the way through banner and page to a log-in, and its end.
class Account : public Engine::Object
{
public:
    using Texts = std::vector<std::pair<std::string, std::string>>; // in order

    Account(OrvaniSDK& sdk, StartUpRequests& startUp);

    Engine::Event<const Texts&> OnLoginSuccess;

    /// In place of who waited for a log-in before.
    void startLogin(const decltype(OnLoginSuccess)::Handler& onLoginSuccess);
    void loginAfterBanner();
    static void logout();
    /// He has left the game. Nobody shall reach anybody's service in his name.
    void ForgetPlayer();
    /// For a log: without the token and mail addresses.
    static std::string DescribeLogin(const Texts& login);
    static void GooglePlayLogin();

private:
    void AfterGetPermission();
    void OnLoginSuccessDefault(const Texts& login);

    OrvaniSDK& sdk;
    StartUpRequests& startUp;
};

} // namespace GameOrvani
