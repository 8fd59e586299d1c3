/*
 * Takes a player from the log-in request to the running game. The answer to the log-in names a
 * host and port, InitSessionClient() connects there, and after the handshake EnterGame() asks the
 * server for the game data. A first entry then loads the home scene or the tutorial; a relogin
 * only refreshes the data. IsInGame becomes true only with a good answer to afterEnterGame. Each
 * connection gets a number, and what is heard on it later is compared with the current one before
 * it changes anything.
 */
#include "client/assets/AssetLoader.h"
#include "client/base/DiskManager.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/base/TimeManager.h"
#include "client/battle/BattleManager.h"
#include "client/net/LumoHttpRequest.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/NetWorkEventsListener.h"
#include "client/net/session/SessionClient.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Player.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/script/CoreBindLua.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/services/Audio.h"
#include "client/services/LMCrashReportController.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/ContentVersion.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/scene/Time.h"

namespace Client
{

using Engine::Json;
using TavDaemon::AsyncLoadSceneManager;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

constexpr const char* MainScene = "MainScene";
constexpr const char* LogIn = "log-in"; // who waits

void ShowReconnectTip()
{
    UIManager::ShowTipPanel("ReConnectNetWorkPanel");
}

} // namespace

// Only on the login scene is the old attempt given up before the new one is sent; a log-in from
// any other scene leaves the running session as it is until InitSessionClient() replaces it.
void NetWorkConnection::RequestLogIn(const std::string& route, const std::string& body,
                                     const Callback& callback, int urlType)
{
    if (IsOnLoginScene())
    {
        // An earlier one may have been answered, and be on its way in.
        StopWaiting();
        LeaveSession();
    }
    LumoHttpRequest::CreateHttpRequest(route, body, callback, urlType, LumoHttpRequest::Purpose::LogIn);
}

// Logs in with the token from the settings instead of a publisher's. Without one it only writes to
// the log, and no request goes out.
void NetWorkConnection::InitPlarformInfo(const std::string& requestURL, const std::string& userID, int uid)
{
    const std::string token = Settings::GetText("server.loginToken");
    if (token.empty())
    {
        Engine::Log::Error("without server.loginToken in the settings nobody logs in without a publisher");
        return;
    }
    Engine::Log::Info("----Post----");
    const std::string ts = GetTimeStap();
    const Json body = Json::Object({{"channel", Channel},
                                    {"uuid", UUID},
                                    {"uid", uid},
                                    {"userid", userID},
                                    {"zone", Zone},
                                    {"token", token},
                                    {"sig", GetSig(ts)},
                                    {"ts", ts}});
    const auto answered = [self = Engine::Ref(this)](bool ok, const Json& data)
    {
        if (self)
        {
            self->EnterGameDebugCallBack(ok, data);
        }
    };
    RequestLogIn(requestURL, body.Write(), answered, 1);
}

void NetWorkConnection::EnterGameDebugCallBack(bool ok, const Json& data)
{
    // A refusal ends here and leaves the player's data as it was. On success all the fields must
    // be set before InitSessionClient(), which reads host and port from Connector; EnterGame()
    // later sends UID and AuthToken.
    if (ok)
    {
        // Of an answer without them the game server hears, and refuses: the player is told.
        UID = IntOf(data["uid"]);
        Services::player->UID = UID;
        AuthToken = data["authToken"].ToText();
        Connector = data["connector"];
        InitSessionClient(false);
    }
}

void NetWorkConnection::EndSession()
{
    if (_sessionClient)
    {
        IsInGame = false;
        _sessionClient->Dispose();
        ServerBattleUDPClient::GetInstance().DisConnect();
    }
}

// Replaces the session by a new one to the host and port in Connector. The order matters: the old
// session is ended and the waiting stopped before the number goes up, and the new number must
// exist before the callbacks that carry it are made.
void NetWorkConnection::InitSessionClient(bool isRelogin)
{
    EndSession();
    UIManager::CloseTipPanel("ReConnectNetWorkPanel"); // it is being mended
    StopWaiting();                   // or what the last one has not answered would be late on this one
    // Going from 4 to 5, the entries in sent that belong to 4 stay for their late answers; those
    // of 3 and before are removed below.
    const int number = ++connection; // what earlier ones still have to say about themselves is passed over
    // Answers of the last one may still be on their way through the dispatcher.
    std::erase_if(sent, [number](const auto& entry) { return entry.second.connection < number - 1; });
    const std::string host = Connector["host"].ToText();
    const int port = IntOf(Connector["port"]);
    Engine::Log::Info(Engine::Concat("connect to ", host, ":", port));
    UIManager::ShowPanelLoadingCircle(true, LogIn);
    handshakeStart = Engine::Time::UnscaledNow();
    _isRelogin = isRelogin;
    // Remembered now, so that WaitForLoadMainScene() can tell whether another scene was asked for
    // since the connection began.
    sceneOfEntry = AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene;

    _sessionClient = std::make_shared<SessionClient>();
    // Set before initClient(), so that it is in place when the attempt starts. The number keeps an
    // old session's end from clearing IsInGame or cutting the battle link of a newer one.
    _sessionClient->disconnected = [self = Engine::Ref(this), number]
    {
        if (self && self->connection == number)
        {
            self->IsInGame = false;
            ServerBattleUDPClient::GetInstance().DisConnect();
        }
    };
    _sessionClient->initClient(host, port);
    if (_sessionClient->GetTransporter().GetState() != NetWorkState::CONNECTING)
    {
        ShowLostConnection();
        return;
    }
    WatchConnection(true);
    NetWorkEventsListener::RegisterListener(*_sessionClient);
    _sessionClient->connect(
        [self = Engine::Ref(this), number](const Json&)
        {
            // OnHandshake() touches the UI and the connection's state, so it is handed to the main
            // thread; self is tested there, since the object may be gone before its turn comes.
            DoOnMainThread::ExecuteOnMainThread(
                [self, number]
                {
                    if (self)
                    {
                        self->OnHandshake(number);
                    }
                });
        });
}

// Works only for the current connection: a handshake of number 4 that arrives when 5 is open
// returns at once, or it would take away the loading circle that 5 still needs.
void NetWorkConnection::OnHandshake(int number)
{
    if (number != connection)
    {
        return;
    }
    handshakeStart = 0;
    UIManager::HidePanelLoadingCircle(LogIn);
    if (_sessionClient->IsConnected()) // else the player is being told already
    {
        EnterGame(_isRelogin);
    }
}

// Asks to be let into the game with the identity from the log-in. Until afterEnterGame is answered
// the player counts as outside, even if the connection before had him in the game.
void NetWorkConnection::EnterGame(bool isRelogin)
{
    const Json body = Json::Object({{"uid", UID},
                                    {"uuid", UUID},
                                    {"zone", Zone},
                                    {"channel", Channel},
                                    {"token", AuthToken},
                                    {"clientVer", Engine::Application::version},
                                    {"assetsVer", ContentVersion::Resources},
                                    {"configureVer", _configVersion},
                                    {"relogin", isRelogin ? 0 : 1}}); // as the server has it
    _isRelogin = isRelogin;
    IsInGame = false;
    _isRequseting = false;
    const auto entered = [self = Engine::Ref(this), number = connection](bool ok, const Json& data)
    {
        if (self && self->connection == number)
        {
            self->HandleEnterGameCallBack(ok, data);
        }
    };
    DoRequestJob({"connector.playerHandler.enterGame", body, entered}, false);
}

void NetWorkConnection::HandleEnterGameCallBack(bool ok, const Json& data)
{
    auto& bus = NotificationCenter::GetInstance();
    auto& scripts = CoreBindLua::GetInstance();
    // Success needs both ok and an object. A first entry that fails with ok false shows nothing
    // here; with ok true but no object, the error panel opens.
    if (!ok || !data.IsObject())
    {
        if (_isRelogin)
        {
            ShowReconnectTip(); // or the game would stay on, with a queue that never moves
        }
        else if (ok) // nobody has told the player yet
        {
            UIManager::ShowTipPanel("RequestErrorPanel", {Engine::ToValue(0), Engine::ToValue("")});
        }
        return;
    }
    if (_isRelogin)
    {
        DataCenterManager::GetInstance().UpdateGameData(data);
        bus.PostNotificationToLUA(Events::LUA_EVENT_REENTER_GAME);
        AfterEnterGame(true);
    }
    else
    {
        DataCenterManager::GetInstance().InitGameData(data);
        bus.PostNotificationToLUA(Events::LUA_EVENT_ENTER_GAME);
        scripts.InitGuideFunc();
        if (scripts.IsInFirstBattleGuide())
        {
            WaitForLoadGuideScene();
        }
        else
        {
            // Starts the loading and goes on: ReportEntry() doesn't wait for the home scene, and
            // AfterEnterGame() comes only at the end of the routine.
            StartRoutine(WaitForLoadMainScene());
        }
    }
    ReportEntry();
}

void NetWorkConnection::ReportEntry()
{
    auto& data = DataCenterManager::GetInstance();
    LMCrashReportController::ConfigDefault(Channel, Engine::Application::version, Engine::ToText(UID), 0);
    const Json downloads = DiskManager::ReadAvatarDataFromDisk("todayDownloadCount");
    if (data.GetUserDataByKey("today_first_login") == Json(1) && !downloads.IsNull())
    {
        const Json statistics = Json::Object({{"40004", IntOf(downloads)}});
        Notify("connector.playerHandler.customStatistic", Json::Object({{"statistics", statistics}}));
    }
    data.UpdateUserDataByKey("userEnterGameStamp", Services::timeManager->EnterGameTimeStap);
    TavAux::DeviceStatusMonitor::GetInstance().OnAndroidDeviceBackButtonStateSet();
}

/// The tutorial begins with a battle of its own, in place of the home scene.
void NetWorkConnection::WaitForLoadGuideScene()
{
    const auto answered = [self = Engine::Ref(this), number = connection](bool ok, const Json&)
    {
        if (!self || self->connection != number)
        {
            return;
        }
        if (!ok)
        {
            ShowReconnectTip();
            return;
        }
        self->IsInGame = true;
        CoreBindLua::GetInstance().StartFirstBattleGuideFunc();
    };
    DoRequestJob({"connector.playerHandler.afterEnterGame", {}, answered}, false);
}

Engine::Routine NetWorkConnection::WaitForLoadMainScene()
{
    const int number = connection;
    comingHome = number;
    auto& scenes = AsyncLoadSceneManager::GetInstance();
    // The server may open a battle at any time: home then gives way to its scene.
    const auto isAwaited = [&scenes, scene = sceneOfEntry] { return scenes.CurrentAsyncLoadScene == scene; };
    if (isAwaited())
    {
        UIManager::ClearCameraUI(false);
        const auto loading = AssetLoader::LoadSceneAsync(MainScene);
        loading->allowActivation = false;
        // Activation is allowed from 0.9 on and decided anew each frame, so home is held back if
        // another scene is asked for before that.
        while (isAwaited() && !loading->IsDone())
        {
            loading->allowActivation = loading->GetProgress() >= 0.9f;
            co_await Engine::NextFrame();
        }
        if (isAwaited())
        {
            scenes.CurrentAsyncLoadScene = MainScene;
            scenes.CurrentProgress = 1;
        }
        else
        {
            // Withdraws the permission the last pass may have given, so that home doesn't replace
            // the scene that was asked for.
            loading->allowActivation = false;
        }
    }
    // Clears only its own mark: if connection 5 has written its number while the routine of 4 was
    // still loading, the 5 stays.
    comingHome = comingHome == number ? 0 : comingHome;
    if (number == connection && _sessionClient->IsConnected()) // else there is a new one, or a question
    {
        // Also reached when a battle took home's place, since only the answer to afterEnterGame
        // sets IsInGame.
        AfterEnterGame(false);
    }
}

// Reports the player as arrived and, on a good answer, starts the music and looks for an
// unfinished battle in the room the server names. The assets and the notifications below don't
// wait for that answer.
void NetWorkConnection::AfterEnterGame(bool isRelogin)
{
    const auto answered =
        [self = Engine::Ref(this), number = connection, isRelogin](bool ok, const Json& data)
    {
        if (!self || self->connection != number)
        {
            return;
        }
        if (!ok)
        {
            ShowReconnectTip();
            return;
        }
        self->IsInGame = true;
        Services::audio->PlayBgMusic();
        if (!ServerBattleUDPClient::GetInstance().HasLink()) // else the player is in that battle already
        {
            Services::serverBattleManager->GetUnfinished().CheckLastBattleState(IntOf(data["roomId"]),
                                                                                isRelogin);
        }
    };
    DoRequestJob({"connector.playerHandler.afterEnterGame", {}, answered}, false);
    TavRender::LumoMaterialConsole::LoadAssets();
    CoreBindLua::GetInstance().OnLocalNotificationInit();
}

} // namespace Client
