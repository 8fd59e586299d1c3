/*
 * Lets two teams of the same four monsters fight without a player and writes each change of health
 * as a line of text. The test runs that fight three times and expects the same text, the last time
 * with a camera and an open display, so drawing must not touch the course of a fight.
 */
#include "client/actors/mind/ClientActor.h"
#include "client/heroes/Hero.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "tests/support/Battlefield.h"

namespace
{

/// Two like teams of the sample game who are left to themselves.
class TeamFight : public Testing::Battlefield
{
public:
    /// Everything that became of anybody's health, until a side is gone.
    std::string FightToTheEnd(bool isFilmed = false)
    {
        if (isFilmed)
        {
            Engine::Node& camera = Engine::Node::Create("camera");
            camera.SetPosition({0, 8, -14});
            camera.SetEuler({30, 0, 0});
            camera.Add<Engine::Camera>();
        }
        std::vector<Actor*> all;
        for (const int monster : {1000201, 1000301, 1000401, 1000502})
        {
            // Two actors join in each round, so the pairs stand at x 0, 2, 4 and 6.
            const auto place = static_cast<float>(all.size());
            all.push_back(&Add(monster, Side::Player, {place, 0, -4}));
            all.push_back(&Add(monster, Side::Enemy, {place, 0, 4}));
        }
        for (Actor* actor : all)
        {
            actor->StartCheckPointBattle();
        }
        const auto isGone = [&](Side side)
        {
            return std::all_of(all.begin(), all.end(),
                               [side](const Actor* actor) { return actor->Side != side || actor->IsDead(); });
        };
        for (int second = 0; second < 180 && !isGone(Side::Player) && !isGone(Side::Enemy); ++second)
        {
            Fight(1);
        }
        // Exactly one side may be gone; a fight that is still undecided after 180 seconds fails
        // here.
        EXPECT_NE(isGone(Side::Player), isGone(Side::Enemy));
        std::ostringstream course;
        for (const Change& change : changes)
        {
            course << change.time << ' ' << change.actorId << ' ' << change.hp << '\n';
        }
        return course.str();
    }

private:
    // The base leaves this method open, and without it no TeamFight could be made outside TEST_F.
    void TestBody() override {}
};

TEST(Fights, ComeToTheSameEndFromTheSameSeed)
{
    const std::string first = TeamFight().FightToTheEnd();
    // Two empty texts would be alike as well.
    EXPECT_GT(std::ranges::count(first, '\n'), 50);
    EXPECT_EQ(TeamFight().FightToTheEnd(), first);
    ASSERT_TRUE(Engine::Display::OpenHeadless(64, 36));
    EXPECT_EQ(TeamFight().FightToTheEnd(true), first);
    Engine::Display::Close();
}

} // namespace
