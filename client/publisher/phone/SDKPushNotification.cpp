/*
 * Listens for the push service's token and messages and moves both to the main thread before
 * anything is done with them. A token is stored in SDKData, the game's topic is subscribed to and
 * a waiting callback is told; messages are only logged. Token and callback may come in either
 * order, so SetCallback looks at the stored token first.
 */
#include "client/publisher/phone/SDKPushNotification.h"
#include "client/base/DoOnMainThread.h"
#include "client/publisher/sdk/SDKData.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"

namespace GameOrvani
{

using Client::DoOnMainThread;
using Engine::Log;

void SDKPushNotification::OnStarted()
{
    const Engine::Ref self(this);
    const auto onToken = [self](const std::string& token)
    {
        DoOnMainThread::ExecuteOnMainThread(
            [self, token]
            {
                // The component may be gone by the time the main thread gets here.
                if (self)
                {
                    self->OnTokenReceived(token);
                }
            });
    };
    const auto onMessage = [](const PushMessaging::Message& message)
    { DoOnMainThread::ExecuteOnMainThread([message] { OnMessageReceived(message); }); };
    Outside<PushMessaging>::Get().Listen(onToken, onMessage);
}

void SDKPushNotification::SetCallback(Callback a_callback)
{
    const std::string& token = SDKData::Get().FCMToken;
    // No token yet: the callback waits, and takes the place of one that waited before.
    token.empty() ? void(onFCMToken = std::move(a_callback)) : a_callback(token);
}

void SDKPushNotification::OnTokenReceived(const std::string& token)
{
    SDKData& data = SDKData::Get();
    Log::Info("Received Registration Token: " + (data.TestMode ? token : ""));
    Log::Info("Subscribe: " + data.GameCode);
    Outside<PushMessaging>::Get().Subscribe(data.GameCode);
    data.FCMToken = token;
    // Emptied before the call, so that a second token doesn't call it again.
    if (const Callback callback = std::exchange(onFCMToken, {}))
    {
        callback(token);
    }
}

void SDKPushNotification::OnMessageReceived(const PushMessaging::Message& message)
{
    Log::Info("Received a new message");
    const auto tell = [](const char* what, const std::string& text)
    {
        if (!text.empty())
        {
            Log::Info(what + text);
        }
    };
    tell("title: ", message.title);
    tell("body: ", message.body);
    tell("from: ", message.from);
    // Empty text is skipped by `tell`, so the single space is what gets this heading printed when
    // there are pairs.
    tell("data:", message.data.empty() ? "" : " ");
    for (const auto& [key, value] : message.data)
    {
        Log::Info("  " + key + ": " + value);
    }
    tell("MessageId: ", message.id);
    tell("MessageType: ", message.type);
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::SDKPushNotification, Engine::Component) {}
