#include "client/publisher/standin/SocialNetworkStandIn.h"
#include "client/publisher/standin/ServiceNotes.h"
#include "engine/core/Background.h"
#include "engine/core/Text.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Json;

namespace
{

/// On a later frame, as an answer from outside comes.
void Later(std::function<void()> answer)
{
    Engine::Background::Finish(Engine::Background::Open(), std::move(answer));
}

} // namespace

template <> SocialNetwork& Outside<SocialNetwork>::GetStandIn()
{
    static SocialNetworkStandIn network;
    return network;
}

void SocialNetworkStandIn::Init(const Options& options, std::function<void(bool)> whenShown)
{
    appId = options.appId;
    shown = std::move(whenShown);
}

void SocialNetworkStandIn::SwitchAppId(const std::string& wanted)
{
    // The exchange stores the new id and returns the former one, so a switch to the id already in
    // use leaves no note.
    if (std::exchange(appId, wanted) != wanted)
    {
        ServiceNotes::Add("Network SwitchAppId " + wanted);
    }
}

void SocialNetworkStandIn::LogIn(const std::vector<std::string>&,
                                 std::function<void(const LoginResult&)> done)
{
    ServiceNotes::Add("Network log-in as " + appId);
    // Set before the result is built, because GetUserId reads it. A cancelled log-in gives an
    // empty user id and also ends an earlier log-in.
    isLoggedIn = !isCancelling;
    const LoginResult result{.userId = GetUserId(), .raw = R"({"access_token":"secret"})"};
    Later([done = std::move(done), result] { done(result); });
}

void SocialNetworkStandIn::LogOut()
{
    isLoggedIn = false;
    ServiceNotes::Add("Network log-out");
}

void SocialNetworkStandIn::Query(const std::string& path, std::function<void(const std::string&)> done)
{
    ServiceNotes::Add("Network query " + path);
    // A path that ends in "email" gets the address and id, any other path an empty data list.
    const Json answer = path.ends_with("email") ? Json::Object({{"email", email}, {"id", userId}})
                                                : Json::Object({{"data", Json::Array()}});
    Later([done = std::move(done), text = answer.Write()] { done(text); });
}

void SocialNetworkStandIn::Invite(const std::string& message,
                                  std::function<void(const std::optional<std::vector<std::string>>&)> done)
{
    ServiceNotes::Add("Network invite " + message);
    // No list at all means cancelled, which differs from a list without friends.
    const auto invited = isCancelling ? std::nullopt : std::optional(friends);
    Later([done = std::move(done), invited] { done(invited); });
}

void SocialNetworkStandIn::ShareLink(const std::string& link, const std::string& picture,
                                     std::function<void(bool)> done)
{
    ServiceNotes::Add(Concat("Network share ", link, " ", picture));
    Later([done = std::move(done), isShared = !isCancelling] { done(isShared); });
}

void SocialNetworkStandIn::LogEvent(const std::string& name, const Json& parameters)
{
    ServiceNotes::Add(Concat("Network ", name, " ", parameters.Write()));
}

} // namespace GameOrvani
