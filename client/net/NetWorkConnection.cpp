/*
 * Builds the parts that carry the player's connection and passes on to them what the engine and
 * the game ask for: frames and pauses, requests, the way back in and the log-out. The parts get a
 * reference to this object, through which they can reach one another and the shared flags. It also
 * keeps the gateway's addresses, which UseGateWay makes from a single host and other classes read
 * as statics.
 */
#include "client/net/NetWorkConnection.h"
#include "client/assets/ABManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/ServerNotes.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/net/ConnectionWatch.h"
#include "client/net/GameEntry.h"
#include "client/net/GameLink.h"
#include "client/net/LumoHttpRequest.h"
#include "client/net/RequestQueue.h"
#include "client/net/session/SessionClient.h"
#include "client/net/StartUpRoad.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/services/Audio.h"
#include "client/services/LMUtilities.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"

namespace Client
{

// The parts are made in the order of their declaration, with a reference to an object that is
// still being built: a part made early can't reach a later one through it yet.
NetWorkConnection::NetWorkConnection()
    : link(std::make_unique<GameLink>(*this)), queue(std::make_unique<RequestQueue>(*this)),
      entry(std::make_unique<GameEntry>(*this)), road(std::make_unique<StartUpRoad>(*this)),
      watch(std::make_unique<ConnectionWatch>(*this))
{
    link->onLost = [this] { watch->ShowLostConnection(); };
}

// Stands here because the header only declares the parts, and unique_ptr needs their whole types
// to delete them.
NetWorkConnection::~NetWorkConnection() = default;

void NetWorkConnection::OnCreated()
{
    ServerNotes::Sent.Set<&NetWorkConnection::Notify>(*this);
    GATE_WAY_URL_PUBLIC_TW = Settings::GetText("server.gateway", "localhost");
    // The pairs hold references, so the loop below writes into the static strings themselves:
    // "test" brings server.otherGateways.test into GATE_WAY_URL_TEST.
    const std::pair<std::string&, const char*> others[] = {{GATE_WAY_URL_DEBUG, "debug"},
                                                           {GATE_WAY_URL_TEST, "test"},
                                                           {GATE_WAY_URL_VERSIONREVIEW, "versionReview"},
                                                           {GATE_WAY_URL_PUBLIC_TEST, "publicTest"},
                                                           {GATE_WAY_URL_PUBLIC_PREVIEW, "publicPreview"},
                                                           {GATE_WAY_URL_PUBLIC_TAPTAP, "store"}};
    for (const auto& [host, name] : others)
    {
        host = Settings::GetText(Engine::Concat("server.otherGateways.", name));
    }
}

void NetWorkConnection::UseGateWay(const std::string& host)
{
    std::string* const addresses[] = {&HTTP_URL,     &CONFIG_URL,       &LOCALE_URL,
                                      &GATE_WAY_URL, &HTTP_ACCOUNT_URL, &AVATAR_URL};
    // Forms and addresses are matched by place, so both lists must keep the same order. The fourth
    // form is just "{0}", which makes GATE_WAY_URL the bare host. A shorter NETWORK_URL leaves the
    // remaining addresses as they were.
    for (size_t i = 0; i < std::size(addresses) && i < NETWORK_URL.size(); ++i)
    {
        *addresses[i] = Engine::Replace(NETWORK_URL[i], "{0}", host);
    }
    LMUtilities::AvatarAddress = AVATAR_URL;
}

void NetWorkConnection::OnFrame()
{
    queue->OnFrame();
    watch->OnFrame();
}

void NetWorkConnection::OnDestroyed()
{
    link->Leave();
}

void NetWorkConnection::OnApplicationPause(bool isPaused)
{
    watch->OnPause(isPaused);
}

void NetWorkConnection::OnApplicationQuit()
{
    link->Disconnect();
}

void NetWorkConnection::Request(const std::string& route, const Json& data, Callback action)
{
    queue->Request(route, data, std::move(action));
}

void NetWorkConnection::Notify(const std::string& route, const Json& data)
{
    queue->Notify(route, data);
}

void NetWorkConnection::ReConnectNetWork()
{
    // On the log-in scene there is no game to return to.
    if (!ConnectionWatch::IsOnLoginScene())
    {
        entry->InitSessionClient(true);
    }
}

void NetWorkConnection::LogoutGame()
{
    watch->StopWaiting();
    queue->Clear();
    StaticConfigLoaded = false;
    Services::audio->StopBgMusic(); // the log-in scene has its own
    if (ConnectionWatch::IsOnLoginScene())
    {
        UIManager::CloseUIPanelByName("LoginPanel", false, false);
        road->SwitchNetWork();
    }
    else
    {
        using TavNotification::Events;
        using TavNotification::NotificationCenter;
        auto& bus = NotificationCenter::GetInstance();
        ABManager::ResetBattleResourceUnloadState();
        UIManager::state.DropRequests(); // they would miss the account
        bus.Announce(Events::LOG_OUT_GAME);
        bus.Announce(Events::LUA_EVENT_LOGOUT_GAME, NotificationCenter::Array());
        TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene("LoginScene");
    }
    // Each of these shuts another way in: Close() the entry itself, Void() a log-in that waits for
    // the gateway's answer, and Leave() a handshake under way, whose callback would else still
    // count as the newest.
    entry->Close();
    LumoHttpRequest::Void(LumoHttpRequest::Purpose::LogIn);
    link->Leave();
}

} // namespace Client
