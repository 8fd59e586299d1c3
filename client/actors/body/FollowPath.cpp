/*
 * Walks a chain of way points leg by leg: OnFrame tests whether the fighter is within 0.1 of the
 * current one and, if so, starts the next leg. The points come from the battle field, looked up by
 * side, path and position, or from plotPoints, and a plotPoints that isn't empty selects the
 * second way. SetMovePaths or SetPlotMove must come before the first leg, since they set the index
 * and count on which both ways rely.
 */
#include "client/actors/body/FollowPath.h"
#include "client/actors/Actor.h"
#include "client/actors/body/ActorMovement.h"
#include "client/base/GroundPlane.h"
#include "client/base/Services.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattlePhase.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace AILocomotion
{

using Client::Services;

void FollowPath::SetMovePaths(int newPathIndex, int wayPointIndex, int newPosIndex)
{
    pathIndex = newPathIndex;
    posIndex = newPosIndex;
    currentIndex = wayPointIndex;
    plotPoints.clear();
    wayPointCount = TavGamePlay::BattleField::Of(actor->GetBattle()).GetWayPointCount(actor->Side, pathIndex);
}

void FollowPath::MoveToTarget(Engine::Node& target, float newSpeed, Movable::Callback newCallBack)
{
    // Read before currentIndex goes up: with 3 points, the leg to index 1 would otherwise already
    // count as the last.
    const bool isLast = IsLastLeg();
    Start(target, newSpeed, std::move(newCallBack));
    const auto ended = [this] { OnPathEnd(); };
    ++currentIndex;
    if (currentIndex < wayPointCount)
    {
        next = TavGamePlay::BattleField::Of(actor->GetBattle())
                   .GetPlace(actor->Side, pathIndex, currentIndex, posIndex);
        if (next)
        {
            actor->FormationSequence = next->GetTag();
        }
    }
    // Only the last leg reports its end. The earlier ones are noticed by OnFrame through the
    // distance.
    movement->Move(target, speed, isLast ? Movable::Callback(ended) : nullptr);
}

void FollowPath::Start(Engine::Node& wayPoint, float newSpeed, Movable::Callback newCallBack)
{
    isMoving = true;
    current = &wayPoint;
    speed = newSpeed;
    callBack = std::move(newCallBack);
}

void FollowPath::StopMove()
{
    isMoving = false;
    movement->StopMove(true);
}

void FollowPath::SetPlotMove(std::vector<Engine::Ref<Engine::Node>> wayPoints)
{
    plotPoints = std::move(wayPoints);
    currentIndex = 0;
    wayPointCount = static_cast<int>(plotPoints.size());
}

void FollowPath::PlotMoveToTarget(float newSpeed, Movable::Callback newCallBack)
{
    if (currentIndex >= wayPointCount || !plotPoints[static_cast<size_t>(currentIndex)])
    {
        return;
    }
    Engine::Node& wayPoint = *plotPoints[static_cast<size_t>(currentIndex)];
    const bool isLast = IsLastLeg();
    Start(wayPoint, newSpeed, std::move(newCallBack));
    ++currentIndex;
    // A story's walk hands over the caller's callback itself, so its end goes past OnPathEnd and
    // its turn.
    movement->Move(wayPoint, speed, isLast ? callBack : nullptr);
}

void FollowPath::OnFrame()
{
    // On the last leg currentIndex already equals wayPointCount, so nothing is started after it.
    if (!isMoving || currentIndex >= wayPointCount || !IsReachedCurrentWayPoint())
    {
        return;
    }
    if (!plotPoints.empty())
    {
        PlotMoveToTarget(speed, callBack);
    }
    else if (actor->GetState() == TavGamePlay::Actor::States::Patrolling && next)
    {
        MoveToTarget(*next, speed, callBack);
    }
}

bool FollowPath::IsReachedCurrentWayPoint() const
{
    return current &&
           Client::GroundPlane::DistanceForXZ(current->GetPosition(), GetNode().GetPosition()) <= 0.1f;
}

void FollowPath::OnPathEnd()
{
    const auto& battle = actor->GetBattle();
    // Without a running phase the end is dropped altogether: no turn, and no callback.
    if (TavGamePlay::BattlePhase::Of(battle).GetState() == TavGamePlay::BattleStates::None)
    {
        return;
    }
    constexpr int ownPoint = -1;
    if (const auto* last = TavGamePlay::BattleField::Of(battle).GetPlace(actor->Side, pathIndex,
                                                                         wayPointCount - 1, ownPoint))
    {
        GetNode().SetRotation(last->GetRotation());
    }
    // Called through a copy, because the callback may start another walk, and Start would replace
    // callBack while it runs.
    if (const Movable::Callback ended = callBack)
    {
        ended();
    }
}

} // namespace AILocomotion

DESCRIBE(AILocomotion::FollowPath, AILocomotion::MovableBehaviour) {}
