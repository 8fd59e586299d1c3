/*
 * Puts a fighter into states that can overlap or outlast their cause (lifts, spins, freezing,
 * death, a borrowed body) and checks what is left afterwards. The tests act on the hero and foe of
 * the shared battle field, let time pass with Fight or Step, and then read the node, animator or
 * buffs. Causes that overlap are ended one at a time, so that a state which ends too early shows
 * as well as one which never ends.
 */
#include "client/actors/body/ForcedMotion.h"
#include "client/actors/ComponentLocator.h"
#include "client/actors/mind/ClientActor.h"
#include "client/battle/ClientBattleManager.h"
#include "client/records/BuffEnums.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/render/pipeline/LumoplayL6RenderMasterControl.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/story/Vanishing.h"
#include "engine/animation/Animator.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Node.h"
#include "tests/support/BuffField.h"

namespace
{

/// What several causes do to a fighter at once ends with the last of them.
class States : public Testing::BuffField
{
protected:
    States()
    {
        foe.SetActorState(Actor::States::InCheckPointBattle);
        foe.GetBuffManager()->GetCounters().CanNotAttack_Counter = 1; // he has no orders of his own
        foe.GetBuffManager()->GetCounters().CanNotMove_Counter = 1;
    }
    float GetHeight() const { return foe.GetNode().GetPosition().y; }
};

TEST_F(States, WhoeverIsThrownUpAgainLandsOnTheGround)
{
    // Taken once, before both rounds: the second lift starts in mid-air, and a fighter who took
    // that height for his ground would end too high.
    const float ground = GetHeight();
    for (int i = 0; i < 2; ++i)
    {
        foe.GetForcedMotion().Lift(1);
        Fight(0.5f);
        EXPECT_GT(GetHeight(), ground + 0.5f);
        foe.GetForcedMotion().Lift(1.5f); // up there
        Fight(2);
        EXPECT_FLOAT_EQ(GetHeight(), ground);
    }
}

TEST_F(States, AWhirlEndsWithItsLastCause)
{
    const auto before = foe.GetNode().GetLocalRotation();
    // Lets a moment pass before the first look, so that a change just made has taken effect, and
    // then compares two rotations 0.1 s apart.
    const auto turns = [&]
    {
        Fight(0.1f);
        const auto now = foe.GetNode().GetLocalRotation();
        Fight(0.1f);
        return foe.GetNode().GetLocalRotation() != now;
    };
    foe.GetForcedMotion().Spin(1);
    foe.GetForcedMotion().Spin(1);
    EXPECT_TRUE(turns());
    foe.GetForcedMotion().Spin(-1);
    EXPECT_TRUE(turns());
    foe.GetForcedMotion().Spin(-1);
    Fight(0.1f);
    // With the last cause gone he also faces as he did before the first, not wherever the whirl
    // happened to stop.
    EXPECT_EQ(foe.GetNode().GetLocalRotation(), before);
}

TEST_F(States, WhoeverIsFrozenTwiceStaysSoUntilTheLastIceMelts)
{
    const std::vector<double> freeze{static_cast<double>(Client::BuffEffectType::Freeze)};
    Give(foe, MakeLasting(1, {freeze}, 0.5f), hero);
    Give(foe, MakeLasting(2, {freeze}, 1), hero);
    // At 0.7 s the first freeze, of 0.5 s, is over and the second, of 1 s, still holds. At 1.2 s
    // both are over.
    Fight(0.7f);
    EXPECT_EQ(foe.ActorAnimator()->speed, 0);
    Fight(0.5f);
    EXPECT_EQ(foe.ActorAnimator()->speed, 1);
}

/// For a story. He is no loss, and who he was when he comes back.
TEST_F(States, WhoeverLeavesQuietlyIsNotCountedAmongTheFallen)
{
    Client::Vanish(hero);
    EXPECT_TRUE(hero.IsDead());
    EXPECT_FALSE(hero.GetNode().IsActive());
    EXPECT_EQ(clientBattle->PlayerHeroDieCount, 0);
    EXPECT_EQ(hero.GetNode().GetTag(), "Player");
}

/// A level that is played again takes up fighters who still stand.
TEST_F(States, WhoeverBeginsAnewCarriesNothingFromBefore)
{
    // Lasts 100 s, so it cannot have run out by itself in the 0.1 s after the reset.
    Give(foe, MakeLasting(1, {{600, 3, 10}}, 100), hero);
    EXPECT_FALSE(foe.GetBuffManager()->GetAllBuffs().empty());
    foe.ResetState({});
    Fight(0.1f);
    EXPECT_TRUE(foe.GetBuffManager()->GetAllBuffs().empty());
}

/// It waits in the pool for whoever is born next.
TEST_F(States, WhatIsLeftOfSomebodyLiesWhereHeFell)
{
    foe.GetNode().SetPosition({2, 0, 5});
    foe.SetActorToDead();
    const Engine::Node* const ashes = Engine::Node::Find("Ashes");
    ASSERT_NE(ashes, nullptr);
    EXPECT_EQ(ashes->GetPosition(), foe.GetNode().GetPosition());
}

TEST_F(States, ABodyKeepsNothingOfHimWhoWoreIt)
{
    // Sums up in one line what a wearer can change on his body, so that a single comparison covers
    // preset, glow, animation speed and size.
    const auto describe = [](const Actor& one)
    {
        const auto& console = *one.Avatar->Get<Client::ComponentLocator>()->bodyMaterialConsole;
        return Engine::Concat(static_cast<int>(console.GetPreset()),
                              console.HasSoftSilhouette() ? " glows" : "", ", speed ",
                              one.ActorAnimator()->speed, ", size ", one.Avatar->GetLocalScale().y);
    };
    Engine::Node& eye = Engine::Node::Create("eye", nullptr, false); // without it nothing glows
    eye.Add<Engine::Camera>();
    eye.Add<TavRender::LumoplayL6RenderMasterControl>();
    eye.Add<TavRender::LumoplayRenderMasterControlAgent>();
    eye.SetActive(true);
    // Remembered before the body is given back, to prove below that the next fighter wears the
    // very same one. With another body the last comparison would say nothing.
    const Engine::Node* const body = foe.Avatar.Get();
    const std::string usual = describe(foe);
    foe.ChangeActorColor(static_cast<int>(TavRender::LumoMaterialConsole::LumoMaterialPresets::Petrified));
    foe.ChangeActorSpecialEffect(1);
    foe.ChangeAvatarScale(2);
    foe.ActorAnimator()->speed = 0;
    EXPECT_EQ(describe(foe), "12 glows, speed 0, size 2");
    foe.StoreAvatar();
    Step();
    const Actor& next = Add(Bandit, Side::Enemy, {3, 0, 3});
    ASSERT_EQ(next.Avatar.Get(), body);
    EXPECT_EQ(describe(next), usual);
}

} // namespace
