/*
 * Turns a node by a skill's settings and compares its yaw with a table: plain rotation keeps its
 * direction whatever the target, while following takes the shorter way and stops once the node
 * faces the target.
 */
#include "client/actors/body/SkillTurn.h"
#include "client/records/SkillItem.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using Client::RotationTypes;
using Engine::Vector3;

class SkillTurns : public Testing::SteppedWorld
{
};

TEST_F(SkillTurns, GoRoundOrAfterTheirTarget)
{
    // Five degrees a call make 50 in ten calls. Thirty would make 150, but a target at +x lies at
    // 90.
    const struct
    {
        RotationTypes type;
        Vector3 target;
        int steps;
        float yaw;
    } cases[]{
        {RotationTypes::Clockwise, {0, 0, 9}, 10, 50},
        {RotationTypes::Anticlockwise, {0, 0, 9}, 10, -50},
        {RotationTypes::FollowTarget, {9, 0, 0}, 10, 50},
        {RotationTypes::FollowTarget, {-9, 0, 0}, 10, -50},
        {RotationTypes::FollowTarget, {9, 0, 0}, 30, 90}, // and no further
        {RotationTypes::FollowTarget, {-5, 0, 5}, 30, -45},
    };
    for (const auto& [type, target, steps, yaw] : cases)
    {
        Engine::Node& node = Engine::Node::Create("caster");
        Client::SkillItem skill;
        skill.RotateType = type;
        skill.RotateSpeed = 5;
        skill.RotateDuration = 0.5f;
        TavGamePlay::SkillTurn turn;
        turn.Begin(skill);
        for (int i = 0; i < steps; ++i)
        {
            turn.Advance(node, skill, target);
        }
        // Brings a yaw of 310 back to -50, as the table has it.
        const float turned = std::remainder(node.GetEuler().y, 360.0f);
        EXPECT_NEAR(turned, yaw, 0.1f) << static_cast<int>(type) << " after " << steps;
        // Half a second lasts 25 frames of 0.02 s.
        EXPECT_EQ(turn.IsOver(skill), steps > 25);
        node.Destroy();
    }
}

} // namespace
