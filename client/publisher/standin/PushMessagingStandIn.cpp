/*
 * Keeps the two callbacks handed to it, answers the first at once with a token made from the
 * device's id, and writes each subscribed topic to the service notes.
 */
#include "client/publisher/standin/PushMessagingStandIn.h"
#include "client/publisher/standin/ServiceNotes.h"
#include "engine/device/Device.h"

namespace GameOrvani
{

template <> PushMessaging& Outside<PushMessaging>::GetStandIn()
{
    static PushMessagingStandIn messaging;
    return messaging;
}

void PushMessagingStandIn::Listen(std::function<void(const std::string&)> onToken,
                                  std::function<void(const Message&)> onMessage)
{
    token = std::move(onToken);
    message = std::move(onMessage);
    // The token arrives before Listen returns, so the caller has to be ready for it.
    token("push-" + Engine::Device::GetUniqueId());
}

void PushMessagingStandIn::Subscribe(const std::string& topic)
{
    ServiceNotes::Add("Push subscribe " + topic);
}

} // namespace GameOrvani
