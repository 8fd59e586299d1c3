/*
 * Keeps one SessionClient at a time and numbers each opening. Open ends the old client, raises the
 * number and gives the new client callbacks that remember theirs, so whatever an earlier
 * connection still reports finds another number and does nothing. A lost connection may be
 * reported on any thread; the report goes to the main thread, which compares the numbers there and
 * runs onLost.
 */
#include "client/net/GameLink.h"
#include "client/base/DoOnMainThread.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/NetWorkEventsListener.h"
#include "client/net/session/SessionClient.h"
#include "client/serverbattle/ServerBattleUDPClient.h"

namespace Client
{

GameLink::GameLink(NetWorkConnection& owner) : owner(owner) {}

GameLink::~GameLink() = default;

bool GameLink::Open(const std::string& host, int port, std::function<void()> handshaken)
{
    End();
    client = std::make_shared<SessionClient>();
    // After two openings, a callback of the first holds opened = 1 against number = 2 and stays
    // silent.
    const auto isNewest = [self = Engine::Ref(this), opened = ++number]
    { return self && self->number == opened; };
    client->disconnected = [this, isNewest]
    {
        if (isNewest())
        {
            owner.IsInGame = false;
            ServerBattleUDPClient::GetInstance().HearOut();
        }
    };
    client->initClient(host, port);
    if (client->GetTransporter().GetState() != NetWorkState::CONNECTING)
    {
        return false;
    }
    // The watch and the listeners must be in place before connect(), or an early end and the first
    // pushes could go unheard.
    Watch(true);
    NetWorkEventsListener::RegisterListener(*client);
    const auto answered = [isNewest, handshaken = std::move(handshaken)]
    {
        // Asked when the job runs on the main thread, so a Leave() in the meantime still stops it.
        if (isNewest())
        {
            handshaken();
        }
    };
    client->connect([answered](const Engine::Json&) { DoOnMainThread::ExecuteOnMainThread(answered); });
    return true;
}

void GameLink::Disconnect()
{
    if (client)
    {
        client->disconnect();
    }
}

void GameLink::End()
{
    // The client stays set after Dispose(), so GetClient() may hand out one that has ended.
    if (client)
    {
        owner.IsInGame = false;
        client->Dispose();
        ServerBattleUDPClient::GetInstance().HearOut();
    }
}

void GameLink::Leave()
{
    ServerBattleUDPClient::GetInstance().DisConnect(); // who goes hears nothing out
    End();
    ++number;
}

bool GameLink::IsConnected() const
{
    return client && client->IsConnected();
}

bool GameLink::IsReceiving() const
{
    return client && client->IsReceiving();
}

void GameLink::Watch(bool isWatched)
{
    if (!client)
    {
        return;
    }
    const auto changed = [self = Engine::Ref(this), watched = number](NetWorkState state)
    { Tell(self, watched, state); };
    client->GetTransporter().SetStateListener(isWatched ? changed : std::function<void(NetWorkState)>());
}

void GameLink::Tell(NetWorkState state)
{
    Tell(Engine::Ref(this), number, state);
}

/// On any thread.
void GameLink::Tell(const Engine::Ref<GameLink>& self, int number, NetWorkState state)
{
    if (state == NetWorkState::CONNECTING || state == NetWorkState::CONNECTED)
    {
        return;
    }
    DoOnMainThread::ExecuteOnMainThread(
        [self, number]
        {
            if (self && self->number == number) // else the player is on the way back already
            {
                self->onLost();
            }
        });
}

} // namespace Client
