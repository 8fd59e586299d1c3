#pragma once

#include "client/actors/body/Movable.h"

namespace AILocomotion
{

/// Walks the way points of a battle's path, each at the fighter's own place in the formation, or those of a
/// story's event.
class FollowPath : public MovableBehaviour
{
public:
    FollowPath() : MovableBehaviour(MovableBehaviourID::PathFollowing) {}

    void SetMovePaths(int newPathIndex, int wayPointIndex, int newPosIndex);
    /// One leg; the others follow by themselves, and the callback comes after the last.
    void MoveToTarget(Engine::Node& target, float newSpeed, Movable::Callback newCallBack) override;
    void StopMove() override;

    void SetPlotMove(std::vector<Engine::Ref<Engine::Node>> wayPoints);
    void PlotMoveToTarget(float newSpeed, Movable::Callback newCallBack);

private:
    void OnFrame() override;
    void Start(Engine::Node& wayPoint, float newSpeed, Movable::Callback newCallBack);
    bool IsLastLeg() const { return currentIndex >= wayPointCount - 1; }
    bool IsReachedCurrentWayPoint() const;
    void OnPathEnd();

    bool isMoving = false;
    int pathIndex = 0;
    int posIndex = 0;
    int currentIndex = 0; // the next leg's
    int wayPointCount = 0;
    float speed = 0;
    Movable::Callback callBack;
    Engine::Ref<Engine::Node> current;
    Engine::Ref<Engine::Node> next;
    std::vector<Engine::Ref<Engine::Node>> plotPoints; // none on a battle's path
};

} // namespace AILocomotion
