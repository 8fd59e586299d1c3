/*
 * Steps a small test scene and checks what four kinds of scene component leave behind: animator
 * speeds, waiting times, a log line and a heading. The tests build their nodes, change one thing,
 * step the world and compare. Apart from the scene sections, which are played by direct calls, the
 * components act during steps, so how many steps lie between a change and its check matters.
 */
#include "client/battle/BattleProps.h"
#include "client/actors/mind/ClientActor.h"
#include "client/base/Services.h"
#include "client/heroes/BattleTerms.h"
#include "engine/animation/Animator.h"
#include "engine/physics/BoxCollider.h"
#include "tests/support/Battlefield.h"

namespace
{

/// Things of a scene that move with the fight.
class BattleProps : public Testing::Battlefield
{
};

TEST_F(BattleProps, AGearPlaysAsItTurnsAndStandsStillWithIt)
{
    auto& gear = Engine::Node::Create("gear");
    auto& animator = gear.Add<Engine::Animator>();
    gear.Add<TavGamePlay::GargoyleAnimationController>();
    Step(2);
    EXPECT_EQ(animator.speed, 0);
    gear.SetEuler({0, 350, 0}); // ten degrees back, across the full turn
    Step();
    EXPECT_EQ(animator.speed, 1);
    // Nothing has turned since the last step, so the speed falls back from 1 to 0.
    Step();
    EXPECT_EQ(animator.speed, 0);
}

TEST_F(BattleProps, ASceneWaitsAsLongAsItsAnimationsSay)
{
    auto& node = Engine::Node::Create("scene");
    auto& opened = node.Add<Engine::Animator>();
    auto& scene = Engine::Node::Create("manager").Add<TavGamePlay::BattleAnimatorManager>();
    scene.AnimatorList.resize(1);
    scene.AnimatorList[0].StartAnimatorDataList = {{opened, "Open"}};
    scene.AnimatorList[0].StartBattleWiatTime = 2;
    scene.AnimatorList[0].EndBattleWiatTime = 3;
    // Stopped by hand first, so that the 1 read after Play is the work of Play.
    opened.speed = 0;
    EXPECT_EQ(scene.Play(0, true), 2);
    EXPECT_EQ(opened.speed, 1);
    scene.Freeze(0);
    EXPECT_EQ(opened.speed, 0);
    EXPECT_EQ(scene.Play(0, false), 3);
    EXPECT_EQ(scene.Play(1, true), 0); // a section without any
}

TEST_F(BattleProps, ACheckPointSleepsUntilAScriptWantsToSeeWhoComes)
{
    Engine::Node& marker = Engine::Node::Create("marker");
    auto& volume = marker.Add<Engine::BoxCollider>();
    volume.isTrigger = volume.isStatic = true;
    marker.Add<TavGamePlay::CheckPointTrigger>();
    Engine::Node& visitor = Add(1000201, Side::Player, {0, 0, 9}).GetNode();
    const auto visit = [&]
    {
        visitor.SetPosition({0, 0, 0});
        Step(3);
        visitor.SetPosition({0, 0, 9});
        Step(3);
        return HasLogged("CheckPointTrigger other");
    };
    // This visit must come before SetActive, since it shows that the same walk leaves no log line
    // while the marker sleeps.
    EXPECT_FALSE(visit());
    marker.SetActive(true);
    EXPECT_TRUE(visit());
}

TEST_F(BattleProps, ABossWhoLooksOneWayIsNotTurned)
{
    auto& boss = Engine::Node::Create("boss");
    boss.Add<TavGamePlay::BossRotationController>().RotationEulerY = 90;
    boss.SetEuler({0, 10, 0});
    Step();
    EXPECT_NEAR(boss.GetEuler().y, 90, 0.001f);
    Client::BattleTerms::Get().type = TavGamePlay::BattleTypes::None;
    // The first half left the heading at 90, so it is put back to 10; with the type None it stays
    // there.
    boss.SetEuler({0, 10, 0});
    Step();
    EXPECT_NEAR(boss.GetEuler().y, 10, 0.001f);
}

} // namespace
