/*
 * Runs a scene change as a chain of steps that others trigger. AsyncLoadScene notes the target,
 * resets the state and opens a panel; nothing moves until DoLoadLoadingSceneJob loads
 * "LoadingScene", where AsyncLoadLevel picks up CurrentAsyncLoadScene. The two Ending methods
 * raise flags and change the bar's limits and speed, OnFrame moves the bar, and when both flags
 * are set and the bar is full, Complete closes the panel and starts what the battle type calls
 * for. BattleTerms must hold the right type before AsyncLoadScene, as both the reset and the
 * choice of panel read it.
 */
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/BattleTypes.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/services/Audio.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/device/Device.h"
#include "engine/graphics/ShaderProgram.h"
#include "engine/io/Bundle.h"
#include "engine/scene/Time.h"

namespace TavDaemon
{

using Client::PanelName;
using Client::Services;
using Client::UIManager;
using TavGamePlay::BattleTypes;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

constexpr float LOADING_SCENE_DURATION = 3;
constexpr float LOADING_RESOURCES_DURATION = 6;
constexpr float SCENE_PART_NORMAL_PERCENT = 0.96f;
constexpr float SCENE_PART_BATTLE_PERCENT = 0.5f;
// Once something has arrived, its share of the bar runs at this speed: a whole bar in 0.3 seconds.
constexpr float LEFT_LOADING_DURATION = 0.3f;

} // namespace

void AsyncLoadSceneManager::AsyncLoadScene(std::string_view sceneName)
{
    StopAllRoutines(); // or the end of the last change would close the panel of this one
    InitData();
    CurrentAsyncLoadScene = sceneName;
    ShowLoadingPanel();
}

void AsyncLoadSceneManager::AsyncLoadScene(int levelId)
{
    const auto level = Client::StaticConfigManager::GetInstance().GetMapLevelItemByItemID(levelId);
    Client::BattleTerms::Get().level = level;
    AsyncLoadScene(level->SceneId);
}

void AsyncLoadSceneManager::ShowLoadingPanel()
{
    const auto& battle = Client::BattleTerms::Get();
    // The two special panels are for battles that cannot be joined; a player reconnecting to an
    // MPVE battle gets the ordinary one.
    if (!battle.CanBeJoined() && battle.type == BattleTypes::RPVP)
    {
        UIManager::ShowUIPanel("RankingBattleLoadingPanel", false);
    }
    else if (!battle.CanBeJoined() && battle.type == BattleTypes::MPVE &&
             !Services::serverBattleManager->IsReconnecting())
    {
        UIManager::ShowUIPanel("MultiPlayersLoadingPanel", false);
    }
    else
    {
        UIManager::ShowUIPanel(PanelName::LoadingScenePanel, {}, Client::AssetUnloadMode::NeverUnload);
    }
}

void AsyncLoadSceneManager::InitData()
{
    const bool hasBattle = Client::BattleTerms::Get().type != BattleTypes::None;
    isLoadingScene = false;
    isSceneLoaded = false;
    // Without a battle there are no resources to wait for, and EndingSceneLoaded alone completes
    // the change.
    isResourcesLoaded = !hasBattle;
    leftSceneDuration = LOADING_SCENE_DURATION;
    leftResourcesDuration = LOADING_RESOURCES_DURATION;
    // The bar's ceiling while the scene is awaited: 0.5 with a battle, which leaves the rest to
    // its resources, else 0.96, so that it does not look finished too early.
    currentMaxProgress = hasBattle ? SCENE_PART_BATTLE_PERCENT : SCENE_PART_NORMAL_PERCENT;
    stepProgress = 0;
    CurrentProgress = 0;
}

void AsyncLoadSceneManager::LoadLoadingScene(bool isOnLineUpdating)
{
    PrepareToLoadLoadingScene(isOnLineUpdating);
    DoLoadLoadingSceneJob();
}

void AsyncLoadSceneManager::PrepareToLoadLoadingScene(bool isOnLineUpdating)
{
    // Sounds are stopped and the pooled clips let go before the bundles are unloaded, so that
    // nothing is still playing from them.
    if (Services::audio)
    {
        Services::audio->StopBgMusic();
        Services::audio->StopSoundEffect();
    }
    Client::PoolManager::GetInstance().AudioClipPools.clear();
    Client::AssetLoader::UnloadAllLoadedBundles(true, isOnLineUpdating);
}

void AsyncLoadSceneManager::DoLoadLoadingSceneJob()
{
    Client::AssetLoader::LoadScene("LoadingScene");
    // From here on OnFrame moves the bar; until then it rests at 0 behind the panel.
    isLoadingScene = true;
}

void AsyncLoadSceneManager::EndingSceneLoaded()
{
    // Later scenes come up hidden.
    TavRender::LumoplayRenderMasterControlAgent::ToggleSceneContentRendering(true);
    isSceneLoaded = true;
    leftSceneDuration = LEFT_LOADING_DURATION;
    // With resources still missing, the bar hurries to 0.5 and then creeps towards 0.96; with both
    // there, it hurries straight to 1.
    currentMaxProgress = isResourcesLoaded ? 1 : SCENE_PART_NORMAL_PERCENT;
    stepProgress = isResourcesLoaded ? 1 : SCENE_PART_BATTLE_PERCENT;
}

void AsyncLoadSceneManager::EndingResourcesLoaded()
{
    isResourcesLoaded = true;
    leftResourcesDuration = LEFT_LOADING_DURATION;
    // If the resources come before the scene, the bar may reach 1 early, but OnFrame still waits
    // for isSceneLoaded.
    currentMaxProgress = 1;
}

void AsyncLoadSceneManager::OnFrame()
{
    if (!isLoadingScene)
    {
        return;
    }
    const float delta = Engine::Time::Delta();
    float progress = CurrentProgress;
    // An example for a battle with frames of 0.03 seconds: before the scene is there a frame adds
    // 0.03 / 3 = 0.01. If it arrives at 0.2, a frame adds 0.1 up to 0.5, then 0.03 / 6 = 0.005
    // until the resources are there, and 0.1 again to the end.
    if (!isSceneLoaded || progress < stepProgress)
    {
        progress += delta / leftSceneDuration;
    }
    else if (!isResourcesLoaded || progress < currentMaxProgress)
    {
        progress += delta / leftResourcesDuration;
    }
    CurrentProgress = std::min(progress, currentMaxProgress);
    if (isSceneLoaded && isResourcesLoaded && CurrentProgress >= 1)
    {
        // Cleared first, so that Complete is started once and not again in the next frame.
        isLoadingScene = false;
        StartRoutine(Complete());
    }
}

Engine::Routine AsyncLoadSceneManager::Complete()
{
    // Leaves a frame between the full bar and the closing of the panel.
    co_await Engine::NextFrame();
    NotificationCenter::GetInstance().Announce(Events::CLOSE_LOADING_PANEL);
    Engine::Device::GiveBackMemory();
    switch (Client::BattleTerms::Get().type)
    {
    case BattleTypes::PVP:
        Services::serverBattleManager->ReadyToPVPBattle();
        break;
    case BattleTypes::MPVE:
    case BattleTypes::RPVP:
        // For these types a battle is started here only on a reconnect; a fresh one gets no call
        // from this routine.
        if (Services::serverBattleManager->IsReconnecting())
        {
            Services::serverBattleManager->StartBattleImmediate();
            // The battle's interface may not exist yet, in which case there is nothing to refresh.
            if (Client::BattleMainUI* const ui = Client::BattleMainUI::current.Get())
            {
                ui->RefreshContainerState();
            }
        }
        break;
    case BattleTypes::PVE:
        Services::battleManager->ReadyToBattle();
        break;
    default:
        // Panels and pictures of the scene before go in its first seconds.
        co_await Engine::WaitSeconds(4);
        // A new AsyncLoadScene during the four seconds stops this routine, and the clearing is
        // then left to a later arrival without a battle.
        Engine::Bundle::DropUnasked();
        Engine::ShaderProgram::ReleaseCompiler();
        Engine::Device::GiveBackMemory();
        break;
    }
}

} // namespace TavDaemon

DESCRIBE(TavDaemon::AsyncLoadSceneManager, Engine::Component)
{
    StaticProperty(
        "Instance", +[] { return &Self::GetInstance(); });
    Field("CurrentAsyncLoadScene", &Self::CurrentAsyncLoadScene);
    Field("CurrentProgress", &Self::CurrentProgress);
    // The signature in angle brackets picks the overload; the bare name would be ambiguous between
    // scene name and level number.
    Method<void(std::string_view)>("AsyncLoadScene", &Self::AsyncLoadScene);
    Method<void(int)>("AsyncLoadScene", &Self::AsyncLoadScene);
    Method("LoadLoadingScene", &Self::LoadLoadingScene);
    Method("PrepareToLoadLoadingScene", &Self::PrepareToLoadLoadingScene);
    Method("DoLoadLoadingSceneJob", &Self::DoLoadLoadingSceneJob);
    Method("EndingSceneLoaded", &Self::EndingSceneLoaded);
    Method("EndingResourcesLoaded", &Self::EndingResourcesLoaded);
}
