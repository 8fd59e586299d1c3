/*
 * Puts actors on a small battlefield and checks the rules that different kinds of battles share:
 * landing, camps, targets, stars, clock and speed, revivals, tasks and the circle round a boss.
 * The shared battle object holds the fighters and these parts, while the client's battle manager
 * adds the circling team and the tasks. The tests set up just the state they need, call one part
 * directly and let frames pass with Step, 50 of which make a second. Tests of the circle first
 * need a boss, a centre and the places of the team.
 */
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/AirWall.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleStars.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/battle/InputManager.h"
#include "client/battle/MapTasks.h"
#include "client/battle/Revivals.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/MapRecords.h"
#include "client/records/RecordFields.h"
#include "engine/input/Input.h"
#include "engine/physics/BoxCollider.h"
#include "tests/support/Battlefield.h"

#include <gmock/gmock.h>

namespace
{

using Engine::Vector3;
using TavGamePlay::ActorList;
using TavGamePlay::BattleModes;
using testing::ElementsAre;

constexpr int bandit = 1000201;
constexpr int archer = 1000301 + 1;
constexpr int shaman = 1000301;
constexpr int giant = 1000308;

/// What all kinds of battles share: arrivals, camps, stars, clock and the circle round a boss.
class BattleContext : public Testing::Battlefield
{
protected:
    using Refs = std::vector<Actor*>;

    static ActorList Team(const Refs& actors) { return {actors.begin(), actors.end()}; }
    // Keeps the order of the list, so that the tests compare the order as well as the members.
    static std::vector<int> Ids(const ActorList& actors)
    {
        std::vector<int> ids;
        for (const auto& actor : actors)
        {
            ids.push_back(actor->ActorId);
        }
        return ids;
    }
    // Sets up what the circle needs: a boss at the origin, the battle mode and a node for the
    // team's centre. The centre can be placed only once both the boss and the node are known.
    Actor& AddBoss()
    {
        Actor& boss = Add(giant, Side::Enemy, {0, 0, 0});
        battle->circle.boss = &boss;
        battle->phase.mode = BattleModes::BattleMode_B;
        battle->circle.Centre = &Engine::Node::Create("centre");
        battle->PlaceTeamCentre();
        return boss;
    }
};

TEST_F(BattleContext, AGroupLandsTogetherWhoeverFellBefore)
{
    Actor& hero = Add(bandit, Side::Player, {0, 0, 0});
    Actor& fallen = Add(archer, Side::Player, {3, 0, 0});
    // He stays on the team list, so the landing has to cope with one who will never touch the
    // ground.
    fallen.SetActorToDead();
    const auto land = [&](const Refs& team) // steps until the call
    {
        int calls = 0;
        int steps = 0;
        const auto landed = [&calls](auto* actor)
        {
            // A group's callback names no actor, unlike that of a single landing below.
            EXPECT_EQ(actor, nullptr);
            ++calls;
        };
        Client::Services::battleManager->ActorsStartLanding(Team(team), landed, false);
        // The limit keeps the test from running for ever if the call never comes.
        for (; calls == 0 && steps < 200; ++steps)
        {
            Step();
        }
        // Steps on for more than a second, to catch a second call.
        Step(60);
        EXPECT_EQ(calls, 1);
        return steps;
    };
    // 1.1 seconds at 50 steps a second are 55 steps, and at double speed about 28.
    EXPECT_NEAR(land({&hero, &fallen}), 55, 3); // half a second, a tenth, half a second
    battle->GetClock().SetTimeScale(2);
    EXPECT_NEAR(land({&hero, &fallen}), 28, 3);
    // Without a living actor there is nothing to wait for, so the call comes before the first
    // step. An empty team is treated alike.
    EXPECT_EQ(land({&fallen}), 0);
    EXPECT_EQ(land({}), 0);

    const Engine::Object* told = nullptr;
    // A single landing hands back its actor, and for a fallen one it does so at once.
    Client::Services::battleManager->SingleActorStartLanding(
        fallen, [&told](auto* actor) { told = actor; }, true, 0, true);
    EXPECT_EQ(told, &fallen) << "nobody waits for him";
}

TEST_F(BattleContext, CampsAreSeenFromTheAttackersSide)
{
    Actor& hero = Add(bandit, Side::Player, {0, 0, 0});
    Actor& enemy = Add(archer, Side::Enemy, {0, 0, 4});
    const int own = hero.ActorId;
    const int other = enemy.ActorId;
    const auto see = [&](Side attacker, Side wanted)
    { return Ids(battle->fighters.GetCamp(attacker, wanted)); };
    // The second argument is relative: Player means the attacker's own camp and Enemy the other
    // one. For an attacker from the enemies the two change places.
    EXPECT_THAT(see(Side::Player, Side::Player), ElementsAre(own));
    EXPECT_THAT(see(Side::Player, Side::Enemy), ElementsAre(other));
    EXPECT_THAT(see(Side::Enemy, Side::Player), ElementsAre(other));
    EXPECT_THAT(see(Side::Enemy, Side::Enemy), ElementsAre(own));

    // Who must be hit first, until he falls.
    battle->fighters.AddFirstTarget(hero);
    battle->fighters.AddFirstTarget(enemy);
    const auto first = [&](Side attacker, Side wanted)
    { return Ids(battle->fighters.GetFirstTargets(attacker, wanted)); };
    EXPECT_THAT(first(Side::Player, Side::Enemy), ElementsAre(other));
    EXPECT_THAT(first(Side::Enemy, Side::Enemy), ElementsAre(own));
    // The other camp comes first, although the hero was added before the enemy.
    EXPECT_THAT(first(Side::Player, Side::AllSide), ElementsAre(other, own));
    // Leaving the battle also takes him off the list of first targets, or attackers would go on
    // choosing one who is gone.
    battle->fighters.Leave(enemy);
    EXPECT_THAT(first(Side::Player, Side::AllSide), ElementsAre(own));
    EXPECT_THAT(see(Side::Player, Side::AllSide), ElementsAre(own));
}

TEST_F(BattleContext, OnlyThoseWithinReachCanBeChosen)
{
    Actor& hero = Add(bandit, Side::Player, {0, 0, 0});
    const Actor& near = Add(archer, Side::Enemy, {0, 0, 2});
    const Actor& far = Add(archer, Side::Enemy, {0, 0, 45});
    const auto skill = hero.Hero->InstantiateSkill(20201, 1);
    // Beginning a choice marks who can be hit by this skill: the one 2 away, but not the one 45
    // away.
    battle->GetChoice().Begin(hero, *skill);
    EXPECT_TRUE(near.CanBeChoosed);
    EXPECT_FALSE(far.CanBeChoosed);
    // Ending without a target also takes the marks back and switches the choice off.
    battle->GetChoice().End(nullptr);
    EXPECT_FALSE(near.CanBeChoosed);
    EXPECT_FALSE(battle->GetChoice().isOn);
}

TEST_F(BattleContext, StarsComeAndGoWithWhatHappens)
{
    using Rules = Client::BattleStarRuleTypes;
    Actor& boss = AddBoss();
    const auto level = std::make_shared<TavGamePlay::MapLevelItem>();
    // The stars are read as bits in the order of this list: winning is 1, no loss is 2 and the
    // boss's health is 4.
    level->StarRules =
        std::vector{1, 3, 6}; // to win, without a loss, with the boss brought down to half his health
    battle->level = level;
    battle->GetStars().Begin();
    // The star for no loss is held from the start and can only be lost, so the level begins at 2.
    EXPECT_EQ(battle->GetStars().GetLevel(true), 2);
    // Sets the boss to a share of his health, has the rule counted and returns the third star
    // alone, by shifting out the two lower bits.
    const auto hit = [&](float share)
    {
        boss.Hero->SetHP(boss.Hero->GetMaxHP() * share);
        battle->GetStars().Count(Rules::Boss_HP_Limited);
        return battle->GetStars().GetLevel(true) >> 2;
    };
    EXPECT_EQ(hit(0.4f), 1); // by one blow
    // The star goes again when he recovers above the line. Exactly half is enough to have it.
    EXPECT_EQ(hit(0.6f), 0);
    EXPECT_EQ(hit(0.5f), 1);
    battle->GetStars().Count(Rules::MissionComplete);
    EXPECT_EQ(battle->GetStars().GetLevel(true), 7);
    // One death takes the middle star: 7 becomes 5.
    battle->GetStars().Count(Rules::Hero_Death_Count_Limited);
    EXPECT_EQ(battle->GetStars().GetLevel(true), 5);
    battle->GetStars().SubtractScore(60);
    // Without the restart the two subtractions would make 120, more than the hundred there are,
    // and the battle would not stay undecided.
    battle->GetStars().Restart();
    battle->GetStars().SubtractScore(60); // of a hundred again
    EXPECT_EQ(clientBattle->GetBattleStatus(), TavGamePlay::BattleStatus::None);
    // A lost battle is worth no star, whatever was earned on the way.
    clientBattle->SetCurrentBattleStatus(TavGamePlay::BattleStatus::Lose);
    EXPECT_EQ(battle->GetStars().GetLevel(false), 0);
}

TEST_F(BattleContext, AStarThatIsNoLimitIsEarnedByEnoughOfWhatItCounts)
{
    // A number with no rule of its own, so the general counting applies.
    constexpr auto rule = static_cast<Client::BattleStarRuleTypes>(99);
    auto& stars = battle->GetStars();
    stars.states = std::vector{TavGamePlay::BattleStarLevelState{.RuleType = rule, .TotalCount = 2}};
    // Of the two that are needed the first gives nothing, the second earns the star, and a third
    // changes nothing.
    for (const int level : {0, 1, 1})
    {
        stars.Count(rule);
        EXPECT_EQ(stars.GetLevel(true), level);
    }
}

TEST_F(BattleContext, TheClockGoesWithTheSpeedAndItsOwnRate)
{
    // Far more than the test uses up, so the clock doesn't run out.
    battle->GetClock().total = 100;
    battle->GetClock().Start();
    battle->GetClock().SetTimeScale(1.8f);
    Step(50);
    // 50 steps are one second, which counts as 1.8 at this time scale.
    EXPECT_NEAR(battle->GetClock().used, 1.8f, 0.001f);
    // The clock's own rate multiplies the scale: one more second adds 0.9.
    battle->GetClock().speed = 0.5f;
    Step(50);
    EXPECT_NEAR(battle->GetClock().used, 2.7f, 0.001f);

    battle->GetSettings().KeepSpeed(3);
    battle->GetSettings().KeepAutomatic(true);
    // Changed in memory only, so the reading below has to bring the kept value back.
    battle->GetSettings().isAutomaticKept = false;
    battle->GetSettings().ReadKept();
    EXPECT_EQ(battle->GetSettings().keptSpeed, 3);
    EXPECT_TRUE(battle->GetSettings().isAutomaticKept);
}

/// The third speed comes with a later level than the second.
TEST_F(BattleContext, SpeedsAreUnlockedOneAfterTheOther)
{
    auto& data = Client::DataCenterManager::GetInstance();
    auto& settings = battle->GetSettings();
    // Starts from a kept speed of 3 at the given progress and lists the speeds that repeated
    // choosing goes through.
    const auto choose = [&](int progress, int times)
    {
        data.UpdateUserDataByKey("user_mission", Engine::Json::Object({{"progress", progress}}));
        settings.keptSpeed = 3;
        EXPECT_TRUE(settings.TakeUp());
        // A kept speed that isn't unlocked yet must not be taken up, so the battle then runs at no
        // more than normal speed.
        EXPECT_EQ(battle->GetClock().timeScale > 1, progress > 10002);
        std::vector<float> speeds;
        for (int i = 0; i < times; ++i)
        {
            settings.ChooseNextSpeed();
            speeds.push_back(settings.keptSpeed);
        }
        return speeds;
    };
    // At 10002 the third speed is still missing and the choice goes between 1 and 2. At 10004 it
    // starts from 3, so the next one wraps round to 1.
    EXPECT_THAT(choose(10002, 3), ElementsAre(2, 1, 2));
    EXPECT_THAT(choose(10004, 4), ElementsAre(1, 2, 3, 1));
    // The player's data is a single shared instance, so the progress is taken back for the tests
    // that follow.
    data.UpdateUserDataByKey("user_mission", nullptr);
}

TEST_F(BattleContext, HeroesAndTheirFriendsStandRoundABoss)
{
    // The id 77 passed in below has no record. The error is expected, and the others must still be
    // brought in.
    ExpectErrors({"MapEnemyItem 77"});
    const Actor& boss = AddBoss();
    Refs heroes;
    for (int i = 0; i < 6; ++i)
    {
        heroes.push_back(&Add(bandit, Side::Player, {static_cast<float>(i), 0, 9}));
    }
    const auto getAngles = [&] // to the line from the boss to the team's centre
    {
        std::vector<int> angles;
        for (const auto& hero : battle->fighters.players)
        {
            const Vector3 place = hero->PositionLocator->GetPosition();
            EXPECT_NEAR(glm::length(Vector3(place.x, 0, place.z)), 1.5f + hero->Hero->GetAttackRange(),
                        0.01f);
            // Angles are measured from +z, with +x at 90 degrees, and rounded to whole degrees.
            angles.push_back(static_cast<int>(std::lround(std::atan2(place.x, place.z) / Engine::Radians)));
        }
        return angles;
    };
    clientBattle->GetCirclingTeam().TakePlaces();
    // Six stand in pairs to the left and right of the line, nobody on it.
    EXPECT_THAT(getAngles(), ElementsAre(-13, 13, -50, 50, -75, 75)); // a level's own fighter is the sixth
    // With an odd number one stands on the line itself, so the places have to be dealt out anew.
    battle->fighters.players.resize(3);
    clientBattle->GetCirclingTeam().TakePlaces();
    EXPECT_THAT(getAngles(), ElementsAre(0, -40, 40));

    Actor& friendOfAll = Add(bandit, Side::Player, {50, 0, 50});
    battle->fighters.waiting.emplace_back(10201, friendOfAll);
    // Brings in the friend who waits, at 90 degrees round the boss. That is straight along +x, at
    // his attack range plus the boss's radius.
    Client::Services::battleManager->InsertAvatarToBattle({bandit, 77}, {{90, 0}});
    const Vector3 place = friendOfAll.GetNode().GetPosition();
    EXPECT_NEAR(place.x, friendOfAll.Hero->GetAttackRange() + boss.ActorRadius(), 0.01f);
    EXPECT_NEAR(place.z, 0, 0.01f);
    // The unknown id has added nobody.
    EXPECT_EQ(battle->fighters.allies.size(), 1u);
    EXPECT_EQ(friendOfAll.GetNode().GetTag(), Client::Tags::Alliance) << "he circles by himself";
}

TEST_F(BattleContext, ATeamKeepsItsPlacesWhileItCirclesABoss)
{
    AddBoss();
    for (int i = 0; i < 3; ++i)
    {
        Add(bandit, Side::Player, {static_cast<float>(i), 0, 9})
            .SetActorState(Actor::States::InCheckPointBattle);
    }
    clientBattle->GetCirclingTeam().TakePlaces();
    const auto getAngles = [this] // seen from the boss, to the team's centre
    {
        const auto angleOf = [](Vector3 place) { return std::atan2(place.x, place.z) / Engine::Radians; };
        std::vector<int> angles;
        for (const auto& hero : battle->fighters.players)
        {
            // The centre moves with the team, so only the angle between a hero's place and the
            // centre can stay the same.
            const float angle =
                angleOf(hero->PositionLocator->GetPosition()) - angleOf(battle->circle.Centre->GetPosition());
            // Brings the difference back to between -180 and 180. Otherwise a place across the
            // seam would read 320 instead of -40.
            angles.push_back(static_cast<int>(std::lround(std::remainder(angle, 360))));
        }
        return angles;
    };
    const auto before = getAngles();
    EXPECT_THAT(before, ElementsAre(0, -40, 40));
    // Two turns add up, and the third goes back past the start, so an error that gathers over
    // several turns would show.
    for (const float turn : {25.0f, 25.0f, -70.0f})
    {
        battle->circle.Angle = turn;
        // The centre turns first and then each hero by the same angle; the step after that lets
        // the places follow.
        battle->circle.Turn();
        for (const auto& hero : battle->fighters.players)
        {
            hero->StartAroundTarget(turn);
        }
        Step();
        EXPECT_EQ(getAngles(), before) << turn;
    }
}

TEST_F(BattleContext, ATeamSetsOutOnceTheLivingAreInTheirPlaces)
{
    AddBoss();
    Actor& quick = Add(bandit, Side::Player, {0, 0, 9});
    Actor& late = Add(bandit, Side::Player, {1, 0, 9});
    Actor& fallen = Add(bandit, Side::Player, {2, 0, 9});
    auto& team = clientBattle->GetCirclingTeam();
    team.TakePlaces();
    // Puts the hero on his place and steps until he counts as having arrived. Standing there is
    // not enough, as he notices it only while the battle runs.
    const auto arrive = [this](Actor& hero)
    {
        hero.GetNode().SetPosition(hero.PositionLocator->GetPosition());
        hero.SetActorState(Actor::States::InCheckPointBattle);
        hero.TurnOnBattleState(Actor::InCheckPointBattleState::GoToBattlePosition);
        for (int i = 0; i < 200 && !hero.IsInBattlePostion(); ++i)
        {
            Step();
        }
        EXPECT_TRUE(hero.IsInBattlePostion());
    };
    arrive(quick);
    // He never reaches his place, and the team must not wait for him.
    fallen.SetActorToDead();
    // The late one is still on his way, so the wish to move has no effect yet.
    team.Move(2);
    EXPECT_FALSE(team.IsMoving);
    team.Stop(); // the finger has gone
    arrive(late);
    // Now everybody living is in place, but the wish was taken back by Stop and must not come true
    // afterwards.
    team.OnFixedStep();
    EXPECT_FALSE(team.IsMoving);
    team.Move(2);
    EXPECT_TRUE(team.IsMoving);
}

TEST_F(BattleContext, OneFingerAtATimeTurnsTheTeam)
{
    using Engine::Input;
    AddBoss();
    Add(bandit, Side::Player, {0, 0, 9});
    const auto& input = Engine::Node::Create("input").Add<TavDaemon::InputManager>();
    // Moves the finger in three parts with a step between them, so the input sees a drag and not a
    // jump. The finger stays down at the end.
    const auto drag = [this](int finger, float from, float to)
    {
        Input::PressTouch(finger, {from, 300});
        for (const float way : {0.3f, 0.6f, 1.0f})
        {
            Step();
            Input::MoveTouch(finger, {from + (to - from) * way, 300});
        }
        Step(2);
    };
    drag(0, 500, 400);
    // Dragging to the left gives a speed above 0, to the right one below 0.
    EXPECT_GT(input.TeamMoveSpeed, 0);
    // A second finger going the other way must not change the turn. Lifting it must not end the
    // drag of the first.
    drag(1, 500, 700);
    EXPECT_GT(input.TeamMoveSpeed, 0);
    Input::ReleaseTouch(1, {700, 300});
    Step(2);
    EXPECT_TRUE(input.IsDragging());
    Input::ReleaseTouch(0, {400, 300});
    Step(2);
    EXPECT_FALSE(input.IsDragging());
    drag(0, 500, 700);
    EXPECT_LT(input.TeamMoveSpeed, 0);
    // The fight ends under his finger.
    TavNotification::NotificationCenter::GetInstance().PostNotification(
        TavNotification::Events::BATTLE_MODE_QUIT);
    // The drag ends with the battle and not with the finger. The release that comes later finds
    // nothing to end and must do no harm.
    EXPECT_FALSE(input.IsDragging());
    EXPECT_EQ(input.TeamMoveSpeed, 0);
    Input::ReleaseTouch(0, {700, 300});
    Step(2);
}

/// On a slow machine all of it falls into one frame.
TEST_F(BattleContext, AQuickSwipeTurnsTheTeamWhileTheFingerStays)
{
    using Engine::Input;
    AddBoss();
    Add(bandit, Side::Player, {0, 0, 9});
    const auto& input = Engine::Node::Create("input").Add<TavDaemon::InputManager>();
    Input::PressTouch(0, {500, 300});
    // No step lies between press and move, so the input first sees the finger when it has already
    // moved.
    Input::MoveTouch(0, {400, 300});
    Step(5);
    EXPECT_GT(input.TeamMoveSpeed, 0);
    Input::ReleaseTouch(0, {400, 300});
    Step(2);
    EXPECT_FALSE(input.IsDragging());
}

TEST_F(BattleContext, AWallRoundABossHoldsFromOneSideAndOnlyWhileTheTeamIsThere)
{
    AddBoss();
    TavGamePlay::BossCircle& circle = battle->circle;
    // Turns the centre by this angle and tells whether it has moved at all.
    const auto turns = [&](float angle)
    {
        const Vector3 before = circle.Centre->GetPosition();
        circle.Angle = angle;
        circle.Turn();
        return circle.Centre->GetPosition() != before;
    };
    EXPECT_TRUE(turns(2));
    // Blocks the side of the latest turn: after a turn of 2 another one to that side has no
    // effect, while one of -2 is free.
    EXPECT_TRUE(circle.Block());
    EXPECT_FALSE(turns(2));
    EXPECT_TRUE(turns(-2));
    // The turn back has lifted the wall, so this side is open until the team is blocked again.
    EXPECT_TRUE(turns(2)); // until they meet it again
    EXPECT_TRUE(circle.Block());
    EXPECT_FALSE(turns(2));
}

/// Else who has stopped before a wall, and turns back, is held by the wall that he leaves.
TEST_F(BattleContext, AWallRoundABossStopsOnlyWhoComesNearerToIt)
{
    TavGamePlay::BossCircle& circle = battle->circle;
    const Vector3 left{-9, 0, 3}, right{9, 0, 3};
    EXPECT_TRUE(circle.LeadsTo(left, {-6, 0, -3})); // without a boss any wall stops
    const Vector3 boss = AddBoss().GetNode().GetPosition();
    for (const float angle : {0.5f, -0.5f})
    {
        circle.Angle = angle; // above 0 clockwise: from before the boss to the left
        // The wall is the first point and the hero the second. Going clockwise he comes nearer to
        // the one on the left, and going the other way he leaves it.
        EXPECT_EQ(circle.LeadsTo(boss + left, boss + Vector3(-6, 0, -3)), angle > 0);
        // Mirrored on the right side: here the turn against the clock leads to the wall.
        EXPECT_EQ(circle.LeadsTo(boss + right, boss + Vector3(6, 0, -3)), angle < 0);
    }
}

/// As he sets out he touches it once more.
TEST_F(BattleContext, AWallRoundABossLetsGoWhoTurnsAwayFromIt)
{
    AddBoss();
    Actor& hero = Add(bandit, Side::Player, {0, 0, 9});
    hero.GetNode().SetTag(Client::Tags::Player);
    auto& team = clientBattle->GetCirclingTeam();
    team.TakePlaces();
    hero.GetNode().SetPosition(hero.PositionLocator->GetPosition());
    hero.SetActorState(Actor::States::InCheckPointBattle);
    hero.TurnOnBattleState(Actor::InCheckPointBattleState::GoToBattlePosition);
    // The team can't set out before its hero has arrived, so this has to come before the first
    // turn.
    for (int i = 0; i < 200 && !team.CanMove(); ++i)
    {
        Step();
    }
    Engine::Node& wall = Engine::Node::Create("wall");
    auto& volume = wall.Add<Engine::BoxCollider>();
    // A trigger reports the touch without pushing the hero away.
    volume.isTrigger = true;
    volume.size = {3, 4, 3};
    wall.Add<TavGamePlay::AirWall>();
    // Sets the team moving, lets the wall touch the hero, takes it far away again and tells
    // whether the team still moves.
    const auto turn = [&](float angle)
    {
        team.Move(angle);
        team.OnFixedStep();
        // The box reaches 1.5 to either side and its middle is 1 away, so it overlaps him.
        wall.SetPosition(hero.GetNode().GetPosition() + Vector3(1, 0, 0)); // on the clockwise side
        Step(2);
        wall.SetPosition({0, 0, -90});
        Step(2);
        return team.IsMoving;
    };
    // Done twice, because a block left over from the first round would stop the second.
    for (int time = 0; time < 2; ++time)
    {
        EXPECT_FALSE(turn(0.5f)) << time;
        EXPECT_TRUE(turn(-0.5f)) << time;
        // Once the wall is out of reach nothing of it may remain, or the next turn to that side
        // would fail without a touch.
        EXPECT_EQ(battle->circle.Wall, TavGamePlay::AroundDirection::None) << time;
    }
    hero.ActorType = TavGamePlay::ActorType::Summon;
    EXPECT_TRUE(turn(0.5f)) << "a summoned one doesn't go round with them";
}

/// Each time anew: his fall, the price, and the first cool-downs of his skills.
TEST_F(BattleContext, TheFallenRiseAsLongAsTheyCanBePaidFor)
{
    Actor& hero = Add(shaman, Side::Player, {0, 0, 0});
    Add(bandit, Side::Enemy, {0, 0, 40});
    const auto level = std::make_shared<TavGamePlay::MapLevelItem>();
    // The coins start at 1 and rise by 1 with each revival, the diamonds start at 20 and rise by
    // 10.
    level->RevivePrice = {1, 1, 3, 20, 10, 100};
    battle->level = level;
    auto& revivals = battle->GetRevivals();
    revivals.isOffered = true;
    revivals.coins = 3;
    revivals.diamonds = 39; // the third time it would be 40
    hero.StartCheckPointBattle();
    Client::Skill& skill = *hero.GetActorSkillManager()->GetSkills().front().second;
    // The first revival costs 1 coin and leaves 2, and the second costs 2 and leaves 0.
    for (const int left : {2, 0})
    {
        // Made ready before the fall, so a skill that isn't ready afterwards proves that its first
        // cool-down began anew.
        skill.SetSkillToReady();
        hero.SetActorToDead();
        ASSERT_TRUE(hero.IsDead());
        EXPECT_TRUE(revivals.CanBuy(hero));
        revivals.Buy(hero);
        EXPECT_EQ(revivals.coins, left);
        // He doesn't stand up at once: the steps go on until he is back in the battle.
        for (int i = 0; i < 300 && hero.GetState() != Actor::States::InCheckPointBattle; ++i)
        {
            Step();
        }
        ASSERT_FALSE(hero.IsDead());
        EXPECT_FALSE(skill.IsReady) << left;
        EXPECT_GT(skill.LeftCD, 0);
    }
    hero.SetActorToDead();
    EXPECT_TRUE(hero.IsDead());
    // No coins are left, and 39 diamonds are one short of 20 + 2 * 10.
    EXPECT_FALSE(revivals.CanBuy(hero));
    // Buying without the means must do nothing: the diamonds stay and he stays down.
    revivals.Buy(hero);
    EXPECT_EQ(revivals.diamonds, 39);
    EXPECT_TRUE(hero.IsDead());
}

TEST_F(BattleContext, InterruptionsAreCountedForTheirTasks)
{
    const Actor& hero = Add(bandit, Side::Player, {0, 0, 0});
    const auto skill = hero.Hero->InstantiateSkill(20201, 1);
    for (const int id : {1, 2, 3})
    {
        const auto task = std::make_shared<Client::MapTaskItem>();
        task->ItemID = id;
        // The first two tasks share a type, so one interruption has to count for both of them.
        task->Type = id == 3 ? 3 : 1;
        task->Count = 1;
        // One below his present health, so he starts just above the line.
        task->Value = {static_cast<int>(hero.Hero->GetHP()) - 1};
        task->InterruptSkill.emplace_back(20201, 1);
        clientBattle->GetTasks().tasks.emplace_back(id, task);
        clientBattle->GetTasks().counts.emplace_back(id, 0);
    }
    const auto getCounts = [this]
    {
        std::vector<int> counts;
        for (const auto& [id, count] : clientBattle->GetTasks().counts)
        {
            counts.push_back(count);
        }
        return counts;
    };
    // Nothing counts while the teaching guide runs.
    clientBattle->IsInTeachGuide = true;
    clientBattle->GetTasks().OnInterrupted(*skill);
    EXPECT_THAT(getCounts(), ElementsAre(0, 0, 0));
    clientBattle->IsInTeachGuide = false;
    clientBattle->GetTasks().OnInterrupted(*skill);
    EXPECT_TRUE(clientBattle->GetTasks().CheckHealth()); // everybody is above the line
    EXPECT_THAT(getCounts(), ElementsAre(1, 1, 1));
    // Health equal to the value already fails, as he has to stay above it.
    hero.Hero->SetHP(static_cast<float>(clientBattle->GetTasks().tasks.back().second->Value[0]));
    EXPECT_FALSE(clientBattle->GetTasks().CheckHealth()); // on the line
    // Sets the counts back to 0 and keeps the tasks themselves.
    clientBattle->GetTasks().Restart();
    EXPECT_THAT(getCounts(), ElementsAre(0, 0, 0));
}

} // namespace
