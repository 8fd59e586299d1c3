#pragma once

#include "client/publisher/outside/PushMessaging.h"

namespace GameOrvani
{

/// Gives out a token at once. Messages come from whoever calls `message`.
class PushMessagingStandIn : public PushMessaging
{
public:
    void Listen(std::function<void(const std::string&)> onToken,
                std::function<void(const Message&)> onMessage) override;
    void Subscribe(const std::string& topic) override;

    std::function<void(const std::string&)> token;
    std::function<void(const Message&)> message;
};

} // namespace GameOrvani
