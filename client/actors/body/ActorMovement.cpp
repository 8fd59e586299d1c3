/*
 * Moves a fighter by fixed steps towards a point or a node and runs a callback when he arrives.
 * Move sets the goal and hands over to Start, which takes the first step at once; after that
 * OnFixedStep drives Step, which holds him, walks him or lets him fall. Walk picks a direction
 * with FindWay, moves the controller and reports the distance gained to NoticeObstacle, which
 * begins the detours that FindWay then follows. InitData has to run first, since without an actor
 * no step is taken.
 */
#include "client/actors/body/ActorMovement.h"
#include "client/actors/Actor.h"
#include "client/base/GroundPlane.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Ground.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/physics/CharacterController.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace AILocomotion
{

using Client::GroundPlane;
using Engine::Vector3;

namespace
{

constexpr float TurnSmoothing = 10;
constexpr float Gravity = 10;
constexpr float ShortestRun = 0.2f; // seconds for which the run animation is shown between players

} // namespace

void ActorMovement::OnCreated()
{
    controller = Get<Engine::CharacterController>();
}

void ActorMovement::InitData()
{
    actor = Get<TavGamePlay::Actor>();
    animator = actor->ActorAnimator();
    canMove = actor->Hero && actor->Hero->CharacterItem->CanMove;
}

void ActorMovement::Move(Engine::Node& newTarget, float newSpeed, Callback newCallBack,
                         Engine::Node* newFacing)
{
    // A repeated order to the same node keeps the detour; otherwise a caller that renews its order
    // often would send him straight back into the obstacle.
    detour = target == &newTarget ? detour : Detour(); // another way has other obstacles
    target = &newTarget;
    targetPosition = newTarget.GetPosition();
    Start(newSpeed, std::move(newCallBack), newFacing);
}

void ActorMovement::Move(Vector3 newTarget, float newSpeed, Callback newCallBack, Engine::Node* newFacing)
{
    detour = {};
    target = nullptr;
    targetPosition = newTarget;
    Start(newSpeed, std::move(newCallBack), newFacing);
}

void ActorMovement::Start(float newSpeed, Callback newCallBack, Engine::Node* newFacing)
{
    isMoving = true;
    isRunStopping = false;
    // Whoever wants KeepAside to count has to call it after Move, as it is cleared here.
    aside = Vector3(0);
    speed = std::max(newSpeed, 0.0f); // who is slowed below 0 stands
    moveTime = 0;
    callBack = std::move(newCallBack);
    facing = newFacing;
    // Who already stands at the goal arrives in this very step, so the callback can run before
    // Move returns.
    Step();
}

void ActorMovement::OnFixedStep()
{
    if (actor == nullptr)
    {
        return;
    }
    stepTime = Engine::Time::FixedDelta;
    Step();
    if (isRunStopping && Client::BattleTerms::Of(actor->GetBattle()).IsBetweenPlayers())
    {
        // Walk has counted moveTime as well: after a walk of 0.05 s the legs run for about 0.15 s
        // more, while after one longer than 0.2 s they stop at the first check.
        moveTime += stepTime;
        if (moveTime >= ShortestRun)
        {
            isRunStopping = false;
            SetSpeed(0);
        }
    }
}

void ActorMovement::Step()
{
    if (actor == nullptr || controller == nullptr)
    {
        return;
    }
    if (canMove && isMoving && IsHeld())
    {
        // Only the animation stops. The goal, the callback and isMoving stay, so he walks on by
        // himself when the hold ends.
        SetSpeed(0);
    }
    else if (canMove && isMoving)
    {
        Walk();
    }
    else if (isMoving || actor->Side != Client::BattleSide::Player)
    {
        // Reached by those who cannot walk but were told to, and by standing fighters of the other
        // sides. A standing fighter of the player's is not pulled down here.
        Fall();
    }
}

/// On the way to a fight nobody takes a step while somebody speaks, but for those whom the story sends.
bool ActorMovement::IsHeld() const
{
    if (actor->GetState() != TavGamePlay::Actor::States::Patrolling)
    {
        return false;
    }
    const int told = TavGamePlay::BattlePhase::Of(actor->GetBattle()).GetStory();
    return told != 0 && told != story;
}

void ActorMovement::Walk()
{
    const Vector3 goal = GetTargetPosition();
    Engine::Node& node = GetNode();
    const Vector3 place = node.GetPosition();
    const Vector3 way = FindWay({goal.x - place.x, 0, goal.z - place.z});
    Turn(detour.left > 0 ? place + way : goal);
    SetSpeed(speed > 0 ? 1 : 0);
    moveTime += stepTime;
    const float length = glm::length(way);
    // Scaled to the speed whatever the length of the way, so stepping aside bends his path but
    // makes him no faster.
    velocity = length > 0 ? way / length * speed : Vector3(0);
    // When this step would reach or pass the goal he is put exactly on it, at his own height. At
    // speed 5.5 and steps of 0.02 s that is within 0.11. The return matters: the callback may have
    // begun another walk.
    if (speed * stepTime >= GroundPlane::DistanceForXZ(place, goal))
    {
        node.SetPosition({goal.x, place.y, goal.z});
        StopMove(true);
        return;
    }
    // A steady 5 downwards, set anew each step, keeps him on falling ground without gathering pace
    // as Fall does.
    velocity.y = -0.5f * Gravity;
    controller->Move(velocity * stepTime);
    const Vector3 next = node.GetPosition();
    if (hasStood && next.y < place.y - 1e-4f && !TavGamePlay::FindGround(next))
    {
        // Being put back counts as no distance walked, so an edge sets off a detour just as a wall
        // does.
        node.SetPosition(place); // the field ends here, and he would slide over its edge
    }
    else
    {
        hasStood = controller->IsGrounded();
    }
    const Vector3 walked = node.GetPosition() - place;
    NoticeObstacle(glm::length(Vector3(walked.x, 0, walked.z)));
    if (GroundPlane::DistanceForXZ(node.GetPosition(), goal) <= 0)
    {
        StopMove(true);
    }
}

Vector3 ActorMovement::FindWay(Vector3 straight)
{
    // Taken and cleared in one go: it serves one step, and is dropped on a detour.
    const Vector3 by = std::exchange(aside, Vector3(0));
    if (detour.left <= 0)
    {
        return by == Vector3(0) ? straight : Engine::Normalized(straight) + by;
    }
    detour.left -= stepTime;
    // At right angles to the goal: for a goal straight along z, side 1 leads to +x and side -1 to
    // -x.
    return Vector3(straight.z, 0, -straight.x) * detour.side;
}

// A step that gains less than 0.3 of its due distance counts as blocked, and 0.3 s of these in a
// row begin a detour. If he stays stuck, the detours last 0.5, 1, 2, 4 and then 8 s, each to the
// other side. Free walking on the straight way shortens the next one again, second for second,
// down to 0.5. At speed 0 nothing is due, so he is never taken for blocked.
void ActorMovement::NoticeObstacle(float walked)
{
    constexpr float patience = 0.3f;
    constexpr float shortest = 0.5f;
    constexpr float longest = 8;
    if (walked >= 0.3f * speed * stepTime)
    {
        detour.blocked = 0;
        detour.length = detour.left > 0 ? detour.length : std::max(detour.length - stepTime, shortest);
        return;
    }
    detour.blocked += stepTime;
    if (detour.blocked >= patience)
    {
        detour = {
            .left = detour.length, .length = std::min(2 * detour.length, longest), .side = -detour.side};
    }
}

void ActorMovement::Turn(Vector3 goal)
{
    const Vector3 place = GetNode().GetPosition();
    const Vector3 way = (facing ? facing->GetPosition() : goal) - place;
    const Vector3 flat{way.x, 0, way.z};
    // On the very spot there is no direction to look in, so he keeps his rotation.
    if (glm::length(flat) > 0)
    {
        const Engine::Quaternion wanted = GroundPlane::LookRotationForXZ(flat, Vector3(0));
        GetNode().SetRotation(Engine::Lerp(GetNode().GetRotation(), wanted, TurnSmoothing * stepTime));
    }
}

void ActorMovement::Fall()
{
    if (!controller->IsGrounded())
    {
        velocity.y -= Gravity;
        controller->Move(velocity * stepTime);
    }
}

void ActorMovement::StopMove(bool isNeedCallBack)
{
    // Who cannot walk never arrives either: his callback is not run.
    if (!canMove)
    {
        return;
    }
    isMoving = false;
    isRunStopping = true;
    velocity = Vector3(0);
    if (!Client::BattleTerms::Of(actor->GetBattle()).IsBetweenPlayers())
    {
        SetSpeed(0);
    }
    if (isNeedCallBack && callBack)
    {
        // Copied because a Move inside it replaces callBack, which would destroy the function
        // while it runs.
        const Callback running = callBack; // it may start the next walk
        running();
    }
}

Vector3 ActorMovement::GetTargetPosition()
{
    if (target)
    {
        // Stored each time, so that the last known place remains when the node is gone.
        targetPosition = target->GetPosition();
    }
    return targetPosition;
}

void ActorMovement::SetSpeed(float value)
{
    if (animator)
    {
        animator->SetFloat("Speed", value);
    }
}

} // namespace AILocomotion

DESCRIBE(AILocomotion::ActorMovement, Engine::Component) {}
