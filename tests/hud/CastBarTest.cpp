/*
 * Drives the cast bar's arithmetic and two count-down widgets on a test battlefield, and compares
 * what they show with times worked out by hand. The first test hands its own time steps to
 * Advance; the others let Fight run the battle, so that the widgets update themselves. Two tests
 * switch the battle to StoryMode and back, because time spent there must not count.
 */
#include "client/actors/mind/ClientActor.h"
#include "client/battle/BattlePhase.h"
#include "client/heroes/Skill.h"
#include "client/hud/CastPhases.h"
#include "client/hud/CountDownClock.h"
#include "client/hud/CountDownLabel.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"
#include "tests/support/Battlefield.h"

namespace
{

using Client::CastPhases;
using TavGamePlay::BattleStates;

class CastBar : public Testing::Battlefield
{
};

/// It fills while somebody sings, and empties while he holds the spell.
TEST_F(CastBar, ShowsBothHalvesOfACast)
{
    constexpr int bandit = 1000201;
    constexpr int sung = 5003;
    Actor& caster = Add(bandit, Side::Player, {0, 0, 0});
    Client::Skill& skill = Cast(caster, sung, {&Add(bandit, Side::Enemy, {0, 0, 2})});
    skill.SingDuration = 1;
    skill.GuideDuration = 2;
    CastPhases phases;
    phases.Begin(caster);
    EXPECT_TRUE(phases.Advance(0.25f));
    EXPECT_FLOAT_EQ(phases.GetValue(), 0.25f);
    // 0.25 + 0.8 passes the one second of singing by 0.05, and that rest is dropped: the next 0.5
    // of 2 seconds leaves exactly 1 - 0.5 / 2 = 0.75.
    EXPECT_TRUE(phases.Advance(0.8f));
    EXPECT_EQ(phases.GetMode(), CastPhases::ProgressMode::OutputMode);
    EXPECT_TRUE(phases.Advance(0.5f));
    EXPECT_FLOAT_EQ(phases.GetValue(), 0.75f);
    TavGamePlay::BattlePhase::Of(*battle).Enter(BattleStates::StoryMode);
    EXPECT_TRUE(phases.Advance(5));
    TavGamePlay::BattlePhase::Of(*battle).Enter(BattleStates::CheckPointBattle);
    // The 5 seconds of the story left no trace, so 0.5 + 1.6 = 2.1 is what ends the 2 seconds.
    EXPECT_FALSE(phases.Advance(1.6f));
}

TEST_F(CastBar, ACountDownStandsStillWhileAStoryIsTold)
{
    Engine::Node& node = Engine::Node::Create("time");
    auto& label = node.Add<Engine::Label>();
    auto& clock = node.Add<Client::CountDownLabel>();
    clock.LeftTimeLabel = label;
    clock.StartCountDown(5, Client::CountDownLabel::CountDownType::ShowSecondsType, false);
    // 3.5 seconds are left, cut down to 3. Stopping halfway between two numbers keeps the length
    // of a frame from mattering.
    Fight(1.5f);
    EXPECT_EQ(label.GetText(), "3");
    TavGamePlay::BattlePhase::Of(*battle).Enter(BattleStates::StoryMode);
    Fight(3);
    EXPECT_EQ(label.GetText(), "3");
    TavGamePlay::BattlePhase::Of(*battle).Enter(BattleStates::CheckPointBattle);
    Fight(1);
    EXPECT_EQ(label.GetText(), "2");
}

TEST_F(CastBar, AClockGoesRoundOnceEachTime)
{
    Engine::Node& node = Engine::Node::Create("clock");
    node.SetActive(false); // until it has its parts
    auto& clock = node.Add<Client::CountDownClock>();
    clock.Progress = node.Add<Engine::Sprite>();
    clock.Pointer = Engine::Node::Create("pointer", &node).Add<Engine::Widget>();
    node.SetActive(true);
    // The second round shows that a clock which has run out starts full again.
    for (int i = 0; i < 2; ++i)
    {
        clock.StartCountDown(2);
        Fight(0.5f);
        EXPECT_NEAR(clock.Progress->GetFillAmount(), 0.75f, 0.02f);
        Fight(2);
        EXPECT_EQ(clock.Progress->GetFillAmount(), 0);
    }
}

} // namespace
