#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Animator;
}

namespace TavGamePlay
{
class Actor;
}

namespace AILocomotion
{

class ActorMovement;
class MovableBehaviour;

enum class MovableBehaviourID
{
    None = -1,
    Arrival = 2,
    PathFollowing = 6
};

/// Hands a fighter's walks to the behaviour that they are meant for, and places it directly while it circles
/// a boss.
class Movable : public Engine::Component
{
public:
    using Callback = std::function<void()>;

    /// After each change of the model.
    void InitData();
    void Move(MovableBehaviourID behaviour, Engine::Node& target, float speed, Callback callBack = {});
    void StopMove(MovableBehaviourID behaviour);
    /// One step: stands there now, turning.
    void SimpleMove(Engine::Vector3 target);
    void StopSimpleMove();

private:
    MovableBehaviour* GetBehaviour(MovableBehaviourID id) const;

    std::vector<MovableBehaviour*> behaviours;
    Engine::Ref<Engine::Animator> animator;
    bool isRunning = false;
};

/// A way of walking that Movable can be asked for.
class MovableBehaviour : public Engine::Component
{
public:
    virtual void MoveToTarget(Engine::Node& target, float speed, Movable::Callback callBack);
    virtual void StopMove();

    const MovableBehaviourID BehaviourID;

protected:
    explicit MovableBehaviour(MovableBehaviourID id) : BehaviourID(id) {}
    void OnCreated() override;

    TavGamePlay::Actor* actor = nullptr;
    ActorMovement* movement = nullptr;
};

/// Straight to a node, which may move.
class Arrival : public MovableBehaviour
{
public:
    Arrival() : MovableBehaviour(MovableBehaviourID::Arrival) {}
};

} // namespace AILocomotion
