#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{

class Actor;

/// On a model: takes the calls of its animations to the fighter that wears it. Clips name these methods.
class ActorFramesEvents : public Engine::Component
{
public:
    void SetActor(Actor* wearer);

    void OnAttackAnimationEvent();
    void OnMultiAttackAnimationEvent();
    void OnActorBirth();
    void OnActorDead();
    void OnActorHitRunStart();
    void OnActorHitRunEnd();
    void OnActorActionAudio(int id);
    void OnActorIntroduceStart();
    void OnActorIntroduceEnd();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    /// None outside a battle, where models only show themselves.
    Actor* GetFighter() const;
    Engine::Routine WaitForShowIntroducePanel();

    Engine::Ref<Actor> actor;
};

} // namespace TavGamePlay
