/*
 * Checks how tweens move a value of a node or its sprite over time: delay, end, easing method,
 * repeat style, time scale and restart. The tests start a tween, let the world step and read the
 * value from the node or sprite, not from the tween. The expected numbers rest on a step of 0.02
 * s, so Step(25) is half a second. Begin fetches a tween that sets out from the present value,
 * while the tests that add a PositionTween themselves set its goal and duration by hand.
 */
#include "engine/animation/PositionTween.h"
#include "engine/animation/RotationTween.h"
#include "engine/animation/ScaleTween.h"
#include "engine/animation/TransformTween.h"
#include "engine/widgets/AlphaTween.h"
#include "engine/widgets/ColorTween.h"
#include "engine/widgets/FillTween.h"
#include "engine/widgets/HeightTween.h"
#include "engine/widgets/Sprite.h"
#include "tests/support/SteppedWorld.h"

using namespace Engine;

namespace
{

class TweenTest : public Testing::SteppedWorld
{
};

// Stands in for any listener. Its count shows how often the tween has told that it arrived.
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
    // Two steps are 0.04 s, just the delay, so the node has not left yet.
    Step(2);
    EXPECT_NEAR(node.GetLocalPosition().x, 0, 1e-4f);
    // Three more steps are 0.06 s of the 0.1 s way: 0.6 of 10 is 6.
    Step(3);
    EXPECT_NEAR(node.GetLocalPosition().x, 6, 1e-3f);
    // Goes well beyond the end, so a tween that kept running would tell its listener more than
    // once.
    Step(10);
    EXPECT_FLOAT_EQ(node.GetLocalPosition().x, 10);
    EXPECT_EQ(counter.count, 1);
    EXPECT_FALSE(tween.IsEnabled());

    // Begun again, it goes on from there, without the earlier listeners.
    PositionTween::Begin(node, 0, Vector3(3, 0, 0));
    // There is no step in between: with a duration of 0, Begin itself puts the node at its goal.
    EXPECT_FLOAT_EQ(node.GetLocalPosition().x, 3);
    EXPECT_EQ(counter.count, 1);
}

TEST_F(TweenTest, EachKindBeginsWhereItsNodeIsAlsoTheNextTime)
{
    Node& node = Node::Create("node");
    auto& sprite = node.Add<Sprite>();
    sprite.SetHeight(100);
    // Gives the fill a way to go. If it started at its first goal of 1, the check halfway would
    // have nothing to measure.
    sprite.SetFillAmount(0);
    // A TransformTween heads for another node rather than a value, so each goal gets a node of its
    // own to stand at.
    const auto follow = [&node](float goal)
    {
        Node& target = Node::Create("goal");
        target.SetPosition({goal, 0, 0});
        TransformTween::Begin(node, 1, target);
    };
    struct Case
    {
        const char* name;
        std::function<void(float)> begin;
        std::function<float()> read;
        float first, second;
    };
    const Case cases[]{{"position",
                        [&](float to) {
                            PositionTween::Begin(node, 1, {to, 0, 0});
                        },
                        [&] { return node.GetLocalPosition().x; }, 10, 4},
                       {"transform", follow, [&] { return node.GetLocalPosition().x; }, 20, 8},
                       {"rotation",
                        [&](float to) {
                            RotationTween::Begin(node, 1, {0, to, 0});
                        },
                        [&] { return node.GetEuler().y; }, 90, 40},
                       {"scale", [&](float to) { ScaleTween::Begin(node, 1, Vector3(to)); },
                        [&] { return node.GetLocalScale().x; }, 3, 2},
                       {"alpha", [&](float to) { AlphaTween::Begin(node, 1, to); },
                        [&] { return sprite.GetAlpha(); }, 0.2f, 0.8f},
                       {"colour",
                        [&](float to) {
                            ColorTween::Begin(node, 1, {to, 1, 1, 1});
                        },
                        [&] { return sprite.GetColor().r; }, 0.4f, 0.6f},
                       {"fill", [&](float to) { FillTween::Begin(node, 1, to); },
                        [&] { return sprite.GetFillAmount(); }, 1, 0.5f},
                       {"height", [&](float to) { HeightTween::Begin(node, 1, static_cast<int>(to)); },
                        [&] { return static_cast<float>(sprite.GetHeight()); }, 200, 150}};
    for (const Case& each : cases)
    {
        for (const float goal : {each.first, each.second})
        {
            // Read before the tween begins, because the start is wherever the last one ended. The
            // position case leaves x at 4, so the transform case goes from 4 to 20 and is expected
            // near 12 halfway.
            const float start = each.read();
            each.begin(goal);
            Step(25);
            // Allows 3 % of the way. For the height from 200 to 150 that is 175 give or take 1.5,
            // which leaves room for whole pixels.
            EXPECT_NEAR(each.read(), (start + goal) / 2, std::abs(goal - start) * 0.03f) << each.name;
            // With the 25 steps before, this makes 1.1 s, so the way of 1 s is surely over.
            Step(30);
            EXPECT_NEAR(each.read(), goal, 0.001f) << each.name;
        }
    }
}

TEST_F(TweenTest, EachMethodBendsTheWayAndEndsAtItsGoal)
{
    using Method = Tween::Method;
    // Each "out" is its "in" turned round: EaseIn has 0.691 at four fifths, so EaseOut has 1 -
    // 0.691 = 0.309 at one fifth. The bounces go back in between, as from 0.2275 to 0.09, so their
    // places need not rise.
    const std::pair<Method, std::array<float, 4>> cases[]{
        // after a fifth, two, three and four of them
        {Method::Linear, {0.2f, 0.4f, 0.6f, 0.8f}},
        {Method::EaseIn, {0.0489f, 0.191f, 0.4122f, 0.691f}},
        {Method::EaseOut, {0.309f, 0.5878f, 0.809f, 0.9511f}},
        {Method::EaseInOut, {0.0486f, 0.3065f, 0.6935f, 0.9514f}},
        {Method::BounceIn, {0.06f, 0.2275f, 0.09f, 0.6975f}},
        {Method::BounceOut, {0.3025f, 0.91f, 0.7725f, 0.94f}},
    };
    for (const auto& [method, places] : cases)
    {
        Node& node = Node::Create("node");
        auto& tween = PositionTween::Begin(node, 0.2f, Vector3(1, 0, 0));
        // Set after Begin but before the first step, so the whole way is bent by it.
        tween.method = method;
        for (const float place : places)
        {
            // Two steps are 0.04 s, a fifth of the 0.2 s.
            Step(2);
            EXPECT_NEAR(node.GetLocalPosition().x, place, 1e-3f) << static_cast<int>(method);
        }
        Step(2);
        // Compared exactly, unlike the places on the way: the end must be the goal itself and not
        // a rounded curve value.
        EXPECT_EQ(node.GetLocalPosition().x, 1) << static_cast<int>(method);
    }
}

TEST_F(TweenTest, EachStyleGoesOnAsItShouldAlsoBackwards)
{
    using Style = Tween::Style;
    struct Case
    {
        Style style;
        bool isForward;
        std::array<float, 4> places; // after 0.06 s each, of a way of 0.1 s
    };
    // The four checks come after 0.6, 1.2, 1.8 and 2.4 ways. Loop keeps the part after the point,
    // so 1.2 gives 0.2. PingPong turns at each end, so 1.2 gives 2 - 1.2 = 0.8. Backwards, the
    // count runs down from 1: after 1.2 ways Loop has come round to 0.8 and PingPong has turned at
    // 0 and stands at 0.2.
    const Case cases[]{
        {Style::Once, true, {0.6f, 1, 1, 1}},
        {Style::Once, false, {0.4f, 0, 0, 0}},
        {Style::Loop, true, {0.6f, 0.2f, 0.8f, 0.4f}},
        {Style::Loop, false, {0.4f, 0.8f, 0.2f, 0.6f}},
        {Style::PingPong, true, {0.6f, 0.8f, 0.2f, 0.4f}},
        {Style::PingPong, false, {0.4f, 0.2f, 0.8f, 0.6f}},
    };
    for (const auto& [style, isForward, places] : cases)
    {
        Node& node = Node::Create("node");
        auto& tween = node.Add<PositionTween>();
        tween.to = Vector3(1, 0, 0);
        tween.duration = 0.1f;
        tween.style = style;
        // The direction comes first, because the beginning depends on it: a backward tween starts
        // at 1 and so is at 0.4 after the first three steps.
        tween.Play(isForward);
        tween.ResetToBeginning();
        for (const float place : places)
        {
            Step(3);
            EXPECT_NEAR(node.GetLocalPosition().x, place, 1e-3f) << static_cast<int>(style) << isForward;
        }
    }
}

TEST_F(TweenTest, OnlyScaledOnesStandStillWhileTheGameIsPaused)
{
    Node& fade = Node::Create("menu");
    Node& dash = Node::Create("hero");
    PositionTween::Begin(fade, 1, Vector3(1, 0, 0));
    // Unscaled is what Begin gives, so a menu can fade while the game stands still. This one is
    // told to follow the game's time.
    PositionTween::Begin(dash, 1, Vector3(1, 0, 0)).isScaled = true;
    Time::SetScale(0);
    Step(25);
    EXPECT_NEAR(fade.GetLocalPosition().x, 0.5f, 1e-3f);
    EXPECT_FLOAT_EQ(dash.GetLocalPosition().x, 0);
    // At double speed, 25 steps are 1 s of game time. That is the whole way, so nothing was used
    // up during the pause.
    Time::SetScale(2);
    Step(25);
    EXPECT_NEAR(dash.GetLocalPosition().x, 1, 1e-3f);
}

TEST_F(TweenTest, StartsAgainWhenItsNodeIsSwitchedOnIfItShould)
{
    // Created switched off, so the tween is set up completely before its node first comes on.
    Node& effect = Node::Create("effect", nullptr, false);
    auto& tween = effect.Add<PositionTween>();
    tween.to = Vector3(1, 0, 0);
    tween.duration = 0.1f;
    tween.restartsWhenOn = true;
    for (int round = 0; round < 2; ++round)
    {
        effect.SetActive(true);
        // Checked before any step: switching on already puts the node back, in the second round
        // from 1 where the first had left it.
        EXPECT_FLOAT_EQ(effect.GetLocalPosition().x, 0);
        Step(10);
        EXPECT_FLOAT_EQ(effect.GetLocalPosition().x, 1);
        effect.SetActive(false);
    }
}

} // namespace
