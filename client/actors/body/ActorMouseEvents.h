#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{

class Actor;

/// On a model: a tap on it chooses the fighter that wears it, or sets off what waits for taps.
class ActorMouseEvents : public Engine::Component
{
public:
    void SetActor(Actor* wearer);
    void OnMouseDown();
    /// For the skill whose target the player is choosing.
    void DoChooseSkillTargetJob();

protected:
    void OnPointerDown() override { OnMouseDown(); }

private:
    Engine::Ref<Actor> actor;
};

} // namespace TavGamePlay
