#pragma once

#include "client/battle/ActorList.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{

class Battle;
class WarHead;

/// Who runs a battle's fight: ClientBattleManager simulates it on the device, ServerBattleManager plays back
/// what the battle server decides. BattleManager hands each step to the one of the battle's type.
class BattleRunner : public Engine::Component
{
public:
    /// Of the one that runs; null for none.
    static BattleRunner* Of(const Battle& battle);

    /// Makes the heroes and says in the BattleManager's preload maps what they need, then calls back.
    virtual void PreparePreloadResources(std::function<void()> callBackFunc) = 0;
    /// All is loaded: places everybody.
    virtual void SetupBattleField() = 0;
    /// Leaves nothing of the battle behind.
    virtual void EndBattle() = 0;
    /// The clock says that it is over.
    virtual void BattleTimeOut() = 0;

    virtual const ActorList& GetEnemies() const = 0;
    virtual void ReviveActor(Actor& actor) = 0;
    /// The fight goes on, and it is no time in which the fallen stay where they are.
    virtual bool CanReviveNow() const = 0;
    /// Now, by a finger.
    virtual bool CanTurnTeam() const = 0;
    /// Round the boss, in degrees a physics step; above 0 it is clockwise.
    virtual void TurnTeam(float angle) = 0;
    virtual void StopTeam() = 0;

    // What a battle server decides. A fight of the device knows by itself.
    /// A finger has tapped a fighter.
    virtual void OnClickActorRequest(int /*actorId*/) {}
    /// The bullet ends where the server says.
    virtual void ControlBullet(int /*key*/, WarHead& /*bullet*/) {}
};

} // namespace TavGamePlay
