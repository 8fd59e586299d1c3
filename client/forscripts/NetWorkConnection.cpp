/*
 * Presents the networking code to scripts as one component, NetWorkConnection, although the work
 * is spread over several objects. Calls are passed on to the start-up road, the game entry, the
 * request queue and the connection watch, which the connection hands out through its getters,
 * while HTTP calls go to static functions of LumoHttpRequest. Player identity and the version
 * check's results are bound straight to fields inside the connection, so scripts and C++ work on
 * the same state. The bindings run roughly in the order of use: addresses, identity, requests,
 * start-up, version data, log-in.
 */
#include "client/net/NetWorkConnection.h"
#include "client/base/Language.h"
#include "client/base/Settings.h"
#include "client/net/ConnectionWatch.h"
#include "client/net/GameEntry.h"
#include "client/net/GameLink.h"
#include "client/net/LumoHttpRequest.h"
#include "client/net/RequestQueue.h"
#include "client/net/session/SessionClient.h"
#include "client/net/StartUpRoad.h"
#include "client/script/Parts.h"
#include "client/update/LocalStart.h"
#include "engine/io/Digest.h"
#include "engine/scene/Node.h"

namespace
{

using Client::ConnectionWatch;
using Client::GameEntry;
using Client::LumoHttpRequest;
using Client::NetWorkConnection;
using Client::NetWorkState;
using Client::RequestQueue;
using Client::StartUpRoad;
using Engine::Json;

// The member name serves both as the script name and as the C++ target, so renaming a StartUpRoad
// method bound this way also renames it for scripts. Passed fetches the road through GetRoad and
// calls the method on it; the three macros below do the same for their own getters.
#define ROAD(NAME) Method(#NAME, &Passed<Self, &Self::GetRoad, &StartUpRoad::NAME>::Call)
#define ENTRY(NAME) Method(#NAME, &Passed<Self, &Self::GetEntry, &GameEntry::NAME>::Call)
#define QUEUE(NAME) Method(#NAME, &Passed<Self, &Self::GetQueue, &RequestQueue::NAME>::Call)
#define WATCH(NAME) Method(#NAME, &Passed<Self, &Self::GetWatch, &ConnectionWatch::NAME>::Call)

/// The delivered texts and tables take their places in one step, and then the road goes on.
void Install(NetWorkConnection&)
{
    // The content is chosen by the current locale, so a script that sets Locale has to do so
    // before calling this. A false result becomes an exception, which keeps the start-up from
    // going on without its texts and tables.
    if (!Client::LocalStart::InstallContent(Client::Language::locale))
    {
        throw std::runtime_error("what the game was delivered with could not be put into the data folder");
    }
}

// Checks for a session before starting the loading routine. Without a client on the link it throws
// at once, in the script's own call, and no routine is started.
void LoadMainScene(NetWorkConnection& connection)
{
    if (connection.GetLink().GetClient() == nullptr)
    {
        throw std::logic_error("there is no session with the game server: nobody has logged in");
    }
    // The routine comes from the game entry but is started on the connection component.
    connection.StartRoutine(connection.GetEntry().WaitForLoadMainScene());
}

} // namespace

// The description is empty: scripts can receive a session client, for instance from
// GetSessionClient, and pass it on, but find no members of its own here.
DESCRIBE(Client::SessionClient, Engine::Object) {}

DESCRIBE_ENUM(Client::NetWorkState, CLOSED, CONNECTING, CONNECTED, DISCONNECTED, TIMEOUT, ERROR)

DESCRIBE(Client::LumoHttpRequest::RequestState)
{
    // With a default constructor and writable fields scripts can build a request state themselves,
    // in the form that CheckHttpCallBackState takes further down.
    Constructor<>();
    Field("Route", &Self::Route);
    Field("RequestInfoUnEncrytion", &Self::RequestInfoUnEncrytion);
    Field("URLType", &Self::URLType);
    // The script name has a capital letter where the C++ member has none.
    Field("Callback", &Self::callback);
}

// The type belongs to RequestQueue in C++, but scripts know it as nested in NetWorkConnection, so
// the name is given by hand.
DESCRIBE_AS(Client::RequestQueue::RequestData, "Client::NetWorkConnection::RequestData")
{
    Constructor<>();
    Field("route", &Self::route);
    Field("data", &Self::data);
    Field("action", &Self::action);
}

DESCRIBE(Client::NetWorkConnection, Engine::Component)
{
    Static("HTTP_URL", &Self::HTTP_URL);
    Static("CONFIG_URL", &Self::CONFIG_URL);
    Static("LOCALE_URL", &Self::LOCALE_URL);
    Static("HasServer", &Client::Settings::HasServer);
    Static("GATE_WAY_URL", &Self::GATE_WAY_URL);
    Static("NETWORK_URL", &Self::NETWORK_URL);
    Static("GATE_WAY_URL_PUBLIC_TW", &Self::GATE_WAY_URL_PUBLIC_TW);
    Static("GATE_WAY_URL_DEBUG", &Self::GATE_WAY_URL_DEBUG);
    Static("GATE_WAY_URL_TEST", &Self::GATE_WAY_URL_TEST);
    Static("GATE_WAY_URL_VERSIONREVIEW", &Self::GATE_WAY_URL_VERSIONREVIEW);
    Static("GATE_WAY_URL_PUBLIC_TEST", &Self::GATE_WAY_URL_PUBLIC_TEST);
    Static("GATE_WAY_URL_PUBLIC_PREVIEW", &Self::GATE_WAY_URL_PUBLIC_PREVIEW);
    Static("GATE_WAY_URL_PUBLIC_TAPTAP", &Self::GATE_WAY_URL_PUBLIC_TAPTAP);
    Static("HTTP_ACCOUNT_URL", &Self::HTTP_ACCOUNT_URL);
    Static("AVATAR_URL", &Self::AVATAR_URL);

    // Who the player is.
    Property(
        "Locale", +[](Self&) { return Client::Language::locale; },
        +[](Self&, const std::string& name) { Client::Language::locale = name; });
    // The second argument is a path that starts at the connection, so these entries reach into its
    // player member; further down the same macro also goes through getters such as GetQueue().
    KEPT("Channel", player.Channel);
    KEPT("UUID", player.UUID);
    KEPT("UserId", player.UserId);
    KEPT("Token", player.Token);
    KEPT("Zone", player.Zone);
    KEPT("AuthToken", player.AuthToken);
    KEPT("UID", player.UID);
    KEPT("Connector", player.Connector);
    // The value is the text "1", not a number.
    Constant("AppId", "1");
    Static("MD5Encryption", &Engine::Md5);
    StaticProperty("TimeStap", &Client::PlayerIdentity::GetTimeStap);
    // The signature is worked out anew at each read from the time stamp of that moment, so two
    // reads may differ. There is no setter.
    Property(
        "Sig", +[](Self& self) { return self.player.GetSig(Client::PlayerIdentity::GetTimeStap()); });
    Field("IsInGame", &Self::IsInGame);
    Field("StaticConfigLoaded", &Self::StaticConfigLoaded);
    Field("GameInBackendDuration", &Self::GameInBackendDuration);

    // Requests.
    Method(
        "Request", +[](Self& self, const std::string& route) { self.Request(route); });
    // Request is registered four times under one name, and the arguments decide: a route alone, a
    // route with data, the full C++ form, and that form with a trailing bool. The short forms
    // leave the missing values to the C++ defaults or overloads.
    Method(
        "Request",
        +[](Self& self, const std::string& route, const Json& data) { self.Request(route, data); });
    Method("Request", &Self::Request);
    // The bool is accepted so that calls with four arguments still find a match; its value is
    // dropped.
    Method(
        "Request", +[](Self& self, const std::string& route, const Json& data, const Self::Callback& action,
                       bool) { self.Request(route, data, action); });
    Method(
        "Notify", +[](Self& self, const std::string& route) { self.Notify(route); });
    Method("Notify", &Self::Notify);
    // Gives scripts a view of the waiting requests by way of a getter only; the list cannot be
    // replaced through this name.
    Property(
        "_queueRD", +[](Self& self) { return self.GetQueue().GetWaiting(); });
    KEPT("_transId", GetQueue().lastTransId);
    // The spelling of the binding name is part of what scripts look up, so correcting it here
    // alone would break them.
    KEPT("_isRequseting", GetQueue().isRequesting);
    QUEUE(CheckRequestQueue);
    QUEUE(DoRequestJob);
    QUEUE(CheckRequestCallBackState);
    WATCH(RequestTimeOut);
    // Scripts pass the reply first and the request second, while the C++ function takes them the
    // other way round.
    Method(
        "CheckHttpCallBackState", +[](Self&, const Json& reply, const LumoHttpRequest::RequestState& request)
                                  { return LumoHttpRequest::CheckHttpCallBackState(request, reply); });
    // The connection itself plays no part; the call goes to a static function, and only the
    // callback leads back to the script.
    Method(
        "HttpRequest",
        +[](Self&, const std::string& route, const std::string& body, const Self::Callback& callback,
            int urlType) { LumoHttpRequest::CreateHttpRequest(route, body, callback, urlType); });
    // The script order has the callback before urlType and after the form fields, and is passed on
    // unchanged.
    Method(
        "HttpPostData",
        +[](Self&, const std::string& route, const std::string& fileKeyName, const std::string& filePath,
            const LumoHttpRequest::Fields& fields, const Self::Callback& callback, int urlType)
        { LumoHttpRequest::HttpPostData(route, fileKeyName, filePath, fields, callback, urlType); });

    // From the log-in scene's opening to the scripts.
    ROAD(SwitchNetWork);
    ROAD(ConfigNetworkURL);
    ROAD(InitGameNetWork);
    ROAD(InitNetData);
    Method(
        "ClearPersistentData", +[](Self&) { StartUpRoad::ClearPersistentData(); });
    // Both names lead to the same Install, because texts and tables are put in place in one step.
    // A script that calls both runs the whole installation twice.
    Method("CopyLanguageToPersistentPath", &Install);
    Method("ExtractStaticConfigs", &Install);
    // Written out by hand because the script name differs from the C++ name InstallDelivered,
    // which ROAD would have used for both.
    Method("CheckStaticConfigAndLocalState",
           &Passed<Self, &Self::GetRoad, &StartUpRoad::InstallDelivered>::Call);
    ROAD(CheckLocale);
    ROAD(InitGame);
    ROAD(InitGameCallBack);
    ROAD(RedirectGateWayURL);
    ROAD(CheckMinClientVersion);
    KEPT("CheckUpdatePanel", GetRoad().checkUpdatePanel);

    // What the version check has told.
    KEPT("_addonList", version.addons);
    // From here on many script names differ from the C++ members behind them: _updateList is
    // version.updates and _clientUpdateURL is version.clientAddress. Look up the member by the
    // second argument, not by the script name.
    KEPT("_updateList", version.updates);
    KEPT("PatchUrl", version.patchAddress);
    KEPT("VeideoLink", version.videoLink);
    KEPT("_updateDesc", version.news);
    KEPT("_textureURL", version.pictures);
    KEPT("_clientUpdateURL", version.clientAddress);
    KEPT("_configures", version.tables);
    KEPT("_configureSizes", version.tableSizes);
    KEPT("_joinQQZoneInfo", version.groups);
    KEPT("Announcement", version.announcement);
    KEPT("_minClientVersion", version.leastClient);
    KEPT("_localeVersion", version.locale);
    KEPT("_configVersion", version.config);
    KEPT("Recommend_Server_Count", version.recommendedCount);
    KEPT_LIST("Zones", version.zones);
    KEPT_LIST("RecommendZones", version.recommendedZones);
    // Hands the zone data to the version object, which also holds the Zones and RecommendZones
    // lists bound above.
    Method(
        "ArrangementZonesInfo", +[](Self& self, const Json& zones) { self.version.ArrangeZones(zones); });
    Method(
        "CheckCanUpdateResources", +[](Self& self) { return self.version.IsNewEnough(); });
    Static("ParseClientVersion", &Client::VersionAnswer::ParseClientVersion);

    // The log-in, into the game, and out of it.
    ENTRY(RequestLogIn);
    ENTRY(InitPlarformInfo);
    ENTRY(EnterGameDebugCallBack);
    ENTRY(InitSessionClient);
    ENTRY(EnterGame);
    ENTRY(HandleEnterGameCallBack);
    ENTRY(WaitForLoadGuideScene);
    // Bound to the local function instead of through ENTRY, so that scripts get the session check
    // and the routine is started for them.
    Method("WaitForLoadMainScene", &LoadMainScene);
    ENTRY(AfterEnterGame);
    KEPT("_isRelogin", GetEntry().isRelogin);
    // Gives null as long as nobody has logged in, the same condition that LoadMainScene tests.
    Method(
        "GetSessionClient", +[](Self& self) { return self.GetLink().GetClient(); });
    // Lets a script report a state to the link by hand, through the link's own Tell.
    Method(
        "OnNetWorkStateChanged", +[](Self& self, NetWorkState state) { self.GetLink().Tell(state); });
    Method("ReConnectNetWork", &Self::ReConnectNetWork);
    Method(
        "DisConnectNetWork", +[](Self& self) { self.GetLink().Disconnect(); });
    Method("LogoutGame", &Self::LogoutGame);
}
