/*
 * Turns a node about its vertical axis while a skill lasts. Begin takes speed and direction from
 * the skill's record, Advance adds one step of yaw and of time, and IsOver only compares that time
 * with the record's duration; ending the turn is left to the caller.
 */
#include "client/actors/body/SkillTurn.h"
#include "client/base/GroundPlane.h"
#include "client/base/Numbers.h"
#include "client/records/SkillItem.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Client::RotationTypes;

void SkillTurn::Begin(const Client::SkillItem& skill)
{
    isOn = true;
    time = 0;
    speed = skill.RotateSpeed;
    switch (skill.RotateType)
    {
    case RotationTypes::Clockwise:
        direction = 1;
        break;
    case RotationTypes::Anticlockwise:
        direction = -1;
        break;
    case RotationTypes::RandomRotate:
        direction = Client::Numbers::RandomPOM1();
        break;
    // FollowTarget needs no direction, as Advance finds the side anew in each step.
    default:
        break;
    }
}

bool SkillTurn::IsOver(const Client::SkillItem& skill) const
{
    return time >= skill.RotateDuration;
}

void SkillTurn::Advance(Engine::Node& node, const Client::SkillItem& skill, Engine::Vector3 target)
{
    constexpr float looksThere = 0.1f;
    constexpr float slowest = 0.5f; // that still reaches the last degrees
    float yaw = node.GetEuler().y;
    if (skill.RotateType == RotationTypes::FollowTarget)
    {
        const Engine::Vector3 own = node.GetPosition();
        // The sign tells on which side the target lies; a small value means that he nearly faces
        // it.
        const float side = GroundPlane::CrossForXZ(node.GetForward(), target - own).y;
        if (std::abs(side) > looksThere)
        {
            yaw += side > 0 ? speed : -speed;
        }
        else if (speed >= slowest)
        {
            yaw = Engine::ToEuler(GroundPlane::LookRotationForXZ(target, own)).y;
        }
    }
    else
    {
        yaw += speed * direction;
    }
    time += Engine::Time::FixedDelta;
    // Pitch and roll are set to 0, so he stays upright.
    node.SetEuler({0, yaw, 0});
}

} // namespace TavGamePlay
