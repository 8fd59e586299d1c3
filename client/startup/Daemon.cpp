/*
 * Starts the client and gives scripts their way to its main objects. OnCreated fills the handles
 * in Services from one table, AccessPoints, and the description at the end offers the same rows to
 * scripts as static properties. OnStarted loads the log-in scene, while OnScriptsReady, called
 * once the scripts are there, opens the log-in panel and the network entry, if need be after the
 * publisher's set-up. The node is kept across scenes, because all this has to outlast the first
 * one.
 */
#include "client/startup/Daemon.h"
#include "client/base/FrameRate.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/net/GameEntry.h"
#include "client/net/NetWorkConnection.h"
#include "client/publisher/ChannelManager.h"
#include "client/publisher/GameChannels.h"
#include "client/render/camera/GameCameras.h"
#include "client/render/camera/MainCameraController.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/render/pipeline/SceneRenderingControllerConsole.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/script/CoreBindLua.h"
#include "client/services/Audio.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/ClientRepair.h"
#include "client/update/ContentVersion.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/graphics/Display.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"
#include "engine/widgets/Label.h"

namespace TavDaemon
{

using Client::CoreBindLua;
using Client::Services;
using Client::UIManager;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using TavRender::GameCameras;

namespace
{

/// What scripts see as `Daemon.<name>`: a component of "daemon" itself or of a named object, or that object.
struct AccessPoint
{
    const char* name;
    // Refers to the handle in Services itself, so what is written here is seen by C++ and scripts
    // alike.
    Engine::Handle& point;
    const char* type;
    // Left empty, it means the daemon's own node.
    const char* object = "";
};

// Walked both by OnCreated and by the description below, so a new row is looked up and offered to
// scripts without further code. The type named in a row has to fit the field in Services, because
// the untyped handle takes any object.
const AccessPoint AccessPoints[] = {
    {"BattleManager", Services::battleManager, "TavGamePlay.BattleManager"},
    {"BattleManagerClient", Services::clientBattleManager, "TavGamePlay.ClientBattleManager"},
    {"BattleManagerServer", Services::serverBattleManager, "Client.ServerBattleManager"},
    {"MainCamera", Services::mainCamera, "Engine.Node", "camera_main"},
    {"MainCameraComponent", Services::mainCameraComponent, "Engine.Camera", "camera_main"},
    {"MainCameraController", Services::mainCameraController, "TavRender.MainCameraController", "camera_main"},
    {"UiCamera", Services::uiCamera, "Engine.Node", "camera_ui"},
    {"UIRoot", Services::uiRoot, "Engine.InterfaceRoot", "camera_ui"},
    {"UICameraComponent", Services::uiCameraComponent, "Engine.Camera", "camera_ui/Camera"},
    {"Audio", Services::audio, "Client.Audio", "audio"},
    {"NetWorkConnection", Services::netWorkConnection, "Client.NetWorkConnection"},
    {"RenderControlPanel", Services::renderControlPanel, "TavRender.RenderControlPanel"},
    {"Player", Services::player, "Client.Player"},
    {"TimeManager", Services::timeManager, "TavGamePlay.TimeManager"},
    {"UIDoNotDestroyedContainer", Services::keptPanels, "Engine.Node", "DoNotDestroyed"},
    {"UICanBeDestroyedContainer", Services::scenePanels, "Engine.Node", "CanBeDestroyed"},
    {"PlotManager", Services::plotManager, "Client.PlotManager"},
    {"RenderMasterControlAgent", Services::renderMasterControlAgent,
     "TavRender.LumoplayRenderMasterControlAgent", "camera_main"},
    {"TimingActionManager", Services::timingActionManager, "Client.TimingActionManager"},
    {"CameraViewManager", Services::cameraViewManager, "Client.CameraViewManager"},
    {"FixClientButton", Services::fixClientButton, "Engine.Node", "camera_ui/FixClientPanel"},
    {"fixBtnLabel", Services::fixClientLabel, "Engine.Label",
     "camera_ui/FixClientPanel/FixClientButton/FixLabel"}};

/// Reports once what is missing, here where its name is known, and not much later where it is used.
Engine::Object* Find(const AccessPoint& wanted, Engine::Node& daemon, std::set<std::string_view>& missing)
{
    const bool isSibling = *wanted.object == '\0';
    Engine::Node* const node = isSibling ? &daemon : Engine::Node::Find(wanted.object);
    if (node == nullptr)
    {
        // Four rows share camera_main, but if it is missing the set lets only the first of them
        // report it. The views in the set point to the table's literals, which outlive it.
        if (missing.insert(wanted.object).second)
        {
            Engine::Log::Error(Engine::Concat("the first scene has no object ", wanted.object));
        }
        return nullptr;
    }
    const Engine::Class* const type = Engine::Class::Find(wanted.type);
    // A node isn't a component of itself, so for rows that want Engine.Node the node found is
    // already the answer.
    if (type == nullptr || type == Engine::FindClass<Engine::Node>())
    {
        return type != nullptr ? node : nullptr; // a class that this build has not got is nobody's fault
    }
    Engine::Object* const found = node->Get(*type);
    if (found == nullptr)
    {
        Engine::Log::Error(
            Engine::Concat("the first scene's object ", node->GetName(), " has no ", wanted.type));
    }
    return found;
}

} // namespace

void Daemon::QuitGame()
{
    Engine::World::Quit();
}

void Daemon::Vibrate()
{
    Engine::Device::Vibrate();
}

void Daemon::OnCreated()
{
    // OnStarted loads another scene, and this node with its components must live through that.
    GetNode().KeepAcrossScenes();
    std::set<std::string_view> missing;
    for (const AccessPoint& wanted : AccessPoints)
    {
        // What isn't found leaves an empty handle, so those who use such a field have to reckon
        // with null.
        static_cast<Engine::Handle&>(wanted.point) =
            Engine::Ref<Engine::Object>(Find(wanted, GetNode(), missing));
    }
    if (Services::fixClientButton)
    {
        // Hidden for now; OnScriptsReady calls for the button again.
        Services::fixClientButton->SetActive(false);
    }
    Client::FrameRate::Disable60FPSMode();
    // Only registers the call: the log-in steps wait until the scripts report that they are ready.
    Client::CoreBindLua::GetInstance().Ready.Set<&Daemon::OnScriptsReady>(*this);
    GameCameras::ScreenWidth = static_cast<float>(Engine::Display::GetWidth());
    GameCameras::ScreenHeight = static_cast<float>(Engine::Display::GetHeight());
}

void Daemon::OnScriptsReady()
{
    // From here on the scripts can help themselves.
    Client::ClientRepair::IsOffered = false;
    Client::ClientRepair::ShowButton();
    // Captures nothing, so it can be kept and called after this method has returned, as the
    // publisher's Init may do.
    const auto ready = []
    {
        UIManager::ShowUIPanel("LoginPanel", false);
        Services::netWorkConnection->GetEntry().Open();
    };
    // Without a server of its own the game is played alone: nobody asks who it is.
    const bool hasPublisher = !Client::Settings::GetText("server.gateway").empty() &&
                              !Client::Settings::GetText("publisher.login").empty();
    // Both addresses must be set and log-in by name must be off. With a gateway but no publisher
    // log-in, for instance, ready runs at once.
    if (hasPublisher && !Client::Settings::GetBool("loginByName"))
    {
        LumoplayChannel::ChannelManager::GetInstance().Init(ready);
    }
    else
    {
        ready();
    }
}

void Daemon::OnStarted()
{
    Engine::Log::SwitchOn(false);
    Engine::Physics::SetStepping(false);
    Engine::Device::KeepAwake(true);
    Engine::Scenes::Load("LoginScene");
    // The after-load hook takes the log-in scene for one that is awaited.
    AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene = "LoginScene";
    TavRender::LumoplayRenderMasterControlAgent::ToggleGraphicsPipelineSafeMode(true);
}

void Daemon::OnApplicationQuit()
{
    // Passes the quit on as a notification, so that listeners needn't know the daemon.
    NotificationCenter::GetInstance().Announce(Events::APPLICATION_QUIT);
}

} // namespace TavDaemon

namespace
{

using Engine::Value;

Value Read(const Engine::Handle& point)
{
    Engine::Ref<Engine::Object> object;
    // The handle is copied into a local Ref to get at its object; an empty one gives a null
    // object.
    static_cast<Engine::Handle&>(object) = point;
    return Value::OfObject(object.Get());
}

/// Scripts may put another object there, of the same kind.
void Write(const TavDaemon::AccessPoint& access, const Value& value)
{
    (void)value.AsInstance(Engine::Class::Find(access.type));
    static_cast<Engine::Handle&>(access.point) = Engine::Ref<Engine::Object>(value.AsObject());
}

} // namespace

// The quoted names are what scripts use, and some differ from the C++ ones, such as
// ConfigFixClientButton for ShowButton. Renaming a C++ function must leave them as they are.
DESCRIBE(TavDaemon::Daemon, Engine::Component)
{
    using namespace TavDaemon;
    // Makes one property for each row. The index is a template argument, so the lambdas need no
    // capture and the plus sign can turn them into plain function pointers. Each read goes to the
    // handle afresh, so scripts see an object that has been put there later.
    [this]<size_t... I>(std::index_sequence<I...>)
    {
        (StaticProperty(
             AccessPoints[I].name, +[] { return Read(AccessPoints[I].point); },
             +[](const Value& value) { Write(AccessPoints[I], value); }),
         ...);
    }
    (std::make_index_sequence<std::size(AccessPoints)>());
    // Variables are given by address, so scripts and C++ share one value: when OnScriptsReady
    // clears IsOffered, scripts see it as CanFixClient.
    Static("MainScene", &Client::Services::mainScene);
    Static("FirstSceneIndex", &Self::FirstSceneIndex);
    Static("GraphicsQualityTiers", &TavRender::SceneRenderingControllerConsole::GraphicsQualityTiers);
    Static("ScreenWidth", &GameCameras::ScreenWidth);
    Static("ScreenHeight", &GameCameras::ScreenHeight);
    Static("ResourceVersion", &Client::ContentVersion::Resources);
    Static("CanFixClient", &Client::ClientRepair::IsOffered);
    Static("IsClientFixing", &Client::ClientRepair::IsRunning);
    Static("CurrentActiveCameras", &GameCameras::CurrentActiveCameras);
    // A property with a getter alone: the version is asked for at each read, and no setter is
    // given for it.
    StaticProperty("ClientVersion", &Client::ContentVersion::OfProgram);
    Static("GameResVersion", &Client::ContentVersion::Full);
    Static("EnableCamera", &GameCameras::EnableCamera);
    Static("DisableCamera", &GameCameras::DisableCamera);
    Static("SetActiveCameras", &GameCameras::SetActiveCameras);
    Static("SetCutSceneCamera", &GameCameras::SetCutSceneCamera);
    Static("ResetCameraState", &GameCameras::ResetCameraState);
    Static("IsRaycastOnUI", &GameCameras::IsRaycastOnUI);
    Static("Enable60FPSMode", &Client::FrameRate::Enable60FPSMode);
    Static("Disable60FPSMode", &Client::FrameRate::Disable60FPSMode);
    Static("ConfigFixClientButton", &Client::ClientRepair::ShowButton);
    Static("FixClient", &Client::ClientRepair::Ask);
    Static("DoFixClientJob", &Client::ClientRepair::Run);
    Static("QuitGame", &Self::QuitGame);
    Static("Vibrate", &Self::Vibrate);
}
