/*
 * Answers questions about the battle from one shared context, using its public fields and, for one
 * module, the player's account data. Absent data gets a fallback: a default level, false or null.
 */
#include "client/playerdata/BattleContext.h"
#include "client/battle/BattleTypes.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Hero.h"
#include "client/records/BonusRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"

namespace Client
{

using TavGamePlay::BattleModules;

BattleContext& BattleContext::Current()
{
    static BattleContext context;
    return context;
}

const TavGamePlay::MapLevelItem& BattleContext::GetLevel() const
{
    // Lets callers read a level without a null test. Otherwise the reference points into the
    // object that CurrentMapLevelItem holds, so it must not be kept beyond that object's life.
    static const TavGamePlay::MapLevelItem none;
    return CurrentMapLevelItem ? *CurrentMapLevelItem : none;
}

bool BattleContext::IsClientBattle() const
{
    return CurrentBattleType == TavGamePlay::BattleTypes::PVE ||
           CurrentBattleType == TavGamePlay::BattleTypes::PLOT;
}

bool BattleContext::CanUseArtifactSkill() const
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
            DataCenterManager::GetInstance().GetUserDataByKey("RaceChallengeData&&buff");
        // Without a buff the answer is false before any record is looked up; with one, its
        // record's Type decides, so 4 gives true and 3 false.
        return !buff.IsNull() &&
               StaticConfigManager::GetInstance().GetRaceBuffItemByItemID(buff.AsInt())->Type == 4;
    }
    default:
        return false;
    }
}

Hero* BattleContext::GetHeroOfActor(int actorId) const
{
    // Calling an empty std::function would throw, so until a finder is set each actor id yields
    // null.
    return FindHeroOfActor ? FindHeroOfActor(actorId) : nullptr;
}

} // namespace Client
