#pragma once

#include "client/battle/ActorList.h"
#include "client/hud/BuffIconSlots.h"
#include "client/hud/EnergyBalls.h"
#include "client/hud/HealthBars.h"
#include "client/hud/SkillButton.h"
#include "client/records/BattleTypes.h"
#include "client/ui/panels/TemplatePanel.h"
#include "engine/core/Describe.h"

namespace Engine
{
class Label;
class ProgressBar;
class Sprite;
class Template;
class Toggle;
class Widget;
} // namespace Engine

namespace TavGamePlay
{
class Battle;
struct BattleNews;
} // namespace TavGamePlay

namespace Client
{

class ArtifactSkillButton;
class Hero;
class MemberButton;
class MemberButtonList;
class SkillProgresBar;
class UIRichLabel;

/// The interface of a battle. It hears the battle's news; what it shows it reads from the battle's own
/// objects.
///
/// Sources go by theme: BattleLayout (which containers are seen), BattleControls (speed, automatic, music),
/// BattleButtons (skills), BattleMembers, BattleBossInfo, BattleTimers, BattleSideDisplays.
class BattleMainUI : public TavGameUI::TemplatePanel
{
    DESCRIBED;

public:
    BattleMainUI();

    using Callback = std::function<void()>;
    template <class T> using Link = Engine::Link<T>;
    using Node = Engine::Node;

    static inline Engine::Ref<BattleMainUI> current; // while it is open

    // What the template says; children are found by their paths below these.
    Link<Node> SettingButton;
    Link<Node> BattleInfoContainer;
    Link<Node> MPVEButtonsContainer;
    Link<Node> AutoBattleContainer;
    Link<Engine::Label> TimeScaleLabel;
    Link<Engine::Widget> SceneRenderTiersContainer;
    Link<Node> MaskContainer;
    Link<Engine::Widget> SkillContainer;
    Link<Engine::Widget> SkillHintContainer;
    Link<Engine::Widget> ArtifactSkillContainer;
    Link<Engine::Widget> PlayerSkillBarContainer;
    Link<Engine::Widget> MembersContainer;
    Link<Engine::Grid> MemberGrid2;
    Link<Engine::Grid> MemberGrid5;
    Link<Engine::Grid> MemberGrid15;
    Link<Engine::Widget> StrategyBtnContainer;
    Link<Node> BossInfoContainer;
    Link<Node> BossInfoTopBg;
    Link<Node> AllianceBossInfoContainer;
    Link<Engine::ProgressBar> HPProgressBar;
    Link<Engine::ProgressBar> SheildProgressBar;
    Link<Engine::ProgressBar> SuckCureSheildBar;
    Link<Engine::ProgressBar> AlliacneBossHPProgressBar;
    Link<Engine::ProgressBar> AlliacneBossSheildProgressBar;
    Link<Engine::ProgressBar> AlliacneBossSuckCureSheildProgressBar;
    Link<Engine::ProgressBar> CKLProgressBar;
    Link<Engine::Label> CKLValue;
    Link<Engine::Label> HPValue;
    Link<SkillProgresBar> BossSkillBarWidget;
    Link<SkillProgresBar> BossSickSkillBarWidget;
    Link<Node> BossInfoBtn;
    Link<Engine::Grid> BuffIconGrid;
    Link<Engine::Label> TenSecondsCountDown;
    Link<Node> TimeEndEffect;
    Link<Node> BattleStartEffect;
    Link<Node> NemesisIncomingEffect;
    Link<Node> PVPTimeContainer;
    Link<Engine::Widget> PVPContainer;
    Link<Engine::Widget> StarRuleContainer;
    Link<Node> TaskContainer;
    Link<Node> StratagemProgressContainer;
    Link<Node> WorldBossContainer;
    Link<Node> EnergyBallContainer;
    Link<Engine::Grid> EnergyBallGrid;
    Link<Engine::Label> EnergyBallTip;
    Link<Engine::Sprite> NetworkSignal;
    Link<Engine::Label> NetworkPing;
    std::string PingName1 = "ping_red";
    std::string PingName2 = "ping_yellow";
    std::string PingName3 = "ping_green";
    Link<Engine::Label> _hPValue; // of the boss that is shown

    void OnShowCompleted(const Values& parameters) override;
    void OnClosePanelByDevice() override;

    // Layout.
    /// By the battle's type.
    void RefreshContainerState();
    /// A fight begins.
    void RefreshBattleMainUI(TavGamePlay::BattleTypes type, TavGamePlay::BattleStates state,
                             bool isBossBattle);
    void ShowSkillInfoContainer();
    void HideSkillInfoContainer();
    void ShowBossInfoContainer();
    void HideBossInfoContainer();
    void ShowMembersContainer(float time);
    void HideMembersContainer();
    void ShowStarRuleContainer() { SetStarRulesShown(true); }
    void HideStarRuleContainer() { SetStarRulesShown(false); }
    void DeactiveBattleUI();
    /// What the player has switched on for all battles.
    static bool CanShowTeamFrame() { return ReadSetting("teamFrame"); }
    static bool CanShowBossIntroduce() { return ReadSetting("bossIntroduce"); }

    // Controls.
    void OnTimeScaleBtnClicked();
    void OnAutoBattleToggleChanged();
    void OnMusicButtonClicked();

    // Skills.
    void InsertSkillButtons(const TavGamePlay::ActorList& actors);
    void InsertSkillButtons(TavGamePlay::Actor& actor);
    void ChangeSkillButton(int oldSkillId, Skill& newSkill);
    void RefreshSkillActor(); // after a replay
    void SetSkillButtonsStatus(SkillButton::SkillStatus status);
    void EnableSkillButtons();
    void DisableSkillButtons(int exceptSkillId);
    void HideSkillButtons();
    SkillButton* GetSkillButtonById(int id) const;
    ArtifactSkillButton* GetArtifactSkillButton(int id) const;
    Engine::Grid* GetSkillBarGrid() const; // of the player's own casts
    void ShowReleaseSkillHint();
    void HideReleaseSkillHint();

    // Members.
    void InsertMemberButtons(const TavGamePlay::ActorList& actors);
    void RefreshMemberButtons();

    // The boss.
    void ConfigBossInfoBtn();
    void ShowBossSkillsTime(const std::string& icon, float time);
    /// Anybody's cast: the boss's on the panel, another's over its head.
    void ShowPlayerSkillBar(TavGamePlay::Actor& actor);
    void ShowBeCastingSkillIcon(int skillId, SkillProgresBar& target);
    void ShowBuffIcon(int buffKey, const std::string& icon, int layerCount)
    {
        buffs.Show(buffKey, icon, layerCount);
    }
    void RemoveBuffIcon(int buffKey) { buffs.Remove(buffKey); }
    void InitBossBuffIcon();
    void RemoveUsedIconTexture() { buffs.Clear(); }
    Engine::Vector3 GetGaugePosition() const;
    static std::string WriteHealth(float health);

    // Time, effects and the rest.
    /// They call back when the effect has ended, in the battle's time.
    void PlayBattleStartEffect(Callback callBack);
    void PlayNemesisIncomingEffect(Callback callBack);
    void RefreshBattleSectionLabel(int count);
    void RefreshBattleStar();
    void ShowPVPContaier();
    void OnClickSkipPVPBattle();
    void SetMaskState(bool isShown);
    void ConfigTaskInfoContainer();
    void ShowTaskInfoContainer(const std::string& desc, bool isPassMission);

    // Energy balls.
    void ConfigEnergyBallContainer(int count) { energyBalls.Configure(count); }
    bool CanFlyToCollectEnergy() const { return energyBalls.CanFlyToCollect(); }
    Engine::Vector3 GetCurrentEnergyBallPosition() const { return energyBalls.GetCurrentPosition(); }
    int AddEnergy() { return energyBalls.Add(); }
    void AddEnergyShownCount(int ball) { energyBalls.Light(ball); }
    void ClearEnergyBall() { energyBalls.Clear(); }

private:
    using Arguments = TavNotification::TavEventArgs;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void Hear(const TavGamePlay::BattleNews& news);
    void OnGameEnterForeground(Engine::Object* sender, Arguments* arguments);
    void OnShowBattleUI(Engine::Object* sender, Arguments* arguments);
    void OnHideBattleUI(Engine::Object* sender, Arguments* arguments);
    void OnPlayAgain(Engine::Object* sender, Arguments* arguments);

    /// Calls with the template, unless this panel or the template isn't there by then.
    void LoadPart(const char* path, std::function<void(const Engine::Template&)> use);
    void ListenToControls();
    void SetStarRulesShown(bool isShown) const;
    static bool ReadSetting(const char* name);
    void OpenSettings(Node& button);
    void OpenChat(Node& button);

    void ShowAutoBattleContainer();
    void ShowSpeed() const;

    void CollectSkills();
    void ConfigSkillContainer();
    void PlaceSkillButton(const Engine::Template& source, Skill& skill);
    void ConfigArtifactContainer();
    TavGamePlay::Actor* FindTeamSoul() const;
    void ConfigSkillHint();
    void PlaceSkillHint();

    void ConfigMembers();
    void PlaceMembers() const;
    /// Of his whole team, in challenges that go on from fight to fight.
    bool HasPlayerMembers() const;
    void ConfigPlayerMembers();
    void ConfigAllianceMembers();
    void AddMemberList(const Engine::Template& source, Engine::Grid& grid,
                       const TavGamePlay::ActorList& actors, const std::string& name);
    void ClearMembers();

    void ConfigBossInfo();
    void ChooseBossBars();
    void TakeBoss();
    void RefreshBossInfo();
    void OnBossInfoBtnClicked(Node& button);
    void ShowFloatingCast(TavGamePlay::Actor& actor);

    void ConfigTimeLabels();
    void RefreshLeftTime();
    void ShowLastSeconds(int seconds);
    void PlayEffect(Node& effect, int sound, Callback callBack);
    void ConfigPVP();
    void SkipPVPBattle(Node&) { OnClickSkipPVPBattle(); }
    void CountDownToSkip();
    void ConfigStarRules();

    void ConfigSideDisplays();
    void OnTogetherButtonClicked(Node&) { SwitchStrategy(true); }
    void OnSeparationButtonClicked(Node&) { SwitchStrategy(false); }
    void SwitchStrategy(bool isTogether);
    void RefreshStrategyButtons(float seconds);
    void RefreshEscortProgress();
    void RefreshWorldBossDamage() const;
    void RefreshNetworkSignal() const;

    bool isInGuide = false;
    int userLevel = 0;

    // Which containers of the fight are shown.
    bool areSkillsShown = false;
    bool areMembersShown = false;
    bool isBossShown = false;

    Link<Engine::Toggle> autoBattle;
    bool isMusicPlaying = true;

    Link<Engine::Grid> skillGrid;
    Link<Engine::Grid> artifactGrid;
    std::vector<Engine::Ref<Skill>> allSkills; // of the heroes who were there from the start
    std::vector<Link<SkillButton>> skillButtons;
    std::vector<Link<SkillButton>> spareButtons;
    std::vector<Link<ArtifactSkillButton>> artifactButtons;
    std::vector<Link<MemberButtonList>> memberLists;
    std::vector<Link<MemberButton>> memberButtons;

    Engine::Ref<TavGamePlay::Actor> boss;
    std::shared_ptr<Hero> bossHero;
    HealthBars bossBars;
    std::pair<float, float> shownHealth; // and the greatest
    BuffIconSlots buffs;
    float greatestGauge = 1;
    std::vector<std::pair<std::string, Link<Node>>> bossSkillTimers; // by icon

    Link<Engine::Label> leftTimeLabel; // the one in use
    Link<UIRichLabel> sectionLabel;
    int lastSecond = 0;
    int pvpCountDown = 0;
    std::vector<Link<Engine::Sprite>> ruleStars;

    Link<Node> togetherButton;
    Link<Node> separationButton;
    Link<Engine::Sprite> strategyCover;
    float strategyTime = 0;
    bool isStrategyReady = false;
    bool areStrategiesShown = false;
    Link<Engine::ProgressBar> escortProgress; // none: no escort
    Link<Engine::ProgressBar> playerProgress;
    float escortTime = 0;
    Link<Engine::Label> worldBossDamage;
    bool isWorldBoss = false;
    float signalTime = 0;
    EnergyBalls energyBalls;
    TavGamePlay::Battle& GetBattle() const;

    Engine::Ref<TavGamePlay::Battle> battle;
};

} // namespace Client
