#pragma once

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{
class Battle;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace TavDaemon
{

/// The player's fingers on the field, whoever decides the battle: one turns his team round a boss, and
/// another may choose meanwhile whom a skill hits.
class InputManager : public Engine::Component
{
public:
    static inline Engine::Ref<InputManager> Instance;

    float TeamMoveSpeed = 0; // that is wanted, in degrees a step; above 0 it is clockwise
    bool IsDragging() const { return dragFinger.has_value(); }
    /// The team goes on turning by a buff, without a finger.
    bool IsSlideMove() const { return isSliding && !dragFinger; }
    /// As if the finger had left.
    void EndDrag();

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedStep() override;

    float GetSpeed() const;
    void HandleOnDragBegin(int finger, Engine::Vector2 position, Engine::Vector2 start);
    void HandleOnDragMove(int finger, Engine::Vector2 position, Engine::Vector2 delta);
    void HandleOnDragEnd(int finger, Engine::Vector2 position);
    void HandleOnFingerDown(int finger, Engine::Vector2 position);
    void OnRefreshTeamMoveSpeed(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnBattleModeQuit(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    Engine::Ref<TavGamePlay::Battle> battle;
    std::vector<std::pair<int, float>> dragStarts; // by finger, whether or not the team can turn then
    std::optional<int> dragFinger;
    int direction = 0; // 1 clockwise, -1 the other way
    float oldSpeed = 0;
    bool isSliding = false;
};

} // namespace TavDaemon
