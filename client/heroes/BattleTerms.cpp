#include "client/heroes/BattleTerms.h"
#include "client/base/Services.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Player.h"
#include "client/records/BonusRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/RecordFields.h"
#include "client/records/StaticConfigManager.h"

namespace Client
{

bool BattleTerms::KeepsFighters() const
{
    return Is(Kinds::PVE_Crusade_Monster, Kinds::PVE_Crusade_Hero);
}

bool BattleTerms::IsHeroesAgainstHeroes() const
{
    return Is(Kinds::PVE_Crusade_Hero, Kinds::PVP_Simulator, Kinds::PVE_Arena);
}

bool BattleTerms::IsAgainstOthersHeroes() const
{
    return Is(Kinds::PVE_Crusade_Hero, Kinds::PVE_Arena);
}

bool BattleTerms::HasAllies() const
{
    return Is(Kinds::PVE_UltimateChallenge, Kinds::PVE_ProfessionChallenge);
}

bool BattleTerms::CanBeJoined() const
{
    return Is(Kinds::MPVE_ALLIANCEBOSS);
}

bool BattleTerms::IsTaught() const
{
    return Is(Kinds::PVE_Teach);
}

bool BattleTerms::IsRace() const
{
    return Is(Kinds::PVE_RaceChallenge);
}

bool BattleTerms::ShowsOwnTeam() const
{
    return Is(Kinds::PVE_ProfessionChallenge, Kinds::PVE_ENDLESS_CHALLENGE);
}

bool BattleTerms::HasFightSettings() const
{
    return Is(Kinds::PVE_Normal, Kinds::PVE_Crusade_Monster, Kinds::PVE_Crusade_Hero,
              Kinds::PVE_ENDLESS_CHALLENGE, Kinds::PVE_Arena);
}

bool BattleTerms::CountsDamage() const
{
    return !Is(Kinds::PVE_Teach, Kinds::PVE_Guide);
}

bool BattleTerms::CanUseArtifactSkill() const
{
    if (Is(Kinds::PVE_UltimateChallenge)) // there the day's bonus may allow it
    {
        constexpr int allowsArtifacts = 4;
        const Engine::Json id = DataCenterManager::GetInstance().GetUserDataByKey("RaceChallengeData&&buff");
        const auto buff = id.IsNull() ? nullptr
                                      : StaticConfigManager::GetInstance().Find(
                                            &StaticConfigManager::GetRaceBuffItemByItemID, id.AsInt());
        return buff && buff->Type == allowsArtifacts;
    }
    return Is(Kinds::PVE_Normal, Kinds::PVE_Crusade_Monster, Kinds::PVE_Crusade_Hero,
              Kinds::MPVE_Team_Instance, Kinds::MPVE_Random_Instance, Kinds::PVE_ENDLESS_CHALLENGE,
              Kinds::PVE_BOSS_CHALLENGE, Kinds::PVE_World_Boss, Kinds::MPVE_Dark_Area, Kinds::PVE_Holy_Temple,
              Kinds::MPVE_Holy_Temple);
}

bool BattleTerms::IsLesson() const
{
    return GetLevel().MapType == TavGamePlay::MapLevelTypes::Map_Teach;
}

const TavGamePlay::MapLevelItem& BattleTerms::GetLevel() const
{
    static const TavGamePlay::MapLevelItem none;
    return level ? *level : none;
}

int64_t BattleTerms::GetTeamDamage() const
{
    int64_t sum = 0;
    for (const int id : Services::player->PlayerTeamIds)
    {
        const auto* const numbers = FindStatistics(id);
        sum += numbers != nullptr ? (*numbers)[0] : 0;
    }
    return sum;
}

} // namespace Client
