#include "client/net/NetWorkConnection.h"
#include "client/base/Language.h"
#include "client/base/Settings.h"
#include "client/net/LumoHttpRequest.h"
#include "client/net/session/SessionClient.h"
#include "client/update/LocalStart.h"
#include "engine/core/Describe.h"
#include "engine/io/Digest.h"
#include "engine/scene/Node.h"

namespace Client
{

void NetWorkConnection::OnFrame()
{
    GiveUpLateRequests();
    KeepAsking();
}

void NetWorkConnection::OnApplicationQuit()
{
    DisConnectNetWork();
}

void NetWorkConnection::OnDestroyed()
{
    _sessionClient.reset();
}

void NetWorkConnection::HttpRequest(const std::string& route, const std::string& body,
                                    const Callback& callback, int urlType)
{
    LumoHttpRequest::CreateHttpRequest(route, body, callback, urlType);
}

void NetWorkConnection::HttpPostData(const std::string& route, const std::string& fileKeyName,
                                     const std::string& filePath,
                                     const std::vector<std::pair<std::string, std::string>>& fields,
                                     const Callback& callback, int urlType)
{
    LumoHttpRequest::HttpPostData(route, fileKeyName, filePath, fields, callback, urlType);
}

} // namespace Client

DESCRIBE(Client::SessionClient, Engine::Object) {}

DESCRIBE_ENUM(Client::NetWorkState, CLOSED, CONNECTING, CONNECTED, DISCONNECTED, TIMEOUT, ERROR)

DESCRIBE(Client::LumoHttpRequest::RequestState)
{
    Constructor<>();
    Field("Route", &Self::Route);
    Field("RequestInfoUnEncrytion", &Self::RequestInfoUnEncrytion);
    Field("URLType", &Self::URLType);
    Field("Callback", &Self::callback);
}

DESCRIBE(Client::NetWorkConnection::RequestData)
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

    Property(
        "Locale", +[](Self&) { return Client::Language::locale; },
        +[](Self&, const std::string& name) { Client::Language::locale = name; });
    Field("Channel", &Self::Channel);
    Field("UUID", &Self::UUID);
    Field("UserId", &Self::UserId);
    Field("Token", &Self::Token);
    Field("Zone", &Self::Zone);
    Field("AuthToken", &Self::AuthToken);
    Field("UID", &Self::UID);
    Field("Connector", &Self::Connector);
    Constant("AppId", "1");
    Static("MD5Encryption", &Engine::Md5);
    StaticProperty("TimeStap", &Self::GetTimeStap);
    Property(
        "Sig", +[](Self& self) { return self.GetSig(Self::GetTimeStap()); });

    Field("PatchUrl", &Self::PatchUrl);
    Field("VeideoLink", &Self::VeideoLink);
    Field("Announcement", &Self::Announcement);
    Field("Zones", &Self::Zones);
    Field("Recommend_Server_Count", &Self::Recommend_Server_Count);
    Field("RecommendZones", &Self::RecommendZones);
    Field("IsInGame", &Self::IsInGame);
    Field("StaticConfigLoaded", &Self::StaticConfigLoaded);
    Field("CheckUpdatePanel", &Self::CheckUpdatePanel);
    Field("GameInBackendDuration", &Self::GameInBackendDuration);

    Method(
        "Request", +[](Self& self, const std::string& route) { self.Request(route); });
    Method(
        "Request",
        +[](Self& self, const std::string& route, const Engine::Json& data) { self.Request(route, data); });
    Method(
        "Request", +[](Self& self, const std::string& route, const Engine::Json& data,
                       const Self::Callback& action) { self.Request(route, data, action); });
    Method("Request", &Self::Request);
    Method(
        "Notify", +[](Self& self, const std::string& route) { self.Notify(route); });
    Method("Notify", &Self::Notify);
    Property(
        "_queueRD",
        +[](Self& self)
        {
            std::vector<Self::RequestData> waiting;
            std::ranges::transform(self._queueRD, std::back_inserter(waiting),
                                   [](const auto& request) { return *request; });
            return waiting;
        });
    Field("_transId", &Self::_transId);
    Field("_isRequseting", &Self::_isRequseting);
    Field("_isRelogin", &Self::_isRelogin);
    Method("CheckRequestQueue", &Self::CheckRequestQueue);
    Method("DoRequestJob", &Self::DoRequestJob);
    Method("RequestTimeOut", &Self::RequestTimeOut);
    Method("CheckRequestCallBackState", &Self::CheckRequestCallBackState);
    Method(
        "CheckHttpCallBackState",
        +[](Self&, const Engine::Json& reply, const Client::LumoHttpRequest::RequestState& request)
        { return Client::LumoHttpRequest::CheckHttpCallBackState(request, reply); });
    Method("GetSessionClient", &Self::GetSessionClient);
    Method("OnNetWorkStateChanged", &Self::OnNetWorkStateChanged);
    Method("HttpRequest", &Self::HttpRequest);
    Method("HttpPostData", &Self::HttpPostData);

    Method("SwitchNetWork", &Self::SwitchNetWork);
    Method("ConfigNetworkURL", &Self::ConfigNetworkURL);
    Method("InitGameNetWork", &Self::InitGameNetWork);
    Method("InitGame", &Self::InitGame);
    Method(
        "ClearPersistentData", +[](Self&) { Self::ClearPersistentData(); });
    Method("InitNetData", &Self::InitNetData);
    // The delivered texts and tables take their places in one step, and then the road goes on.
    const auto install = +[](Self&)
    {
        if (!Client::LocalStart::InstallContent(Client::Language::locale))
        {
            throw std::runtime_error(
                "what the game was delivered with could not be put into the data folder");
        }
    };
    Method("CopyLanguageToPersistentPath", install);
    Method("ExtractStaticConfigs", install);
    Method("CheckStaticConfigAndLocalState", &Self::InstallDelivered);
    Method("CheckCanUpdateResources", &Self::CheckCanUpdateResources);
    Method("RequestLogIn", &Self::RequestLogIn);
    Method("InitPlarformInfo", &Self::InitPlarformInfo);
    Method("EnterGameDebugCallBack", &Self::EnterGameDebugCallBack);
    Method("InitSessionClient", &Self::InitSessionClient);
    Method("EnterGame", &Self::EnterGame);
    Method("ReConnectNetWork", &Self::ReConnectNetWork);
    Method("DisConnectNetWork", &Self::DisConnectNetWork);
    Method("LogoutGame", &Self::LogoutGame);
    // What the version check has told.
    Field("_addonList", &Self::_addonList);
    Field("_updateList", &Self::_updateList);
    Field("_updateDesc", &Self::_updateDesc);
    Field("_textureURL", &Self::_textureURL);
    Field("_clientUpdateURL", &Self::_clientUpdateURL);
    Field("_configures", &Self::_configures);
    Field("_configureSizes", &Self::_configureSizes);
    Field("_joinQQZoneInfo", &Self::_joinQQZoneInfo);
    Field("_minClientVersion", &Self::_minClientVersion);
    Field("_localeVersion", &Self::_localeVersion);
    Field("_configVersion", &Self::_configVersion);
    Method("InitGameCallBack", &Self::InitGameCallBack);
    Method("RedirectGateWayURL", &Self::RedirectGateWayURL);
    Method("ArrangementZonesInfo", &Self::ArrangementZonesInfo);
    Static("ParseClientVersion", &Self::ParseClientVersion);
    Method("CheckMinClientVersion", &Self::CheckMinClientVersion);
    Method("CheckLocale", &Self::CheckLocale);
    Method("HandleEnterGameCallBack", &Self::HandleEnterGameCallBack);
    Method("WaitForLoadGuideScene", &Self::WaitForLoadGuideScene);
    Method(
        "WaitForLoadMainScene",
        +[](Self& self)
        {
            if (!self._sessionClient)
            {
                throw std::logic_error("there is no session with the game server: nobody has logged in");
            }
            self.StartRoutine(self.WaitForLoadMainScene());
        });
    Method("AfterEnterGame", &Self::AfterEnterGame);
}
