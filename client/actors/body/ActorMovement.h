#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Animator;
class CharacterController;
} // namespace Engine

namespace TavGamePlay
{
class Actor;
}

namespace AILocomotion
{

/// Walks a fighter in a straight line to a point or after a node, and round scenery. A new walk replaces the
/// one that runs, with its callback.
class ActorMovement : public Engine::Component
{
public:
    using Callback = std::function<void()>;

    static constexpr float Normal_Speed = 5.5f;
    static inline float DebugSpeed = 5.5f; // shown and changed by a debug widget; no walk reads it

    /// After each change of the model.
    void InitData();
    /// On a way of many legs. Whom a story sends is not held by it; 0: none does.
    void SetOut(int inStory) { story = inStory; }
    /// Faces `facing` on the way, if it is given.
    void Move(Engine::Node& target, float speed, Callback callBack = {}, Engine::Node* facing = nullptr);
    void Move(Engine::Vector3 target, float speed, Callback callBack = {}, Engine::Node* facing = nullptr);
    /// The callback stays: a later stop that needs it runs it again.
    void StopMove(bool isNeedCallBack);
    /// The next step leads to that side too: 1 is as far as forwards.
    void KeepAside(Engine::Vector3 by) { aside = by; }
    void RemoveCallBack() { callBack = nullptr; }
    bool IsMoving() const { return isMoving; }
    /// Something stands in his way.
    bool IsOnDetour() const { return isMoving && detour.left > 0; }
    /// And gets there: a walk that began too slow to lead anywhere has to begin anew.
    bool IsMovingTo(const Engine::Node& node) const { return isMoving && speed > 0 && target == &node; }

protected:
    void OnCreated() override;

private:
    void OnFixedStep() override;
    void Start(float newSpeed, Callback newCallBack, Engine::Node* newFacing);
    void Step();
    void Turn(Engine::Vector3 goal);
    bool IsHeld() const;
    void Walk();
    Engine::Vector3 FindWay(Engine::Vector3 straight);
    void NoticeObstacle(float walked);
    void Fall();
    /// The target's, which may have gone: its last place then.
    Engine::Vector3 GetTargetPosition();
    void SetSpeed(float value);

    TavGamePlay::Actor* actor = nullptr; // none before InitData()
    Engine::CharacterController* controller = nullptr;
    Engine::Ref<Engine::Animator> animator;
    Callback callBack;
    Engine::Ref<Engine::Node> target;
    Engine::Ref<Engine::Node> facing;
    Engine::Vector3 targetPosition;
    Engine::Vector3 velocity;
    Engine::Vector3 aside{0};
    int story = 0; // that has sent him
    float speed = 4;
    float moveTime = 0;    // since the walk began
    float stepTime = 0;    // 0 before the first physics step
    bool hasStood = false; // on ground, after the last step of a walk
    /// Round what stands in the way: aside for a while, and longer to the other side when that was no help.
    struct Detour
    {
        float left = 0; // seconds of it
        float length = 0.5f;
        float blocked = 0;
        float side = 1;
    } detour;
    bool canMove = false; // by the hero's record
    bool isMoving = false;
    bool isRunStopping = false; // in battles between players the run animation goes on a little
};

} // namespace AILocomotion
