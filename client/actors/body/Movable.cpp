/*
 * Finds a fighter's walking behaviour by its ID and passes walks and stops on to it; the default
 * behaviour hands them to ActorMovement. SimpleMove goes past both and sets the node itself.
 * InitData must run first, as the list of behaviours is empty and the animator unset until then,
 * and an ID without a behaviour does nothing.
 */
#include "client/actors/body/Movable.h"
#include "client/actors/Actor.h"
#include "client/actors/body/ActorMovement.h"
#include "client/base/GroundPlane.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace AILocomotion
{

void Movable::InitData()
{
    animator = Get<TavGamePlay::Actor>()->ActorAnimator();
    behaviours = GetNode().GetAll<MovableBehaviour>();
}

MovableBehaviour* Movable::GetBehaviour(MovableBehaviourID id) const
{
    const auto found = std::find_if(behaviours.begin(), behaviours.end(),
                                    [id](auto* one) { return one->BehaviourID == id; });
    return found != behaviours.end() ? *found : nullptr;
}

void Movable::Move(MovableBehaviourID id, Engine::Node& target, float speed, Callback callBack)
{
    if (MovableBehaviour* behaviour = GetBehaviour(id))
    {
        behaviour->MoveToTarget(target, speed, std::move(callBack));
    }
}

void Movable::StopMove(MovableBehaviourID id)
{
    isRunning = false;
    if (MovableBehaviour* behaviour = GetBehaviour(id))
    {
        behaviour->StopMove();
    }
}

void Movable::SimpleMove(Engine::Vector3 target)
{
    Engine::Node& node = GetNode();
    // Taken before the node is moved: afterwards it stands on the target, and there is no
    // direction left to look in.
    const auto wanted = Client::GroundPlane::LookRotationForXZ(target, node.GetPosition());
    // The animator is told only on the first step of a run. StopMove and StopSimpleMove clear the
    // flag, so the next step tells it again.
    if (!std::exchange(isRunning, true) && animator)
    {
        animator->SetFloat("Speed", 1);
    }
    node.SetPosition(target);
    // Covers a share of the remaining turn, so it slows towards the end: with a step of 0.02
    // seconds it is a fifth each time.
    node.SetRotation(Engine::Lerp(node.GetRotation(), wanted, 10 * Engine::Time::FixedDelta));
}

void Movable::StopSimpleMove()
{
    isRunning = false;
    if (animator)
    {
        animator->SetFloat("Speed", 0);
    }
}

void MovableBehaviour::OnCreated()
{
    actor = Get<TavGamePlay::Actor>();
    movement = Get<ActorMovement>();
}

void MovableBehaviour::MoveToTarget(Engine::Node& target, float speed, Movable::Callback callBack)
{
    movement->Move(target, speed, std::move(callBack));
}

void MovableBehaviour::StopMove()
{
    movement->StopMove(true);
}

} // namespace AILocomotion

DESCRIBE(AILocomotion::Movable, Engine::Component) {}
DESCRIBE(AILocomotion::MovableBehaviour, Engine::Component) {}
DESCRIBE(AILocomotion::Arrival, AILocomotion::MovableBehaviour) {}
