#include "engine/animation/PositionTween.h"
#include "tests/support/SteppedWorld.h"

using namespace Engine;

namespace
{

class TweenTest : public Testing::SteppedWorld
{
};

struct Counter : Component
{
    int count = 0;
    void Add() { ++count; }
};

TEST_F(TweenTest, MovesAfterItsDelayAndTellsOnceWhenItArrives)
{
    Node& node = Node::Create("bar");
    Counter& counter = node.Add<Counter>();
    auto& tween = PositionTween::Begin(node, 0.1f, Vector3(10, 0, 0));
    tween.delay = 0.04f;
    tween.AddOnFinished<&Counter::Add>(counter);
    Step(2);
    EXPECT_NEAR(node.GetLocalPosition().x, 0, 1e-4f);
    Step(3);
    EXPECT_NEAR(node.GetLocalPosition().x, 6, 1e-3f);
    Step(10);
    EXPECT_FLOAT_EQ(node.GetLocalPosition().x, 10);
    EXPECT_EQ(counter.count, 1);
    EXPECT_FALSE(tween.IsEnabled());

    // Begun again, it goes on from there, without the earlier listeners.
    PositionTween::Begin(node, 0, Vector3(3, 0, 0));
    EXPECT_FLOAT_EQ(node.GetLocalPosition().x, 3);
    EXPECT_EQ(counter.count, 1);
}

TEST_F(TweenTest, OnlyScaledOnesStandStillWhileTheGameIsPaused)
{
    Node& fade = Node::Create("menu");
    Node& dash = Node::Create("hero");
    PositionTween::Begin(fade, 1, Vector3(1, 0, 0));
    PositionTween::Begin(dash, 1, Vector3(1, 0, 0)).isScaled = true;
    Time::SetScale(0);
    Step(25);
    EXPECT_NEAR(fade.GetLocalPosition().x, 0.5f, 1e-3f);
    EXPECT_FLOAT_EQ(dash.GetLocalPosition().x, 0);
    Time::SetScale(2);
    Step(25);
    EXPECT_NEAR(dash.GetLocalPosition().x, 1, 1e-3f);
}

TEST_F(TweenTest, StartsAgainWhenItsNodeIsSwitchedOnIfItShould)
{
    Node& effect = Node::Create("effect", nullptr, false);
    auto& tween = effect.Add<PositionTween>();
    tween.to = Vector3(1, 0, 0);
    tween.duration = 0.1f;
    tween.restartsWhenOn = true;
    for (int round = 0; round < 2; ++round)
    {
        effect.SetActive(true);
        EXPECT_FLOAT_EQ(effect.GetLocalPosition().x, 0);
        Step(10);
        EXPECT_FLOAT_EQ(effect.GetLocalPosition().x, 1);
        effect.SetActive(false);
    }
}

} // namespace
