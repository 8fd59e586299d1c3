/*
 * Decides which parts of the panel are seen, by the kind of battle and its state.
 * RefreshContainerState sets the basic layout, and RefreshBattleMainUI adds skills, boss and
 * members once the fight itself is on. The race panel is opened by the first and closed again by
 * DeactiveBattleUI, so the two belong together.
 */
#include "client/base/DiskManager.h"
#include "client/base/Services.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Json.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Widget.h"

/// Which containers of the battle's panel are seen, and when.
namespace Client
{

using TavGamePlay::BattleStates;
using TavGamePlay::BattleTypes;

/// The value may be missing, or a text: scripts write it.
bool BattleMainUI::ReadSetting(const char* name)
{
    const Engine::Json value = DiskManager::ReadSetting(name);
    // Anything but a true or false is read as a number, with 0 to fall back on. Only 1 counts as
    // on: 2 gives false.
    return value.IsBool() ? value.AsBool() : value.AsNumber(0) == 1;
}

void BattleMainUI::RefreshContainerState()
{
    const BattleTypes type = GetTerms().type;
    const bool isBetweenPlayers = GetTerms().IsBetweenPlayers();
    // Every battle that is neither between players nor MPVE counts as local.
    const bool isLocal = !isBetweenPlayers && type != BattleTypes::MPVE;
    MPVEButtonsContainer->SetActive(type == BattleTypes::MPVE);
    PVPTimeContainer->SetActive(isBetweenPlayers);
    BattleInfoContainer->SetActive(false);
    AutoBattleContainer->SetActive(false);
    SettingButton->SetActive(type == BattleTypes::MPVE || type == BattleTypes::RPVP);
    if (isLocal)
    {
        section.Show();
        teamDamage.Show();
        // The settings button and the controls stay away during both guides, while section, damage
        // and escort are shown regardless.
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
    constexpr float fadeTime = 0.5f;
    if (type == BattleTypes::RPVP)
    {
        skills.Show();
    }
    else if (type == BattleTypes::MPVE)
    {
        skills.Show();
        ShowBossInfoContainer();
        members.Show(fadeTime);
    }
    else if (type == BattleTypes::PVE && state == BattleStates::CheckPointBattle)
    {
        skills.Show();
        section.Refresh(Services::clientBattleManager->GetCurrentBattleSection());
        // The flag matters for PVE only; an MPVE battle shows the boss without asking it.
        if (isBossBattle)
        {
            ShowBossInfoContainer();
        }
        if (GetTerms().ShowsOwnTeam())
        {
            members.Show(fadeTime);
        }
    }
}

void BattleMainUI::ShowBossInfoContainer()
{
    boss.Show();
    if (GetTerms().IsClientBattle()) // elsewhere the server places the team
    {
        strategies.Show();
    }
}

void BattleMainUI::HideBossInfoContainer()
{
    BossInfoContainer->SetActive(false);
    // Hidden in any case, although they are shown only in a client battle.
    strategies.Hide();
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
