/*
 * Brings the player from the log-in request into the game, using the link, queue, watch and
 * identity that the connection holds. A good log-in answer fills the identity and opens the link;
 * the handshake leads to the enterGame request, whose answer loads home or the tutorial on a first
 * entry and refreshes the data on a relogin. A good answer to afterEnterGame then sets IsInGame.
 * Answers to these two requests pass through OfThisConnection(), which drops those of an earlier
 * link. While the entry is closed, a log-in request is held back until Open().
 */
#include "client/net/GameEntry.h"
#include "client/assets/AssetLoader.h"
#include "client/base/DiskManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/base/TimeManager.h"
#include "client/battle/BattleManager.h"
#include "client/net/ConnectionWatch.h"
#include "client/net/GameLink.h"
#include "client/net/LumoHttpRequest.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/RequestQueue.h"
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
constexpr int Unknown = 401;            // the server's answer to whoever isn't logged in, or not any more

} // namespace

void GameEntry::RequestLogIn(const std::string& route, const std::string& body, const Callback& callback,
                             int urlType)
{
    // A closed entry keeps one request only, the latest, with copies of its arguments; Close()
    // throws it away and Open() sends it.
    if (isClosed)
    {
        early = [=, this] { RequestLogIn(route, body, callback, urlType); };
        return;
    }
    if (ConnectionWatch::IsOnLoginScene())
    {
        // An earlier one may have been answered, and be on its way in.
        connection.GetWatch().StopWaiting();
        connection.GetLink().Leave();
    }
    LumoHttpRequest::CreateHttpRequest(route, body, callback, urlType, LumoHttpRequest::Purpose::LogIn);
}

void GameEntry::Close()
{
    isClosed = true;
    early = {};
}

void GameEntry::Open()
{
    // isClosed must fall first, or the held request would only be stored again. The exchange
    // empties early before the call, so a second Open() doesn't send it twice.
    isClosed = false;
    if (const auto enter = std::exchange(early, {}))
    {
        enter();
    }
}

void GameEntry::InitPlarformInfo(const std::string& requestURL, const std::string& userID, int uid)
{
    const std::string token = Settings::GetText("server.loginToken");
    if (token.empty())
    {
        Engine::Log::Error("without server.loginToken in the settings nobody logs in without a publisher");
        return;
    }
    Engine::Log::Info("----Post----");
    const PlayerIdentity& player = connection.player;
    // One stamp serves both the signature and the body; a second call could return another time,
    // and the two would no longer belong together.
    const std::string ts = PlayerIdentity::GetTimeStap();
    const Json body = Json::Object({{"channel", player.Channel},
                                    {"uuid", player.UUID},
                                    {"uid", uid},
                                    {"userid", userID},
                                    {"zone", player.Zone},
                                    {"token", token},
                                    {"sig", player.GetSig(ts)},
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

void GameEntry::EnterGameDebugCallBack(bool ok, const Json& data)
{
    // InitSessionClient() comes last, as it reads the host and port from Connector. A failed
    // answer changes nothing here.
    if (ok)
    {
        // Of an answer without them the game server hears, and refuses: the player is told.
        PlayerIdentity& player = connection.player;
        player.UID = IntOf(data["uid"]);
        Services::player->UID = player.UID;
        player.AuthToken = data["authToken"].ToText();
        player.Connector = data["connector"];
        InitSessionClient(false);
    }
}

// Opens the link to the host and port of the log-in answer. handshakeStart, isRelogin and
// sceneOfEntry are set before Open(), so that the handshake finds them ready, and the queue hears
// of the attempt even if the link couldn't be opened.
void GameEntry::InitSessionClient(bool isAgain)
{
    UIManager::CloseTipPanel("ReConnectNetWorkPanel"); // it is being mended
    connection.GetWatch().StopWaiting();               // or what the last one has not answered would be late
    const Json& connector = connection.player.Connector;
    const std::string host = connector["host"].ToText();
    const int port = IntOf(connector["port"]);
    Engine::Log::Info(Engine::Concat("connect to ", host, ":", port));
    UIManager::ShowPanelLoadingCircle(true, LogIn);
    handshakeStart = Engine::Time::UnscaledNow();
    isRelogin = isAgain;
    // A fresh log-in lifts the mark at once; a relogin leaves it until the server answers
    // enterGame.
    if (!isAgain)
    {
        connection.GetWatch().SetReplaced(false);
    }
    sceneOfEntry = AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene;
    const bool isOpening = connection.GetLink().Open(host, port, [this] { OnHandshake(); });
    connection.GetQueue().OnConnecting();
    if (!isOpening)
    {
        connection.GetWatch().ShowLostConnection();
    }
}

void GameEntry::OnHandshake()
{
    GiveUp();
    if (connection.GetLink().IsConnected()) // else the player is being told already
    {
        EnterGame(isRelogin);
    }
}

// A start of 0 means that no handshake is awaited. One begun at 100 is late from 130 on, in
// unscaled time, so a slowed game doesn't stretch the wait.
bool GameEntry::IsLate() const
{
    constexpr double timeOut = 30; // seconds
    return handshakeStart > 0 && Engine::Time::UnscaledNow() - handshakeStart >= timeOut;
}

void GameEntry::GiveUp()
{
    handshakeStart = 0;
    UIManager::HidePanelLoadingCircle(LogIn);
}

// True while the handshake is awaited or the home scene loads for the current link. A routine left
// over from link 4 doesn't count once 5 is open.
bool GameEntry::IsOnTheWay() const
{
    return handshakeStart > 0 || comingHome == connection.GetLink().GetNumber();
}

// Takes the link's number when the request is made and passes the answer on only if it is still
// the current one. Callbacks given to it may hold a plain this, as self is tested before they run.
GameEntry::Callback GameEntry::OfThisConnection(Callback answered)
{
    return [self = Engine::Ref(this), number = connection.GetLink().GetNumber(),
            answered = std::move(answered)](bool ok, const Json& data)
    {
        if (self && self->connection.GetLink().GetNumber() == number)
        {
            answered(ok, data);
        }
    };
}

// IsInGame falls here and rises again only with the answer to afterEnterGame. isRequesting is
// cleared before the request is handed over, so that a mark left by the earlier link doesn't stay.
void GameEntry::EnterGame(bool isAgain)
{
    const PlayerIdentity& player = connection.player;
    const Json body = Json::Object({{"uid", player.UID},
                                    {"uuid", player.UUID},
                                    {"zone", player.Zone},
                                    {"channel", player.Channel},
                                    {"token", player.AuthToken},
                                    {"clientVer", Engine::Application::version},
                                    {"assetsVer", ContentVersion::Resources},
                                    {"configureVer", connection.version.config},
                                    {"relogin", isAgain ? 0 : 1}}); // as the server has it
    isRelogin = isAgain;
    connection.IsInGame = false;
    connection.GetQueue().isRequesting = false;
    const auto entered =
        OfThisConnection([this](bool ok, const Json& data) { HandleEnterGameCallBack(ok, data); });
    connection.GetQueue().DoRequestJob({"connector.playerHandler.enterGame", body, entered}, false);
}

void GameEntry::HandleEnterGameCallBack(bool ok, const Json& data)
{
    auto& bus = NotificationCenter::GetInstance();
    auto& scripts = CoreBindLua::GetInstance();
    // An accepted entry clears the mark and code 401 sets it; after any other failure it stays as
    // it was.
    if (ok || data["code"] == Json(Unknown))
    {
        connection.GetWatch().SetReplaced(!ok);
    }
    if (!ok || !data.IsObject())
    {
        if (isRelogin) // or the game would stay on, with a queue that never moves
        {
            connection.GetWatch().ShowLostConnection();
        }
        else if (ok) // nobody has told the player yet
        {
            UIManager::ShowTipPanel("RequestErrorPanel", {Engine::ToValue(0), Engine::ToValue("")});
        }
        return;
    }
    if (isRelogin)
    {
        // The data is updated before the events, so that their listeners read the new state.
        DataCenterManager::GetInstance().UpdateGameData(data);
        bus.Announce(Events::REFRESH_HEADER_ASSETS); // he may have been paid meanwhile
        bus.Announce(Events::LUA_EVENT_REENTER_GAME);
        AfterEnterGame(true);
    }
    else
    {
        DataCenterManager::GetInstance().InitGameData(data);
        bus.Announce(Events::LUA_EVENT_ENTER_GAME);
        scripts.InitGuideFunc.Try();
        if (scripts.IsInFirstBattleGuide())
        {
            WaitForLoadGuideScene();
        }
        else
        {
            // Only starts the loading: ReportEntry() below doesn't wait for home, and the routine
            // calls AfterEnterGame() itself at its end.
            connection.StartRoutine(WaitForLoadMainScene());
        }
    }
    ReportEntry();
}

// Needs the user data that came with enterGame, so it runs after InitGameData() or
// UpdateGameData(). The statistic goes out only on the day's first log-in, and only if a download
// count was found on disk.
void GameEntry::ReportEntry()
{
    auto& data = DataCenterManager::GetInstance();
    LMCrashReportController::ConfigDefault(connection.player.Channel, Engine::Application::version,
                                           Engine::ToText(connection.player.UID), 0);
    const Json downloads = DiskManager::ReadAvatarDataFromDisk("todayDownloadCount");
    if (data.GetUserDataByKey("today_first_login") == Json(1) && !downloads.IsNull())
    {
        const Json statistics = Json::Object({{"40004", IntOf(downloads)}});
        connection.Notify("connector.playerHandler.customStatistic",
                          Json::Object({{"statistics", statistics}}));
    }
    data.UpdateUserDataByKey("userEnterGameStamp", Services::timeManager->EnterGameTimeStap);
    TavAux::DeviceStatusMonitor::GetInstance().OnAndroidDeviceBackButtonStateSet();
}

/// The tutorial begins with a battle of its own, in place of the home scene.
void GameEntry::WaitForLoadGuideScene()
{
    const auto answered = OfThisConnection(
        [this](bool ok, const Json&)
        {
            if (!ok)
            {
                connection.GetWatch().ShowLostConnection();
                return;
            }
            connection.IsInGame = true;
            // The second test leaves a player alone who is already in another scene.
            if (!CoreBindLua::GetInstance().StartFirstBattleGuideFunc.Try() &&
                ConnectionWatch::IsOnLoginScene())
            {
                AsyncLoadSceneManager::GetInstance().AsyncLoadScene(MainScene); // he would stay there
            }
        });
    connection.GetQueue().DoRequestJob({"connector.playerHandler.afterEnterGame", {}, answered}, false);
}

Engine::Routine GameEntry::WaitForLoadMainScene()
{
    const GameLink& link = connection.GetLink();
    const int number = link.GetNumber();
    comingHome = number;
    auto& scenes = AsyncLoadSceneManager::GetInstance();
    // The server may open a battle at any time: home then gives way to its scene.
    const auto isAwaited = [&scenes, scene = sceneOfEntry] { return scenes.CurrentAsyncLoadScene == scene; };
    if (isAwaited())
    {
        UIManager::ClearCameraUI(false);
        const auto loading = AssetLoader::LoadSceneAsync(MainScene);
        loading->allowActivation = false;
        // Progress is asked each frame: at 0.85 activation is held back, from 0.9 on it is
        // allowed, and a scene asked for meanwhile ends the loop.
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
            // The last pass may have allowed activation already; without this, home could still
            // take the other scene's place.
            loading->allowActivation = false;
        }
    }
    // If the routine of a newer link has put its number there, it is kept; clearing it would make
    // IsOnTheWay() false while home still loads.
    comingHome = comingHome == number ? 0 : comingHome;
    if (number == link.GetNumber() && link.IsConnected()) // else there is a new one, or a question
    {
        // Called even if a battle took home's place, since IsInGame waits for the answer.
        AfterEnterGame(false);
    }
}

// Until a good answer comes IsInGame stays false, and a failure is left to the watch. The assets
// and the notifications are set up without waiting for the answer.
void GameEntry::AfterEnterGame(bool isAgain)
{
    const auto answered = OfThisConnection(
        [this, isAgain](bool ok, const Json& data)
        {
            if (!ok)
            {
                connection.GetWatch().ShowLostConnection();
                return;
            }
            connection.IsInGame = true;
            Services::audio->PlayBgMusic();
            if (!ServerBattleUDPClient::GetInstance().HasLink()) // else the player is in that battle already
            {
                Services::serverBattleManager->GetUnfinished().CheckLastBattleState(IntOf(data["roomId"]),
                                                                                    isAgain);
            }
        });
    connection.GetQueue().DoRequestJob({"connector.playerHandler.afterEnterGame", {}, answered}, false);
    TavRender::LumoMaterialConsole::LoadAssets();
    CoreBindLua::GetInstance().LocalNotificationInit.Try(0);
}

} // namespace Client
