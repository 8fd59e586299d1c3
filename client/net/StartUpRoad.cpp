#include "client/assets/BuiltInContent.h"
#include "client/base/DiskManager.h"
#include "client/base/Language.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/ServerNotes.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/base/TimeManager.h"
#include "client/config/ClientBuildingConfigs.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/RegionTextLoader.h"
#include "client/net/LumoHttpRequest.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/SecurityAgent.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/publisher/ChannelManager.h"
#include "client/publisher/GameChannels.h"
#include "client/records/StaticConfigManager.h"
#include "client/script/CoreBindLua.h"
#include "client/services/Audio.h"
#include "client/services/LMUtilities.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "client/ui/panels/CheckUpdatePanel.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/AddonManager.h"
#include "client/update/ClientRepair.h"
#include "client/update/LocalStart.h"
#include "client/update/UpdateManager.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/io/Digest.h"
#include "engine/net/Http.h"
#include "engine/scene/Node.h"
#include "engine/scene/World.h"

namespace Client
{

using Engine::Json;
using LumoplayChannel::GameChannels;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

constexpr const char* IsLocaleComplete = "isLanguageDownLoaded";

void AskToRetry(std::function<void()> retry, const char* problem = "ui_reconnect_network")
{
    const auto& texts = DescriptionFormatter::GetInstance();
    UIManager::Ask({.text = texts.DescFormat(problem),
                    .confirm = std::move(retry),
                    .confirmLabel = texts.DescFormat("ui_button_retry"),
                    .hasOneButton = true});
}

/// Puts what the program came with into the data folder and goes on, as soon as there is room for it.
void InstallContent(const std::string& locale, const std::function<void()>& goOn)
{
    bool isInstalled = false;
    const auto install = [&]
    {
        isInstalled = LocalStart::InstallContent(locale);
        BuiltInContent::InstallWorkspace(); // before the maps of patches, which know better
    };
    if (Engine::Guard("the delivered content", install) && isInstalled)
    {
        goOn();
        return;
    }
    // The player's texts may be among what is missing.
    (void)RegionTextLoader::GetInstance().LoadFile(Engine::Application::builtInFolder / "Configs" /
                                                   (locale + DiskManager::BinaryEnding));
    AskToRetry([=] { InstallContent(locale, goOn); }, "ui_update_noRoom");
}

} // namespace

void NetWorkConnection::SwitchNetWork()
{
    ClearPersistentData();
    if (auto* updates = Engine::Node::FindComponent<UpdateManager>())
    {
        updates->ConfigClientResVersion(); // the log-in screen tells it, whatever comes of the connection
    }
    Services::audio->PlayBgMusic();
    ConfigNetworkURL();
    InitGameNetWork();
    TavAux::DeviceStatusMonitor::GetInstance().Init(GATE_WAY_URL);
}

/// What another version of the program has downloaded may not fit this one.
void NetWorkConnection::ClearPersistentData()
{
    if (!DiskManager::IsTempDataReadable())
    {
        return; // nobody knows of which version it is
    }
    const Json stored = DiskManager::ReadTempDataFromDisk("clientVersion");
    if (!stored.IsText() || stored.AsText() != Engine::Application::version)
    {
        DiskManager::ClearPersistentData();
    }
}

void NetWorkConnection::ConfigNetworkURL()
{
    redirections = 0;
    UseGateWay(GATE_WAY_URL_PUBLIC_TW);
}

void NetWorkConnection::OnCreated()
{
    ServerNotes::Sent.Set<&NetWorkConnection::Notify>(*this);
    GATE_WAY_URL_PUBLIC_TW = Settings::GetText("server.gateway", "localhost");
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
    for (size_t i = 0; i < std::size(addresses) && i < NETWORK_URL.size(); ++i)
    {
        *addresses[i] = Engine::Replace(NETWORK_URL[i], "{0}", host);
    }
    LMUtilities::AvatarAddress = AVATAR_URL;
}

void NetWorkConnection::InitGameNetWork()
{
    if (Settings::HasServer())
    {
        if (const auto certificates = Settings::GetText("server.certificates"); !certificates.empty())
        {
            Engine::Http::Trust(certificates);
        }
        Engine::Guard("server.passPhrase of the settings",
                      [] { TavSecurity::SecurityAgent::Initialize(Settings::GetText("server.passPhrase")); });
    }
    GameChannels::ConfigLanguage();
    InitNetData();
    InstallDelivered();
}

void NetWorkConnection::InitNetData()
{
    UUID = Engine::Device::GetUniqueId();
    Channel = GameChannels::GetCurrentChannel();
    StaticConfigManager::GetInstance().InitConfigData();
}

void NetWorkConnection::InstallDelivered()
{
    const auto goOn = [self = Engine::Ref(this)]
    {
        if (self)
        {
            self->CheckLocale();
        }
    };
    InstallContent(Language::locale, goOn);
}

/// The texts come before everything else: the player is to read what goes on.
void NetWorkConnection::CheckLocale()
{
    const std::filesystem::path file = DiskManager::LocalFilePathInPersistent();
    const bool isCutOff = DiskManager::ReadTempDataFromDisk(IsLocaleComplete) == Json(false);
    if (Settings::HasServer() && (isCutOff || !std::filesystem::exists(file)))
    {
        DownloadLocale();
        return;
    }
    if (!RegionTextLoader::GetInstance().LoadFile(file))
    {
        Engine::Log::Warning("the game has no texts: " + file.string());
    }
    InitGame();
}

void NetWorkConnection::DownloadLocale()
{
    const std::filesystem::path file = DiskManager::LocalFilePathInPersistent();
    const std::string name = file.filename();
    DiskManager::WriteTempDataToDisk(IsLocaleComplete, false);
    UIManager::ShowPanelLoadingCircle(false, name);
    const auto loaded = [self = Engine::Ref(this), name](const Engine::HttpReply& reply)
    {
        UIManager::HidePanelLoadingCircle(name);
        if (!self)
        {
            return;
        }
        if (!reply.IsOk())
        {
            Engine::Log::Error(Engine::Concat(name, ": ", reply.Describe()));
            AskToRetry(
                [self]
                {
                    if (self)
                    {
                        self->DownloadLocale();
                    }
                });
            return;
        }
        DiskManager::WriteTempDataToDisk(IsLocaleComplete, true);
        self->CheckLocale();
    };
    Engine::Http::Send(
        {.url = LOCALE_URL + name, .file = file, .mostInFile = Engine::HttpRequest::MostInMemory}, loaded);
}

void NetWorkConnection::InitGame()
{
    Engine::Log::Info("----InitGame----");
    ClientRepair::ShowButton();
    if (!Settings::HasServer())
    {
        StartGame();
        return;
    }
    ShowCheckUpdatePanel();
    const std::string ts = GetTimeStap();
    const Json body = Json::Object({{"ts", ts},
                                    {"sig", GetSig(ts)},
                                    {"uuid", UUID},
                                    {"channel", Channel},
                                    {"locale", Language::locale},
                                    {"clientVer", Engine::Application::version}});
    const auto answered = [self = Engine::Ref(this)](bool ok, const Json& data)
    {
        if (self)
        {
            self->InitGameCallBack(ok, data);
        }
    };
    LumoHttpRequest::CreateHttpRequest("api/init_game", body.Write(), answered, 1,
                                       LumoHttpRequest::Purpose::VersionCheck);
}

void NetWorkConnection::ShowCheckUpdatePanel()
{
    if (CheckUpdatePanel)
    {
        CheckUpdatePanel->Get<Client::CheckUpdatePanel>()->Show(AssetUnloadMode::Normal, {});
        return;
    }
    if (Client::CheckUpdatePanel* panel = UIManager::ShowCheckUpdatePanel())
    {
        CheckUpdatePanel = panel->GetNode();
        panel->onFull = [self = Engine::Ref(this)]
        {
            if (self)
            {
                self->EndVersionCheck();
            }
        };
    }
}

std::string NetWorkConnection::GetTimeStap()
{
    return Engine::ToText(TavGamePlay::TimeManager::GetLocalTimeStamp());
}

std::string NetWorkConnection::GetSig(const std::string& timeStamp) const
{
    return Engine::Md5(
        Engine::Concat(Channel, "::", UUID, "::", timeStamp, "::", Settings::GetText("server.passPhrase")));
}

void NetWorkConnection::InitGameCallBack(bool ok, const Json& data)
{
    auto* panel = CheckUpdatePanel ? CheckUpdatePanel->Get<Client::CheckUpdatePanel>() : nullptr;
    if (!ok)
    {
        if (panel != nullptr)
        {
            panel->Close(true);
        }
        return;
    }
    if (const std::string host = data["redirect_url"].ToText(); !host.empty())
    {
        if (RedirectGateWayURL(host))
        {
            InitGame();
        }
        return;
    }
    LumoplayChannel::ChannelManager::GetInstance().IsSDKTest = data["isSDKTest"] == Json(true);
    _addonList = data["addon_list"];
    _updateList = data["assets_list"];
    _testList = data["test_list"];
    PatchUrl = data["patch_url"];
    if (data.Has("video_link"))
    {
        VeideoLink = data["video_link"];
    }
    _minClientVersion = data["client_version"].ToText();
    _joinQQZoneInfo = data["qq_group"];
    DataCenterManager::GetInstance().UpdateUserDataByKey("joinQQZoneInfo", _joinQQZoneInfo);
    if (!CheckCanUpdateResources())
    {
        _updateDesc = data["update_text"];
        _textureURL = data["update_pic_link"];
        _clientUpdateURL = data["client_url"];
    }
    Announcement = data["announcement"];
    _localeVersion = data["locale_ver"].IsNull() ? "" : data["locale_ver"].ToText();
    _configVersion = data["configure_version"].ToText();
    _configures = data["configures"];
    _configureSizes = data["configure_sizes"];
    Services::timeManager->SetGmtOffset(
        Engine::ParseInt(data["time_zone"]["gmtOffset"].ToText()).value_or(0));
    ArrangementZonesInfo(data["zones"]);

    if (panel == nullptr || !panel->GetNode().IsActive())
    {
        ShowCheckUpdatePanel(); // a refusal before this has closed it
        panel = CheckUpdatePanel ? CheckUpdatePanel->Get<Client::CheckUpdatePanel>() : nullptr;
    }
    if (panel != nullptr)
    {
        panel->CanCheckMinClientVersion = true;
    }
    else
    {
        EndVersionCheck();
    }
}

bool NetWorkConnection::RedirectGateWayURL(const std::string& host)
{
    constexpr int limit = 5;
    const auto isHostLetter = [](char letter)
    { return std::isalnum(static_cast<unsigned char>(letter)) != 0 || letter == '.' || letter == '-'; };
    if (host.empty() || !std::ranges::all_of(host, isHostLetter) || ++redirections > limit)
    {
        Engine::Log::Error("the version check leads nowhere");
        AskToRetry(
            [self = Engine::Ref(this)]
            {
                if (self)
                {
                    self->ConfigNetworkURL();
                    self->InitGame();
                }
            });
        return false;
    }
    UseGateWay(host);
    TavAux::DeviceStatusMonitor::GetInstance().Init(GATE_WAY_URL);
    return true;
}

void NetWorkConnection::ArrangementZonesInfo(const Json& zones)
{
    const auto recommended = static_cast<size_t>(std::max(Recommend_Server_Count, 0));
    Zones.clear();
    RecommendZones.clear();
    for (size_t i = 0; i < zones.Size(); ++i)
    {
        Json zone = zones.At(i);
        if (!zone.IsObject())
        {
            Engine::Log::Warning("a zone that is none: " + zone.Write());
            continue; // nobody could enter the game for it
        }
        const bool isRecommended = i + recommended >= zones.Size();
        zone.Set("isRecommend", isRecommended ? 1 : 0);
        if (isRecommended)
        {
            RecommendZones[IntOf(zone["_id"])] = zone;
        }
        Zones[IntOf(zone["region"])].push_back(zone);
    }
}

std::vector<int> NetWorkConnection::ParseClientVersion(const std::string& version)
{
    std::vector<int> numbers;
    for (const std::string& part : Engine::Split(version, '.'))
    {
        const auto number = Engine::ParseInt(part);
        if (!number)
        {
            Engine::Log::Warning("a client version that is none: " + version);
        }
        numbers.push_back(number.value_or(0));
    }
    return numbers;
}

/// Versions are compared as numbers, part by part. What the application's lacks counts as 0.
bool NetWorkConnection::CheckCanUpdateResources() const
{
    const std::vector<int> wanted = ParseClientVersion(_minClientVersion);
    std::vector<int> own = ParseClientVersion(Engine::Application::version);
    own.resize(wanted.size());
    return own >= wanted;
}

void NetWorkConnection::EndVersionCheck()
{
    if (_testList.Size() == 0)
    {
        CheckMinClientVersion();
        return;
    }
    UIManager::ShowDebugUpdatePanel(
        {Engine::ToValue(_testList), Engine::ToValue(PatchUrl.IsText() ? PatchUrl.AsText() : std::string())});
}

void NetWorkConnection::CheckMinClientVersion()
{
    if (CheckCanUpdateResources())
    {
        StartGame();
        return;
    }
    const auto textOf = [](const Json& value)
    { return Engine::ToValue(value.IsText() ? value.AsText() : std::string()); };
    UIManager::ShowVersionCheckPanel({textOf(_updateDesc), textOf(_textureURL), textOf(_clientUpdateURL)});
}

/// The update panel goes on from here, to the scripts. Without a server it has nothing to fetch.
void NetWorkConnection::StartGame()
{
    using Engine::ToValue;
    const auto listOr = [](const Json& list) { return list.IsArray() ? list.Write() : "[]"; };
    const auto objectOr = [](const Json& object) { return object.IsObject() ? object : Json::Object(); };
    const UIManager::Values parameters{ToValue(listOr(_addonList)),
                                       ToValue(listOr(_updateList)),
                                       ToValue(PatchUrl.IsText() ? PatchUrl.AsText() : std::string()),
                                       ToValue(_localeVersion),
                                       ToValue(objectOr(_configures)),
                                       ToValue(objectOr(_configureSizes))};
    const auto goOn = [parameters]
    {
        TavDaemon::AddonManager::GetInstance().CheckAddonInfo();
        UIManager::ShowUpdatePanel(parameters);
        ClientRepair::ShowButton(); // its text may just have come
    };
    InstallContent(Language::locale, goOn);
}

} // namespace Client
