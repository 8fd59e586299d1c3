#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"

// The course of a battle of the device, from landing to result.

namespace TavGamePlay
{

void ClientBattleManager::SetupBattleField() {}
void ClientBattleManager::ReadyToBattle() {}
void ClientBattleManager::MissionAccomplished(bool) {}
void ClientBattleManager::BattleTimeOut() {}
void ClientBattleManager::ReviveActor(Actor&) {}
void ClientBattleManager::ExcuteStoryLine(int, std::function<void()> callBack)
{
    callBack();
}
void ClientBattleManager::ResetBattleStateForTeach() {}
int ClientBattleManager::GetCurrentBattleSection() const
{
    return 1;
}
bool ClientBattleManager::IsTeamSliding() const
{
    return false;
}
bool ClientBattleManager::IsLastSection() const
{
    return false;
}
const ActorList& ClientBattleManager::GetCurrentSectionEnemies() const
{
    static const ActorList nobody;
    return nobody;
}
void ClientBattleManager::AddInterruptCount(const Client::Skill&) {}
void ClientBattleManager::AddStartSkillCount(const Client::Skill&) {}
void ClientBattleManager::OnActorDead() {}

} // namespace TavGamePlay
