#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class LineRenderer;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

class Actor;

/// Shows whom a skill of the player is meant for: a dashed line from the caster, and a circle under the
/// target. Both go when the skill hits, or is stopped before.
class LineRenderController : public Engine::Component
{
public:
    static constexpr float MIN_DURATION = 1;
    static constexpr float END_OFFSET = 1; // that much short of the target

    /// Takes a line from the pool. Green for friends, else red.
    static void Draw(Actor& attacker, Actor& target, float duration, bool isFriendly);
    void Init(Actor& attacker, Actor& target, float duration, bool isFriendly);

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnLateFrame() override;

    void OnStopSkillAttack(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void Refresh() const;
    void DoDestroyJob();

    Engine::Ref<Actor> attacker;
    Engine::Ref<Actor> target;
    std::vector<Engine::Link<Engine::LineRenderer>> lines;
    Engine::Ref<Engine::Node> circle;
    int uses = 0; // a circle that comes after its line has gone goes straight back
    bool isShown = false;
};

} // namespace TavGamePlay
