#include "client/net/NetWorkConnection.h"
#include "client/base/DiskManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/config/ClientBuildingConfigs.h"
#include "client/publisher/GameChannels.h"
#include "client/script/CoreBindLua.h"
#include "client/services/Audio.h"
#include "client/services/DeviceStatusMonitor.h"
#include "client/services/LMUtilities.h"
#include "client/startup/Daemon.h"
#include "client/startup/LocalStart.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/device/Application.h"
#include "engine/scene/Node.h"

namespace Client
{

using LumoplayChannel::GameChannels;
using LumoplayChannel::LanguageType;
using TavDaemon::Daemon;
using TavNotification::Events;
using TavNotification::NotificationCenter;

void NetWorkConnection::OnCreated()
{
    DiskManager::SetLocale([self = Engine::Ref(this)] { return self ? self->Locale : std::string(); });
}

void NetWorkConnection::SwitchNetWork()
{
    ClearPersistentData();
    Services::audio->PlayBgMusic();
    ConfigNetworkURL();
    InitGame();
    TavAux::DeviceStatusMonitor::GetInstance().Init(GATE_WAY_URL);
}

/// What another version of the program has downloaded may not fit this one.
void NetWorkConnection::ClearPersistentData()
{
    const Engine::Json stored = DiskManager::ReadTempDataFromDisk("clientVersion");
    if (!stored.IsText() || stored.AsText() != Engine::Application::version)
    {
        DiskManager::ClearPersistentData();
    }
}

void NetWorkConnection::ConfigNetworkURL()
{
    GATE_WAY_URL = Settings::GetText("server.gateway", "localhost");
    HTTP_URL = "https://" + GATE_WAY_URL + ":3001/";
    CONFIG_URL = HTTP_URL + "get_configure/";
    LOCALE_URL = HTTP_URL + "get_locale/";
    AVATAR_URL = HTTP_URL + "get_avatar/";
    HTTP_ACCOUNT_URL = "https://" + GATE_WAY_URL + ":3021/";
    LMUtilities::AvatarAddress = AVATAR_URL;
}

void NetWorkConnection::InitGame()
{
    Engine::Log::Info("----InitGame----");
    GameChannels::GameLanguageType = Locale == "en_us" ? LanguageType::EN_US : LanguageType::ZH_CN;
    Services::audio->ConfigActorSilenceState();
    LocalStart::InstallContent(Locale);
    StaticConfigLoaded = LocalStart::LoadContent(Locale);
    Daemon::ResourceVersion = ClientBuildingConfigs::Resourceversion;
    NotificationCenter::GetInstance().PostNotification(Events::RESOURCE_VERSION_CHANGED);
    Daemon::ConfigFixClientButton(); // its text has just come
    if (StaticConfigLoaded)
    {
        DiskManager::WriteTempDataToDisk("clientVersion", Engine::Application::version);
        CoreBindLua::GetInstance().StartUpLua();
    }
}

} // namespace Client

DESCRIBE(Client::NetWorkConnection, Engine::Component)
{
    Static("HTTP_URL", &Self::HTTP_URL);
    Static("CONFIG_URL", &Self::CONFIG_URL);
    Static("LOCALE_URL", &Self::LOCALE_URL);
    Static("GATE_WAY_URL", &Self::GATE_WAY_URL);
    Static("HTTP_ACCOUNT_URL", &Self::HTTP_ACCOUNT_URL);
    Static("AVATAR_URL", &Self::AVATAR_URL);
    Field("Locale", &Self::Locale);
    Field("IsInGame", &Self::IsInGame);
    Field("StaticConfigLoaded", &Self::StaticConfigLoaded);
    Field("CheckUpdatePanel", &Self::CheckUpdatePanel);
    Method("SwitchNetWork", &Self::SwitchNetWork);
    Method("InitGame", &Self::InitGame);
}
