/*
 * Finishes a change of scene. A listener on Engine::Scenes::Loaded() connects sound, rendering and
 * cameras with the new scene, whichever it is. If AsyncLoadSceneManager has been waiting for that
 * scene, the type in BattleTerms then decides whether a menu panel comes back, a plot opens or a
 * battle starts. Each of these ways leads to EndingSceneLoaded(), but a panel that takes time to
 * show puts the call off until EndPanelWait(). The static flags and the wished panel name carry
 * the state between these calls and are open to scripts.
 */
#include "client/scenes/LevelFinishedLoading.h"
#include "client/assets/AssetLoader.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/render/camera/GameCameras.h"
#include "client/render/camera/MainCameraController.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/script/CoreBindLua.h"
#include "client/services/Audio.h"
#include "client/story/PlotManager.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"

namespace TavDaemon
{

using Client::DataCenterManager;
using Client::Services;
using Client::UIManager;
using Engine::Value;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleTypes;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using TavRender::GameCameras;

namespace
{

// One row of the table below: what UIManager::ShowUIPanel() needs, and a condition that
// ChoosePanel() checks first. As an aggregate with defaults it can stop after the name:
// {"ArenaMainPanel"} may be destroyed, takes no parameters and has no condition.
struct PanelOfModule
{
    enum Condition
    {
        Always,
        NotInGuide, // while the tutorial leads the player, it opens the panels
        InTeam
    };

    // Borrowed text, which has to outlive this object. The table points to literals,
    // ShowUIPanelAfterBattle() to a local string that lives longer than its panel.
    const char* name;
    bool canBeDestroyed = true;
    Value::List parameters = {};
    Condition condition = Always;
};

// Built at the first call and shared from then on, so iterators of separate calls belong to the
// same map and can be compared, as ChoosePanel() does. A module without a row has no panel to go
// back to.
const std::map<BattleModules, PanelOfModule>& GetPanels()
{
    const Value no = Value::OfBool(false);
    const Value yes = Value::OfBool(true);
    const auto number = [](int value) { return Value::OfInt(value); };
    using enum BattleModules;
    // Several modules can share a panel and differ in its parameters: coins open MapResourcesPanel
    // with 1, experience opens it with 2.
    static const std::map<BattleModules, PanelOfModule> panels = {
        {PVE_Normal, {"LevelMapPanel", false, {}, PanelOfModule::NotInGuide}},
        {PVE_Crusade_Monster, {"CrusadeMainPanel", true, {no}}},
        {PVE_Crusade_Hero, {"CrusadeMainPanel", true, {no}}},
        {PVE_Training, {"TrainingPanel", true, {no}}},
        {PVE_Resources_Coin, {"MapResourcesPanel", true, {number(1)}}},
        {PVE_Resources_EXP, {"MapResourcesPanel", true, {number(2)}, PanelOfModule::NotInGuide}},
        {PVE_BIG_SECRET, {"BigSecretMissionMapPanel", false}},
        {PVE_ENDLESS_CHALLENGE, {"EndlessChallengePanel"}},
        {PVE_BOSS_CHALLENGE, {"BossChallengePanel", true, {}, PanelOfModule::NotInGuide}},
        {MPVE_ALLIANCEBOSS, {"AllianceBossPanel", true, {number(-1)}}},
        {PVP_Normal, {"ArenaMainPanel"}},
        {PVP_RealTime, {"RankGameMainPanel"}},
        {PVE_UltimateChallenge, {"UltimateChallengePanel", true, {yes}}},
        {PVE_ProfessionChallenge, {"ProfessionChallengeMainPanel"}},
        {PVE_Teach, {"LevelMapPanel", false, {number(1), number(1)}}},
        {PVE_Resources_Talent, {"MapResourcesPanel", true, {number(3)}}},
        {PVE_Resources_Dust, {"MapResourcesPanel", true, {number(4)}}},
        {PVE_World_Boss, {"WorldBossPanel"}},
        {PVE_UltimateTraining, {"UltimateTestPanel"}},
        {MPVE_Dark_Area, {"DarkAreaPanel", true, {}, PanelOfModule::InTeam}},
        {PVE_RaceChallenge, {"RaceChallengeMainPanel", true, {no}}},
        {MPVE_Alliance_Team, {"AllianceInstanceZonePreparePanel", true, {}, PanelOfModule::InTeam}},
        {PVE_Holy_Temple, {"HolyTempleMainPanel"}},
        {PVP_Simulator, {"SimulatorPvpBattlePanel"}},
        {PVE_Arena, {"ArenaMainPanel"}},
        {MPVE_Festival_Instance, {"MapFestivalTeamPanel", true, {}, PanelOfModule::InTeam}}};
    return panels;
}

/// The room that the player raids with others, as far as the server has said which.
PanelOfModule GetRaidPanel()
{
    const Engine::Json room = DataCenterManager::GetInstance().GetUserDataByKey("instance_zone&&room_info");
    const Engine::Json type = room["instanceType"];
    const Engine::Json id = room["instanceId"];
    PanelOfModule panel{"InstanceZoneRaidPanel"};
    // Both numbers or none: with half an answer the panel opens without parameters.
    if (type.IsNumber() && id.IsNumber())
    {
        panel.parameters = {Value::OfInt(type.AsInt()), Value::OfInt(id.AsInt())};
    }
    return panel;
}

// Gives nothing if the player is to stay in the main scene. MPVE_Dark_Area, for example, has a
// row, but without a team its condition fails and the result is empty.
std::optional<PanelOfModule> ChoosePanel(BattleModules module)
{
    const bool isInTeam = !DataCenterManager::GetInstance().GetUserDataByKey("team&&info").IsNull();
    switch (module)
    {
    // These modules have no row in the table because the panel itself, not just its being shown,
    // depends on the team. They give a panel in either case.
    case BattleModules::MPVE_Team_Instance:
    case BattleModules::MPVE_Random_Instance:
        return isInTeam ? PanelOfModule{"InstanceZoneTeamPanel"} : GetRaidPanel();
    case BattleModules::MPVE_Holy_Temple:
        return PanelOfModule{isInTeam ? "InstanceZoneTeamPanel" : "HolyTempleMainPanel"};
    default:
        const auto found = GetPanels().find(module);
        // The test for end() has to come first, since the others read the row. The guide is asked
        // last, and just for rows that care. If its script fails, the answer is false and the
        // panel opens.
        if (found == GetPanels().end() || (found->second.condition == PanelOfModule::InTeam && !isInTeam) ||
            (found->second.condition == PanelOfModule::NotInGuide &&
             Client::CoreBindLua::GetInstance().IsInConstraintGuide()))
        {
            return std::nullopt;
        }
        return found->second;
    }
}

} // namespace

void LevelFinishedLoading::OnEnabled()
{
    Engine::Scenes::Loaded().Add<&LevelFinishedLoading::OnLevelFinishedLoading>(*this);
    WhenOff([this]
            { Engine::Scenes::Loaded().Remove<&LevelFinishedLoading::OnLevelFinishedLoading>(*this); });
}

void LevelFinishedLoading::OnLevelFinishedLoading(const std::string& scene)
{
    if (Services::audio)
    {
        Services::audio->InitSceneAudio();
    }
    MakeConnectionWithCurrentScene(scene);
    GameCameras::SetActiveCameras(TavRender::CameraType::Main);
    if (scene != "Startup" && scene != "LoginScene") // those are built into the application
    {
        Client::AssetLoader::UnloadSceneBundle(scene);
    }
    // A scene that nobody waits for, such as one passed through on the way, gets its sound and
    // cameras but must not start a battle or end the wait.
    if (scene != AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene)
    {
        return;
    }
    switch (Client::BattleTerms::Get().type)
    {
    // No battle lies ahead, so this is a return to the menus.
    case BattleTypes::None:
        ShowUIPanelAfterBattle();
        break;
    case BattleTypes::PLOT:
        Services::plotManager->OpenScene();
        AsyncLoadSceneManager::GetInstance().EndingSceneLoaded();
        break;
    default:
        // Here the change of scene is ended before the battle starts, while a plot opens its scene
        // first.
        AsyncLoadSceneManager::GetInstance().EndingSceneLoaded();
        Services::battleManager->StartBattle();
    }
}

void LevelFinishedLoading::MakeConnectionWithCurrentScene(const std::string& scene)
{
    TavRender::LumoplayRenderMasterControlAgent::ConnectWithScene();
    Engine::Node* const camera = Engine::Node::Find("camera_cutscenes");
    // In these two scenes the main camera stands still, at the place and angle of the scene's own
    // cutscene camera. If that is missing, the scene still goes on, with an error in the log.
    if (scene == "MainScene" || scene == "LoginScene")
    {
        if (camera == nullptr || !Services::mainCameraController)
        {
            Engine::Log::Error("there is no camera_cutscenes in " + scene +
                               ": the main camera stays where it is");
        }
        else
        {
            Services::mainCameraController->SwitchToStatic(camera->GetPosition(), camera->GetRotation(),
                                                           TavRender::CameraUpdateMode::Immediate);
        }
    }
    // Done for any scene, with null where none was found, so that the camera of an earlier scene
    // is not kept.
    GameCameras::SetCutSceneCamera(camera);
}

void LevelFinishedLoading::ShowUIPanelAfterBattle()
{
    auto& battle = Client::BattleTerms::Get();
    IsWaitingPanelLoading = true;
    IsShowMainScenePanel = false;
    // Already None when OnLevelFinishedLoading() comes here, but a script may call this directly
    // while a battle's type is still set.
    battle.type = BattleTypes::None;
    // Taken and cleared in one step: a script's wish holds for one return. The string must be
    // declared before the panel, which points into it.
    const std::string wanted = std::exchange(ShowingPanelName, {});
    // A wished panel skips ChoosePanel() and with it the conditions on team and guide. It opens
    // with the defaults: no parameters, may be destroyed.
    const auto panel = wanted.empty() ? ChoosePanel(battle.module) : PanelOfModule{wanted.c_str()};
    const auto show = [&panel]
    { UIManager::ShowUIPanel(panel->name, panel->canBeDestroyed, panel->parameters); };
    // Without a panel the lambda must not run, as it reads from it. If showing fails, the wait is
    // called off, or the loading would never end.
    if (!panel || !Engine::Guard(panel->name, show))
    {
        IsWaitingPanelLoading = false;
    }
    // Not earlier, because ChoosePanel() needs the module. Afterwards a second call finds None,
    // which has no row, and opens nothing of its own accord.
    battle.module = BattleModules::None;
    // Still waiting means that a panel is on its way and EndPanelWait() will end the change of
    // scene. In that case IsShowMainScenePanel stays false, also after the wait.
    if (!IsWaitingPanelLoading)
    {
        AsyncLoadSceneManager::GetInstance().EndingSceneLoaded();
        IsShowMainScenePanel = true;
    }
    NotificationCenter::GetInstance().Announce(Events::LUA_EVENT_AFTER_BATTLE_TO_MAINSCENE,
                                               NotificationCenter::Array());
}

void LevelFinishedLoading::EndPanelWait()
{
    // Reading and clearing at once lets the first report end the change of scene. Panels that are
    // shown later find false.
    if (std::exchange(IsWaitingPanelLoading, false))
    {
        AsyncLoadSceneManager::GetInstance().EndingSceneLoaded();
    }
}

} // namespace TavDaemon

DESCRIBE(TavDaemon::LevelFinishedLoading, Engine::Component)
{
    Static("IsWaitingPanelLoading", &Self::IsWaitingPanelLoading);
    Static("IsShowMainScenePanel", &Self::IsShowMainScenePanel);
    Static("ShowingPanelName", &Self::ShowingPanelName);
    Static("ShowUIPanelAfterBattle", &Self::ShowUIPanelAfterBattle);
    Static("MakeConnectionWithCurrentScene", &Self::MakeConnectionWithCurrentScene);
}
