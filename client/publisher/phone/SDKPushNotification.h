#pragma once

#include "client/publisher/outside/PushMessaging.h"
#include "engine/scene/Component.h"

namespace GameOrvani
{

/// Notices that the publisher pushes to the phone: the token that they are sent to, and the game's own topic.
class SDKPushNotification : public Engine::Component
{
public:
    using Callback = std::function<void(const std::string& token)>;

    /// Called once: now, if the token is here.
    void SetCallback(Callback a_callback);

private:
    void OnStarted() override;
    void OnTokenReceived(const std::string& token);
    static void OnMessageReceived(const PushMessaging::Message& message);

    Callback onFCMToken;
};

} // namespace GameOrvani
