/*
 * Holds the state of a pretended network member: the public fields choose the answers, while the
 * app id and the log-in state change only through the calls.
 */
#pragma once

#include "client/publisher/outside/SocialNetwork.h"

namespace GameOrvani
{

/// A member of a social network who does what the game asks of him, unless he is told to cancel.
class SocialNetworkStandIn : public SocialNetwork
{
public:
    void Init(const Options& options, std::function<void(bool)> shown) override;
    std::string GetAppId() const override { return appId; }
    void SwitchAppId(const std::string& wanted) override;
    bool IsLoggedIn() const override { return isLoggedIn; }
    // Empty while logged out, whatever userId holds.
    std::string GetUserId() const override { return isLoggedIn ? userId : ""; }
    void LogIn(const std::vector<std::string>& permissions,
               std::function<void(const LoginResult&)> done) override;
    void LogOut() override;
    void Query(const std::string& path, std::function<void(const std::string&)> done) override;
    void Invite(const std::string& message,
                std::function<void(const std::optional<std::vector<std::string>>&)> done) override;
    void ShareLink(const std::string& link, const std::string& picture,
                   std::function<void(bool)> done) override;
    void LogEvent(const std::string& name, const Engine::Json& parameters) override;

    std::string userId = "70001";
    std::string email = "member@network.example";
    std::vector<std::string> friends{"70002", "70003"};
    // While true, a log-in yields no user id, an invitation no list and a share false. Queries and
    // events take no notice of it.
    bool isCancelling = false;
    // Init stores the callback here; the class itself doesn't call it.
    std::function<void(bool isGameShown)> shown;

private:
    std::string appId;
    bool isLoggedIn = false;
};

} // namespace GameOrvani
