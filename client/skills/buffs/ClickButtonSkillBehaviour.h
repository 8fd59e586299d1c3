#pragma once

#include "engine/scene/Component.h"

namespace TavGamePlay
{

class Actor;

/// The button over a boss whose shield breaks under the player's finger.
class ClickButtonSkillBehaviour : public Engine::Component
{
public:
    void Init(Actor& carrier, Actor* attacker);
};

} // namespace TavGamePlay
