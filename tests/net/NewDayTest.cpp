#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "engine/core/Clock.h"
#include "tests/net/GameSession.h"
#include "tests/support/TimeZone.h"

namespace
{

using Engine::Json;

class NewDay : public Testing::GameSession
{
};

/// It begins where he and his server are.
TEST_F(NewDay, ReachesWhoPlaysThroughMidnight)
{
    constexpr double wednesday =
        1'700'107'190; // ten seconds are left of it there; the duel pays on Thursdays
    const Testing::TimeZone west("Etc/GMT+4");
    Start();
    Engine::Clock::Hold(wednesday);
    LogIn();
    connection->Request("connector.missionHandler.endTrial", Json::Object({{"missionId", 40002}}),
                        [](bool, const Json&) {});
    ASSERT_TRUE(StepUntil([this] { return server.GetGame("Ariane")["trials"].Has("40002"); }));
    Client::DataCenterManager::GetInstance().UpdateUserDataByKey("crusadeData&&herosInfo&&1&&HP", 0);
    const Json day = Read("today&&day");
    EXPECT_TRUE(StepUntil([&] { return Read("today&&day").AsInt() == day.AsInt() + 1; }));
    EXPECT_EQ(Read("today&&again").Write(), "[40002]");
    EXPECT_TRUE(Read("trials&&40002").IsNull());
    EXPECT_TRUE(Read("crusadeData&&herosInfo&&1").IsNull()) << "wounds heal overnight";
}

} // namespace
