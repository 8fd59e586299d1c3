/*
 * Ties one game connection to the main thread. initClient() must come first: it builds the Link
 * with the protocol and the event manager, and connect(), request(), notify() and the listeners
 * use it without a check. A live connection ends through disconnect() or, from other threads,
 * through lost; both go by Link::Disconnect(), which lets just one of them win. EndOnMainThread()
 * then disposes of the client and calls disconnected.
 */
#include "client/net/session/SessionClient.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/net/session/EventManager.h"
#include "client/net/session/Protocol.h"
#include "engine/core/Ref.h"

namespace Client
{

using TavNotification::Events;
using TavNotification::NotificationCenter;

struct SessionClient::Link
{
    /// From any thread; the one that ends a live connection hears of it.
    bool Disconnect()
    {
        // Only the caller that takes the state away from CONNECTED gets past this, so the end is
        // told once even when a failure, a kick and the background limit come together.
        if (!protocol->GetTransporter().Change(NetWorkState::CONNECTED, NetWorkState::DISCONNECTED))
        {
            return false;
        }
        protocol->close();
        eventManager->Clear();
        return true;
    }

    const std::shared_ptr<EventManager> eventManager = std::make_shared<EventManager>();
    std::shared_ptr<Protocol> protocol;
};

SessionClient::SessionClient()
{
    auto& bus = NotificationCenter::GetInstance();
    bus.AddEventHandler<&SessionClient::OnEnterBackground>(Events::GAME_ENTER_BACKGROUND, *this);
    bus.AddEventHandler<&SessionClient::OnEnterForeground>(Events::GAME_ENTER_FOREGROUND, *this);
}

SessionClient::~SessionClient()
{
    Dispose();
}

void SessionClient::initClient(const std::string& host, int port, const std::function<void()>& done)
{
    link = std::make_shared<Link>();
    // Weak, because the link owns the protocol and the protocol keeps lost; a shared_ptr there
    // would close the circle.
    const std::weak_ptr<Link> weak = link;
    const auto process = [events = link->eventManager](const Message& message)
    {
        // A push is delivered by its route, a response by its id; decode() lets no other type
        // through.
        message.type == MessageType::MSG_PUSH ? events->InvokeOnEvent(message.route, message.data)
                                              : events->InvokeCallBack(message.id, message.data);
    };
    lost = [weak, self = Engine::Ref(this)]
    {
        if (const auto ended = weak.lock(); ended && ended->Disconnect())
        {
            DoOnMainThread::ExecuteOnMainThread(
                [self]
                {
                    // Looked at only here, on the main thread, because the client may have gone
                    // since the work was handed over.
                    if (self)
                    {
                        self->EndOnMainThread();
                    }
                });
        }
    };
    link->protocol = std::make_shared<Protocol>(host, port, Protocol::Owner{process, lost});
    if (done)
    {
        done();
    }
}

Transporter& SessionClient::GetTransporter() const
{
    return link->protocol->GetTransporter();
}

bool SessionClient::IsConnected() const
{
    return link && GetTransporter().GetState() == NetWorkState::CONNECTED;
}

bool SessionClient::IsReceiving() const
{
    return link && GetTransporter().IsReceiving();
}

bool SessionClient::IsReplaced() const
{
    return link && link->protocol->IsReplaced();
}

bool SessionClient::connect(Callback handshaken, const Engine::Json& user)
{
    link->protocol->start(user, std::move(handshaken));
    return true;
}

void SessionClient::request(const std::string& route, const Engine::Json& body, Callback callback)
{
    // Registered before the request is sent, since the answer may come in on the network thread
    // before send() returns.
    link->eventManager->AddCallBack(reqId, std::move(callback));
    try
    {
        link->protocol->send(route, reqId, body.IsNull() ? Engine::Json::Object() : body);
    }
    catch (...)
    {
        // Nothing went out, so no answer will ever call this one. reqId has not moved on, and the
        // next request uses the same number.
        link->eventManager->RemoveCallBack(reqId);
        throw;
    }
    // The ids begin at 1, because encode() takes 0 for a notice.
    ++reqId;
}

void SessionClient::notify(const std::string& route, const Engine::Json& body)
{
    link->protocol->send(route, 0, body);
}

void SessionClient::on(const std::string& route, Callback listener)
{
    link->eventManager->AddOnEvent(route, std::move(listener));
}

void SessionClient::onCommon(Callback listener)
{
    link->eventManager->SetCommonCallBack(std::move(listener));
}

void SessionClient::disconnect()
{
    if (link && link->Disconnect())
    {
        EndOnMainThread();
    }
}

void SessionClient::Dispose()
{
    // Reached from the owner, from EndOnMainThread() and from the destructor; only the first call
    // does the work.
    if (std::exchange(isDisposed, true))
    {
        return;
    }
    auto& bus = NotificationCenter::GetInstance();
    bus.RemoveEventHandler<&SessionClient::OnEnterBackground>(Events::GAME_ENTER_BACKGROUND, *this);
    bus.RemoveEventHandler<&SessionClient::OnEnterForeground>(Events::GAME_ENTER_FOREGROUND, *this);
    backgroundTimer.Stop();
    if (link)
    {
        // Taken away before close(), which changes the state and would otherwise tell the
        // listener.
        GetTransporter().SetStateListener(nullptr);
        link->protocol->close();
        link->eventManager->Clear();
    }
}

/// The rest of an end that another thread may have begun.
void SessionClient::EndOnMainThread()
{
    // An end handed over from the network thread may arrive after the owner's own Dispose(), and
    // then stays silent. Otherwise the client is out of use before disconnected runs.
    if (!isDisposed)
    {
        Dispose();
        if (disconnected)
        {
            disconnected();
        }
    }
}

void SessionClient::OnEnterBackground(Engine::Object*, TavNotification::TavEventArgs*)
{
    // Coming back within the limit stops the timer. Otherwise lost ends the connection, or does
    // nothing if it is no longer live.
    backgroundTimer.Start(BackgroundLimit, lost);
}

void SessionClient::OnEnterForeground(Engine::Object*, TavNotification::TavEventArgs*)
{
    backgroundTimer.Stop();
}

} // namespace Client
