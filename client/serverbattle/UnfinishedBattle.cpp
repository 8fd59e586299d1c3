#include "client/serverbattle/UnfinishedBattle.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/net/NetWorkConnection.h"
#include "client/script/CoreBindLua.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"

namespace Client
{

using Engine::Json;
using TavGamePlay::BattleTypes;

namespace
{

std::string Say(std::string_view key)
{
    return DescriptionFormatter::GetInstance().DescFormat(key);
}

/// The panel that leads home is on the screen, or on its way.
bool IsEndShown()
{
    constexpr std::array ends{"BattleVictoryPanel", "BattleDefeatPanel", "AllianceBossBattleVictoryPanel"};
    const BattleEnding& ending = Services::serverBattleManager->GetEnding();
    return ending.IsKnown() || (ending.IsOver() && Services::battleManager->CanBeJoined()) ||
           std::ranges::any_of(ends, &UIManager::IsScreenOpen);
}

/// The player is in a battle that is no more, and nobody says how it went.
bool IsLost()
{
    return Services::battleManager->IsShared() && !IsEndShown();
}

void TellLoss()
{
    if (!IsLost())
    {
        return;
    }
    const auto& battle = *Services::battleManager;
    const char* const panel =
        battle.type == BattleTypes::RPVP ? "RankingBattleLoadingPanel" : "MultiPlayersLoadingPanel";
    // No room leads back into an alliance's battle: it may well go on, and he can enter it again.
    const bool isOver = !battle.CanBeJoined();
    UIManager::Ask({.text = Say(isOver ? "reconnect_battle_quit" : "reconnect_battle_lost"),
                    .confirm = [panel] { UnfinishedBattle::QuitLastBattle(panel); },
                    .hasOneButton = true,
                    .isOpen = &IsLost,
                    .comesUnasked = true});
}

} // namespace

void UnfinishedBattle::CheckLastBattleState(int roomId, bool isRelogin)
{
    if (CoreBindLua::GetInstance().IsInConstraintGuide())
    {
        return;
    }
    room = roomId;
    if (roomId != 0 && !isRelogin)
    {
        UIManager::Ask({.text = Say("reconnect_battle_return"),
                        .confirm = [this] { ReconnectBattle(); },
                        .cancel = [this] { GiveUpBattle(); },
                        .confirmLabel = Say("reconnect_battle_ok"),
                        .cancelLabel = Say("reconnect_battle_cancel"),
                        .comesUnasked = true});
    }
    else if (roomId != 0)
    {
        Services::battleManager->ResetBattleState();
        UIManager::Ask({.text = Say("reconnect_battle_reload"),
                        .confirm = [this] { ReconnectBattle(); },
                        .hasOneButton = true,
                        .isOpen = [] { return !Services::serverBattleManager->GetEnding().IsKnown(); },
                        .comesUnasked = true});
    }
    else if (Services::battleManager->IsShared())
    {
        constexpr float untilWord = 0.5f; // on how it went, if it ended just now
        Services::serverBattleManager->CallLater(untilWord, &TellLoss);
    }
    else if (const auto& panels = UIManager::state.ShowingPanelStack;
             panels->Count() > 0 && panels->Peek() == "InstanceZonePrepareBattlePanel")
    {
        UIManager::BackUIPanel();
    }
}

void UnfinishedBattle::ReconnectBattle()
{
    if (Services::serverBattleManager->GetEnding().IsKnown())
    {
        return; // while he was asked: a panel tells it, and leads home
    }
    if (Services::battleManager->IsAlone())
    {
        Services::battleManager->type = BattleTypes::MPVE; // his own fight was reset before he was asked
    }
    Services::serverBattleManager->InitBattleData();
    Services::netWorkConnection->Request("connector.battleHandler.returnRoom",
                                         Json::Object({{"_roomId", room}, {"battleTime", -1}}),
                                         [this](bool ok, const Json&) { EndIfRefused(ok); });
}

void UnfinishedBattle::GiveUpBattle()
{
    Services::netWorkConnection->Request("connector.battleHandler.leaveRoom", Json::Object(),
                                         [this](bool ok, const Json&) { EndIfRefused(ok); });
}

/// The server knows that battle no more. (After a lost connection, the next entry into the game asks again.)
void UnfinishedBattle::EndIfRefused(bool ok)
{
    if (!ok)
    {
        CheckLastBattleState(0, false);
    }
}

void UnfinishedBattle::QuitLastBattle(const char* panel)
{
    Services::battleManager->EndBattle();
    UIManager::CloseUIPanelByName(panel, false, false);
}

} // namespace Client
