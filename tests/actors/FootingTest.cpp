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
            shin.SetLocalPosition({0, -0.5f, 0.02f});
            footing.shins.emplace_back(&shin);
            footing.soles.push_back({0, -0.5f, 0});
        }
    }

    Vector3 GetFoot(size_t i) const
    {
        const auto& footing = *body.Get<AILocomotion::Footing>();
        return footing.shins[i]->ToWorld(footing.soles[i]);
    }

    /// As its clip would have it, before the frame is drawn.
    void TakePose()
    {
        for (const auto& shin : body.Get<AILocomotion::Footing>()->shins)
        {
            shin->SetLocalRotation({1, 0, 0, 0});
            shin->GetParent()->SetLocalRotation({1, 0, 0, 0});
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
            EXPECT_LT(isDown ? std::abs(foot.z - before[i].z) / 0.02f : 0, 0.5f) << "frame " << frame;
            EXPECT_LT(std::abs(foot.z - body.GetPosition().z), 0.7f);
            steps += foot.y >= 0.03f && before[i].y < 0.03f;
            before[i] = foot;
        }
    }
    EXPECT_GT(steps, 4);
}

} // namespace FootingTest
