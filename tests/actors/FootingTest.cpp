/*
 * Checks that feet stay planted while their body is moved, and that knees keep the side they bend
 * to. The fixture builds two legs from bare nodes and hands them to the Footing; each frame a test
 * sets the pose, moves the body, steps the world and then measures where the soles have come to
 * lie.
 */
#include "client/actors/body/Footing.h"
#include "engine/physics/CharacterController.h"
#include "engine/scene/Node.h"
#include "tests/support/DrawnWorld.h"

namespace FootingTest
{

using namespace Engine;

/// A body without clips: its legs hang straight down, a metre long, whatever it does.
class StandingFeet : public Testing::DrawnWorld
{
protected:
    StandingFeet()
    {
        body.Add<CharacterController>();
        auto& footing = body.Add<AILocomotion::Footing>();
        for (const float side : {-0.15f, 0.15f})
        {
            Node& thigh = Node::Create("thigh", &body);
            thigh.SetLocalPosition({side, 1, 0});
            Node& shin = Node::Create("shin", &thigh);
            // The knee lies a little before the hip, so a leg isn't quite straight even without a
            // bend.
            shin.SetLocalPosition({0, -0.5f, 0.02f});
            footing.shins.emplace_back(&shin);
            // The sole is given in the shin's space, half a metre below the knee.
            footing.soles.push_back({0, -0.5f, 0});
        }
    }

    Vector3 GetFoot(size_t i) const
    {
        const auto& footing = *body.Get<AILocomotion::Footing>();
        return footing.shins[i]->ToWorld(footing.soles[i]);
    }

    /// As its clip would have it, before the frame is drawn: with its knees bent by so many degrees.
    void TakePose(float bend = 0)
    {
        for (const auto& shin : body.Get<AILocomotion::Footing>()->shins)
        {
            shin->SetLocalRotation(AngleAxis(bend, {1, 0, 0}));
            // The thigh turns back by half the bend, which keeps the foot roughly below the hip:
            // 30 degrees at the knee, -15 at the hip.
            shin->GetParent()->SetLocalRotation(AngleAxis(-bend / 2, {1, 0, 0}));
        }
    }

    Node& body = Node::Create("body");
};

TEST_F(StandingFeet, DontSlideUnderABodyThatIsPushed)
{
    constexpr float Speed = 4; // metres a second
    Step();
    std::array<Vector3, 2> before{GetFoot(0), GetFoot(1)};
    int steps = 0;
    for (int frame = 0; frame < 100; ++frame)
    {
        TakePose();
        body.SetPosition(body.GetPosition() + Vector3(0, 0, Speed * 0.02f));
        Step();
        for (size_t i = 0; i < before.size(); ++i)
        {
            const Vector3 foot = GetFoot(i);
            const bool isDown = foot.y < 0.03f && before[i].y < 0.03f;
            // Only a foot that was down in both frames is judged. It may drift at half a metre a
            // second at most, while the body moves at 4.
            EXPECT_LT(isDown ? std::abs(foot.z - before[i].z) / 0.02f : 0, 0.5f) << "frame " << frame;
            EXPECT_LT(std::abs(foot.z - body.GetPosition().z), 0.7f);
            // Counts the moments at which a foot leaves the ground.
            steps += foot.y >= 0.03f && before[i].y < 0.03f;
            before[i] = foot;
        }
    }
    // The body covers 8 metres and no foot may be further than 0.7 from it, so they have to step;
    // feet that merely hover would pass the checks above.
    EXPECT_GT(steps, 4);
}

TEST_F(StandingFeet, BendTheirKneesToTheSideWhereTheyWere)
{
    for (const float bend : {30.0f, -30.0f}) // some creatures' bend backwards
    {
        for (int frame = 0; frame < 50; ++frame)
        {
            TakePose(bend);
            body.SetPosition(body.GetPosition() + Vector3(0, 0, 0.04f));
            Step();
            for (size_t i = 0; i < 2; ++i)
            {
                const Node& shin = *body.Get<AILocomotion::Footing>()->shins[i];
                const Node& thigh = *shin.GetParent();
                const Vector3 upper = shin.GetPosition() - thigh.GetPosition();
                const Vector3 lower = GetFoot(i) - shin.GetPosition();
                // The cross product of the leg's two halves points to one side or the other of the
                // thigh's right, depending on the knee. Multiplied by the bend, it is positive for
                // both directions as long as the knee isn't turned over.
                EXPECT_GT(glm::dot(glm::cross(upper, lower), thigh.GetRight()) * bend, 0)
                    << "frame " << frame;
            }
        }
    }
}

} // namespace FootingTest
