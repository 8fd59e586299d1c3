#pragma once

#include "client/hud/ArtifactBar.h"
#include "client/hud/BossDisplay.h"
#include "client/hud/ConnectionSignal.h"
#include "client/hud/EnergyBalls.h"
#include "client/hud/EscortProgress.h"
#include "client/hud/FightControls.h"
#include "client/hud/LeftTime.h"
#include "client/hud/LessonTask.h"
#include "client/hud/MemberLists.h"
#include "client/hud/SectionCount.h"
#include "client/hud/SkillBar.h"
#include "client/hud/SkipCountDown.h"
#include "client/hud/StarGoals.h"
#include "client/hud/StrategyButtons.h"
#include "client/hud/TeamDamage.h"
#include "client/records/BattleTypes.h"
#include "client/ui/panels/TemplatePanel.h"
#include "engine/core/Describe.h"

namespace Engine
{
class Label;
class ProgressBar;
class Sprite;
class Template;
class Widget;
} // namespace Engine

namespace TavGamePlay
{
class Battle;
struct BattleNews;
} // namespace TavGamePlay

namespace Client
{

class BattleTerms;
class SkillProgresBar;

/// The interface of a battle. It hears the battle's news, decides which containers are seen (BattleLayout),
/// and has a part for each of them, which reads what it shows from the battle's own objects.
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

    // Its parts.
    SkillBar skills{*this};
    ArtifactBar artifacts{*this};
    MemberLists members{*this};
    BossDisplay boss{*this};
    StrategyButtons strategies{*this};
    FightControls controls{*this};
    LeftTime leftTime{*this};
    SkipCountDown skipping{*this};
    SectionCount section{*this};
    StarGoals goals{*this};
    LessonTask task{*this};
    TeamDamage teamDamage{*this};
    EscortProgress escort{*this};
    ConnectionSignal connection{*this};
    EnergyBalls energyBalls;

    // For them.
    TavGamePlay::Battle& GetBattle() const;
    const BattleTerms& GetTerms() const; // of the battle
    bool IsInGuide() const { return isInGuide; }
    /// Calls with the template, unless this panel or the template isn't there by then.
    void LoadPart(const char* path, std::function<void(const Engine::Template&)> use);

    void OnShowCompleted(const Values& parameters) override;
    void OnClosePanelByDevice() override;

    // Layout.
    /// By the battle's type.
    void RefreshContainerState();
    /// A fight begins.
    void RefreshBattleMainUI(TavGamePlay::BattleTypes type, TavGamePlay::BattleStates state,
                             bool isBossBattle);
    void ShowBossInfoContainer();
    void HideBossInfoContainer();
    void DeactiveBattleUI();
    void SetMaskState(bool isShown);
    /// What the player has switched on for all battles.
    static bool CanShowTeamFrame() { return ReadSetting("teamFrame"); }
    static bool CanShowBossIntroduce() { return ReadSetting("bossIntroduce"); }

    void RefreshSkillActor(); // after a replay
    /// Anybody's cast: the boss's on the panel, another's over its head.
    void ShowPlayerSkillBar(TavGamePlay::Actor& actor);
    Engine::Grid* GetSkillBarGrid() const; // of the player's own casts
    /// They call back when the effect has ended, in the battle's time.
    void PlayBattleStartEffect(Callback callBack);
    void PlayNemesisIncomingEffect(Callback callBack);
    void OnAutoBattleToggleChanged() { controls.TakeAutomatic(); }
    void OnMusicButtonClicked();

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

    void ListenToButtons();
    void OpenSettings(Node& button);
    void OpenChat(Node& button);
    void OnBossInfoBtnClicked(Node&) { boss.Introduce(); }
    void OnTogetherButtonClicked(Node&) { strategies.Choose(true); }
    void OnSeparationButtonClicked(Node&) { strategies.Choose(false); }

    static bool ReadSetting(const char* name);
    void PlayEffect(Node& effect, int sound, Callback callBack);

    Engine::Ref<TavGamePlay::Battle> battle;
    bool isInGuide = false;
    bool isMusicPlaying = true;
};

} // namespace Client
