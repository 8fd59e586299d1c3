#include "client/battle/BattleManager.h"
#include "client/battle/BattleTypes.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/BonusRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Describe.h"

namespace TavGamePlay
{

const MapLevelItem& BattleManager::GetLevel() const
{
    static const MapLevelItem none;
    return CurrentMapLevelItem ? *CurrentMapLevelItem : none;
}

bool BattleManager::IsClientBattle() const
{
    return CurrentBattleType == BattleTypes::PVE || CurrentBattleType == BattleTypes::PLOT;
}

bool BattleManager::CanUseArtifactSkill() const
{
    switch (CurrentBattleModule)
    {
    case BattleModules::PVE_Normal:
    case BattleModules::PVE_Crusade_Monster:
    case BattleModules::PVE_Crusade_Hero:
    case BattleModules::MPVE_Team_Instance:
    case BattleModules::MPVE_Random_Instance:
    case BattleModules::PVE_ENDLESS_CHALLENGE:
    case BattleModules::PVE_BOSS_CHALLENGE:
    case BattleModules::PVE_World_Boss:
    case BattleModules::MPVE_Dark_Area:
    case BattleModules::PVE_Holy_Temple:
    case BattleModules::MPVE_Holy_Temple:
        return true;
    case BattleModules::PVE_UltimateChallenge:
    {
        const Engine::Json buff =
            Client::DataCenterManager::GetInstance().GetUserDataByKey("RaceChallengeData&&buff");
        return !buff.IsNull() &&
               Client::StaticConfigManager::GetInstance().GetRaceBuffItemByItemID(buff.AsInt())->Type == 4;
    }
    default:
        return false;
    }
}

Client::Hero* BattleManager::GetHeroOfActor(int actorId) const
{
    return FindHeroOfActor ? FindHeroOfActor(actorId) : nullptr;
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::BattleManager, Engine::Component)
{
    Field("CurrentBattleType", &Self::CurrentBattleType);
    Field("CurrentBattleModule", &Self::CurrentBattleModule);
    Field("CurrentMapLevelItem", &Self::CurrentMapLevelItem);
    Field("BattleHeroAttributes", &Self::BattleHeroAttributes);
    Field("BattleTimingSpeed", &Self::BattleTimingSpeed);
    Method("IsClientBattle", &Self::IsClientBattle);
    Method("CanUseArtifactSkill", &Self::CanUseArtifactSkill);
}
