/*
 * Checks that a node moved in fixed steps of 0.02 s is drawn evenly between steps at other frame
 * rates, while game code still finds it exactly where the last step put it. Walking moves the node
 * in OnFixedStep, notes the real place in OnFrame and the drawn one in OnLateFrame. The tests
 * compare these two with each other and with the node's place after Step, when the drawn pose has
 * been taken back.
 */
#include "engine/scene/StepMotion.h"
#include "engine/core/Text.h"
#include "tests/support/SteppedWorld.h"

using namespace Engine;

namespace
{

constexpr float Stride = 0.1f; // a fixed step

/// Walks in steps; notes where the frame finds it, and where it is seen.
class Walking : public Component
{
public:
    // Runs inside the fixed step, after the walk, so what it does to the node counts as part of
    // that step.
    std::function<void()> onStep;
    std::vector<float> places;
    std::vector<float> seen;
    float turn = 5; // a step, in degrees
    float turnSeen = 0;

private:
    void OnFixedStep() override
    {
        // The move has to follow the world's axes: the node turns with each step, yet z must grow
        // by a full Stride.
        GetNode().Translate({0, 0, Stride}, false);
        GetNode().SetEuler({0, GetNode().GetEuler().y + turn, 0});
        if (onStep)
        {
            onStep();
        }
    }
    void OnFrame() override { places.push_back(GetNode().GetPosition().z); }
    void OnLateFrame() override
    {
        seen.push_back(GetNode().GetPosition().z);
        turnSeen = GetNode().GetEuler().y;
    }
};

class StepMotionTest : public Testing::SteppedWorld
{
protected:
    StepMotionTest() : node(&Node::Create("walker")), walking(&node->Add<Walking>()) {}

    Node* node;
    Walking* walking;
};

TEST_F(StepMotionTest, WhatWalksInStepsIsSeenToGoEvenlyAtAnyFrameRate)
{
    for (const float frameTime : {1 / 144.0f, 1 / 60.0f, 1 / 50.0f, 1 / 30.0f})
    {
        // These frames let the motion settle at the new rate before anything is measured.
        Step(20, frameTime);
        walking->seen.clear();
        walking->places.clear();
        Step(100, frameTime);
        for (size_t i = 1; i < walking->seen.size(); ++i)
        {
            const float way = walking->seen[i] - walking->seen[i - 1];
            // At 1/144 s a frame covers about 0.35 of a step, so the picture should advance by
            // about 0.035.
            ASSERT_NEAR(way, Stride * frameTime / 0.02f, 0.001f) << frameTime << ", frame " << i;
            // The game itself finds it on a step's end, behind which the picture never is by more than one.
            const float place = walking->places[i];
            ASSERT_NEAR(place / Stride, std::round(place / Stride), 0.01f);
            ASSERT_GE(place + 0.001f, walking->seen[i]);
            ASSERT_LE(place - walking->seen[i], Stride + 0.001f);
        }
    }
}

TEST_F(StepMotionTest, FramesThatKeepTimeWithTheStepsSeeWhatIs)
{
    Step(10);
    EXPECT_EQ(walking->seen, walking->places);
}

TEST_F(StepMotionTest, APlaceIsPutBackToTheLastDigit)
{
    Quaternion turn{};
    Vector3 place{};
    walking->onStep = [&]
    {
        turn = node->GetLocalRotation();
        place = node->GetLocalPosition();
    };
    for (int i = 0; i < 50; ++i)
    {
        Step(1, 0.013f);
        // Compared exactly, since a rounding error left by putting the pose back would add up over
        // the frames. Frames of 0.013 s are shorter than a step, so some run none and must still
        // find the pose of an earlier one.
        ASSERT_EQ(node->GetLocalRotation(), turn);
        ASSERT_EQ(node->GetLocalPosition(), place);
    }
}

TEST_F(StepMotionTest, NobodyIsSeenOnTheWayOfAJump)
{
    Step(1, 0.03f); // half a step is left
    // Runs put within a single step and returns how far the picture lags behind the real place.
    // Each 0.02 s frame uses up one step and leaves the half step over again, so the lag is Stride
    // / 2 unless the step counts as a jump.
    const auto jump = [this](const std::function<void()>& put)
    {
        walking->onStep = put;
        Step(1, 0.02f);
        walking->onStep = nullptr;
        return node->GetPosition().z - walking->seen.back();
    };
    EXPECT_NEAR(jump([] {}), Stride / 2, 0.001f);
    EXPECT_EQ(jump([this] { node->Translate({0, 0, 5}, false); }), 0);
    const auto putNear = [this]
    {
        node->Translate({0, 0, 0.5f}, false);
        // Half a unit is too short to be taken for a jump by its length, so it has to be declared.
        StepMotion::Jump(*node);
    };
    EXPECT_EQ(jump(putNear), 0);
    const auto takeFromPool = [this]
    {
        node->SetActive(false);
        node->SetActive(true);
    };
    EXPECT_EQ(jump(takeFromPool), 0);
    // A large turn counts as a jump as well, and then the place is not smoothed either.
    EXPECT_EQ(jump([this] { node->SetEuler({0, node->GetEuler().y + 170, 0}); }), 0);
}

TEST_F(StepMotionTest, WhatLateUpdatesMoveStaysThere)
{
    class Mover : public Component
    {
    public:
        float way = 0;
        float turn = 0;

    private:
        void OnLateFrame() override
        {
            GetNode().Translate({way, 0, 0}, false);
            GetNode().SetEuler({0, GetNode().GetEuler().y + turn, 0});
        }
    };
    auto& mover = node->Add<Mover>();
    // With the walker's own turning off, the angle changes only through Mover; x is Mover's
    // anyway, as the walk runs along z.
    walking->turn = 0;
    // One pair is as large as a jump, the other small enough to pass for smoothing; neither may be
    // lost when the pose is put back. Three frames of the first add 21 to x and 120 degrees.
    for (const auto& [way, turn] : {std::pair(7.0f, 40.0f), {0.005f, 0.5f}})
    {
        mover.way = way;
        mover.turn = turn;
        const float place = node->GetPosition().x;
        const float angle = node->GetEuler().y;
        Step(3, 0.013f);
        EXPECT_NEAR(node->GetPosition().x, place + 3 * way, 1e-5f) << way;
        EXPECT_NEAR(node->GetEuler().y, angle + 3 * turn, 0.01f) << turn;
    }
}

} // namespace
