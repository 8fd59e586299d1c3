#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "engine/core/Rounding.h"

namespace TavGamePlay
{

namespace
{

int GetPlayerNumber(std::string_view path)
{
    return Engine::ToInt(Client::DataCenterManager::GetInstance().GetUserDataByKey(path).AsNumber());
}

} // namespace

void BattleManager::ClearBattleData(bool isRePlay)
{
    constexpr int reviveCoin = 14;
    StopRoutines(slowMotion);
    StopRoutines(StartOfFight);
    ++battleNumber;
    static_cast<BattleData&>(*this) = {};
    running = {};
    camps = {};
    precedence = {};
    DiamondBeforeBattle = GetPlayerNumber("player_info&&diamond");
    ReviveCoinBeforeBattle = Client::InstanceDataManager::GetInstance().GetInventoryCount(reviveCoin);
    if (!isRePlay)
    {
        static_cast<BattlePreparation&>(*this) = {};
        battleUI = nullptr;
    }
}

void BattleManager::ResetBattleState()
{
    ClearBattleData(false);
}

void BattleManager::StartBattle() {}
void BattleManager::EndBattle() {}
void BattleManager::StartNextEndlessBattle(int) {}
void BattleManager::PlayAgain() {}
void BattleManager::ReadyToPlayAgain() {}
void BattleManager::ReviveActor(Actor&) {}
void BattleManager::RegisterAvatarLoadedCallBack(std::function<void()>) {}
void BattleManager::RefreshAvatarLoadedState() {}

void BattleManager::ReadyToChooseSkillTarget(Actor&, Client::Skill&) {}
void BattleManager::RefreshSkillCandidates() {}
void BattleManager::EndChooseSkillTarget(Actor*) {}
void BattleManager::KeepChoosingTarget() {}

void BattleManager::CaculateTeamCenterLocatorPos() {}
void BattleManager::CalculateCenterLocatorPos() {}
bool BattleManager::IsBlockedByAirWall(float) const
{
    return false;
}
bool BattleManager::CanMoveTeamInBattle() const
{
    return false;
}
void BattleManager::MoveTeamInBattleModeB(float) {}
void BattleManager::StopMoveTeamInModeB() {}
float BattleManager::GetClockwiseTeamMoveSpeed() const
{
    return 0.5f;
}
float BattleManager::InitialMovepeed() const
{
    return 0;
}
void BattleManager::TransferSingle(int, float, Engine::Node&) const {}
Engine::Vector3 BattleManager::GetplayerTeamCenterPos() const
{
    return {};
}
Engine::Vector3 BattleManager::GetBattleTeamCenterPosition() const
{
    return {};
}

void ClientBattleManager::ConfigPlayerPosInModeB() {}
void ClientBattleManager::MoveTeamInBattleModeB(float) {}
void ClientBattleManager::StopMoveTeamInModeB() {}
void ClientBattleManager::SetPlayerTeamStrategyMoving(StrategyMovingModes) {}
void ClientBattleManager::OnFixedStep() {}

} // namespace TavGamePlay
