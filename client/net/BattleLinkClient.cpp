/*
 * Gives a battle one replaceable AsyncClient and lets any thread use it. The mutex guards the
 * pointer, and each query answers 0 or false without a link. InitClient makes the link and brings
 * its start callback over to the main thread; disconnect takes the link out and closes it.
 */
#include "client/net/BattleLinkClient.h"
#include "client/base/DoOnMainThread.h"
#include "client/net/AsyncClient.h"

namespace Client
{

void BattleLinkClient::InitClient(const std::string& host, int port, std::function<void()> started)
{
    const auto client = std::make_shared<AsyncClient>(host, port);
    {
        const std::lock_guard lock(mutex);
        asyncClient = client;
    }
    // Emptied on the main thread, whose things it may hold; the rest may go anywhere.
    const auto kept = std::make_shared<std::function<void()>>(std::move(started));
    // Started without the mutex held, since with a bad address the callback runs right here.
    client->start(
        [kept]
        {
            DoOnMainThread::ExecuteOnMainThread(
                [kept]
                {
                    // Both closures share one function object, and the exchange empties it here.
                    // Whatever it captured is thus destroyed on the main thread, whichever thread
                    // drops the last closure. An empty callback is skipped.
                    if (const auto call = std::exchange(*kept, nullptr))
                    {
                        call();
                    }
                });
        });
}

void BattleLinkClient::send(const Engine::Json& message)
{
    sendRaw(message.Write());
}

void BattleLinkClient::sendRaw(std::string_view text)
{
    const std::lock_guard lock(mutex);
    if (asyncClient)
    {
        asyncClient->send(text);
    }
}

bool BattleLinkClient::IsConnected() const
{
    const std::lock_guard lock(mutex);
    return asyncClient && asyncClient->GetState() == UdpNetWorkState::CONNECTED;
}

int BattleLinkClient::GetNumber() const
{
    const std::lock_guard lock(mutex);
    return asyncClient ? asyncClient->Number : 0;
}

int BattleLinkClient::GetAwaited() const
{
    const std::lock_guard lock(mutex);
    return asyncClient ? asyncClient->GetAwaited() : 0;
}

int BattleLinkClient::CountHeard() const
{
    const std::lock_guard lock(mutex);
    return asyncClient ? asyncClient->CountHeard() : 0;
}

void BattleLinkClient::disconnect()
{
    std::shared_ptr<AsyncClient> closed;
    {
        const std::lock_guard lock(mutex);
        // Only one caller gets the pointer; a later one finds null and does nothing. Closing
        // happens outside the lock, so other threads need not wait for it.
        closed = std::exchange(asyncClient, nullptr);
    }
    if (closed)
    {
        closed->close();
    }
}

} // namespace Client
