/*
 * Feeds battle reports written as JSON to a ReportTimeLine and checks which records it runs, in
 * what order and at what time of its clock. A report maps moments to lists of records; steps of
 * the clock or the server's time make a moment due, and the callback writes each record that is
 * run into the list that the tests compare. Two kinds of records make trouble from within the
 * callback: one throws, the other resets the timeline that is just running it.
 */
#include "client/serverbattle/ReportTimeLine.h"
#include "engine/core/Text.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using Client::ReportTimeLine;
using Engine::Json;
using testing::ElementsAre;
using testing::IsEmpty;

/// Writes down what is executed, as "time:number".
class ReportTimeLineTest : public Testing::SteppedWorld
{
protected:
    void Add(const std::string& report) { line.ManagermentBattleReports(Json::Parse(report).value()); }

    std::vector<std::string> done;
    ReportTimeLine line{[this](const Json& record, int time)
                        {
                            // Noted before the throw or the reset, so that a record which fails or
                            // ends the battle still shows up, such as "8:3".
                            done.push_back(Engine::Concat(time, ":", record.At(0).AsInt()));
                            if (record.At(1) == Json("bad"))
                            {
                                throw Engine::JsonError("a bad record");
                            }
                            if (record.At(1) == Json("end"))
                            {
                                line.Reset();
                            }
                        }};
};

TEST_F(ReportTimeLineTest, OneMomentFallsDueWithEachStepAndWithEachWordOfTheServer)
{
    Add(R"({"100": [[3, 1], [4, 1]], "50": [[2, 1]], "200": [], "150": [[5, 1]]})");
    Add(R"({"100": [[6, 1]]})");
    EXPECT_EQ(line.Count(), 4u);
    EXPECT_FALSE(line.RefreshBattleTickTimer(49));
    EXPECT_THAT(done, IsEmpty());
    // The clock stands at 1049 now, past all four moments, yet only 50 is run. 100 waits for the
    // next step, 150 for Synchronize and the empty 200 for ExcuteBattleEvents.
    line.RefreshBattleTickTimer(1000);
    EXPECT_THAT(done, ElementsAre("50:2"));
    line.RefreshBattleTickTimer(20);
    EXPECT_THAT(done, ElementsAre("50:2", "100:3", "100:4", "100:6"));
    line.Synchronize(1069);
    EXPECT_EQ(done.back(), "150:5");
    line.ExcuteBattleEvents();
    EXPECT_TRUE(line.IsEmpty());
}

TEST_F(ReportTimeLineTest, TheClockFollowsTheServersLittleByLittle)
{
    struct
    {
        float server, clock;
    } const cases[] = {{1150, 1020}, {950, 1000}, {1100, 1020}, {1099, 1000}, {700, 940}, {901, 1000}};
    for (const auto& [server, clock] : cases)
    {
        line.Reset();
        line.SetBattleTime(1000);
        line.Synchronize(server);
        EXPECT_FLOAT_EQ(line.GetBattleTime(), clock) << server;
    }
    line.Reset();
    line.SetBattleTime(1000);
    for (int i = 0; i < 4; ++i)
    {
        // A gap of 50 is too small to move the clock by itself, but such gaps add up: four of them
        // make it 40 later.
        line.Synchronize(line.GetBattleTime() + 50);
    }
    EXPECT_FLOAT_EQ(line.GetBattleTime(), 1040);
}

TEST_F(ReportTimeLineTest, CatchingUpDoesNothingTwiceAndEndsWithNothingLeft)
{
    Add(R"({"0": [[1, 1]], "20": [[2, 1]]})");
    line.RefreshBattleTickTimer(20);
    line.RefreshBattleTickTimer(20);
    line.StartCatchUp(100, 25);
    line.Synchronize(5000); // only noted
    EXPECT_FLOAT_EQ(line.GetBattleTime(), 40);
    // Record 2 has been run and is passed over; 3 is new at the same moment and is run although
    // the clock is already at 40.
    Add(R"({"20": [[2, 1], [3, 1]], "60": [[4, 1]], "400": [[5, 1]]})");
    int steps = 0;
    // From 40 in steps of 20 the 18th call reaches 400 and returns true, as nothing is left; the
    // 17 before it are counted.
    while (!line.RefreshBattleTickTimer(20))
    {
        ++steps;
    }
    EXPECT_EQ(steps, 17); // until 400 was due
    EXPECT_THAT(done, ElementsAre("0:1", "20:2", "20:3", "60:4", "400:5"));
    line.EndCatchUp();
    EXPECT_FLOAT_EQ(line.GetBattleTime(), 5000);
    EXPECT_FALSE(line.IsReconnecting());
}

TEST_F(ReportTimeLineTest, ReportsCanBeMendedBeforeTheyAreDue)
{
    Add(R"({"100": [[1, 3, 7], [2, 4, 7]], "200": [[3, 3, 7], [4, 21, 7], [5, 3, 8]]})");
    EXPECT_EQ(line.ArrangementReportKey(150), 150);
    EXPECT_EQ(line.ArrangementReportKey(100), 101);
    EXPECT_EQ(line.ArrangementReportKey(100), 102);
    // The 21 for 7 removes the 3 and the 21 of 7 at moment 200. The 3 for 8 removes nothing, so
    // record 5 stays.
    line.DeleteInvalidMoveEvents(200, Json::Parse("[[9, 21, 7], [10, 3, 8]]").value());
    line.AnalysisBattleReport(100);
    line.AnalysisBattleReport(200);
    EXPECT_THAT(done, ElementsAre("100:1", "100:2", "200:5"));
}

TEST_F(ReportTimeLineTest, WhatIsBrokenIsLeftOutAndNamed)
{
    Add(R"({"soon": [[1, 1]], "-5": [[2, 1]], "7": {"a": 1}, "8": [[3, "bad"], 4, [], ["x", 1], [5, 1]]})");
    Add(R"([1, 2])");
    line.RefreshBattleTickTimer(100);
    EXPECT_THAT(done, ElementsAre("8:3", "8:5"));
    EXPECT_TRUE(line.IsEmpty());
    EXPECT_TRUE(HasLogged("soon"));
    EXPECT_TRUE(HasLogged("battle report at 8"));
}

TEST_F(ReportTimeLineTest, ARecordMayEndItsBattle)
{
    // The reset comes in the middle of moment 0, so record 2 of the same list is dropped along
    // with moment 1.
    Add(R"({"0": [[1, "end"], [2, 1]], "1": [[3, 1]]})");
    EXPECT_FALSE(line.RefreshBattleTickTimer(20));
    EXPECT_THAT(done, ElementsAre("0:1"));
    EXPECT_TRUE(line.IsEmpty());
    EXPECT_FLOAT_EQ(line.GetBattleTime(), 0);
}

} // namespace
