#pragma once

#include "client/publisher/outside/Outside.h"

namespace GameOrvani
{

/// Notices that a server sends to the phone, whether the game runs or not.
class PushMessaging
{
public:
    struct Message
    {
        std::string title, body; // of the part that the phone shows, if it has one
        std::string from;
        std::string id;
        std::string type;
        std::vector<std::pair<std::string, std::string>> data;
    };

    virtual ~PushMessaging() = default;

    /// Both may be called from any thread.
    virtual void Listen(std::function<void(const std::string& token)> onToken,
                        std::function<void(const Message&)> onMessage) = 0;
    virtual void Subscribe(const std::string& topic) = 0;
};

template <> PushMessaging& Outside<PushMessaging>::GetStandIn();

} // namespace GameOrvani
