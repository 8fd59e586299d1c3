#include "client/assets/ABManager.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/session/SessionClient.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/services/Audio.h"
#include "client/startup/AsyncLoadSceneManager.h"
#include "client/ui/panels/UIManager.h"
#include "engine/scene/Time.h"

namespace Client
{

using TavDaemon::AsyncLoadSceneManager;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

bool IsOnLoginScene()
{
    return AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene == "LoginScene";
}

} // namespace

void NetWorkConnection::OnApplicationPause(bool isPaused)
{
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
    UIManager::ShowTipPanel("ReConnectNetWorkPanel");
}

void NetWorkConnection::WatchConnection(bool isWatched)
{
    if (!_sessionClient)
    {
        return;
    }
    const auto changed = [self = Engine::Ref(this), number = connection](NetWorkState state)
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
    };
    _sessionClient->GetTransporter().SetStateListener(isWatched ? changed
                                                                : std::function<void(NetWorkState)>());
}

void NetWorkConnection::DisConnectNetWork()
{
    if (_sessionClient)
    {
        _sessionClient->disconnect();
    }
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
    // One that is still being opened would bring the player back into the game.
    EndSession();
    ++connection;
    Services::audio->StopBgMusic();
}

} // namespace Client
