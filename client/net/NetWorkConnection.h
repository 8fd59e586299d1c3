#pragma once

#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

class CheckUpdatePanel;
class SessionClient;
enum class NetWorkState;

/// The one way to the game server: the version check, the log-in, and then every request, one at a time.
///
/// Sources go by theme: StartUpRoad, EnteringGame, RequestQueue, ReplyMerge, PauseAndLogout.
class NetWorkConnection : public Engine::Component
{
    DESCRIBED;

public:
    using Json = Engine::Json;
    using Callback = std::function<void(bool ok, Json data)>;

    struct RequestData
    {
        std::string route;
        Json data; // gets the member "transId" when it is sent
        Callback action;
    };

    // Requests.
    /// In turn: each leaves once the one before it is answered and handled, and the game is entered. The
    /// callback hears (true, "data") or (false, the whole reply), after the reply was merged into the
    /// player's data.
    void Request(const std::string& route, const Json& data = {}, Callback action = {},
                 bool isShowTips = true);
    /// At once, and without an answer. Lost while there is no connection.
    void Notify(const std::string& route, const Json& data = {});
    void CheckRequestQueue();
    /// `needDequeue`: it is the queue's first. Others pass the queue by.
    void DoRequestJob(const RequestData& request, bool needDequeue);
    /// A long answer is arriving, however slowly: nobody gives it up meanwhile.
    bool IsReceiving() const;
    /// Gives up the request that is under way. It stays in the queue and is sent again.
    void RequestTimeOut();
    /// Whether the reply counts; if not, the player is told why.
    bool CheckRequestCallBackState(const Json& reply, int transId);

    // The gateway, over HTTPS. See LumoHttpRequest.
    void HttpRequest(const std::string& route, const std::string& body, const Callback& callback,
                     int urlType);
    void HttpPostData(const std::string& route, const std::string& fileKeyName, const std::string& filePath,
                      const std::vector<std::pair<std::string, std::string>>& fields,
                      const Callback& callback, int urlType);

    // From the log-in scene's opening to the scripts.
    void SwitchNetWork();
    void ConfigNetworkURL();
    void InitGameNetWork();
    void InitNetData();
    /// The version check; also after a repair, when nothing of what was downloaded is left.
    void InitGame();
    void InitGameCallBack(bool ok, const Json& data);
    /// False for a host that is none, and after too many of them.
    bool RedirectGateWayURL(const std::string& host);
    void ArrangementZonesInfo(const Json& zones);
    /// "1.10.0" as numbers. What is no number counts as 0.
    static std::vector<int> ParseClientVersion(const std::string& version);
    bool CheckCanUpdateResources() const;
    void CheckMinClientVersion();
    /// The answer is there; testers first choose from the packages that it has for them.
    void EndVersionCheck();

    // The log-in, and into the game.
    /// Asks the gateway who the player is. Only the newest log-in counts, and none after a log-out.
    void RequestLogIn(const std::string& route, const std::string& body, const Callback& callback,
                      int urlType);
    /// Without a publisher: for developers, with the token that the settings hold.
    void InitPlarformInfo(const std::string& requestURL, const std::string& userID, int uid);
    void EnterGameDebugCallBack(bool ok, const Json& data);
    /// Opens a new connection to `Connector` and enters the game. Again, it refreshes the player's data and
    /// leaves the scene alone.
    void InitSessionClient(bool isRelogin);
    void EnterGame(bool isRelogin);
    SessionClient* GetSessionClient() const { return _sessionClient.get(); }

    // The way back.
    void ReConnectNetWork();
    void DisConnectNetWork();
    void LogoutGame();
    /// The transporter says how the connection stands.
    void OnNetWorkStateChanged(NetWorkState state);

    /// Forms of the six addresses below, in their order; "{0}" stands for the gateway's host.
    static inline std::vector<std::string> NETWORK_URL{
        "https://{0}:3001/", "https://{0}:3001/get_configure/", "https://{0}:3001/get_locale/", "{0}",
        "https://{0}:3021/", "https://{0}:3001/get_avatar/"};
    static inline std::string HTTP_URL;
    static inline std::string CONFIG_URL;
    static inline std::string LOCALE_URL;
    static inline std::string GATE_WAY_URL; // the bare host
    static inline std::string HTTP_ACCOUNT_URL;
    static inline std::string AVATAR_URL;
    /// The settings' hosts. The game goes to the first one, "server.gateway"; testers' scripts may choose.
    static inline std::string GATE_WAY_URL_PUBLIC_TW, GATE_WAY_URL_DEBUG, GATE_WAY_URL_TEST,
        GATE_WAY_URL_VERSIONREVIEW, GATE_WAY_URL_PUBLIC_TEST, GATE_WAY_URL_PUBLIC_PREVIEW,
        GATE_WAY_URL_PUBLIC_TAPTAP;

    // Who the player is to the server.
    std::string Channel;
    std::string UUID; // the device's
    std::string UserId;
    std::string Token;
    int Zone = 0;
    std::string AuthToken;
    int UID = 0;
    Json Connector; // "host" and "port" of the game connection
    static std::string GetTimeStap();
    std::string GetSig(const std::string& timeStamp) const;

    // What the version check has told.
    Json _addonList, _updateList, PatchUrl, VeideoLink, _updateDesc, _textureURL, _clientUpdateURL,
        _configures, _configureSizes, _joinQQZoneInfo, Announcement, _testList;
    std::string _minClientVersion, _localeVersion, _configVersion;
    int Recommend_Server_Count = 1;         // the newest, which stand last
    std::map<int, std::vector<Json>> Zones; // by region
    std::map<int, Json> RecommendZones;     // by id

    /// From the end of each entry into the game to the start of the next.
    bool IsInGame = false;
    bool StaticConfigLoaded = false;
    /// Shown again by the next version check.
    Engine::Ref<Engine::Node> CheckUpdatePanel;
    float GameInBackendDuration = 0; // seconds of the last stay in the background

private:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnApplicationPause(bool isPaused) override;
    void OnApplicationQuit() override;

    /// A request that went out. One that was given up goes out again, and then has two of these.
    struct Sent
    {
        std::shared_ptr<RequestData> request;
        int transId = 0;
        bool isQueued = false;
        double time = 0;
        int connection = 0;
        bool isGivenUp = false;
    };

    void Send(std::shared_ptr<RequestData> request, bool isQueued);
    void OnReply(int transId, const Json& reply);
    void GiveUpLateRequests();
    void StopWaiting();
    void ShowRequestError(const Json& reply);

    static void ClearPersistentData();
    void UseGateWay(const std::string& host);
    void InstallDelivered();
    void CheckLocale();
    void DownloadLocale();
    void ShowCheckUpdatePanel();
    void StartGame();

    void OnHandshake(int connection);
    void HandleEnterGameCallBack(bool ok, const Json& data);
    void ReportEntry();
    void WaitForLoadGuideScene();
    Engine::Routine WaitForLoadMainScene();
    void AfterEnterGame(bool isRelogin);
    void EndSession();
    void LeaveSession();
    void WatchConnection(bool isWatched);
    static void TellLost(const Engine::Ref<NetWorkConnection>& self, int connection, NetWorkState state);
    void ShowLostConnection();
    bool IsStranded() const;
    void KeepAsking();
    static bool IsOnLoginScene();

    std::deque<std::shared_ptr<RequestData>> _queueRD; // the one under way stays first until it is answered
    std::map<int, Sent> sent;                          // by transId
    int _transId = 0;
    bool _isRequseting = false;

    static inline std::shared_ptr<SessionClient> _sessionClient;
    int connection = 0;        // the number of the present one
    double handshakeStart = 0; // 0: none is waited for
    bool _isRelogin = false;
    std::string sceneOfEntry; // where the player has logged in
    int comingHome = 0;       // the connection whose player sees the home scene next
    bool isInBackground = false;
    double nextQuestion = 0;
    int redirections = 0;
    double _gameToBackendTimeStap = 0;
};

} // namespace Client
