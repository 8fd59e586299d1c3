#pragma once

#include "client/battle/ActorList.h"

namespace Client
{
struct MapTaskItem;
}

namespace Engine
{
class Node;
}

namespace TavGamePlay
{

class Battle;

/// What a battle of the device changes. Every reset throws it away as a whole.
struct ClientBattleData
{
    static ClientBattleData& Of(const Battle& battle);

    Engine::Ref<Engine::Node> BattleDirection; // its forward axis: from the enemies to the team

    Engine::Ref<Actor> TeamSoulActor;
    ActorList SummonTeam; // creatures and traps of both sides
    ActorList HostageTeam;
    ActorList BossBattleHostageTeam;
    ActorList Stratagem;
    ActorList TeachModeNPC;
    std::vector<int> CrusadeEnemyActorIDs; // whose health the server keeps, in the order of birth

    /// Whom a running effect sticks to, by its id.
    std::vector<std::pair<int, ActorList>> LockedSkillEffectTargets;
    /// Damage dealt, healing done and damage taken, by character id. Only who has an entry is counted.
    std::vector<std::pair<int, std::array<int64_t, 3>>> BattleDamageStatistics;
    int PlayerHeroDieCount = 0;
    std::vector<std::pair<int, std::shared_ptr<const Client::MapTaskItem>>> TaskData; // by id, like the next
    std::vector<std::pair<int, int>> TaskValue; // how often each was done
};

} // namespace TavGamePlay
