#pragma once

#include "engine/core/Json.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{
class Hero;
}

namespace TavGamePlay
{

enum class BattleModules;
enum class BattleTypes;
struct MapLevelItem;

/// The battle that runs or is about to: who asks for one describes it here, and then loads the level's scene.
class BattleManager : public Engine::Component
{
public:
    /// Of the running level; what every level has when there is none.
    const MapLevelItem& GetLevel() const;
    bool Is(BattleModules module) const { return module == CurrentBattleModule; }
    /// Simulated on the device.
    bool IsClientBattle() const;
    /// Whether the player's artifacts bring their skills into this battle.
    bool CanUseArtifactSkill() const;
    Client::Hero* GetHeroOfActor(int actorId) const;

    BattleTypes CurrentBattleType{}; // none: no battle runs
    BattleModules CurrentBattleModule{};
    std::shared_ptr<const MapLevelItem> CurrentMapLevelItem;
    /// Values that the server fixed for this battle: character id to attribute array.
    Engine::Json BattleHeroAttributes;
    float BattleTimingSpeed = 1;

    std::function<Client::Hero*(int actorId)> FindHeroOfActor;
    /// The heroes of the player's fighting actors, in order.
    std::function<std::vector<Client::Hero*>()> GetPlayerTeam;
};

} // namespace TavGamePlay
