/*
 * Plays whole boss levels through LevelSession and checks that the heroes keep to their places
 * while a finger turns the team round the boss. The fixture brings a fight up to the boss and
 * keeps him from hurting or being hurt; its helpers then drag, stun and measure. A test holds
 * heroes back or regroups them, and compares the way to their PositionLocator, the yaw of the
 * circle's centre or the gap between them with a limit. BeginFight or LoseOneBeforeTheBoss has to
 * come first, as the helpers read the battle that it starts.
 */
#include "client/battle/CirclingTeam.h"
#include "client/actors/Actor.h"
#include "client/actors/body/CircleWalk.h"
#include "client/base/GroundPlane.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/heroes/Hero.h"
#include "client/records/BuffEnums.h"
#include "client/records/SkillRecords.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/scene/Node.h"
#include "tests/battle/LevelSession.h"

namespace
{

using Client::GroundPlane;
using Client::Services;
using Engine::Vector3;
using TavGamePlay::Actor;
using State = Actor::InCheckPointBattleState;

/// The player's heroes round a boss who hurts nobody, nor is he hurt.
class RoundABoss : public Testing::LevelSession
{
protected:
    void BeginFight(int level)
    {
        Enter();
        Begin(level);
        // The tests measure from a team at rest, so they go on only when the last hero stands in
        // his place.
        ASSERT_TRUE(StepFor(60, AreAllInPlace));
        Calm();
    }
    // The hero falls while the first section is fought. After that the enemies of one section
    // after the other are felled, until the phase's mode is BattleMode_B.
    void LoseOneBeforeTheBoss()
    {
        Enter();
        Begin(10006);
        ASSERT_TRUE(StepFor(60, IsFighting));
        GetHeroes().front()->SetActorToDead();
        const auto isAtBoss = []
        {
            const auto& battle = *Services::battleManager;
            const bool isThere = IsFighting() && battle.phase.mode == TavGamePlay::BattleModes::BattleMode_B;
            // The boss himself has to live, so the felling stops as soon as his mode is on.
            if (IsFighting() && !isThere)
            {
                Fell(Services::clientBattleManager->GetCurrentSectionEnemies());
            }
            return isThere;
        };
        ASSERT_TRUE(StepFor(120, isAtBoss));
        Calm();
    }
    static void Calm()
    {
        Actor& boss = *Services::battleManager->circle.boss;
        boss.SetActorCanBeAttack(false);
        boss.GetBuffManager()->GetCounters().CanNotAttack_Counter = 1;
    }
    static const TavGamePlay::ActorList& GetHeroes() { return Services::battleManager->fighters.players; }
    static float GetWayToPlace(const Actor& hero)
    {
        return GroundPlane::DistanceForXZ(hero.GetNode().GetPosition(), hero.PositionLocator->GetPosition());
    }
    static bool AreAllInPlace()
    {
        // The flag alone is not enough here: he must also stand within 0.3 of his locator.
        const auto isInPlace = [](const auto& hero)
        { return hero->IsInBattlePostion() && GetWayToPlace(*hero) < 0.3f; };
        return IsFighting() && std::ranges::all_of(GetHeroes(), isInPlace);
    }
    // Its 1.2 seconds are 60 steps, and the tests count on that: after 45 steps he is still held
    // for about 15 more.
    static void Stun(Actor& hero)
    {
        const auto buff = std::make_shared<Client::BuffItem>();
        buff->ItemID = 1;
        buff->Effects = {{static_cast<double>(Client::BuffEffectType::Stun)}};
        buff->Chance = {1, 0, 0, 0};
        buff->BuffDuration = 1.2f;
        buff->EffectTimer = 1;
        buff->EffectCount = 1;
        hero.GetBuffManager()->HandleBuffEffect({}, buff, hero, nullptr, 1, {}, 0);
    }
    static float GetYaw() { return Services::battleManager->circle.Centre->GetEuler().y; }
    // The finger goes in two moves with a step before each, so Drag(640) gives 620 and then 640.
    // The last move is met by the caller's next step.
    void Drag(float to)
    {
        Engine::Input::PressTouch(2, {600, 180});
        for (const float x : {(600 + to) / 2, to})
        {
            Step();
            Engine::Input::MoveTouch(2, {x, 180});
        }
    }
    void LetGo()
    {
        Engine::Input::ReleaseTouch(2, {600, 180});
        Step(2);
    }
    /// The longest way that he makes in a step meanwhile. Whoever doesn't strike moves his legs.
    float Watch(const Actor& hero, int steps)
    {
        float longest = 0;
        int slides = 0;
        for (int i = 0; i < steps; ++i)
        {
            const Vector3 before = hero.GetNode().GetPosition();
            Step();
            const float way = GroundPlane::DistanceForXZ(hero.GetNode().GetPosition(), before, 2);
            const bool isStriking = hero.IsTurnedOn(State::NormalAttacking | State::SkillAttacking);
            // A slide is a step in which he changed his place with no strike on and the animator's
            // Speed at 0. Up to nine of them are let pass in a whole watch.
            slides += way > 0 && !isStriking && hero.ActorAnimator()->GetFloat("Speed") == 0 ? 1 : 0;
            longest = std::max(longest, way);
        }
        EXPECT_LT(slides, 10);
        return longest;
    }
};

TEST_F(RoundABoss, WhoeverWasHeldRunsAfterTheOthers)
{
    BeginFight(20501);
    Actor& hero = *GetHeroes().back();
    // Each way of holding him must leave him more than 1 from his place, or the case would prove
    // nothing about catching up.
    const auto stun = [&]
    {
        Stun(hero);
        Step(45);
        EXPECT_GT(GetWayToPlace(hero), 1);
    };
    const auto rise = [&]
    {
        hero.SetActorToDead();
        Step(60);
        EXPECT_GT(GetWayToPlace(hero), 1);
        Services::clientBattleManager->ReviveActor(hero);
    };
    const auto push = [&]
    {
        hero.SetActorBeatBackState(3);
        Step(30);
        EXPECT_GT(GetWayToPlace(hero), 1);
    };
    const struct
    {
        const char* name;
        std::function<void()> hold;
        float way; // of the finger
        bool isLetGo = false;
    } cases[]{
        {"stunned on the way", stun, -40}, {"stunned until the others stand", stun, 40, true},
        {"up again on the way", rise, 40}, {"up again when the others stand", rise, -40, true},
        {"pushed on the way", push, 40},
    };
    // In the first case the finger goes to 560, he is stunned five steps later, and after 45 more
    // he is watched for 110 steps with the finger still down. With isLetGo the finger is lifted
    // first and he has 200 steps.
    for (const auto& [name, hold, way, isLetGo] : cases)
    {
        Drag(600 + way);
        Step(5);
        hold();
        if (isLetGo)
        {
            LetGo();
        }
        // Half a unit in a step of 0.02 seconds allows a fast run, but not a jump to his place.
        EXPECT_LT(Watch(hero, isLetGo ? 200 : 110), 0.5f) << name;
        EXPECT_LT(GetWayToPlace(hero), 0.3f) << name;
        LetGo();
        Step(20);
    }
}

TEST_F(RoundABoss, AFingerThatIsStillDownLeadsTheTeamOnAfterAStun)
{
    BeginFight(20501);
    Drag(640);
    Step(10);
    for (const auto& hero : GetHeroes())
    {
        Stun(*hero);
    }
    Step(5);
    // Read five steps into the stun. The next 40 steps still lie within its 60, so the yaw must
    // not change at all.
    const float held = GetYaw();
    Step(40);
    EXPECT_EQ(GetYaw(), held);
    Step(60);
    // The remainder folds the difference into -180 to 180 degrees, so that a turn from 350 to 10
    // counts as 20.
    EXPECT_GT(std::abs(std::remainder(GetYaw() - held, 360.0f)), 10);
    LetGo();
}

/// A bystander is there, whom nobody touches who goes round with the others.
TEST_F(RoundABoss, WhosePlaceHasGoneWhereSomethingStandsFightsBesideIt)
{
    BeginFight(20501);
    Actor& hero = *GetHeroes().back();
    // 500 steps are ten seconds of turning, far more than the team needs to be stopped.
    const auto goToWall = [&](float to)
    {
        Drag(to);
        Step(500);
        LetGo();
    };
    const auto isStriking = [&hero] { return hero.IsTurnedOn(State::NormalAttacking); };
    goToWall(640);
    // He falls at one end and rises when the team is at the other, so his place is far away and
    // the bystander is in between.
    hero.SetActorToDead();
    goToWall(560);
    Services::clientBattleManager->ReviveActor(hero);
    EXPECT_TRUE(StepFor(10, isStriking));
    hero.SetActorBeatBackState(3);
    Step(50);
    EXPECT_TRUE(StepFor(10, isStriking)) << "pushed away";
    // A looser limit than the 0.3 of the other tests, because he may stand beside his place.
    EXPECT_LT(GetWayToPlace(hero), 1.6f);
}

/// He stood at the beginning of the level, and fought from there.
TEST_F(RoundABoss, WhoFellBeforeTheBossGetsAPlaceThereWhenHeRises)
{
    LoseOneBeforeTheBoss();
    Actor& hero = *GetHeroes().front();
    Services::clientBattleManager->ReviveActor(hero);
    ASSERT_TRUE(StepFor(10, AreAllInPlace));
    // This tells a place at the boss from the old one, which AreAllInPlace alone would accept.
    EXPECT_LT(hero.DistanceTo(*Services::battleManager->circle.boss), 10);
}

/// On an arc again, two of them had the very same place.
TEST_F(RoundABoss, ATeamThatHasGatheredGoesRoundTogether)
{
    LoseOneBeforeTheBoss();
    auto& team = Services::battleManager->GetCirclingTeam();
    const auto getGap = [] // between those who are farthest apart
    {
        float widest = 0;
        for (const auto& one : GetHeroes())
        {
            for (const auto& other : GetHeroes())
            {
                widest = std::max(widest, one->DistanceTo(*other));
            }
        }
        return widest;
    };
    const auto goRound = [&](float to)
    {
        Drag(to);
        Step(40);
        LetGo();
    };
    team.Regroup(TavGamePlay::StrategyMovingModes::Together);
    GetHeroes().back()->SetActorToDead();
    Step(150);
    // Both fallen heroes come back one after the other, each after a turn that the team made
    // without him, and get three seconds to find their place.
    for (const auto& fallen : {GetHeroes().front(), GetHeroes().back()})
    {
        goRound(640);
        Services::clientBattleManager->ReviveActor(*fallen);
        Step(150);
    }
    goRound(560);
    EXPECT_TRUE(StepFor(10, AreAllInPlace));
    // The same measure tells both formations apart: under 3 when together, over 5 when separated.
    EXPECT_LT(getGap(), 3);
    team.Regroup(TavGamePlay::StrategyMovingModes::Separation);
    goRound(560);
    EXPECT_TRUE(StepFor(10, AreAllInPlace));
    EXPECT_GT(getGap(), 5);
}

/// Together they stand farther from the boss than some skills reach.
TEST_F(RoundABoss, NobodyStandsIdleWhenTheTeamGathers)
{
    // The account has to be changed before BeginFight, which logs in.
    ChangeAccount("enterGame.json", {{"user_formation/d1/heros", "[6, 1, 2, 3, 4]"}});
    BeginFight(20501);
    Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Automatic;
    Services::battleManager->GetCirclingTeam().Regroup(TavGamePlay::StrategyMovingModes::Together);
    Step(600); // the last of their first cool-downs is over
    for (const auto& hero : GetHeroes())
    {
        EXPECT_TRUE(
            StepFor(8, [&] { return hero->IsTurnedOn(State::NormalAttacking | State::SkillAttacking); }))
            << hero->Hero->ItemID;
    }
}

} // namespace
