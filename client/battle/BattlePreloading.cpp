/*
 * Loads what a battle needs in stages, each started by the callback of the one before.
 * PrepareBattleResources fetches what all battles share and asks the runner for its needs; the
 * answer starts the loading of avatars, skills and the level's layout side by side, and when all
 * three have reported, the runner sets up the field. PreloadBattleUI is a later stage that shows
 * the main panel, settles the end of a race and then reports the resources as loaded. Callbacks
 * pass through InThisBattle, so that an answer for an earlier battle changes nothing in the next.
 * Separately, a counter of born avatars releases one registered callback.
 */
#include "client/assets/ABManager.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/base/TimeManager.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleRunner.h"
#include "client/battle/BattleStep.h"
#include "client/battle/SkillPreloading.h"
#include "client/net/NetWorkConnection.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/services/Audio.h"
#include "client/story/StoryCommandManager.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/core/WhenAll.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

/// Everything that a fight will show is loaded and waits in the pools before the first blow. What is missing
/// is named in the log, and the battle begins without it.
namespace TavGamePlay
{

using Client::PoolManager;
using Client::Services;
using Done = std::function<void()>;

namespace
{

/// Widgets and effects that every battle needs, each for a whole team or once.
void PreloadSpecialBattleResources()
{
    constexpr const char* forAll[] = {"Auxiliary/lock_target_circle",
                                      "Auxiliary/birth_particle",
                                      "Auxiliary/ant_line_red",
                                      "Auxiliary/ant_circle_red",
                                      "Auxiliary/ant_line_green",
                                      "Auxiliary/ant_circle_green",
                                      "Auxiliary/cast_skill_hint_green",
                                      "Auxiliary/cast_skill_hint_red",
                                      "UI/BattleUI/skill_name_show",
                                      "UI/BattleUI/small_skill_ready_effect",
                                      "UI/BattleUI/big_skill_ready_effect",
                                      "UI/BattleUI/Clock"};
    constexpr const char* once[] = {"UI/BattleUI/HeroStatusBar", "UI/NumbersFloating/BossNumbersFloating",
                                    "UI/NumbersFloating/HeroNumbersFloating",
                                    "UI/NumbersFloating/MonsterNumbersFloating"};
    // All of these are loaded as Resident, whichever battle asks for them; only the number of
    // instances differs between the two lists.
    const auto load = [](const char* name, int count)
    {
        PoolManager::GetInstance().PreLoadingSpecialBattleTemplate(
            Engine::Concat("TavPrefabs/", name, ".prefab"), Client::AssetUnloadMode::Resident, count);
    };
    for (const char* name : forAll)
    {
        load(name, PoolManager::Preload_Templates_count);
    }
    for (const char* name : once)
    {
        load(name, 1);
    }
}

} // namespace

// Called once for each instance needed, so three fighters of one kind give a Count of 3. The
// Resident mode sticks: a later call with isOwn false raises the count but doesn't take the mode
// back.
void BattlePreparation::Require(PreloadMap& map, int id, bool isOwn)
{
    PreloadTemplateData& entry = Client::GetOrAdd(map, id);
    ++entry.Count;
    if (isOwn)
    {
        entry.UnloadMode = Client::AssetUnloadMode::Resident;
    }
}

void BattleManager::PrepareBattleResources()
{
    TavRender::LumoMaterialConsole::LoadAssets();
    PreloadSpecialBattleResources();
    PoolManager::PreloadingBattleData(IsClientBattle());
    if (Services::audio)
    {
        Services::audio->PreloadAudioSources();
    }
    if (const auto& stories = Client::StoryCommandManager::Instance)
    {
        for (const auto& [key, story] : GetLevel().StoryLine)
        {
            stories->StoryPrepare(story);
        }
    }
    Client::ABManager::ResetBattleResourceUnloadState();
    if (BattleRunner* runner = GetRunner())
    {
        // The runner may answer much later; if the battle has been reset by then, the answer is
        // dropped.
        runner->PreparePreloadResources(phase.InThisBattle([this] { HandlePrepareResourcesCallBack(); }));
    }
}

void BattleManager::HandlePrepareResourcesCallBack()
{
    // Moved before anything is born, so that FindFixedAttributes goes over to the kept copy and a
    // replay finds the same values. BattleHeroAttributes is left empty for the next battle.
    GivenAttributes = std::exchange(BattleHeroAttributes, {});
    const auto setUp = [this]
    {
        // Asked for anew once loading is over, since the battle may have ended in the meantime and
        // left no runner.
        if (BattleRunner* runner = GetRunner())
        {
            TakeStep("battle field", [runner] { runner->SetupBattleField(); });
        }
    };
    // Each of the three loaders gets a callback of its own from Add and has to see that it is
    // called, even when there is nothing to load; otherwise the field is never set up.
    Engine::WhenAll all(phase.InThisBattle(setUp));
    PreloadBattleAvatars(all.Add());
    PreloadBattleSkills(all.Add());
    PreloadBattleEditor(all.Add());
}

void BattleManager::PreloadBattleAvatars(Done loaded)
{
    PoolManager& pool = PoolManager::GetInstance();
    Engine::WhenAll all(std::move(loaded));
    for (const auto& [id, data] : PreloadAvatarData)
    {
        // Takes copies of the id and data, while the pool and the group are shared with the other
        // characters.
        const auto load = [&, id = id, data = data]
        {
            const auto character =
                Client::StaticConfigManager::GetInstance().GetHeroCharacterItemByItemID(id);
            std::vector<std::string> paths = {character->ModelURL, character->BirthParticleFX,
                                              character->DeadParticleFX};
            paths.insert(paths.end(), character->EvolveModelURL.begin(), character->EvolveModelURL.end());
            // A character without some effect has an empty path there, which must not be asked of
            // the pool. With a model, a death effect, no birth effect and two evolved models, four
            // paths remain; a Count of 3 then asks for three instances of each.
            std::erase(paths, "");
            for (const std::string& path : paths)
            {
                pool.PreLoadingBattleTemplate(path, data.Count, Count(all), data.UnloadMode);
            }
            for (const int audio : {character->BirthAudio, character->DeathAudio})
            {
                // An id of 0 means that the character has no such sound.
                if (audio != 0)
                {
                    pool.PreLoadBattleAudio(audio);
                }
            }
        };
        // One guard for each character, so that a broken record costs that character's resources
        // and not those of the others.
        Engine::Guard(Engine::Concat("character ", id), load);
    }
}

void BattleManager::PreloadBattleSkills(Done loaded)
{
    Engine::WhenAll all(std::move(loaded));
    for (const auto& [id, data] : PreloadSkillData)
    {
        const auto load = [&, id = id, data = data]
        {
            const auto skill = Client::StaticConfigManager::GetInstance().GetSkillItemByItemID(id);
            PreloadSkill(skill, data, all);
        };
        Engine::GuardOutside(Engine::Concat("skill ", id), load);
    }
}

/// What a level adds to its scene: paths, places, triggers.
void BattleManager::PreloadBattleEditor(Done loaded)
{
    const std::string& name = GetLevel().BattleEditorId;
    if (name.empty())
    {
        // A level without a layout must still report, as the battle field waits for it.
        loaded();
        return;
    }
    const std::string path = "TavPrefabs/BattleLevel/" + name;
    const auto arrived = [path, loaded = std::move(loaded)](const std::shared_ptr<Engine::Asset>& asset)
    {
        if (const auto layout = std::dynamic_pointer_cast<Engine::Template>(asset))
        {
            layout->Instantiate();
        }
        else
        {
            Engine::Log::Error("the level's layout is missing: " + path);
        }
        // Reached with or without a layout: a missing one is logged but doesn't hold up the
        // battle.
        loaded();
    };
    // A layout that arrives after a reset is not put into the scene of another battle.
    Client::AssetLoader::LoadAssetAsync(path, phase.InThisBattle(arrived));
}

// Starts the count at 0, so births reported earlier don't help to reach Preload_Avatar_Count. A
// callback that is still waiting is replaced and won't be called.
void BattleManager::RegisterAvatarLoadedCallBack(Done callBack)
{
    Loaded_Avatar_Count = 0;
    avatarsLoaded = std::move(callBack);
}

void BattleManager::RefreshAvatarLoadedState()
{
    // Counts even when nobody has registered. With a Preload_Avatar_Count of 3, the third report
    // after registering calls back.
    if (++Loaded_Avatar_Count >= Preload_Avatar_Count && avatarsLoaded)
    {
        Loaded_Avatar_Count = 0;
        // Taken out before the call, so that it runs once and may itself register the next one.
        std::exchange(avatarsLoaded, nullptr)();
    }
}

// Goes on by whichever comes first: the panel is shown, showing it fails, or the patience of 10
// runs out.
void BattleManager::PreloadBattleUI()
{
    constexpr float patience = 10;
    // The flag is shared by all copies of this function. If the panel appears after 2 seconds,
    // that copy goes on, and the one called at 10 finds the flag set and returns.
    const auto goOn = [this, isDone = std::make_shared<bool>(false)]
    {
        if (std::exchange(*isDone, true))
        {
            return;
        }
        RequestRaceChallenge([] { TavDaemon::AsyncLoadSceneManager::GetInstance().EndingResourcesLoaded(); });
    };
    const auto show = [&]
    { Client::UIManager::ShowUIPanel(Client::PanelName::BattleMainUI, phase.InThisBattle(goOn)); };
    // Without a UIManager the panel isn't even tried, and the battle goes on at once.
    if (!Client::UIManager::Instance || !Engine::Guard("BattleMainUI", show))
    {
        goOn();
        return;
    }
    CallLater(patience, goOn); // a fight without its interface is better than none
}

/// Each race has an end of its own, a repeated one too. Other battles begin at once.
void BattleManager::RequestRaceChallenge(std::function<void()> begin)
{
    if (!IsRace())
    {
        begin();
        return;
    }
    if (!Client::Settings::HasServer())
    {
        // Without a server the end is worked out here: a time stamp of 1000 and a duration of 90
        // give 1090. It is set before begin, as in the answer below, so the race never begins with
        // the end of an earlier one.
        GetClock().raceEnd =
            Services::timeManager->GetServerTimeStamp() + Engine::ToInt(GetLevel().BattleDuration);
        begin();
        return;
    }
    const auto answered = [this, begin = std::move(begin)](bool ok, const Engine::Json& data)
    {
        if (ok)
        {
            GetClock().raceEnd = Client::IntOf(data["endTime"]);
            begin();
        }
        else
        {
            // A refused race doesn't begin at all; the player goes back to the home scene.
            EndBattle();
        }
    };
    // Once the battle has been reset, a late answer neither sets the clock nor sends anybody home.
    Services::netWorkConnection->Request("connector.raceChallengeHandler.startRaceChallengeBattle",
                                         Engine::Json::Object(), phase.InThisBattle(answered));
}

} // namespace TavGamePlay
