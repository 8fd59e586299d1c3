#include "client/hud/BattleMainUI.h"
#include "client/actors/Actor.h"
#include "client/assets/AssetLoader.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleNews.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/ArtifactSkillButton.h"
#include "client/hud/SkillProgresBar.h"
#include "client/playerdata/Player.h"
#include "client/records/MapLevelItem.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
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

    void operator()(const News::Starting&) const
    {
        battle.GetLevel().AreaType == 1 ? panel.PlayBattleStartEffect({})
                                        : panel.PlayNemesisIncomingEffect({});
    }
    void operator()(const News::FightBegun& news) const
    {
        panel.RefreshBattleMainUI(BattleTypes::PVE, battle.phase.GetState(), news.isBossFight);
    }
    void operator()(const News::FriendsJoined& news) const
    {
        if (battle.phase.mode == TavGamePlay::BattleModes::BattleMode_B)
        {
            panel.InsertMemberButtons(battle.fighters.players);
            panel.InsertMemberButtons(news.friends);
            panel.ShowMembersContainer(0.5f);
        }
        else if (battle.phase.mode == TavGamePlay::BattleModes::BattleMode_A)
        {
            panel.InsertSkillButtons(news.friends);
        }
    }
    void operator()(const News::StarsChanged&) const { panel.RefreshBattleStar(); }
    void operator()(const News::BattleDecided&) const { panel.DeactiveBattleUI(); }
    void operator()(const News::BattleCleared&) const { BattleMainUI::current = nullptr; }
    void operator()(const News::ReplayWanted&) const
    {
        panel.GetNode().SetActive(true); // hidden since the end, and what is hidden does not hear of a replay
    }
    void operator()(const News::ReplayReady&) const
    {
        panel.RefreshSkillActor();
        panel.RefreshBattleStar();
    }
    void operator()(const News::TargetWanted& news) const
    {
        panel.ShowReleaseSkillHint();
        panel.DisableSkillButtons(news.skill.InstanceID);
    }
    void operator()(const News::CandidatesChanged&) const { panel.RefreshMemberButtons(); }
    void operator()(const News::TargetSettled&) const
    {
        panel.HideReleaseSkillHint();
        panel.EnableSkillButtons();
        panel.RefreshMemberButtons();
    }
};

} // namespace

BattleMainUI::BattleMainUI() : battle(Services::battle) {}

TavGamePlay::Battle& BattleMainUI::GetBattle() const
{
    return *battle;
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
    if (current == this)
    {
        std::visit(Shown{*this, GetBattle()}, static_cast<const TavGamePlay::AnyBattleNews&>(news));
    }
}

void BattleMainUI::OnEnabled()
{
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&BattleMainUI::OnGameEnterForeground>(Events::GAME_ENTER_FOREGROUND, *this);
    bus.AddWhileOn<&BattleMainUI::OnShowBattleUI>(Events::SHOW_BATTLE_UI, *this);
    bus.AddWhileOn<&BattleMainUI::OnHideBattleUI>(Events::HIDE_BATTLE_UI, *this);
    bus.AddWhileOn<&BattleMainUI::OnPlayAgain>(Events::PLAY_AGAIN, *this);
}

void BattleMainUI::OnDestroyed()
{
    if (current == this)
    {
        current = nullptr;
    }
}

void BattleMainUI::OnShowCompleted(const Values& parameters)
{
    TemplatePanel::OnShowCompleted(parameters);
    current = this;
    userLevel = Services::player->GetLevel();
    isInGuide = CoreBindLua::GetInstance().IsInGuide();
    areSkillsShown = areMembersShown = isBossShown = areStrategiesShown = false;
    ListenToControls();
    for (const auto& container :
         {BattleInfoContainer, MPVEButtonsContainer, AutoBattleContainer, SettingButton})
    {
        container->SetActive(false);
    }
    SceneRenderTiersContainer->GetNode().SetActive(false);
    ConfigTimeLabels();
    CollectSkills();
    ConfigSkillContainer();
    ConfigArtifactContainer();
    ConfigSkillHint();
    ConfigBossInfo();
    ConfigMembers();
    ConfigTaskInfoContainer();
    ConfigPVP();
    ConfigStarRules();
    RefreshLeftTime();
    ConfigSideDisplays();
}

void BattleMainUI::LoadPart(const char* path, std::function<void(const Engine::Template&)> use)
{
    const auto arrived =
        [self = Engine::Ref(this), use = std::move(use)](const std::shared_ptr<Engine::Asset>& asset)
    {
        const auto source = std::dynamic_pointer_cast<Engine::Template>(asset);
        if (self && source)
        {
            use(*source);
        }
    };
    AssetLoader::LoadAssetAsync(path, arrived);
}

void BattleMainUI::OnFrame()
{
    const float seconds = Engine::Time::Delta();
    RefreshBossInfo();
    RefreshLeftTime();
    RefreshStrategyButtons(seconds);
    RefreshEscortProgress();
    RefreshWorldBossDamage();
    signalTime += seconds;
    if (signalTime >= 5)
    {
        signalTime = 0;
        RefreshNetworkSignal();
    }
}

void BattleMainUI::OnClosePanelByDevice()
{
    if (SettingButton->IsActive())
    {
        OpenSettings(*SettingButton);
    }
}

void BattleMainUI::OnGameEnterForeground(Engine::Object*, Arguments*)
{
    if (BattleTerms::Of(GetBattle()).type == BattleTypes::PVE)
    {
        OpenSettings(*SettingButton);
    }
}

void BattleMainUI::OnShowBattleUI(Engine::Object*, Arguments*)
{
    GetNode().GetInChildren<Engine::Area>(true)->SetAlpha(1);
}

void BattleMainUI::OnHideBattleUI(Engine::Object*, Arguments*)
{
    GetNode().GetInChildren<Engine::Area>(true)->SetAlpha(0);
}

void BattleMainUI::OnPlayAgain(Engine::Object*, Arguments*)
{
    HideSkillInfoContainer();
    HideBossInfoContainer();
    HideMembersContainer();
    ClearEnergyBall();
    TenSecondsCountDown->GetNode().SetActive(false);
    TimeEndEffect->SetActive(false);
    ClearMembers();
    StopAllRoutines();
    ConfigSkillContainer();
    OnShowBattleUI(nullptr, nullptr);
}

} // namespace Client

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
    Method("RefreshBattleStar", &Self::RefreshBattleStar);
    Method("RefreshContainerState", &Self::RefreshContainerState);
    Method("OnTimeScaleBtnClicked", &Self::OnTimeScaleBtnClicked);
    Method("OnAutoBattleToggleChanged", &Self::OnAutoBattleToggleChanged);
    Method("OnMusicButtonClicked", &Self::OnMusicButtonClicked);
    Method("ConfigBossInfoBtn", &Self::ConfigBossInfoBtn);
    Method("GetArtifactSkillButton", &Self::GetArtifactSkillButton);
    Method("ConfigTaskInfoContainer", &Self::ConfigTaskInfoContainer);
    Method("ShowTaskInfoContainer", &Self::ShowTaskInfoContainer);
    Method("ChangeSkillButton", &Self::ChangeSkillButton);
    Method<void(const TavGamePlay::ActorList&)>("InsertSkillButtons", &Self::InsertSkillButtons);
    Method<void(TavGamePlay::Actor&)>("InsertSkillButtons", &Self::InsertSkillButtons);
    Method("InsertMemberButtons", &Self::InsertMemberButtons);
    Method("RefreshMemberButtons", &Self::RefreshMemberButtons);
    Method("RefreshBattleMainUI", &Self::RefreshBattleMainUI);
    Method("HideBossInfoContainer", &Self::HideBossInfoContainer);
    Method("ShowBossInfoContainer", &Self::ShowBossInfoContainer);
    Method("HideSkillInfoContainer", &Self::HideSkillInfoContainer);
    Method("ShowSkillInfoContainer", &Self::ShowSkillInfoContainer);
    Method("ShowStarRuleContainer", &Self::ShowStarRuleContainer);
    Method("HideStarRuleContainer", &Self::HideStarRuleContainer);
    Method("SetSkillButtonsStatus", &Self::SetSkillButtonsStatus);
    Method("EnableSkillButtons", &Self::EnableSkillButtons);
    Method("DisableSkillButtons", &Self::DisableSkillButtons);
    Method("HideSkillButtons", &Self::HideSkillButtons);
    Method("RefreshSkillActor", &Self::RefreshSkillActor);
    Method("ShowBossSkillsTime", &Self::ShowBossSkillsTime);
    Method("ShowMembersContainer", &Self::ShowMembersContainer);
    Method("HideMembersContainer", &Self::HideMembersContainer);
    Method("ShowPlayerSkillBar", &Self::ShowPlayerSkillBar);
    Method("GetSkillBarGrid", &Self::GetSkillBarGrid);
    Method("GetSkillButtonById", &Self::GetSkillButtonById);
    Method("SetMaskState", &Self::SetMaskState);
    Method("PlayBattleStartEffect", &Self::PlayBattleStartEffect);
    Method("PlayNemesisIncomingEffect", &Self::PlayNemesisIncomingEffect);
    Method("ShowPVPContaier", &Self::ShowPVPContaier);
    Method("OnClickSkipPVPBattle", &Self::OnClickSkipPVPBattle);
    Method("ShowReleaseSkillHint", &Self::ShowReleaseSkillHint);
    Method("ConfigEnergyBallContainer", &Self::ConfigEnergyBallContainer);
    Method("CanFlyToCollectEnergy", &Self::CanFlyToCollectEnergy);
    Method("GetCurrentEnergyBallPosition", &Self::GetCurrentEnergyBallPosition);
    Method("AddEnergy", &Self::AddEnergy);
    Method("AddEnergyShownCount", &Self::AddEnergyShownCount);
    Method("ClearEnergyBall", &Self::ClearEnergyBall);
    Method("InitBossBuffIcon", &Self::InitBossBuffIcon);
    Method("RemoveUsedIconTexture", &Self::RemoveUsedIconTexture);
    Method(
        "ShowBuffIcon", +[](Self& self, int buffKey, const std::string& icon, float, int, int layerCount)
                        { self.ShowBuffIcon(buffKey, icon, layerCount); });
    Method("RemoveBuffIcon", &Self::RemoveBuffIcon);
    Static("CanShowTeamFrame", &Self::CanShowTeamFrame);
    Static("CanShowBossIntroduce", &Self::CanShowBossIntroduce);
    Method("OnClosePanelByDevice", &Self::OnClosePanelByDevice);
    Method("RefreshBattleSectionLabel", &Self::RefreshBattleSectionLabel);
    Method("ShowBeCastingSkillIcon", &Self::ShowBeCastingSkillIcon);
    Method("HideReleaseSkillHint", &Self::HideReleaseSkillHint);
    Method("OnBossInfoBtnClicked", &Self::OnBossInfoBtnClicked);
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
