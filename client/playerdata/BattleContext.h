#pragma once

#include "engine/core/Json.h"
#include "engine/core/Ref.h"

namespace TavGamePlay
{
enum class BattleModules;
enum class BattleTypes;
struct MapLevelItem;
} // namespace TavGamePlay

namespace Client
{

class Hero;

/// What heroes and team bonuses know of the current or coming battle. The battle flow fills it; outside a
/// battle it stands as it was made.
struct BattleContext
{
    static BattleContext& Current();

    /// Of the running level; what every level has when there is none.
    const TavGamePlay::MapLevelItem& GetLevel() const;
    bool Is(TavGamePlay::BattleModules module) const { return module == CurrentBattleModule; }
    /// Simulated on the device.
    bool IsClientBattle() const;
    /// Whether the player's artifacts bring their skills into this battle.
    bool CanUseArtifactSkill() const;
    Hero* GetHeroOfActor(int actorId) const;

    TavGamePlay::BattleModules CurrentBattleModule{};
    TavGamePlay::BattleTypes CurrentBattleType{};
    float BattleTimingSpeed = 1;
    std::shared_ptr<const TavGamePlay::MapLevelItem> CurrentMapLevelItem;
    /// Values that the server fixed for this battle: character id to attribute array.
    Engine::Json BattleHeroAttributes;
    int CrusadeGridID = 0;

    std::function<Hero*(int actorId)> FindHeroOfActor;
    /// The heroes of the player's fighting actors, in order.
    std::function<std::vector<Hero*>()> GetPlayerTeam;

    /// Damage dealt, healing done and damage taken, by character id. Only who has an entry is counted.
    std::vector<std::pair<int, std::array<int, 3>>> BattleDamageStatistics;
};

} // namespace Client
