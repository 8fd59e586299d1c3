/*
 * Answers what rules the current battle has. One switch gives each kind of battle a set of trait
 * bits, and most questions test a single bit of it, so a kind's behaviour is changed in one place.
 * Artifact skills in one challenge depend on player data instead, and lessons depend on the
 * level's record. The level and the statistics have fallbacks for when there are none.
 */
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

using Kinds = TavGamePlay::BattleModules;

namespace
{

/// What battles of a kind share with those of others.
enum Trait : unsigned
{
    // Each trait has a bit of its own, so that a kind can combine them with |. A new trait needs a
    // bit that is still free, such as 1 << 11.
    KeepingFighters = 1 << 0,
    HeroesAgainstHeroes = 1 << 1,
    OthersHeroes = 1 << 2,
    Allies = 1 << 3,
    Joinable = 1 << 4,
    Taught = 1 << 5,
    Race = 1 << 6,
    OwnTeamShown = 1 << 7,
    Settings = 1 << 8,
    Artifacts = 1 << 9,
    DamageCounted = 1 << 10
};

/// Without a default: the compiler names a kind that is missing.
unsigned GetTraits(Kinds module)
{
    switch (module)
    {
    case Kinds::PVE_Normal:
        return DamageCounted | Settings | Artifacts;
    case Kinds::PVE_Crusade_Monster:
        return DamageCounted | Settings | Artifacts | KeepingFighters;
    case Kinds::PVE_Crusade_Hero:
        // The traits of the crusade against monsters, plus the two for heroes who belong to
        // another player.
        return DamageCounted | Settings | Artifacts | KeepingFighters | HeroesAgainstHeroes | OthersHeroes;
    case Kinds::PVE_Arena:
        return DamageCounted | Settings | HeroesAgainstHeroes | OthersHeroes;
    case Kinds::PVP_Simulator:
        return DamageCounted | HeroesAgainstHeroes;
    case Kinds::PVE_ENDLESS_CHALLENGE:
        return DamageCounted | Settings | Artifacts | OwnTeamShown;
    case Kinds::PVE_UltimateChallenge:
        // Artifacts is left out here because CanUseArtifactSkill decides this kind before it looks
        // at the table.
        return DamageCounted | Allies;
    case Kinds::PVE_ProfessionChallenge:
        return DamageCounted | Allies | OwnTeamShown;
    case Kinds::PVE_RaceChallenge:
        return DamageCounted | Race;
    case Kinds::MPVE_ALLIANCEBOSS:
        return DamageCounted | Joinable;
    case Kinds::PVE_BOSS_CHALLENGE:
    case Kinds::PVE_World_Boss:
    case Kinds::PVE_Holy_Temple:
    case Kinds::MPVE_Holy_Temple:
    case Kinds::MPVE_Team_Instance:
    case Kinds::MPVE_Random_Instance:
    case Kinds::MPVE_Dark_Area:
        return DamageCounted | Artifacts;
    case Kinds::None:
    case Kinds::PVE_Training:
    case Kinds::PVE_UltimateTraining:
    case Kinds::PVE_Resources_Coin:
    case Kinds::PVE_Resources_EXP:
    case Kinds::PVE_Resources_Talent:
    case Kinds::PVE_Resources_Dust:
    case Kinds::PVE_BIG_SECRET:
    case Kinds::MPVE_Alliance_Team:
    case Kinds::MPVE_Festival_Instance:
    case Kinds::PVP_Normal:
    case Kinds::PVP_RealTime:
        return DamageCounted;
    // Without DamageCounted, StatisticsDamage returns early, so neither this kind nor the guide
    // fills the damage table.
    case Kinds::PVE_Teach:
        return Taught;
    case Kinds::PVE_Guide:
        return 0;
    }
    // Reached by a number that has no case above, since each case returns.
    return DamageCounted; // a kind that this build doesn't know
}

bool Has(Kinds module, Trait trait)
{
    // The inner parentheses are needed: != binds tighter than &.
    return (GetTraits(module) & trait) != 0;
}

} // namespace

bool BattleTerms::KeepsFighters() const
{
    return Has(module, KeepingFighters);
}

bool BattleTerms::IsHeroesAgainstHeroes() const
{
    return Has(module, HeroesAgainstHeroes);
}

bool BattleTerms::IsAgainstOthersHeroes() const
{
    return Has(module, OthersHeroes);
}

bool BattleTerms::HasAllies() const
{
    return Has(module, Allies);
}

bool BattleTerms::CanBeJoined() const
{
    return Has(module, Joinable);
}

bool BattleTerms::IsTaught() const
{
    return Has(module, Taught);
}

bool BattleTerms::IsRace() const
{
    return Has(module, Race);
}

bool BattleTerms::ShowsOwnTeam() const
{
    return Has(module, OwnTeamShown);
}

bool BattleTerms::HasFightSettings() const
{
    return Has(module, Settings);
}

bool BattleTerms::CountsDamage() const
{
    return Has(module, DamageCounted);
}

bool BattleTerms::CanUseArtifactSkill() const
{
    // Returns in either case, so the trait table is not asked for this kind. Without a chosen
    // buff, or with one of another type, the answer is no.
    if (Is(Kinds::PVE_UltimateChallenge)) // there the day's bonus may allow it
    {
        constexpr int allowsArtifacts = 4;
        const auto buff = StaticConfigManager::GetInstance().FindChosen(
            &StaticConfigManager::GetRaceBuffItemByItemID,
            DataCenterManager::GetInstance().GetNumberByKey("RaceChallengeData&&buff"));
        return buff && buff->Type == allowsArtifacts;
    }
    return Has(module, Artifacts);
}

bool BattleTerms::IsLesson() const
{
    // Read from the level's map type and not from the module, so it can differ from IsTaught.
    // Without a level the default record answers.
    return GetLevel().MapType == TavGamePlay::MapLevelTypes::Map_Teach;
}

const TavGamePlay::MapLevelItem& BattleTerms::GetLevel() const
{
    // Static, so that the reference stays valid after the return. Callers needn't test for a
    // missing level.
    static const TavGamePlay::MapLevelItem none;
    return level ? *level : none;
}

int64_t BattleTerms::GetTeamDamage() const
{
    int64_t sum = 0;
    // Needs a player to be there. The ids are those of his current team, not of everybody in the
    // table.
    for (const int id : Services::player->PlayerTeamIds)
    {
        const auto* const numbers = FindStatistics(id);
        // Column 0 is what a hero has dealt. A team member without an entry adds 0.
        sum += numbers != nullptr ? (*numbers)[0] : 0;
    }
    return sum;
}

} // namespace Client
