#include "client/battle/ClientBattleManager.h"

// Where a battle of the device takes place, and who joins it later.

namespace TavGamePlay
{

Engine::Node* ClientBattleManager::GetPlayerPositionGuide(int, int, int, Side) const
{
    return nullptr;
}
int ClientBattleManager::GetWayPointCount(int) const
{
    return 0;
}
const Client::WayPoint* ClientBattleManager::GetWayPointByIndex(int) const
{
    return nullptr;
}
Client::ThiefWayPointsBehaviour* ClientBattleManager::GetBattleThiefPath(int) const
{
    return nullptr;
}
Client::StratagemWayPointsBehaviour* ClientBattleManager::GetBattleStratagemPath() const
{
    return nullptr;
}
Engine::Vector3 ClientBattleManager::GetSummonActorPosition(const Actor&) const
{
    return {};
}
int ClientBattleManager::GetStratagemHeroesCount() const
{
    return 0;
}
float ClientBattleManager::GetPlayerThroughPathDistance() const
{
    return 0;
}
void ClientBattleManager::InstantiateSummonTeam(Actor&, Actor&, const std::vector<double>&, Engine::Vector3,
                                                int)
{
}
void ClientBattleManager::InstantiateSummonTrap(Actor&, Engine::Vector3, const std::vector<double>&) {}
void ClientBattleManager::AddEscapeThiefCount() {}

} // namespace TavGamePlay
