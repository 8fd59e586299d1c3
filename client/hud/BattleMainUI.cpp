/*
 * Runs the life of the battle's panel, hands the battle's news to its parts and opens the panel to
 * scripts. OnCreated subscribes to the battle, OnShowCompleted makes this panel the current one
 * and configures its parts, and OnFrame keeps them moving. Hear passes news on only while the
 * panel is current, and Shown turns each kind of news into calls on the parts. The table at the
 * end ties the names that scripts use to methods of the panel or, by way of PartCall, to methods
 * of its parts.
 */
#include "client/hud/BattleMainUI.h"
#include "client/actors/Actor.h"
#include "client/assets/AssetLoader.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleNews.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/ArtifactSkillButton.h"
#include "client/hud/EnemySkillProgressBar.h"
#include "client/hud/HudEffects.h"
#include "client/hud/SkillProgresBar.h"
#include "client/records/MapLevelItem.h"
#include "client/script/CoreBindLua.h"
#include "client/services/Audio.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavGamePlay::BattleTypes;
using TavNotification::Events;
namespace News = TavGamePlay::News;

namespace
{

/// What the battle's news change on its panel.
struct Shown
{
    BattleMainUI& panel;
    const TavGamePlay::Battle& battle;

    // Both effects are started without a callback. When the effect is over, PlayEffect lays out
    // the containers, so this news also leads to RefreshContainerState.
    void operator()(const News::Starting&) const
    {
        if (battle.GetLevel().AreaType == 1)
        {
            panel.PlayBattleStartEffect({});
        }
        else
        {
            panel.PlayNemesisIncomingEffect({});
        }
    }
    void operator()(const News::FightBegun& news) const
    {
        panel.RefreshBattleMainUI(BattleTypes::PVE, battle.phase.GetState(), news.isBossFight);
    }
    // The mode decides what friends bring: in BattleMode_B they join the member lists after the
    // players, in BattleMode_A they bring skill buttons. In other modes nothing changes.
    void operator()(const News::FriendsJoined& news) const
    {
        if (battle.phase.mode == TavGamePlay::BattleModes::BattleMode_B)
        {
            panel.members.Insert(battle.fighters.players);
            panel.members.Insert(news.friends);
            panel.members.Show(0.5f);
        }
        else if (battle.phase.mode == TavGamePlay::BattleModes::BattleMode_A)
        {
            panel.skills.Insert(news.friends);
        }
    }
    void operator()(const News::StarsChanged&) const { panel.goals.Refresh(); }
    void operator()(const News::BattleDecided&) const { panel.DeactiveBattleUI(); }
    // From here on Hear drops all news, until OnShowCompleted makes a panel current again.
    void operator()(const News::BattleCleared&) const { BattleMainUI::current = nullptr; }
    void operator()(const News::ReplayWanted&) const
    {
        panel.GetNode().SetActive(true); // hidden since the end, and what is hidden does not hear of a replay
    }
    void operator()(const News::ReplayReady&) const
    {
        panel.RefreshSkillActor();
        panel.artifacts.Restart();
        panel.goals.Refresh();
    }
    void operator()(const News::TargetWanted& news) const
    {
        panel.skills.ShowHint();
        panel.skills.Disable(news.skill.InstanceID);
    }
    void operator()(const News::CandidatesChanged&) const { panel.members.Refresh(); }
    // Takes back what TargetWanted did to the hint and the skills. The members are refreshed as
    // well, because the choice of candidates is over.
    void operator()(const News::TargetSettled&) const
    {
        panel.skills.HideHint();
        panel.skills.Enable();
        panel.members.Refresh();
    }
};

} // namespace

// The battle is taken once, when the panel is made. A later change of Services::battle does not
// reach this panel.
BattleMainUI::BattleMainUI() : battle(Services::battle) {}

TavGamePlay::Battle& BattleMainUI::GetBattle() const
{
    // Needs a battle. OnCreated is the place that tests for one; GetBattle and GetTerms follow the
    // link without asking.
    return *battle;
}

const BattleTerms& BattleMainUI::GetTerms() const
{
    return BattleTerms::Of(*battle);
}

void BattleMainUI::OnCreated()
{
    if (battle)
    {
        battle->onNews.Add<&BattleMainUI::Hear>(*this); // also while it is hidden
    }
}

void BattleMainUI::Hear(const TavGamePlay::BattleNews& news)
{
    // A panel that is no longer current stays subscribed, so it has to ignore the news itself.
    if (current == this)
    {
        // The visit picks the operator of Shown that fits the kind of news. Each kind needs one
        // there: a new kind without an operator does not compile. The cast names the variant that
        // the visit works on and copies nothing.
        std::visit(Shown{*this, GetBattle()}, static_cast<const TavGamePlay::AnyBattleNews&>(news));
    }
}

void BattleMainUI::OnEnabled()
{
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    // These are taken up whenever the panel is enabled, while the battle's news is taken up once
    // in OnCreated.
    bus.AddWhileOn<&BattleMainUI::OnGameEnterForeground>(Events::GAME_ENTER_FOREGROUND, *this);
    bus.AddWhileOn<&BattleMainUI::OnShowBattleUI>(Events::SHOW_BATTLE_UI, *this);
    bus.AddWhileOn<&BattleMainUI::OnHideBattleUI>(Events::HIDE_BATTLE_UI, *this);
    bus.AddWhileOn<&BattleMainUI::OnPlayAgain>(Events::PLAY_AGAIN, *this);
}

void BattleMainUI::OnDestroyed()
{
    // Another panel may have become current in the meantime, and its entry must survive the end of
    // this one.
    if (current == this)
    {
        current = nullptr;
    }
}

void BattleMainUI::OnShowCompleted(const Values& parameters)
{
    TemplatePanel::OnShowCompleted(parameters);
    // From this line on the panel reacts to news of the battle.
    current = this;
    // Read once per showing. A guide that starts or ends later does not change the value until the
    // panel is shown again.
    isInGuide = CoreBindLua::GetInstance().IsInGuide();
    ListenToButtons();
    // These start out hidden. RefreshContainerState brings back those that suit the battle, which
    // happens at the end of the opening effect, while the two effects are switched on by
    // PlayEffect.
    for (const auto& container : {BattleInfoContainer, MPVEButtonsContainer, AutoBattleContainer,
                                  SettingButton, BattleStartEffect, NemesisIncomingEffect})
    {
        container->SetActive(false);
    }
    SceneRenderTiersContainer->GetNode().SetActive(false);
    section.Configure();
    controls.Configure();
    leftTime.Configure();
    skills.Configure();
    artifacts.Configure();
    strategies.Configure();
    boss.Configure();
    members.Configure();
    task.Configure();
    skipping.Configure();
    goals.Configure();
    // Comes after the part's own Configure, so that the time is right at once and not only from
    // the next frame.
    leftTime.Refresh();
    escort.Configure();
    teamDamage.Configure();
    energyBalls.Init(EnergyBallContainer.Get(), EnergyBallGrid.Get(), EnergyBallTip.Get());
    connection.Configure();
}

void BattleMainUI::ListenToButtons()
{
    using Engine::EventListener;
    // The chat button and the two strategy buttons have no field of their own. They are found by
    // the names of their nodes, so a name changed in the template must be changed here too.
    const Node& strategyButtons = StrategyBtnContainer->GetNode();
    EventListener::Get(*SettingButton).onClick.Set<&BattleMainUI::OpenSettings>(*this);
    EventListener::Get(*MPVEButtonsContainer->FindChild("chat_button"))
        .onClick.Set<&BattleMainUI::OpenChat>(*this);
    EventListener::Get(*BossInfoBtn).onClick.Set<&BattleMainUI::OnBossInfoBtnClicked>(*this);
    EventListener::Get(*strategyButtons.FindChild("togetherBtn"))
        .onClick.Set<&BattleMainUI::OnTogetherButtonClicked>(*this);
    EventListener::Get(*strategyButtons.FindChild("separateBtn"))
        .onClick.Set<&BattleMainUI::OnSeparationButtonClicked>(*this);
}

void BattleMainUI::LoadPart(const char* path, std::function<void(const Engine::Template&)> use)
{
    // The panel may be gone by the time the asset arrives, so the callback holds a reference that
    // it can test. Callers may therefore capture the bare panel in what they pass as use: it is
    // not called once the panel is gone.
    const auto arrived =
        [self = Engine::Ref(this), use = std::move(use)](const std::shared_ptr<Engine::Asset>& asset)
    {
        // The cast gives null if nothing was loaded or if the asset is no template. In that case
        // use is never called, and the caller is not told.
        const auto source = std::dynamic_pointer_cast<Engine::Template>(asset);
        if (self && source)
        {
            // The template is lent for this call only. Whoever needs it later must not keep the
            // reference.
            use(*source);
        }
    };
    AssetLoader::LoadAssetAsync(path, arrived);
}

void BattleMainUI::OnFrame()
{
    // Only the parts that advance by time get the seconds since the last frame; the others read
    // their state anew.
    const float seconds = Engine::Time::Delta();
    boss.Refresh();
    leftTime.Refresh();
    strategies.Advance(seconds);
    escort.Advance(seconds);
    teamDamage.Refresh();
    connection.Advance(seconds);
}

void BattleMainUI::OpenSettings(Node&)
{
    UIManager::ShowTipPanel("BattleSettingPanel");
}

void BattleMainUI::OpenChat(Node&)
{
    UIManager::ShowUIPanel("ChatPanel");
}

void BattleMainUI::OnMusicButtonClicked()
{
    isMusicPlaying = !isMusicPlaying;
    if (isMusicPlaying)
    {
        Services::audio->PlayBgMusic();
    }
    else
    {
        Services::audio->StopBgMusic();
    }
}

void BattleMainUI::OnClosePanelByDevice()
{
    // Works only while the settings button is seen. Where the layout keeps the button away, as in
    // a guide, the device's key opens nothing either.
    if (SettingButton->IsActive())
    {
        OpenSettings(*SettingButton);
    }
}

/// Whoever comes back finds the fight waiting for him; but one that still loads needs its time.
void BattleMainUI::OnGameEnterForeground(Engine::Object*, Arguments*)
{
    // The loading panel may not exist at all, or may exist and be switched off. Only an existing,
    // active one means that the fight still loads.
    const auto* const curtain = UIManager::GetUI(PanelName::LoadingScenePanel);
    const bool isLoading = curtain != nullptr && curtain->GetNode().IsActive();
    if (GetTerms().type == BattleTypes::PVE && !isLoading)
    {
        UIManager::ShowTipPanel("BattleSettingPanel", {Engine::ToValue(true)});
    }
}

void BattleMainUI::OnShowBattleUI(Engine::Object*, Arguments*)
{
    // Only the alpha changes and the node stays active, unlike in DeactiveBattleUI. OnHideBattleUI
    // does the reverse on the same area.
    GetNode().GetInChildren<Engine::Area>(true)->SetAlpha(1);
}

void BattleMainUI::OnHideBattleUI(Engine::Object*, Arguments*)
{
    GetNode().GetInChildren<Engine::Area>(true)->SetAlpha(0);
}

void BattleMainUI::OnPlayAgain(Engine::Object*, Arguments*)
{
    // Everything of the last fight is hidden or emptied before the skills are filled again at the
    // end. The strategies are hidden together with the boss and then configured anew.
    skills.Hide();
    HideBossInfoContainer();
    strategies.Configure();
    members.Hide();
    energyBalls.Clear();
    EnergyBallContainer->SetActive(false); // until somebody who wants them is there
    leftTime.HideCountDown();
    members.Clear();
    // The new fight starts with the first section, whatever section the last one ended in.
    section.Refresh(1);
    // Must stay before Fill: placed after it, this would also stop any routine that filling had
    // started on the panel.
    StopAllRoutines();
    skills.Fill();
    // Called directly, in case the panel was made transparent during the last fight. The handler
    // does not use its arguments, so nulls will do.
    OnShowBattleUI(nullptr, nullptr);
}

void BattleMainUI::RefreshSkillActor()
{
    skills.RefreshActors();
    artifacts.RefreshActors();
    members.RefreshOwnTeam();
}

void BattleMainUI::ShowPlayerSkillBar(TavGamePlay::Actor& actor)
{
    // The tag decides where a cast is shown: a boss has his bar in the panel, the actors with a
    // listed tag get one over themselves. For any other tag nothing is shown, so a new kind of
    // actor has to be added to the list.
    const std::string& tag = actor.GetNode().GetTag();
    const auto others = {Tags::Alliance, Tags::Hostage, Tags::Summon, Tags::Npc, Tags::Player, Tags::Enemy};
    if (tag == Tags::Boss)
    {
        boss.ShowCast(actor);
    }
    else if (std::ranges::find(others, tag) != others.end())
    {
        EnemySkillProgressBar::ShowOver(actor);
    }
}

Engine::Grid* BattleMainUI::GetSkillBarGrid() const
{
    const Node* grid = PlayerSkillBarContainer->GetNode().FindChild("Skill_Bar_Grid");
    // Null if the container has no child of that name, so callers have to test the result.
    return grid != nullptr ? grid->Get<Engine::Grid>() : nullptr;
}

void BattleMainUI::PlayBattleStartEffect(Callback callBack)
{
    constexpr int sound = 2020;
    PlayEffect(*BattleStartEffect, sound, std::move(callBack));
}

void BattleMainUI::PlayNemesisIncomingEffect(Callback callBack)
{
    constexpr int sound = 2019;
    PlayEffect(*NemesisIncomingEffect, sound, std::move(callBack));
}

// Starts the effect and its sound together and does the rest after StartEffectTime. The delay is
// given to the battle and not to the panel's own routines, so the StopAllRoutines in OnPlayAgain
// is not what ends it.
void BattleMainUI::PlayEffect(Node& effect, int sound, Callback callBack)
{
    HudEffects::Restart(effect);
    Audio::PlayEffect(sound);
    const auto ended =
        [self = Engine::Ref(this), effect = Engine::Ref(&effect), callBack = std::move(callBack)]
    {
        // If the panel is gone, neither the effect nor the layout is touched.
        if (self)
        {
            effect->SetActive(false);
            self->RefreshContainerState();
        }
        // Stands outside the test above on purpose of order: whoever waits for the end of the
        // effect is called even if the panel no longer exists. An empty callback is allowed, and
        // Shown passes one.
        if (callBack)
        {
            callBack();
        }
    };
    battle->CallLater(TavGamePlay::Battle::StartEffectTime, ended);
}

} // namespace Client

namespace
{

using Client::ArtifactBar;
using Client::BattleMainUI;
using Client::BossDisplay;
using Client::EnergyBalls;
using Client::FightControls;
using Client::LessonTask;
using Client::MemberLists;
using Client::SectionCount;
using Client::SkillBar;
using Client::SkipCountDown;
using Client::StarGoals;

// Declared but not defined. Only the two forms below exist, so a pair that fits neither of them
// fails to compile.
template <auto Part, auto Method> struct PartCall;
// Takes the types apart: the part's class, the method's result and its arguments. Both pointers
// must name the same class, so a method that a part inherits from a base does not match. For goals
// and StarGoals::Refresh the result is a plain function that takes the panel and calls
// panel.goals.Refresh().
template <class Owner, Owner BattleMainUI::*Part, class Result, class... Arguments,
          Result (Owner::*Method)(Arguments...)>
struct PartCall<Part, Method>
{
    static Result Call(BattleMainUI& panel, Arguments... arguments)
    {
        // The arguments have exactly the types that the method declares. Forwarding keeps
        // references as references and moves what is taken by value.
        return (panel.*Part.*Method)(std::forward<Arguments>(arguments)...);
    }
};
// A pointer to a const method has a type of its own, which the form above does not match. Without
// this one, such methods could not be listed.
template <class Owner, Owner BattleMainUI::*Part, class Result, class... Arguments,
          Result (Owner::*Method)(Arguments...) const>
struct PartCall<Part, Method>
{
    static Result Call(BattleMainUI& panel, Arguments... arguments)
    {
        return (panel.*Part.*Method)(std::forward<Arguments>(arguments)...);
    }
};
/// Scripts ask the panel for what its parts do.
template <auto Part, auto Method> constexpr auto OfPart = &PartCall<Part, Method>::Call;

} // namespace

// The texts are the names by which fields and methods are known from outside, and they are
// independent of the C++ names beside them. A method may move to a part or be renamed as long as
// its text stays; a changed text breaks whoever still uses the old one, odd spellings included.
DESCRIBE(Client::BattleMainUI, TavGameUI::TemplatePanel)
{
    Field("SettingButton", &Self::SettingButton);
    Field("BattleInfoContainer", &Self::BattleInfoContainer);
    Field("MPVEButtonsContainer", &Self::MPVEButtonsContainer);
    Field("AutoBattleContainer", &Self::AutoBattleContainer);
    Field("TimeScaleLabel", &Self::TimeScaleLabel);
    Field("SceneRenderTiersContainer", &Self::SceneRenderTiersContainer);
    Field("MaskContainer", &Self::MaskContainer);
    Field("SkillContainer", &Self::SkillContainer);
    Field("SkillHintContainer", &Self::SkillHintContainer);
    Field("ArtifactSkillContainer", &Self::ArtifactSkillContainer);
    Field("PlayerSkillBarContainer", &Self::PlayerSkillBarContainer);
    Field("MembersContainer", &Self::MembersContainer);
    Field("MemberGrid2", &Self::MemberGrid2);
    Field("MemberGrid5", &Self::MemberGrid5);
    Field("MemberGrid15", &Self::MemberGrid15);
    Field("StrategyBtnContainer", &Self::StrategyBtnContainer);
    Field("BossInfoContainer", &Self::BossInfoContainer);
    Field("BossInfoTopBg", &Self::BossInfoTopBg);
    Field("AllianceBossInfoContainer", &Self::AllianceBossInfoContainer);
    Field("HPProgressBar", &Self::HPProgressBar);
    Field("SheildProgressBar", &Self::SheildProgressBar);
    Field("SuckCureSheildBar", &Self::SuckCureSheildBar);
    Field("AlliacneBossHPProgressBar", &Self::AlliacneBossHPProgressBar);
    Field("AlliacneBossSheildProgressBar", &Self::AlliacneBossSheildProgressBar);
    Field("AlliacneBossSuckCureSheildProgressBar", &Self::AlliacneBossSuckCureSheildProgressBar);
    Field("CKLProgressBar", &Self::CKLProgressBar);
    Field("CKLValue", &Self::CKLValue);
    // Not the same as _hPValue further down: the two names lead to two separate members.
    Field("HPValue", &Self::HPValue);
    Field("BossSkillBarWidget", &Self::BossSkillBarWidget);
    Field("BossSickSkillBarWidget", &Self::BossSickSkillBarWidget);
    Field("BossInfoBtn", &Self::BossInfoBtn);
    Field("BuffIconGrid", &Self::BuffIconGrid);
    Field("TenSecondsCountDown", &Self::TenSecondsCountDown);
    Field("TimeEndEffect", &Self::TimeEndEffect);
    Field("BattleStartEffect", &Self::BattleStartEffect);
    Field("NemesisIncomingEffect", &Self::NemesisIncomingEffect);
    Field("PVPTimeContainer", &Self::PVPTimeContainer);
    Field("PVPContainer", &Self::PVPContainer);
    Field("StarRuleContainer", &Self::StarRuleContainer);
    Field("TaskContainer", &Self::TaskContainer);
    Field("StratagemProgressContainer", &Self::StratagemProgressContainer);
    Field("WorldBossContainer", &Self::WorldBossContainer);
    Field("EnergyBallContainer", &Self::EnergyBallContainer);
    Field("EnergyBallGrid", &Self::EnergyBallGrid);
    Field("EnergyBallTip", &Self::EnergyBallTip);
    Field("NetworkSignal", &Self::NetworkSignal);
    Field("NetworkPing", &Self::NetworkPing);
    Field("PingName1", &Self::PingName1);
    Field("PingName2", &Self::PingName2);
    Field("PingName3", &Self::PingName3);
    Field("_hPValue", &Self::_hPValue);

    Method("DeactiveBattleUI", &Self::DeactiveBattleUI);
    // The panel keeps the name although the work is done in a part. The caller passes only the
    // panel, and OfPart finds the part in it.
    Method("RefreshBattleStar", OfPart<&Self::goals, &StarGoals::Refresh>);
    Method("RefreshContainerState", &Self::RefreshContainerState);
    Method("OnTimeScaleBtnClicked", OfPart<&Self::controls, &FightControls::ChooseNextSpeed>);
    Method("OnAutoBattleToggleChanged", &Self::OnAutoBattleToggleChanged);
    Method("OnMusicButtonClicked", &Self::OnMusicButtonClicked);
    Method("ConfigBossInfoBtn", OfPart<&Self::boss, &BossDisplay::ConfigureButton>);
    Method("GetArtifactSkillButton", OfPart<&Self::artifacts, &ArtifactBar::Find>);
    Method("ConfigTaskInfoContainer", OfPart<&Self::task, &LessonTask::Configure>);
    Method("ShowTaskInfoContainer", OfPart<&Self::task, &LessonTask::Show>);
    Method("ChangeSkillButton", OfPart<&Self::skills, &SkillBar::Change>);
    // One name is entered twice, for two methods of the skill bar. In C++ they need different
    // names, because OfPart cannot take the address of an overloaded method.
    Method("InsertSkillButtons", OfPart<&Self::skills, &SkillBar::Insert>);
    Method("InsertSkillButtons", OfPart<&Self::skills, &SkillBar::InsertOf>);
    Method("InsertMemberButtons", OfPart<&Self::members, &MemberLists::Insert>);
    Method("RefreshMemberButtons", OfPart<&Self::members, &MemberLists::Refresh>);
    Method("RefreshBattleMainUI", &Self::RefreshBattleMainUI);
    Method("HideBossInfoContainer", &Self::HideBossInfoContainer);
    Method("ShowBossInfoContainer", &Self::ShowBossInfoContainer);
    // Goes to Hide, while HideSkillButtons below goes to HideButtons; the two must not be swapped.
    Method("HideSkillInfoContainer", OfPart<&Self::skills, &SkillBar::Hide>);
    Method("ShowSkillInfoContainer", OfPart<&Self::skills, &SkillBar::Show>);
    Method("ShowStarRuleContainer", OfPart<&Self::goals, &StarGoals::Show>);
    Method("HideStarRuleContainer", OfPart<&Self::goals, &StarGoals::Hide>);
    Method("SetSkillButtonsStatus", OfPart<&Self::skills, &SkillBar::SetStatus>);
    Method("EnableSkillButtons", OfPart<&Self::skills, &SkillBar::Enable>);
    Method("DisableSkillButtons", OfPart<&Self::skills, &SkillBar::Disable>);
    Method("HideSkillButtons", OfPart<&Self::skills, &SkillBar::HideButtons>);
    Method("RefreshSkillActor", &Self::RefreshSkillActor);
    Method("ShowBossSkillsTime", OfPart<&Self::boss, &BossDisplay::ShowSkillTime>);
    Method("ShowMembersContainer", OfPart<&Self::members, &MemberLists::Show>);
    Method("HideMembersContainer", OfPart<&Self::members, &MemberLists::Hide>);
    Method("ShowPlayerSkillBar", &Self::ShowPlayerSkillBar);
    Method("GetSkillBarGrid", &Self::GetSkillBarGrid);
    Method("GetSkillButtonById", OfPart<&Self::skills, &SkillBar::Find>);
    Method("SetMaskState", &Self::SetMaskState);
    Method("PlayBattleStartEffect", &Self::PlayBattleStartEffect);
    Method("PlayNemesisIncomingEffect", &Self::PlayNemesisIncomingEffect);
    Method("ShowPVPContaier", OfPart<&Self::skipping, &SkipCountDown::Start>);
    // Skip is called without an object, so the panel is accepted and not used. The plus turns the
    // lambda into a plain function pointer.
    Method(
        "OnClickSkipPVPBattle", +[](Self&) { SkipCountDown::Skip(); });
    Method("ShowReleaseSkillHint", OfPart<&Self::skills, &SkillBar::ShowHint>);
    Method("ConfigEnergyBallContainer", OfPart<&Self::energyBalls, &EnergyBalls::Configure>);
    Method("CanFlyToCollectEnergy", OfPart<&Self::energyBalls, &EnergyBalls::CanFlyToCollect>);
    Method("GetCurrentEnergyBallPosition", OfPart<&Self::energyBalls, &EnergyBalls::GetCurrentPosition>);
    Method("AddEnergy", OfPart<&Self::energyBalls, &EnergyBalls::Add>);
    Method("AddEnergyShownCount", OfPart<&Self::energyBalls, &EnergyBalls::Light>);
    Method("ClearEnergyBall", OfPart<&Self::energyBalls, &EnergyBalls::Clear>);
    Method("InitBossBuffIcon", OfPart<&Self::boss, &BossDisplay::TakeBuffPlaces>);
    Method("RemoveUsedIconTexture", OfPart<&Self::boss, &BossDisplay::RemoveBuffs>);
    // Accepts six arguments, the panel included, and drops the unnamed float and int. A call with
    // 7, an icon, 1.5, 2 and 3 becomes ShowBuff(7, icon, 3). The full list has to stay for callers
    // that pass all of them.
    Method(
        "ShowBuffIcon", +[](Self& self, int buffKey, const std::string& icon, float, int, int layerCount)
                        { self.boss.ShowBuff(buffKey, icon, layerCount); });
    Method("RemoveBuffIcon", OfPart<&Self::boss, &BossDisplay::RemoveBuff>);
    // Entered as static: these two questions are asked without a panel at hand.
    Static("CanShowTeamFrame", &Self::CanShowTeamFrame);
    Static("CanShowBossIntroduce", &Self::CanShowBossIntroduce);
    Method("OnClosePanelByDevice", &Self::OnClosePanelByDevice);
    Method("RefreshBattleSectionLabel", OfPart<&Self::section, &SectionCount::Refresh>);
    Method("ShowBeCastingSkillIcon", OfPart<&Self::skills, &SkillBar::ShowCast>);
    Method("HideReleaseSkillHint", OfPart<&Self::skills, &SkillBar::HideHint>);
    Method("OnBossInfoBtnClicked", &Self::OnBossInfoBtnClicked);
    // Leads to the same method that ListenToButtons ties to the button, so a click and a call by
    // name open the same settings.
    Method("OnSettingButtonClicked", &Self::OpenSettings);
    Method("OnChatButtonClicked", &Self::OpenChat);
    Method("OnTogetherButtonClicked", &Self::OnTogetherButtonClicked);
    Method("OnSeparationButtonClicked", &Self::OnSeparationButtonClicked);
    // The template may still call these two.
    Method(
        "OnVoiceButtonClicked", +[](Self&, Engine::Node*) {});
    Method(
        "OnMicrophoneButtonClicked", +[](Self&, Engine::Node*) {});
}
