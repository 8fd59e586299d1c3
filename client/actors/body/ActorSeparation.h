#pragma once

#include "client/battle/ActorList.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace AILocomotion
{

class ActorMovement;

/// Keeps fighters who attack the same target from standing inside each other: on his way there each gives way
/// to the others, and while it is on, whom partners overlap walks a short arc around the target, away from
/// them.
class ActorSeparation : public Engine::Component
{
public:
    /// Takes the target and the partners as they are now.
    void EnableSeperation();
    void DisableSeperation() { isChecking = false; }
    /// To which side he has to walk on the way to that place, so that he arrives beside his partners and not
    /// inside them. 1 is as far as forwards.
    Engine::Vector3 FindWayAside(Engine::Vector3 target);

protected:
    void OnCreated() override;

private:
    void OnFixedStep() override;
    /// A crowd of melee enemies would never come to rest.
    bool CheckSeperationState() const;
    float GetForce(const TavGamePlay::Actor& partner, Engine::Vector3 target) const;
    /// Of all partners, from -1 to 1; none where they hardly touch him.
    float GetForce(Engine::Vector3 target) const;
    void FindPartners();

    TavGamePlay::Actor* actor = nullptr;
    ActorMovement* movement = nullptr;
    TavGamePlay::ActorList partners;
    Engine::Ref<Engine::Node> attackTarget;
    float radius = 0;       // its own
    float rotateRadius = 0; // around the target; 0: not chosen yet
    bool isChecking = false;
};

} // namespace AILocomotion
