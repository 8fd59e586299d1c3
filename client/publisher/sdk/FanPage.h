#pragma once

#include "client/publisher/outside/SocialNetwork.h"
#include "engine/core/Json.h"
#include "engine/core/Object.h"

namespace GameOrvani
{

class OrvaniSDK;
struct WebMessage;

/// Why the fan page is opened.
enum class FbCommOption
{
    FANS_COUNT,
    SHARE,
    INVITE,
    TWITTER
};

/// The player on the social network: who he is there, and the page where he is thanked for what he does for
/// the game.
class FanPage : public Engine::Object
{
public:
    explicit FanPage(OrvaniSDK& sdk) : sdk(sdk) {}

    void OpenFBCommunity(int sid, FbCommOption a_option);
    void OnMessage(const WebMessage& message);
    /// With the account that the network knows.
    void LogIn();
    /// He is back from another application.
    void OnReturn();
    /// Another player's mail address is none of his.
    void ForgetEmail() { fbEmail.clear(); }

private:
    using Json = Engine::Json;

    /// As that application, if the player isn't. `then` gets nothing if he was already.
    void FBLogin(const std::string& appId, std::function<void(const SocialNetwork::LoginResult*)> then);
    void AuthCallback(const SocialNetwork::LoginResult* result);
    void QueryEmail(bool a_bNeed);
    void HandleQueryEmail(const std::string& raw);
    void AfterFBCommunityLogin(const SocialNetwork::LoginResult* result);
    void SendFansCount();
    void requestFBCommunity(const Json& packet, FbCommOption option);
    Json MakeCommunityPacket(int pageIndex) const;
    void PostLikeAction();
    void PostTwitterAction();
    void UpdateFBCommShare(bool a_bSuccess);
    void UpdateFBCommInvite(const std::optional<std::vector<std::string>>& recipients);
    void UpdateFBCommTwitter(bool a_bSuccess);

    OrvaniSDK& sdk;
    int serverIdForFB = 0;
    FbCommOption requestOption = FbCommOption::FANS_COUNT;
    bool isLikeForFB = false;
    bool bOnFansPage = false;
    bool isFollowTwitter = false;
    bool bOnTwitter = false;
    bool needLoginAfterQueryEmail = false;
    std::string fbEmail;
    std::string fbUserId;
};

} // namespace GameOrvani
