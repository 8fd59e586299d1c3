#pragma once

#include "client/battle/ActorList.h"
#include "client/battle/Battle.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"

namespace Client
{
enum class AssetUnloadMode;
} // namespace Client

namespace TavRender
{
class SceneRenderingControllerConsole;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

/// How many instances of a model or a skill wait in the pool, and how long its bundle stays.
struct PreloadTemplateData
{
    int Count = 0;
    Client::AssetUnloadMode UnloadMode{};
};

/// What a replay of the same battle keeps.
struct BattlePreparation
{
    using PreloadMap = std::vector<std::pair<int, PreloadTemplateData>>;
    /// One more of it. What is the player's own stays for the next battle.
    static void Require(PreloadMap& map, int id, bool isOwn);

    Engine::Json GivenAttributes; // what became of BattleHeroAttributes: whoever is born again has them, too
    PreloadMap PreloadAvatarData; // by character
    PreloadMap PreloadSkillData;  // by skill
};

/// How a battle begins and ends, whoever decides it: its start (BattleStart), what is loaded for
/// it (BattlePreloading), and how fighters arrive (BattleLanding). Who asks for a battle sets type, module
/// and level here, and then loads the level's scene.
class BattleManager : public Battle, public BattlePreparation
{
    DESCRIBED; // in forscripts/BattleManager.cpp

public:
    BattleManager();
    ~BattleManager() override;

    /// Values that the server fixed for this battle: character id to attribute array.
    Engine::Json BattleHeroAttributes;
    void SetHeroBattleAttributes(Engine::Json data) { BattleHeroAttributes = std::move(data); }

    // For the heroes.
    Engine::Json FindFixedAttributes(int characterId) const override;
    int GetCrusadeGrid() const override;
    Client::Hero* FindHero(int actorId) const override;
    std::vector<const Client::Hero*> GetPlayerTeamHeroes() const override;
    std::array<int64_t, 3>* FindStatistics(int characterId) const override;

    /// What the fight's chances follow from, for tests and for fights that are compared. None: each has its
    /// own.
    std::optional<uint64_t> Seed;

    BattleRunner* GetRunner() const override;

    void InitBattleData() { ClearBattleData(false); }
    void ClearBattleData(bool isRePlay);
    /// Who can be hit, anew from all teams.
    void ConfigBattleCampTargetsBySide();

    void MakeBattleSceneDark(bool isDark);

    // Start, end and return.
    int PlayerExpAtBattleStart = 0;
    int PlayerLevelAtBattleStart = 0;
    int PreloadResourcesCount = 0; // the scripts'
    /// The level's scene is there.
    void StartBattle();
    /// Back to the home scene.
    void EndBattle();
    void ResetBattleState();
    /// The player has left his team.
    void ResetTeamInfo();
    void StartNextEndlessBattle(int nextLevelId);
    /// The next one comes with a scene of its own.
    void StartNextInstanceZoneBattle() { ResetBattleState(); }
    /// The same again, without loading.
    void PlayAgain();
    void ReadyToPlayAgain(); // everybody is born once more
    void ReadyToBattle();    // the loading panel has closed
    void ReviveActor(Actor& actor);
    /// The scene's parts that this device's quality allows.
    void SwitchBattleSceneRenderTiers();
    static int GetSceneRenderTier(); // 1 to 3
    std::string GetBattleLoadingTips() const;
    /// From 1, of the missions that follow each other without end.
    int GetEndlessChallengeRound() const;

    // Arrival.
    /// The actor, or null for a whole group.
    using LandedCallback = std::function<void(Actor*)>;
    /// They drop in together; calls back half a second after the last of them, once, whoever fell meanwhile.
    void ActorsStartLanding(const ActorList& actors, LandedCallback callBack, bool needAudioEffect);
    /// A single one comes at a moment of its own and calls back as it drops, another like a group of one.
    void SingleActorStartLanding(Actor& actor, LandedCallback callBack, bool isSingleActor, float delay,
                                 bool isNeedScale);
    /// Story NPCs who waited hidden; offsets as seen from the team, or as angles round a boss.
    void InsertAvatarToBattle(const std::vector<int>& monsterIds,
                              const std::vector<Engine::Vector2>& offsets);
    void SplashScreenInBattle(float delay);
    void ConfigTeamLocator();
    void AddShadowToAllActors();
    void SetAllianceRendererState();
    void ConfigAllianceRendererState(bool isRenderer);

    // Births that are waited for.
    /// The interface, and then the battle may begin.
    void PreloadBattleUI();
    int Preload_Avatar_Count = 0;
    int Loaded_Avatar_Count = 0;
    void RegisterAvatarLoadedCallBack(std::function<void()> callBack);
    void DeRegisterAvatarLoadedCallBack() { avatarsLoaded = nullptr; }
    /// One more is there, or will never be.
    void RefreshAvatarLoadedState();

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnFixedStep() override;

    void OnLogoutGame(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void ConfigBattleSceneRender();
    static void AllowMultiTouch(bool isAllowed);
    void LeaveBattle();
    void StopAll();

    void PrepareBattleResources();
    void HandlePrepareResourcesCallBack();
    void PreloadBattleAvatars(std::function<void()> loaded);
    void PreloadBattleSkills(std::function<void()> loaded);
    void PreloadBattleEditor(std::function<void()> loaded);
    void RequestRaceChallenge(std::function<void()> begin);

    struct Landing;
    Engine::Routine Land(Engine::Ref<Actor> actor, std::shared_ptr<Landing> landing, float delay);
    void Land(Actor& actor, const std::shared_ptr<Landing>& landing, float delay, bool isNeedScale);
    void InitNPCInModeA(Actor& actor, Engine::Vector2 offset);
    void InitNPCInModeB(Actor& actor, Engine::Vector2 offset);

    void OnSkillInCD(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    std::function<void()> avatarsLoaded;
    Engine::Ref<TavRender::SceneRenderingControllerConsole> sceneParts;
    int sceneDressing = 0; // 1 after a splash screen
};

} // namespace TavGamePlay
