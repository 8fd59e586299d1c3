#include "client/base/DiskManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/MapLevelItem.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/labels/UIRichLabel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Json.h"
#include "engine/core/Numbers.h"
#include "engine/scene/Node.h"
#include "engine/widgets/AlphaTween.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"

/// Which containers of the battle's panel are seen, and when.
namespace Client
{

using TavGamePlay::BattleModules;
using TavGamePlay::BattleStates;
using TavGamePlay::BattleTypes;
using TavGamePlay::BossCircle;

namespace
{

constexpr float FadeTime = 0.5f;

void FadeIn(Engine::Widget& container, float seconds = FadeTime)
{
    container.SetAlpha(0);
    Engine::AlphaTween::Begin(container.GetNode(), seconds, 1);
}

void Hide(Engine::Widget& container)
{
    if (auto* fading = container.Get<Engine::AlphaTween>())
    {
        fading->SetEnabled(false);
    }
    container.SetAlpha(0);
}

} // namespace

/// The value may be missing, or a text: scripts write it.
bool BattleMainUI::ReadSetting(const char* name)
{
    const Engine::Json value = DiskManager::ReadTempDataFromDisk("Settings")[name];
    return value.IsBool() ? value.AsBool() : value.AsNumber(0) == 1;
}

void BattleMainUI::RefreshContainerState()
{
    const BattleTypes type = GetTerms().type;
    const bool isBetweenPlayers = GetTerms().IsBetweenPlayers();
    const bool isLocal = !isBetweenPlayers && type != BattleTypes::MPVE;
    MPVEButtonsContainer->SetActive(type == BattleTypes::MPVE);
    PVPTimeContainer->SetActive(isBetweenPlayers);
    BattleInfoContainer->SetActive(false);
    AutoBattleContainer->SetActive(false);
    SettingButton->SetActive(type == BattleTypes::MPVE || type == BattleTypes::RPVP);
    if (isLocal)
    {
        const bool isEndless = GetTerms().Is(BattleModules::PVE_ENDLESS_CHALLENGE);
        BattleInfoContainer->SetActive(!BossCircle::Of(GetBattle()).boss || isEndless);
        if (BossCircle::Of(GetBattle()).boss && isEndless) // the boss has his own clock
        {
            BattleInfoContainer->FindChild("leftTimeLabel")->Get<Engine::Label>()->SetAlpha(0);
            Engine::Node& section = sectionLabel->GetNode();
            section.SetLocalPosition({section.GetLocalPosition().x, 0, section.GetLocalPosition().z});
        }
        WorldBossContainer->SetActive(GetTerms().Is(BattleModules::PVE_World_Boss));
        if (!CoreBindLua::GetInstance().IsInFirstBattleGuide() &&
            !Services::clientBattleManager->IsInTeachGuide)
        {
            SettingButton->SetActive(true);
            controls.Show();
        }
        escort.Show();
    }
    StarRuleContainer->GetNode().SetActive(!goals.IsEmpty());
    members.Place();
    if (GetTerms().IsRace())
    {
        UIManager::ShowTipPanel("RaceChallengeBattleUI", {Engine::ToValue(true)});
    }
}

void BattleMainUI::RefreshBattleMainUI(BattleTypes type, BattleStates state, bool isBossBattle)
{
    if (type == BattleTypes::RPVP)
    {
        ShowSkillInfoContainer();
    }
    else if (type == BattleTypes::MPVE)
    {
        ShowSkillInfoContainer();
        ShowBossInfoContainer();
        ShowMembersContainer(FadeTime);
    }
    else if (type == BattleTypes::PVE && state == BattleStates::CheckPointBattle)
    {
        ShowSkillInfoContainer();
        RefreshBattleSectionLabel(Services::clientBattleManager->GetCurrentBattleSection());
        if (isBossBattle)
        {
            ShowBossInfoContainer();
        }
        if (GetTerms().ShowsOwnTeam())
        {
            ShowMembersContainer(FadeTime);
        }
    }
}

void BattleMainUI::ShowSkillInfoContainer()
{
    if (std::exchange(areSkillsShown, true))
    {
        return;
    }
    FadeIn(*SkillContainer);
    FadeIn(*PlayerSkillBarContainer);
    if (artifacts.IsUsed())
    {
        FadeIn(*ArtifactSkillContainer);
    }
    auto& scripts = CoreBindLua::GetInstance();
    if (isInGuide && scripts.IsInFirstBattleGuide())
    {
        scripts.IntoFirstBattleGuideModeFunc(Engine::Ref(this));
    }
}

void BattleMainUI::HideSkillInfoContainer()
{
    if (std::exchange(areSkillsShown, false))
    {
        TavNotification::NotificationCenter::GetInstance().PostNotification(
            TavNotification::Events::HIDE_SKILL_BUTTON);
        Hide(*SkillContainer);
        Hide(*PlayerSkillBarContainer);
        Hide(*ArtifactSkillContainer);
    }
}

void BattleMainUI::ShowBossInfoContainer()
{
    boss.Show();
    strategies.Show();
}

void BattleMainUI::HideBossInfoContainer()
{
    BossInfoContainer->SetActive(false);
    strategies.Hide();
}

void BattleMainUI::ShowMembersContainer(float time)
{
    if (!areMembersShown && CanShowTeamFrame())
    {
        areMembersShown = true;
        FadeIn(*MembersContainer, time);
    }
}

void BattleMainUI::HideMembersContainer()
{
    if (std::exchange(areMembersShown, false))
    {
        Hide(*MembersContainer);
    }
}

void BattleMainUI::SetStarRulesShown(bool isShown) const
{
    if (StarRuleContainer)
    {
        StarRuleContainer->SetAlpha(isShown ? 1.0f : 0.0f);
    }
}

void BattleMainUI::DeactiveBattleUI()
{
    GetNode().SetActive(false);
    if (GetTerms().IsRace())
    {
        UIManager::CloseTipPanel("RaceChallengeBattleUI");
    }
}

void BattleMainUI::SetMaskState(bool isShown)
{
    MaskContainer->SetActive(isShown);
}

} // namespace Client
