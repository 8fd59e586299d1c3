/*
 * Flies to a point MoveDistance ahead and sends the skill's row to the current target at
 * intervals. StartFlight sets the goal and the time for it, and OnFrame ends the use by that
 * clock, not by arrival. ChangeBulletTarget swaps the target, or runs the clock out when nobody is
 * named.
 */
#include "client/skills/warheads/WarHeadBaseOnDistance.h"
#include "client/actors/Actor.h"
#include "client/base/GroundPlane.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/skills/warheads/GuidanceSystem.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Engine::Vector3;

namespace
{

constexpr float Interval = 0.1f;

} // namespace

void WarHeadBaseOnDistance::Launch()
{
    // Cleared before the base call, which may run StartFlight at once and set it again.
    isLaunched = false;
    if (settings->TowardTarget && settings->GetShot().target)
    {
        // Taken from the shot, since `aim` is filled only in the base Launch.
        TurnTo(settings->GetShot().target->GetNode().GetPosition());
    }
    WarHead::Launch();
}

void WarHeadBaseOnDistance::StartFlight()
{
    const Vector3 own = GetNode().GetPosition();
    const bool isPlaced = skill && skill->Item->NeedFixedBulletPos;
    const Vector3 goal = aim.actor ? aim.actor->GetNode().GetPosition() : aim.lastPlace;
    const Engine::Quaternion direction =
        isPlaced ? GetNode().GetRotation() : Client::GroundPlane::LookRotationForXZ(goal, own);
    // Must stand before the base StartFlight, which flies there unless the shot is homing.
    fixedPlace = own + direction * Vector3(0, 0, 1) * settings->MoveDistance;
    // 10 metres at Speed 5 give 2 seconds; 0 ends it in the next frame.
    totalTime = guidance != nullptr ? guidance->GetDuration(settings->MoveDistance) : 0;
    timer = 0;
    moveTime = 0;
    isLaunched = true;
    WarHead::StartFlight();
}

void WarHeadBaseOnDistance::OnFrame()
{
    if (IsEnded())
    {
        return;
    }
    if (!isLaunched)
    {
        if (settings->FollowTargetBeforeLanuch && aim.actor)
        {
            TurnTo(aim.actor->GetNode().GetPosition());
        }
        return;
    }
    timer += Engine::Time::Delta();
    if (timer >= Interval)
    {
        // Starts from 0 and drops the excess: frames of 0.04 seconds send every 0.12.
        timer = 0;
        Send(aim.actor.Get());
    }
    moveTime += Engine::Time::Delta();
    if (moveTime >= totalTime)
    {
        End();
    }
}

void WarHeadBaseOnDistance::ChangeBulletTarget(const std::vector<int>& actorIds)
{
    if (actorIds.empty())
    {
        moveTime = totalTime;
    }
    else
    {
        aim.actor = FindActor(actorIds[0]);
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnDistance, TavGamePlay::WarHead) {}
