/*
 * Leads the client from the log-in scene to the update panel. SwitchNetWork clears stale data and
 * sets the gateway and the player's identity; from there the steps call one another: delivered
 * content, texts, version check and at last StartGame. Where a step waits for the network, a panel
 * or the player, the road goes on in a callback, and those that return to this object hold an
 * Engine::Ref and do nothing once it is gone. The server's answer is kept in connection.version,
 * which the later steps read. Without a server the download of texts and the version check are
 * skipped.
 */
#include "client/net/StartUpRoad.h"
#include "client/assets/BuiltInContent.h"
#include "client/base/DiskManager.h"
#include "client/base/Language.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/base/TimeManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/RegionTextLoader.h"
#include "client/net/LumoHttpRequest.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/SecurityAgent.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/publisher/ChannelManager.h"
#include "client/publisher/GameChannels.h"
#include "client/records/StaticConfigManager.h"
#include "client/services/Audio.h"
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
#include "engine/io/Files.h"
#include "engine/net/Credentials.h"
#include "engine/net/Http.h"
#include "engine/scene/Node.h"

namespace Client
{

using Engine::Json;
using LumoplayChannel::GameChannels;

namespace
{

constexpr const char* IsLocaleComplete = "isLanguageDownLoaded";

/// They stand in the settings, or in a file that those name.
std::string ReadCertificates(const char* setting)
{
    const std::string told = Settings::GetText(setting);
    // A text that begins like a PEM block is the certificate itself, and an empty one means that
    // none is set; anything else is taken for a path.
    if (told.empty() || told.starts_with("-----BEGIN"))
    {
        return told;
    }
    const auto read = Engine::Files::Read(told);
    if (!read)
    {
        Engine::Log::Error(Engine::Concat("settings: there is no file of certificates ", told));
    }
    return read.value_or("");
}

void AskToRetry(std::function<void()> retry, const char* problem = "ui_reconnect_network")
{
    const auto& texts = DescriptionFormatter::GetInstance();
    UIManager::Ask({.text = texts.DescFormat(problem),
                    .confirm = std::move(retry),
                    .confirmLabel = texts.DescFormat("ui_button_retry"),
                    .hasOneButton = true});
}

// Anything but a text, null included, becomes an empty text, so a panel finds a text in this place
// whatever the server sent.
Engine::Value TextOf(const Json& value)
{
    return Engine::ToValue(value.IsText() ? value.AsText() : std::string());
}

/// Puts what the program came with into the data folder and goes on, as soon as there is room for it.
void InstallContent(const std::string& locale, const std::function<void()>& goOn)
{
    // Set from inside the guarded call, because two things must hold before the road goes on:
    // Guard's own result and what LocalStart reports.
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
    // The retry runs after this function has returned, so it holds its own copies of the locale
    // and of goOn; references would dangle by then.
    AskToRetry([=] { InstallContent(locale, goOn); }, "ui_update_noRoom");
}

} // namespace

void StartUpRoad::SwitchNetWork()
{
    // Has to come before anything is installed or downloaded, as it may empty what those steps
    // fill.
    ClearPersistentData();
    if (auto* updates = Engine::Node::FindComponent<UpdateManager>())
    {
        updates->ConfigClientResVersion(); // the log-in screen tells it, whatever comes of the connection
    }
    Services::audio->PlayBgMusic();
    ConfigNetworkURL();
    InitGameNetWork();
    TavAux::DeviceStatusMonitor::GetInstance().Init(NetWorkConnection::GATE_WAY_URL);
}

/// What another version of the program has downloaded may not fit this one.
void StartUpRoad::ClearPersistentData()
{
    if (!DiskManager::IsTempDataReadable())
    {
        return; // nobody knows of which version it is
    }
    // An entry that is no text counts as another version, so data without a usable version is
    // cleared too.
    const Json stored = DiskManager::ReadTempDataFromDisk("clientVersion");
    if (!stored.IsText() || stored.AsText() != Engine::Application::version)
    {
        LocalStart::Clear();
    }
}

void StartUpRoad::ConfigNetworkURL()
{
    // A fresh start at the public gateway also gets the full number of redirections again.
    redirections = 0;
    NetWorkConnection::UseGateWay(NetWorkConnection::GATE_WAY_URL_PUBLIC_TW);
}

void StartUpRoad::InitGameNetWork()
{
    // The certificates and the cipher serve the talk with the server, so without one neither is
    // set up. They have to be in place before InstallDelivered below, which can lead to the first
    // request.
    if (Settings::HasServer())
    {
        Engine::Credentials::Use({.authorities = ReadCertificates("server.certificates"),
                                  .own = ReadCertificates("server.clientCertificate")});
        Engine::Guard("server.passPhrase of the settings",
                      [] { TavSecurity::SecurityAgent::Initialize(Settings::GetText("server.passPhrase")); });
    }
    GameChannels::ConfigLanguage();
    // Must precede InstallDelivered: when there is room at once, that call runs straight through
    // CheckLocale into InitGame, which already puts the UUID and the channel into its request.
    InitNetData();
    InstallDelivered();
}

void StartUpRoad::InitNetData()
{
    connection.player.UUID = Engine::Device::GetUniqueId();
    connection.player.Channel = GameChannels::GetCurrentChannel();
    StaticConfigManager::GetInstance().InitConfigData();
}

void StartUpRoad::InstallDelivered()
{
    // May run much later, after the player has pressed retry, when this object may no longer
    // exist.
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
void StartUpRoad::CheckLocale()
{
    const std::filesystem::path file = DiskManager::LocalFilePathInPersistent();
    // DownloadLocale stores false before the transfer and true after it. A false found here
    // therefore marks a file that was broken off, which is fetched again although it exists.
    const bool isCutOff = DiskManager::ReadTempDataFromDisk(IsLocaleComplete) == Json(false);
    if (Settings::HasServer() && (isCutOff || !std::filesystem::exists(file)))
    {
        DownloadLocale();
        return;
    }
    // Texts that can't be loaded don't stop the start: the log tells it and the road goes on.
    if (!RegionTextLoader::GetInstance().LoadFile(file))
    {
        Engine::Log::Warning("the game has no texts: " + file.string());
    }
    InitGame();
}

void StartUpRoad::DownloadLocale()
{
    const std::filesystem::path file = DiskManager::LocalFilePathInPersistent();
    const std::string name = file.filename();
    // Written before the request is sent, so that a program that ends halfway finds the mark at
    // its next start.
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
            // When this returns true the road stops here, without the question whether to retry.
            if (LumoHttpRequest::TellOtherSettings(reply))
            {
                return;
            }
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
        // Back to the check rather than straight on: it finds the mark set to true and loads the
        // new file, or downloads again if the file isn't there.
        self->CheckLocale();
    };
    Engine::Http::Send({.url = NetWorkConnection::LOCALE_URL + name,
                        .file = file,
                        .mostInFile = Engine::HttpRequest::MostInMemory},
                       loaded);
}

void StartUpRoad::InitGame()
{
    Engine::Log::Info("----InitGame----");
    ClientRepair::ShowButton();
    // With no server there is nobody to ask, and StartGame works with a version answer that was
    // never read.
    if (!Settings::HasServer())
    {
        StartGame();
        return;
    }
    ShowCheckUpdatePanel();
    const PlayerIdentity& player = connection.player;
    // Taken once and used twice: the body must carry the same stamp that the signature is made
    // from.
    const std::string ts = PlayerIdentity::GetTimeStap();
    const Json body = Json::Object({{"ts", ts},
                                    {"sig", player.GetSig(ts)},
                                    {"uuid", player.UUID},
                                    {"channel", player.Channel},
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

void StartUpRoad::ShowCheckUpdatePanel()
{
    // A panel from an earlier check is shown again. Its onFull was set when it was first opened
    // and needs no second setting.
    if (checkUpdatePanel)
    {
        checkUpdatePanel->Get<CheckUpdatePanel>()->Show(AssetUnloadMode::Normal, {});
        return;
    }
    if (CheckUpdatePanel* panel = UIManager::ShowCheckUpdatePanel())
    {
        checkUpdatePanel = panel->GetNode();
        panel->onFull = [self = Engine::Ref(this)]
        {
            if (self)
            {
                self->EndVersionCheck();
            }
        };
    }
}

void StartUpRoad::InitGameCallBack(bool ok, const Json& data)
{
    auto* panel = checkUpdatePanel ? checkUpdatePanel->Get<CheckUpdatePanel>() : nullptr;
    if (!ok)
    {
        // The panel may be gone by the time the answer comes, hence the test before it is closed.
        if (panel != nullptr)
        {
            panel->Close(true);
        }
        return;
    }
    // Looked at before the rest: an answer that redirects leaves connection.version as it was, and
    // the check is sent once more to the new host.
    if (const std::string host = data["redirect_url"].ToText(); !host.empty())
    {
        if (RedirectGateWayURL(host))
        {
            InitGame();
        }
        return;
    }
    VersionAnswer& version = connection.version;
    version.Read(data);
    LumoplayChannel::ChannelManager::GetInstance().IsSDKTest = data["isSDKTest"] == Json(true);
    DataCenterManager::GetInstance().UpdateUserDataByKey("joinQQZoneInfo", version.groups);
    // An offset that is missing or no number counts as 0.
    Services::timeManager->SetGmtOffset(
        Engine::ParseInt(data["time_zone"]["gmtOffset"].ToText()).value_or(0));

    if (panel == nullptr || !panel->GetNode().IsActive())
    {
        ShowCheckUpdatePanel(); // a refusal before this has closed it
        panel = checkUpdatePanel ? checkUpdatePanel->Get<CheckUpdatePanel>() : nullptr;
    }
    if (panel != nullptr)
    {
        // With a panel the road goes on through its onFull, so EndVersionCheck isn't called here
        // as well; the branch below calls it directly because no panel is there to do so.
        panel->CanCheckMinClientVersion = true;
    }
    else
    {
        EndVersionCheck();
    }
}

bool StartUpRoad::RedirectGateWayURL(const std::string& host)
{
    constexpr int limit = 5;
    // The cast is needed because std::isalnum is undefined for negative values, which a plain char
    // may have. Colons and slashes don't pass, so "host:80" and "host/path" are refused.
    const auto isHostLetter = [](char letter)
    { return std::isalnum(static_cast<unsigned char>(letter)) != 0 || letter == '.' || letter == '-'; };
    // The counter stands last, so a malformed host is refused without being counted. Five
    // well-formed hosts raise it to 5 and pass; the sixth makes it 6 and is refused.
    if (host.empty() || !std::ranges::all_of(host, isHostLetter) || ++redirections > limit)
    {
        Engine::Log::Error("the version check leads nowhere");
        AskToRetry(
            [self = Engine::Ref(this)]
            {
                if (self)
                {
                    // Goes back to the public gateway and sets the counter to 0. Without this the
                    // retry would ask the last host again and fail at its next redirection.
                    self->ConfigNetworkURL();
                    self->InitGame();
                }
            });
        return false;
    }
    NetWorkConnection::UseGateWay(host);
    // The monitor is started anew after each change of gateway, as in SwitchNetWork, and after
    // UseGateWay.
    TavAux::DeviceStatusMonitor::GetInstance().Init(NetWorkConnection::GATE_WAY_URL);
    return true;
}

/// Testers first choose from the packages that there are for them.
void StartUpRoad::EndVersionCheck()
{
    const VersionAnswer& version = connection.version;
    // With test packages the road ends at the debug panel; CheckMinClientVersion isn't called from
    // this branch.
    if (version.tests.Size() == 0)
    {
        CheckMinClientVersion();
        return;
    }
    UIManager::ShowDebugUpdatePanel({Engine::ToValue(version.tests), TextOf(version.patchAddress)});
}

void StartUpRoad::CheckMinClientVersion()
{
    const VersionAnswer& version = connection.version;
    // A client that is too old gets the panel with the news and the address of a newer one, and
    // StartGame isn't reached from here.
    if (version.IsNewEnough())
    {
        StartGame();
        return;
    }
    UIManager::ShowVersionCheckPanel(
        {TextOf(version.news), TextOf(version.pictures), TextOf(version.clientAddress)});
}

/// The update panel goes on from here, to the scripts. Without a server it has nothing to fetch.
void StartUpRoad::StartGame()
{
    using Engine::ToValue;
    const VersionAnswer& version = connection.version;
    // Lists are handed on as JSON text, tables as objects. Whatever has the wrong kind, such as
    // the null of an answer that was never read, becomes "[]" or an empty object.
    const auto listOr = [](const Json& list) { return list.IsArray() ? list.Write() : "[]"; };
    const auto objectOr = [](const Json& object) { return object.IsObject() ? object : Json::Object(); };
    // The values carry no names, so their order is what the update panel relies on.
    const UIManager::Values parameters{
        ToValue(listOr(version.addons)),   ToValue(listOr(version.updates)),
        TextOf(version.patchAddress),      ToValue(version.locale),
        ToValue(objectOr(version.tables)), ToValue(objectOr(version.tableSizes))};
    // Holds a copy of the parameters and no reference to this object, since it may wait for a
    // retry.
    const auto goOn = [parameters]
    {
        TavDaemon::AddonManager::GetInstance().CheckAddonInfo();
        UIManager::ShowUpdatePanel(parameters);
        ClientRepair::ShowButton(); // its text may just have come
    };
    // Installs once more although InstallDelivered has done so, because a repair enters the road
    // at InitGame and passes that step by.
    InstallContent(Language::locale, goOn);
}

} // namespace Client
