#pragma once

#include "engine/scene/Component.h"

namespace TavGamePlay
{

class ClientActor;

/// Gives a fighter its next order whenever it is free: what it can do and where it stands make a number, and
/// the table of the fight's mode has an order for each.
class ActorBehaviourAI : public Engine::Component
{
public:
    void AssignBehaviourOrder();
    void CheckActorAroundState(float direction);
    /// Before its first attack.
    bool IsWaiting() const { return firstAttack.IsRunning(); }

protected:
    void OnCreated() override;

private:
    int CheckBehaviourState(bool isAroundBoss) const;
    /// A skill that has its turn, else the normal attack.
    void ActorReadyToAttack();
    /// Ordinary enemies strike first at different moments.
    Engine::Routine WaitForAttack();

    ClientActor* actor = nullptr;
    bool isFirstAttacking = true;
    Engine::RoutineHandle firstAttack;
};

} // namespace TavGamePlay
