#pragma once

#include "client/battle/ActorList.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace AILocomotion
{

class ActorMovement;

/// Keeps fighters who attack the same target from standing inside each other: while it is on, whom partners
/// overlap walks a short arc around the target, away from them.
class ActorSeparation : public Engine::Component
{
public:
    /// Takes the target and the partners as they are now.
    void EnableSeperation();
    void DisableSeperation() { isChecking = false; }

protected:
    void OnCreated() override;

private:
    void OnFixedStep() override;
    /// A crowd of melee enemies would never come to rest.
    bool CheckSeperationState() const;
    float GetForce(const TavGamePlay::Actor& partner, Engine::Vector3 target) const;

    TavGamePlay::Actor* actor = nullptr;
    ActorMovement* movement = nullptr;
    TavGamePlay::ActorList partners;
    Engine::Ref<Engine::Node> attackTarget;
    float radius = 0;       // its own
    float rotateRadius = 0; // around the target; 0: not chosen yet
    bool isChecking = false;
};

} // namespace AILocomotion
