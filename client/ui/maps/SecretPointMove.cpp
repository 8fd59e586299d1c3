/*
 * Walks its node along the points that wayIndex names. OnFrame turns a StartMove request into a
 * routine when no walk is on, and the routine moves from point to point, waiting for each tween.
 * The flag isMove keeps walks from overlapping and is cleared at the end or on disabling.
 */
#include "client/ui/maps/SecretPointMove.h"
#include "client/base/lmDebug.h"
#include "client/ui/maps/SecretMapPoints.h"
#include "engine/animation/PositionTween.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Client
{

void SecretPointMove::OnFrame()
{
    if (StartMove && !isMove)
    {
        StartMove = false;
        // Set before the routine starts, since Walk clears it at its end and an empty wayIndex has
        // no wait before that.
        isMove = true;
        StartRoutine(Walk());
    }
}

/// The walk ends with it, and the next one must be free to begin.
void SecretPointMove::OnDisabled()
{
    isMove = false;
}

Engine::Routine SecretPointMove::Walk()
{
    for (size_t i = 0; i < wayIndex.size(); ++i)
    {
        const int point = wayIndex[i];
        // Looked up anew for each step, because the link or the list may change during the wait.
        const size_t count = PointManager ? PointManager->PointList.size() : 0;
        if (point < 0 || static_cast<size_t>(point) >= count ||
            !PointManager->PointList[static_cast<size_t>(point)])
        {
            lmDebug::LogError(Engine::Concat("地图上不包含此节点Id", point));
            // Leaves only the loop, so isMove is still cleared and another walk can begin.
            break;
        }
        const Engine::Vector3 target =
            PointManager->PointList[static_cast<size_t>(point)]->GetNode().GetLocalPosition();
        const Engine::Vector3 way = target - GetNode().GetLocalPosition();
        // 3000 units at Speed 1000 take 3 seconds; a Speed of 0 or less gives 0 instead of a
        // division by zero.
        const float duration = Speed > 0 ? std::hypot(way.x, way.y) / Speed : 0;
        Engine::PositionTween::Begin(GetNode(), duration, target).isScaled = true; // as the wait below is
        co_await Engine::WaitSeconds(duration);
    }
    isMove = false;
}

} // namespace Client

DESCRIBE(Client::SecretPointMove, Engine::Component)
{
    Field("PointManager", &Self::PointManager);
    Field("StartMove", &Self::StartMove);
    Field("Speed", &Self::Speed);
    Field("StartPointId", &Self::StartPointId);
    Field("EndPointId", &Self::EndPointId);
    Field("wayIndex", &Self::wayIndex);
}
