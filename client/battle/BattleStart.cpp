/*
 * Takes a battle from its start to its end or its replay. StartBattle prepares the data and
 * resources, and ReadyToBattle sets the random draws and lets the fight begin. Leaving goes
 * through ResetBattleState, which ends the runner and clears everything, while PlayAgain clears
 * only what the last fight changed and sets up the field again. ReadyToPlayAgain then joins the
 * same beginning as a first fight.
 */
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattleNews.h"
#include "client/battle/BattleStars.h"
#include "client/battle/BattleStep.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/battle/Revivals.h"
#include "client/battle/TargetChoice.h"
#include "client/config/BinLoader.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/GlobalSetting.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/MapLevelItem.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/render/pipeline/SceneRenderingControllerConsole.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/scenes/LevelFinishedLoading.h"
#include "client/services/Audio.h"
#include "client/story/StoryCommandManager.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/InterfaceCamera.h"

namespace TavGamePlay
{

using Client::Services;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using SceneTiers = TavRender::SceneRenderingControllerConsole::SceneRenderingControllerTiers;

namespace
{

int GetPlayerNumber(std::string_view path)
{
    return Client::DataCenterManager::GetInstance().GetNumberByKey(path);
}

/// Scripts tell by it what a fight has brought the player.
void NoteProgress(BattleManager& battle)
{
    // Taken at the start and again by PlayAgain, so that a replay is measured from what the player
    // has by then.
    battle.PlayerExpAtBattleStart = GetPlayerNumber("player_info&&xp");
    battle.PlayerLevelAtBattleStart = GetPlayerNumber("player_info&&level");
}

std::string Say(std::string_view key)
{
    return Client::DescriptionFormatter::GetInstance().DescFormat(key);
}

/// Battles of many players measure the connection themselves.
void MeasurePing(bool isOn)
{
    if (auto* monitor = Engine::Node::FindComponent<TavAux::DeviceStatusMonitor>())
    {
        if (isOn)
        {
            monitor->EnablePingSingal();
        }
        else
        {
            monitor->DisablePingSingal();
        }
    }
}

} // namespace

// Start.

void BattleManager::StartBattle()
{
    if (type == BattleTypes::PVE || type == BattleTypes::PVP)
    {
        MeasurePing(false);
    }
    // Physics steps until LeaveBattle switches it off again.
    Engine::Physics::SetStepping(true);
    AllowMultiTouch(true);
    InitBattleData();
    // Runs as one guarded step: if a call in it fails, those after it are skipped and TakeStep
    // ends the battle a little later.
    const auto prepare = [this]
    {
        GetStars().Begin();
        GetClock().SetTotal();
        ConfigBattleSceneRender();
        NoteProgress(*this);
        PrepareBattleResources();
    };
    TakeStep("preparation of a battle", prepare);
}

// A Seed that is set gives the draws the same starting point in each fight, replays included.
// Without one the seed itself is drawn, from 0 up to 2^30.
void BattleManager::ReadyToBattle()
{
    // The draws of all that went before, such as the loading, do not reach into the fight.
    Engine::Random::Seed(Seed ? *Seed : static_cast<uint64_t>(Engine::Random::Range(0, 1 << 30)));
    TakeStep("beginning of a battle", [] { Services::clientBattleManager->ReadyToBattle(); });
}

void BattleManager::AllowMultiTouch(bool isAllowed)
{
    const auto& camera = Services::uiCameraComponent;
    // Without a camera, or with one that has no InterfaceCamera, nothing is changed.
    if (auto* events = camera ? camera->Get<Engine::InterfaceCamera>() : nullptr)
    {
        events->allowsMultiTouch = isAllowed;
    }
}

void BattleManager::ConfigBattleSceneRender()
{
    sceneDressing = 0;
    Engine::Node* const node = Engine::Node::Find("SceneRenderingControllerContainer");
    // Looked up anew for each battle. In a scene without the container it becomes null, and
    // SwitchBattleSceneRenderTiers then does nothing.
    sceneParts = node != nullptr ? node->Get<TavRender::SceneRenderingControllerConsole>() : nullptr;
    SwitchBattleSceneRenderTiers();
}

int BattleManager::GetSceneRenderTier()
{
    // The quality setting may lie outside the tiers that a scene has: one above Tier2 is taken as
    // Tier2, one below Tier0 as Tier0.
    return std::clamp(TavRender::SceneRenderingControllerConsole::GraphicsQualityTiers,
                      static_cast<int>(SceneTiers::Tier0), static_cast<int>(SceneTiers::Tier2));
}

void BattleManager::SwitchBattleSceneRenderTiers()
{
    if (sceneParts)
    {
        sceneParts->EnableSceneRenderingController(static_cast<SceneTiers>(GetSceneRenderTier()),
                                                   sceneDressing);
    }
}

std::string BattleManager::GetBattleLoadingTips() const
{
    const auto& tips = GetLevel().LoadingTips;
    if (Is(BattleModules::None) || tips.empty())
    {
        return {};
    }
    // The list is known to have entries by now. Range has to leave out its upper end: with 3 tips
    // the index may be 0, 1 or 2. A chosen tip of 12 gives the key ui_battle_loadingTips_12.
    const auto chosen = static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(tips.size())));
    return Say(Engine::Concat("ui_battle_loadingTips_", tips[chosen]));
}

int BattleManager::GetEndlessChallengeRound() const
{
    const int mission = GetPlayerNumber("endless_mission&&currEndlessMission");
    const auto missions = Client::BinLoader::GetInstance().GetIdsOf("map_endless");
    // The round is counted from the first id of the table. If that is 1001, mission 1001 gives
    // round 2 and mission 1004 gives round 5; without a mission or a table it is round 1. The ids
    // have to be consecutive for this to hold.
    return mission == 0 || missions.empty() ? 1 : mission - missions.front() + 2;
}

// End.

void BattleManager::ClearBattleData(bool isRePlay)
{
    StopAllRoutines();
    Restart(isRePlay);
    Preload_Avatar_Count = Loaded_Avatar_Count = 0;
    avatarsLoaded = nullptr;
    if (!isRePlay)
    {
        // Assigns only the base part, so the manager's own members are not touched by it. A replay
        // skips this because it fights with the same preparation.
        static_cast<BattlePreparation&>(*this) = {};
        Tell(*this, News::BattleCleared{});
    }
}

void BattleManager::EndBattle()
{
    LeaveBattle();
    TavDaemon::LevelFinishedLoading::IsShowMainScenePanel = false;
    TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene("MainScene");
}

/// Wherever the player goes next.
void BattleManager::LeaveBattle()
{
    BattleHeroAttributes = {};
    AllowMultiTouch(false);
    MeasurePing(true);
    // Has to come before the type is set to None: the runner that must end its battle is found by
    // the battle's type.
    ResetBattleState();
    type = BattleTypes::None;
    Engine::Physics::SetStepping(false);
}

/// What a reset and a replay have in common.
void BattleManager::StopAll()
{
    // A fight may stop while time is slowed or halted, and the next scene or replay must not
    // inherit that.
    GetClock().SetTimeScale(1);
    if (const auto& stories = Client::StoryCommandManager::Instance)
    {
        stories->StoryHideAndFinish();
        stories->DestoryStory();
    }
    if (Services::audio)
    {
        Services::audio->ClearAudioSource();
    }
    TavRender::LumoplayRenderMasterControlAgent::DeleteAllPlanarShadowCasters();
}

void BattleManager::ResetBattleState()
{
    // The runner goes first, while the actors, settings and pool that it may still need are there.
    if (BattleRunner* runner = GetRunner())
    {
        runner->EndBattle();
    }
    GetSettings().mode = OperationModes::Manually;
    NotificationCenter::GetInstance().Announce(Events::BATTLE_MODE_QUIT);
    Client::BattleAttributeManager::GetInstance().ClearBattleData(
        false); // buffs that ended there gave auras back
    StopAll();
    ClearBattleData(false);
    // Last, after all that might still hand objects back to the pool or use them.
    Client::PoolManager::GetInstance().ClearPool();
}

void BattleManager::StartNextEndlessBattle(int nextLevelId)
{
    // Does not go through LeaveBattle, so multi-touch and physics stepping are not switched off
    // between two rounds. The new level id is set after the reset, which therefore cannot clear
    // it.
    ResetBattleState();
    Services::clientBattleManager->CurrentLevelId = nextLevelId;
    TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene(nextLevelId);
}

// Once more.

void BattleManager::PlayAgain()
{
    Tell(*this, News::ReplayWanted{});
    NotificationCenter::GetInstance().Announce(Events::BATTLE_MODE_QUIT);
    NotificationCenter::GetInstance().Announce(Events::PLAY_AGAIN);
    StopAll();
    // Walks a copy of the map, since an actor that takes itself out of fighters.all as it is
    // destroyed would otherwise break the loop.
    for (const auto& [id, actor] : ActorMap(fighters.all))
    {
        if (actor)
        {
            actor->DestorySelf();
        }
    }
    ClearBattleData(true);
    NoteProgress(*this);
    // Both managers have to be cleared before the field is set up again, or the new fighters would
    // meet what is left of the old fight.
    Services::clientBattleManager->ClearBattleData(true);
    TavRender::LumoplayRenderMasterControlAgent::BlurMainCamera(false);
    Services::clientBattleManager->SetupBattleFieldPlayAgain();
    if (Services::audio)
    {
        Services::audio->PlayBgMusic();
    }
}

void BattleManager::ReadyToPlayAgain()
{
    // Handed on as a callback: the fight begins when RequestRaceChallenge calls it. The stars are
    // built here because a replay does not pass through StartBattle.
    const auto begin = [this]
    {
        ReadyToBattle();
        GetStars().Begin();
        Tell(*this, News::ReplayReady{});
    };
    RequestRaceChallenge(begin);
}

void BattleManager::ReviveActor(Actor& actor)
{
    if (BattleRunner* runner = GetRunner())
    {
        runner->ReviveActor(actor);
    }
}

} // namespace TavGamePlay
