#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/FighterBirths.h"
#include "client/battle/Fighters.h"
#include "client/hud/BattleMainUI.h"
#include "client/story/StoryCommandManager.h"
#include "tests/battle/LevelSession.h"

namespace
{

using Client::Services;
using Engine::Node;
using TavGamePlay::Actor;

/// Rows of buffs that need a whole battle round them: a boss to be circled, panels, a story, a score.
class SpecialRows : public Testing::LevelSession
{
protected:
    /// As seen from the boss, in degrees.
    static float GetAngle(const Node& node)
    {
        const Engine::Vector3 way =
            node.GetPosition() - Services::battleManager->circle.boss->GetNode().GetPosition();
        return glm::degrees(std::atan2(way.x, way.z));
    }
    static float GetTurn(float from, float to) { return std::remainder(to - from, 360.0f); }
};

TEST_F(SpecialRows, ReachBeyondTheirCarrier)
{
    ExpectErrors({"MapEnemyItem 0:", "MapEnemyItem 77:"});
    Enter();
    Begin(20501);
    auto& battle = *Services::battleManager;
    const auto areReady = [&]
    {
        return IsFighting() && std::ranges::all_of(battle.fighters.players, [](const auto& hero)
                                                   { return hero->IsInBattlePostion(); });
    };
    ASSERT_TRUE(StepFor(60, areReady));
    Actor& boss = *battle.circle.boss;
    EXPECT_EQ(boss.GetNode().GetTag(), "Boss"); // some skills are for bosses alone
    boss.SetActorCanBeAttack(false);
    Actor& hero = *battle.fighters.players.at(0);
    // Nobody is left of a creature that nobody knows.
    const size_t fighters = battle.fighters.all.size();
    for (const std::vector<double>& row : {std::vector<double>{701, 0.45, 10, 0.01, 5}, {706, 77, 2}})
    {
        Give(hero, boss, row);
        EXPECT_TRUE(Services::clientBattleManager->SummonTeam.empty());
        EXPECT_EQ(battle.fighters.all.size(), fighters);
    }
    const size_t line = log.size();

    // To another place round the boss, alone or all together.
    const float before = GetAngle(hero.GetNode());
    Give(hero, boss, {711, 1, 90});
    EXPECT_NEAR(GetTurn(before, GetAngle(hero.GetNode())), 90, 0.5f);
    EXPECT_FALSE(hero.IsInTeamFormation());
    std::vector<float> angles{GetAngle(*battle.circle.Centre)};
    for (const auto& one : battle.fighters.players)
    {
        angles.push_back(GetAngle(one->GetNode()));
    }
    Give(hero, boss, {712, 1, -40});
    EXPECT_NEAR(GetTurn(angles[0], GetAngle(*battle.circle.Centre)), -40, 0.5f);
    for (size_t i = 0; i < battle.fighters.players.size(); ++i)
    {
        EXPECT_NEAR(GetTurn(angles[i + 1], GetAngle(battle.fighters.players[i]->GetNode())), -40, 0.5f) << i;
    }

    // Creatures and traps, which live for two seconds.
    const auto& summoned = Services::clientBattleManager->SummonTeam;
    for (const std::vector<double>& row : {std::vector<double>{701, 90101, 2, 90, 2, 1},
                                           {706, 90101, 2, 10010},
                                           {701, 90101, 2, 90, 2, 1, 0, 1}})
    {
        const size_t count = summoned.size();
        Give(hero, boss, row);
        ASSERT_EQ(summoned.size(), count + 1);
        const Engine::Ref<Actor> creature = summoned.back();
        EXPECT_TRUE(IsLiving(creature));
        EXPECT_EQ(creature->Side, row.size() > 7 ? hero.Side : boss.Side); // its caller is the boss
        EXPECT_LT(creature->DistanceTo(boss), 5) << row[0];                // no shot has told another place
        Step(80);
        EXPECT_TRUE(IsLiving(creature)) << row[0];
        EXPECT_TRUE(StepFor(3, [&] { return !IsLiving(creature); })) << row[0];
    }
    const Engine::Vector3 place = hero.GetNode().GetPosition();
    for (const float height : {-20.0f, 7.0f}) // where a shot has struck
    {
        Services::clientBattleManager->GetBirths().InstantiateSummonTrap(
            hero, place + Engine::Vector3(0.5f, height, 0), {706, 90101, 1});
        EXPECT_NEAR(summoned.back()->GetNode().GetPosition().y, place.y, 0.3f) << height;
    }

    // They may multiply, but only so far.
    constexpr size_t many = 50;
    ExpectErrors({"too many are summoned"});
    for (size_t i = 0; i < 2 * many; ++i)
    {
        Give(hero, boss, {706, 90101, 2, 10010});
    }
    EXPECT_EQ(summoned.size(), many);
    Step(150);

    // The panel: balls that drops light, and a boss who loses his temper.
    Client::BattleMainUI& panel = *Client::BattleMainUI::current.Get();
    Give(hero, boss, {135, 3});
    EXPECT_TRUE(panel.energyBalls.CanFlyToCollect());
    Give(hero, boss, {127, 1, 1});
    EXPECT_FALSE(panel.energyBalls.CanFlyToCollect()); // two of three
    Step(100);
    Give(hero, boss, {134});
    EXPECT_TRUE(panel.energyBalls.CanFlyToCollect());
    notes.clear();
    Give(boss, boss, {537});
    EXPECT_TRUE(StepFor(2, [] { return IsShown("AllianceBossViolentEffectPanel"); }));
    EXPECT_TRUE(StepUntilNoted("event 83 []"));
    EXPECT_TRUE(StepFor(5, [] { return !IsShown("AllianceBossViolentEffectPanel"); }));

    // Words, a story, and the end.
    Give(hero, boss, {709, 2003});
    Give(hero, boss, {707, 1});
    const auto& story = Client::StoryCommandManager::Instance;
    EXPECT_TRUE(StepFor(5, [&] { return story->IsPlaying; }));
    story->StorySkip(story->GetNode());
    EXPECT_TRUE(StepFor(5, IsFighting));
    for (size_t i = line; i < log.size(); ++i)
    {
        EXPECT_EQ(log[i].find("rror"), std::string::npos) << log[i];
    }
    Give(hero, boss, {708, 60});
    EXPECT_TRUE(IsFighting());
    Give(hero, boss, {708, 60});
    EXPECT_TRUE(StepFor(10, [] { return IsShown("BattleDefeatPanel"); }));
}

} // namespace
