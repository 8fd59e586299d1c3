/*
 * Checks how the client keeps the centres of teams that circle a boss. The server's word comes in
 * through Hear, the player's finger through Move and Stop, and RefreshCenterLocatorPos turns the
 * centres step by step. The tests follow how the own team's angle is adjusted so that it stays
 * near the server's, and what order each word of the server results in.
 */
#include "client/serverbattle/TeamCentres.h"
#include "engine/core/Text.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{

using namespace Client::ServerBattleData;
using Client::ReportRecord;
using Client::TeamCentres;
using Engine::Json;
using Engine::Vector3;
using Kind = TeamCentres::Order::Kind;

constexpr int Me = 1;
constexpr int Friend = 2;
constexpr Vector3 Boss{0};

class TeamCentresTest : public testing::Test
{
protected:
    TeamCentresTest()
    {
        // Both teams stand on a circle of radius 7 around the boss, opposite each other at 0 and
        // 180 degrees. Other uids are unknown to it.
        teams.ConfigTeamsCenterPos(TeamCenterPosData(Read("[1, 11, [[1, [0, 7]], [2, [0, -7]]]]")));
    }
    static ReportRecord Read(const std::string& text) { return {Json::Parse(text).value(), {.height = 1}}; }
    /// The server's word on a team whose centre it has at so many degrees.
    TeamCentres::Order Hear(int uid, float speed, int mode, float degrees, float finger = 0.5f)
    {
        // Zero degrees is (0, 7) in x and z, and 180 degrees is (0, -7), just where the two teams
        // begin.
        const Vector3 place = Engine::AngleAxis(degrees, {0, 1, 0}) * Vector3(0, 0, 7);
        const ActorAroundMoveData record(Read(
            Engine::Concat("[1, 9, ", uid, ", ", speed, ", ", mode, ", [", place.x, ", ", place.z, "]]")));
        return teams.ActorAroundMove(record, Boss, {Me, finger});
    }
    TeamCentres teams;
};

TEST_F(TeamCentresTest, ACentreStaysOnItsCircle)
{
    EXPECT_EQ(Hear(Friend, 0.5f, 0, 180).kind, Kind::Start);
    // 180 steps of 0.5 degrees are 90 degrees.
    for (int i = 0; i < 180; ++i)
    {
        teams.RefreshCenterLocatorPos(Boss, 7);
    }
    const Vector3 place = teams.Find(Friend)->Pos; // a quarter, clockwise
    EXPECT_NEAR(place.x, -7, 0.01f);
    EXPECT_NEAR(place.z, 0, 0.01f);
    EXPECT_EQ(place.y, 1);
    EXPECT_EQ(teams.Find(Me)->Pos, Vector3(0, 1, 7));
    // A team without a configured centre gets no order.
    EXPECT_EQ(Hear(3, 0.5f, 0, 0).kind, Kind::None);
}

TEST_F(TeamCentresTest, TheOwnTeamKeepsNearToTheServers)
{
    const TeamCentres::Own own{Me, 0.5f};
    EXPECT_TRUE(teams.Move(0.5f, own));
    // Only a change of direction counts as a new move, not another speed.
    EXPECT_FALSE(teams.Move(0.7f, own)); // that way already
    struct
    {
        float server, angle;
    } const cases[] = {{-10, 0.45f}, {60, 0.55f}, {0, 0.5f}}; // behind, far ahead, as fast
    // The own team is at 0 degrees. If the server has it behind, at -10, it turns a tenth slower,
    // 0.45 instead of 0.5; if ahead, at 60, a tenth faster.
    for (const auto& [server, angle] : cases)
    {
        EXPECT_EQ(Hear(Me, 0.5f, 0, server).kind, Kind::Start);
        EXPECT_NEAR(teams.Find(Me)->AroundAngle, angle, 0.001f) << server;
    }
    EXPECT_TRUE(teams.Move(-0.5f, own));
    EXPECT_EQ(teams.GetMoveDirection(), -1);
    Hear(Me, -0.4f, 1, -60); // a buff has slowed it
    EXPECT_EQ(teams.Find(Me)->Speed, -0.4f);
    Hear(Me, -0.5f, 1, -60);
    // Turning the other way, ahead means a smaller angle: -60 makes it faster, -0.55, and 20 makes
    // it slower.
    EXPECT_NEAR(teams.Find(Me)->AroundAngle, -0.55f, 0.001f);
    Hear(Me, -0.5f, 1, 20); // behind
    EXPECT_NEAR(teams.Find(Me)->AroundAngle, -0.45f, 0.001f);
}

TEST_F(TeamCentresTest, ATeamThatIsCarriedOffIsThereForTheServerToo)
{
    EXPECT_TRUE(teams.Move(0.5f, {Me, 0.5f}));
    EXPECT_TRUE(teams.Transfer(Me, 7, 0));
    const auto& team = *teams.Find(Me);
    EXPECT_EQ(team.Pos, Vector3(7, 1, 0));
    // The server's place is moved along with the own one, so the team is not taken to be far from
    // it afterwards.
    EXPECT_EQ(Vector3(team.ServerPosX, 1, team.ServerPosZ), team.Pos);
    EXPECT_FALSE(teams.Transfer(3, 0, 0));
}

/// After a cut the server goes on turning a team that no finger moves.
TEST_F(TeamCentresTest, TheOwnTeamGoesWithTheServerWithoutAFinger)
{
    EXPECT_EQ(Hear(Me, 0.5f, 0, 2, 0).kind, Kind::Start);
    // Two degrees are enough to hurry without a finger.
    EXPECT_NEAR(teams.Find(Me)->AroundAngle, 0.55f, 0.001f);
    EXPECT_EQ(Hear(Me, 0.5f, 0, -10, 0).kind, Kind::Start);
    EXPECT_NEAR(teams.Find(Me)->AroundAngle, 0.45f, 0.001f);
}

TEST_F(TeamCentresTest, AStopMovesOnlyWhoIsFarOff)
{
    Hear(Friend, 0.5f, 0, 180);
    auto order = Hear(Friend, 0, 0, 184);
    EXPECT_EQ(order.kind, Kind::Stop);
    // 4 degrees off is left as it is, 6 degrees off is corrected; the limit lies between.
    EXPECT_FALSE(order.isMoved);
    EXPECT_FALSE(teams.Find(Friend)->IsMoving);
    EXPECT_TRUE(Hear(Friend, 0, 0, 186).isMoved);

    teams.Move(0.5f, {Me, 0.5f});
    teams.SetMoving(Friend, true, 0.5f); // by a script, the same way
    EXPECT_EQ(teams.Find(Friend)->MoveMode, 1);
    Hear(Friend, 0, 0, 186);
    // The server's stop also clears the mode that SetMoving has set.
    EXPECT_EQ(teams.Find(Friend)->MoveMode, 0);
    order = Hear(Me, 0, 0, 2);
    EXPECT_EQ(order.kind, Kind::None); // the finger is still down
    EXPECT_TRUE(teams.Find(Me)->IsMoving);
    // Stop is what lets the server's next stop through: the finger's speed handed to Hear is the
    // same as before.
    EXPECT_TRUE(teams.Stop(Me));
    EXPECT_EQ(Hear(Me, 0, 0, 2).kind, Kind::Stop);
}

} // namespace
