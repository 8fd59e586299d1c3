#pragma once

#include "client/battle/ActorList.h"
#include "client/battle/BattleCamps.h"
#include "client/battle/BattleTypes.h"
#include "client/battle/BossCircle.h"
#include "client/heroes/BattleTerms.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Client
{
class BattleMainUI;
class Hero;
class Skill;
enum class AssetUnloadMode;
struct SkillItem;
} // namespace Client

namespace Engine
{
class Template;
}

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

class BattleClock;
class BattleRunner;
class BattleStars;
class FightSettings;
class Revivals;
class SkillBehaviour;
class TargetChoice;
enum class MapLevelTypes;
struct MapLevelItem;

using ActorMap = std::vector<std::pair<int, Engine::Ref<Actor>>>; // in the order of birth

/// How many instances of a model or a skill wait in the pool, and how long its bundle stays.
struct PreloadTemplateData
{
    int Count = 0;
    Client::AssetUnloadMode UnloadMode{};
};

/// What a battle changes. Every reset throws it away as a whole.
struct BattleData
{
    BattleModes CurrentBattleMode{};

    ActorList PlayerTeam;
    ActorList AllianceTeam; // other players' heroes, and NPCs round a boss
    ActorMap AllActors;     // by actor id
    ActorMap NPCActors;     // hidden until a story brings them in; by hero record
    bool CanRendererAlliance = true;

    Engine::Ref<Engine::Node> CurrentBoss;
    Engine::Ref<Actor> CurrentBossActor;
    BossCircle Circle;

    int Preload_Avatar_Count = 0;
    int Loaded_Avatar_Count = 0;
};

/// What a replay of the same battle keeps.
struct BattlePreparation
{
    using PreloadMap = std::vector<std::pair<int, PreloadTemplateData>>;

    Engine::Json GivenAttributes; // what became of BattleHeroAttributes: whoever is born again has them, too
    PreloadMap PreloadAvatarData; // by character
    PreloadMap PreloadSkillData;  // by skill
};

/// The battle that runs or is about to, whoever decides it: its teams, camps and settings. Who asks for a
/// battle sets type, module and level here, and then loads the level's scene.
///
/// What has a state of its own is an object: BattleClock, BattleStars, TargetChoice, Revivals, FightSettings.
/// The other sources go by theme: BattleTargets, BattleStart, BattlePreloading, BattleLanding,
/// BattleCircling.
class BattleManager : public Engine::Component,
                      public Client::BattleTerms,
                      public BattleData,
                      public BattlePreparation
{
    DESCRIBED; // in BattleForScripts.cpp

public:
    using Side = Client::BattleSide;

    BattleManager();
    ~BattleManager() override;

    BattleTypes CurrentBattleType{}; // none: no battle runs
    BattleModules CurrentBattleModule{};
    std::shared_ptr<const MapLevelItem> CurrentMapLevelItem;
    /// Values that the server fixed for this battle: character id to attribute array.
    Engine::Json BattleHeroAttributes;
    void SetHeroBattleAttributes(Engine::Json data) { BattleHeroAttributes = std::move(data); }

    // For the heroes, too.
    const MapLevelItem& GetLevel() const override;
    bool Is(BattleModules module) const override { return module == CurrentBattleModule; }
    bool IsClientBattle() const override;
    bool CanUseArtifactSkill() const override;
    Engine::Json FindFixedAttributes(int characterId) const override;
    int GetCrusadeGrid() const override;
    Client::Hero* FindHero(int actorId) const override;
    std::vector<const Client::Hero*> GetPlayerTeamHeroes() const override;
    std::array<int64_t, 3>* FindStatistics(int characterId) override;

    bool IsPVPBattle() const { return CurrentBattleType == BattleTypes::PVP; }
    /// By its tag: a fighter of either camp.
    static bool IsAvatar(const Engine::Node& object);

    /// Another one after each reset: what was asked for in an earlier battle is of no use any more.
    int GetBattleNumber() const { return battleNumber; }
    /// A callback that does nothing once the battle is another one. One that is empty stays empty.
    template <class Function> auto InThisBattle(Function function) const
    {
        return [this, number = battleNumber, function = std::move(function)](const auto&... arguments)
        {
            if (number == battleNumber)
            {
                function(arguments...);
            }
        };
    }
    /// What the fight's chances follow from, for tests and for fights that are compared. None: each has its
    /// own.
    std::optional<uint64_t> Seed;

    Actor* GetActorByActorId(int id) const;
    ActorList GetActorsByMonsterId(int monsterId) const; // the living
    /// The interface of the battle; null while it is not open.
    Client::BattleMainUI* GetBattleUI();
    void SetBattleUI(Client::BattleMainUI* ui);

    // What the player has chosen for all battles.
    bool AutoBattleOnDisk = false;
    float TimeScaleBattleOnDisk = 1; // the level: 1 to 3
    void GetBattleSettingFromDisk();
    void SetAutoBattleStateOnDisk(bool isAuto);
    void SetTimeScaleStateOnDisk(float level);

    /// The battle's simulation, or its playback.
    BattleRunner* GetRunner() const;

    void InitBattleData() { ClearBattleData(false); }
    void ClearBattleData(bool isRePlay);

    // Camps and targets; sides as BattleCamps has them.
    const ActorList& EnemyTeam() const;
    void ConfigBattleCampTargetsBySide();
    void InsertTargetToBattleCamp(Actor& actor) { camps.Insert(actor); }
    void DeleteTargetFromBattleCamp(const Actor& actor);
    const ActorList& GetBattleCampTargetsBySide(Side attackerSide, Side attackSide) const
    {
        return camps.Get(attackerSide, attackSide);
    }
    /// Who must be attacked first.
    void AddPrecedenceCampTargets(Actor& actor);
    void RemovePrecedenceCampTargets(const Actor& actor);
    const ActorList& GetPrecedenceCampTargets(Side attackerSide, Side attackSide) const;
    /// Those linked by a buff that shares damage evenly.
    void AddAverageDamageLinkByKey(int buffKey);
    void RemoveAverageDamageLinkByKey(int buffKey);
    int GetAverageDamageLinkActorsCountByBuffKey(int buffKey) const;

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
    BattleClock& GetClock() const { return *clock; }
    BattleStars& GetStars() const { return *stars; }
    TargetChoice& GetChoice() const { return *choice; }
    Revivals& GetRevivals() const { return *revivals; }
    /// Of what is shown as a fight begins, in seconds.
    static constexpr float StartEffectTime = 1.5f;
    FightSettings& GetSettings() const { return *settings; }
    /// The server still holds the player's place in a battle's room (0: in none).
    void CheckLastBattleState(int roomId, bool isRelogin);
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

    /// Loads and makes a skill's performer outside of battles; null when it cannot be had.
    static void InstantiateSkillBehaviourByPath(const std::string& path,
                                                std::function<void(SkillBehaviour*)> callBack);

    // Births that are waited for.
    /// The interface, and then the battle may begin.
    void PreloadBattleUI();
    void RegisterAvatarLoadedCallBack(std::function<void()> callBack);
    void DeRegisterAvatarLoadedCallBack() { running.avatarsLoaded = nullptr; }
    /// One more is there, or will never be.
    void RefreshAvatarLoadedState();

    // Round a boss, in degrees a physics step; above 0 it is clockwise.
    void PlaceTeamCentre();
    float GetBossRadius() const;
    /// Somebody lives and is not held.
    bool CanMoveTeamInBattle() const;
    bool CanTurnTeam() const; // by a finger
    void MoveTeamInBattleModeB(float speed);
    void StopMoveTeamInModeB();
    float GetClockwiseTeamMoveSpeed() const;
    float GetAnticlockwiseTeamMoveSpeed() const { return -GetClockwiseTeamMoveSpeed(); }
    float InitialMovepeed() const; // without a finger
    /// Carries a node round the boss and turns it to him: type 1 from where it stands, others from the
    /// world's forward axis.
    void TransferSingle(int type, float angle, Engine::Node& target) const;
    /// The mean place of the living heroes, or of the fallen.
    Engine::Vector3 GetplayerTeamCenterPos() const;
    /// The middle of the fight, or where the first hero walks.
    Engine::Vector3 GetBattleTeamCenterPosition() const;

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnFixedStep() override;

    void OnLogoutGame(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void ConfigBattleSceneRender();
    static void AllowMultiTouch(bool isAllowed);
    void StopAll();
    void ReconnectBattle();
    void GiveUpBattle();
    void EndIfRefused(bool ok);
    void QuitLastBattle(const char* panel);

    void PrepareBattleResources();
    void HandlePrepareResourcesCallBack();
    void PreloadBattleAvatars(std::function<void()> loaded);
    void PreloadBattleSkills(std::function<void()> loaded);
    void PreloadBattleEditor(std::function<void()> loaded);
    void RequestRaceChallenge();

    struct Landing;
    Engine::Routine Land(Engine::Ref<Actor> actor, std::shared_ptr<Landing> landing, float delay);
    void Land(Actor& actor, const std::shared_ptr<Landing>& landing, float delay, bool isNeedScale);
    void InitNPCInModeA(Actor& actor, Engine::Vector2 offset);
    void InitNPCInModeB(Actor& actor, Engine::Vector2 offset);

    void OnSkillInCD(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    /// Thrown away with BattleData.
    struct Running
    {
        std::function<void()> avatarsLoaded;
        std::vector<std::pair<int, int>> averageDamageLinks; // buff key to the number of actors
    };

    Running running;
    std::unique_ptr<BattleClock> clock;
    std::unique_ptr<BattleStars> stars;
    // Each battle has its own of these.
    std::unique_ptr<TargetChoice> choice;
    std::unique_ptr<Revivals> revivals;
    std::unique_ptr<FightSettings> settings;
    int battleNumber = 0;
    int room = 0; // of an unfinished battle, on the server
    Engine::Ref<TavRender::SceneRenderingControllerConsole> sceneParts;
    int sceneDressing = 0; // 1 after a splash screen
    BattleCamps camps;
    BattleCamps precedence;
    Engine::Ref<Client::BattleMainUI> battleUI;
};

} // namespace TavGamePlay
