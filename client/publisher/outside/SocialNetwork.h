#pragma once

#include "client/publisher/outside/Outside.h"
#include "engine/core/Json.h"

namespace GameOrvani
{

/// The social network that players log in with, share and invite by.
class SocialNetwork
{
public:
    struct Options
    {
        std::string appId;
        bool hasCookies = true;
        bool isLogging = true;
        bool hasStatus = true;
        bool hasFrictionlessRequests = true;
        std::string locale = "en_US";
    };
    struct LoginResult
    {
        std::string error;
        std::string userId;
        std::string raw; // as the network has sent it, with its secrets
    };

    virtual ~SocialNetwork() = default;

    /// `shown` hears when something of the network's covers the game, and when that has gone.
    virtual void Init(const Options& options, std::function<void(bool isGameShown)> shown) = 0;
    virtual std::string GetAppId() const = 0;
    /// Goes on as another application.
    virtual void SwitchAppId(const std::string& appId) = 0;
    virtual bool IsLoggedIn() const = 0;
    virtual std::string GetUserId() const = 0;
    virtual void LogIn(const std::vector<std::string>& permissions,
                       std::function<void(const LoginResult&)> done) = 0;
    virtual void LogOut() = 0;
    /// The answer is JSON text.
    virtual void Query(const std::string& path, std::function<void(const std::string& raw)> done) = 0;
    /// Asks friends to play. Without a list the player thought better of it.
    virtual void Invite(
        const std::string& message,
        std::function<void(const std::optional<std::vector<std::string>>& recipients)> done) = 0;
    virtual void ShareLink(const std::string& link, const std::string& picture,
                           std::function<void(bool isShared)> done) = 0;
    virtual void LogEvent(const std::string& name, const Engine::Json& parameters) = 0;
};

template <> SocialNetwork& Outside<SocialNetwork>::GetStandIn();

} // namespace GameOrvani
