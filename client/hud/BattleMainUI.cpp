#include "client/hud/BattleMainUI.h"
#include "engine/core/Describe.h"

namespace Client
{

void BattleMainUI::PlayBattleStartEffect(Callback callBack)
{
    callBack();
}

void BattleMainUI::PlayNemesisIncomingEffect(Callback callBack)
{
    callBack();
}

void BattleMainUI::RefreshBattleMainUI(TavGamePlay::BattleTypes, TavGamePlay::BattleStates, bool) {}
void BattleMainUI::DeactiveBattleUI() {}
void BattleMainUI::RefreshBattleStar() {}
void BattleMainUI::RefreshSkillActor() {}
void BattleMainUI::InsertSkillButtons(const TavGamePlay::ActorList&) {}
void BattleMainUI::InsertMemberButtons(const TavGamePlay::ActorList&) {}
void BattleMainUI::ShowMembersContainer(float) {}
void BattleMainUI::RefreshMemberButtons() {}
void BattleMainUI::ShowReleaseSkillHint() {}
void BattleMainUI::HideReleaseSkillHint() {}
void BattleMainUI::DisableSkillButtons(int) {}
void BattleMainUI::EnableSkillButtons() {}

} // namespace Client

DESCRIBE(Client::BattleMainUI, Engine::Component) {}
