#include "client/assets/ABManager.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/net/LumoHttpRequest.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/session/SessionClient.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/script/CoreBindLua.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/services/Audio.h"
#include "client/ui/panels/UIManager.h"
#include "engine/scene/Time.h"

namespace Client
{

using TavDaemon::AsyncLoadSceneManager;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

constexpr const char* LostQuestion = "ReConnectNetWorkPanel";

} // namespace

bool NetWorkConnection::IsOnLoginScene()
{
    return AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene == "LoginScene";
}

void NetWorkConnection::OnApplicationPause(bool isPaused)
{
    isInBackground = isPaused;
    if (!_sessionClient)
    {
        return;
    }
    auto& bus = NotificationCenter::GetInstance();
    if (isPaused)
    {
        _gameToBackendTimeStap = Engine::Time::Real();
        bus.PostNotification(Events::GAME_ENTER_BACKGROUND);
        WatchConnection(false); // what ends there is mended on the way back
        return;
    }
    GameInBackendDuration = static_cast<float>(Engine::Time::Real() - _gameToBackendTimeStap);
    bus.PostNotification(Events::GAME_ENTER_FOREGROUND);
    bus.PostNotificationToLUA(Events::LUA_EVENT_GAME_ENTER_FOREGROUND);
    WatchConnection(true);
    if (_sessionClient->IsConnected())
    {
        Services::serverBattleManager->BattleResumeEnterForeground();
    }
    else
    {
        ReConnectNetWork();
    }
}

void NetWorkConnection::ReConnectNetWork()
{
    if (!IsOnLoginScene())
    {
        InitSessionClient(true);
    }
}

void NetWorkConnection::ShowLostConnection()
{
    StopWaiting();
    UIManager::ShowTipPanel(LostQuestion);
}

/// The player has left the log-in behind, and neither is in the game nor on his way there; or he waits for an
/// answer that was given up.
bool NetWorkConnection::IsStranded() const
{
    const auto isOnTheWay = [](const auto& entry)
    { return !entry.second.isQueued && !entry.second.isGivenUp; };
    return _sessionClient && !IsOnLoginScene() && CoreBindLua::GetInstance().IsLuaStartupSuccess &&
           handshakeStart == 0 && comingHome != connection && std::ranges::none_of(sent, isOnTheWay) &&
           (!IsInGame || (!_isRequseting && !_queueRD.empty()));
}

/// A change of scene or the back key takes the question off the screen, but answers nothing.
void NetWorkConnection::KeepAsking()
{
    constexpr double pause = 1; // seconds, should the panel not come
    if (!isInBackground && IsStranded() && !UIManager::IsTipPanelOpen(LostQuestion) &&
        Engine::Time::UnscaledNow() >= nextQuestion)
    {
        nextQuestion = Engine::Time::UnscaledNow() + pause;
        ShowLostConnection();
    }
}

void NetWorkConnection::WatchConnection(bool isWatched)
{
    if (!_sessionClient)
    {
        return;
    }
    const auto changed = [self = Engine::Ref(this), number = connection](NetWorkState state)
    { TellLost(self, number, state); };
    _sessionClient->GetTransporter().SetStateListener(isWatched ? changed
                                                                : std::function<void(NetWorkState)>());
}

void NetWorkConnection::OnNetWorkStateChanged(NetWorkState state)
{
    TellLost(Engine::Ref(this), connection, state);
}

/// On any thread.
void NetWorkConnection::TellLost(const Engine::Ref<NetWorkConnection>& self, int number, NetWorkState state)
{
    if (state == NetWorkState::CONNECTING || state == NetWorkState::CONNECTED)
    {
        return;
    }
    DoOnMainThread::ExecuteOnMainThread(
        [self, number]
        {
            if (self && self->connection == number) // else the player is on the way back already
            {
                self->ShowLostConnection();
            }
        });
}

void NetWorkConnection::DisConnectNetWork()
{
    if (_sessionClient)
    {
        _sessionClient->disconnect();
    }
}

/// One that is still being opened would bring the player into the game.
void NetWorkConnection::LeaveSession()
{
    EndSession();
    ++connection;
}

void NetWorkConnection::LogoutGame()
{
    // Nobody waits any more, and no answer counts.
    StopWaiting();
    sent.clear();
    _queueRD.clear();
    _isRequseting = false;
    StaticConfigLoaded = false;
    if (IsOnLoginScene())
    {
        UIManager::CloseUIPanelByName("LoginPanel", false, false);
        SwitchNetWork();
    }
    else
    {
        auto& bus = NotificationCenter::GetInstance();
        ABManager::ResetBattleResourceUnloadState();
        bus.PostNotification(Events::LOG_OUT_GAME);
        bus.PostNotificationToLUA(Events::LUA_EVENT_LOGOUT_GAME);
        AsyncLoadSceneManager::GetInstance().AsyncLoadScene("LoginScene");
    }
    LumoHttpRequest::Void(LumoHttpRequest::Purpose::LogIn);
    LeaveSession();
    Services::audio->StopBgMusic();
}

} // namespace Client
