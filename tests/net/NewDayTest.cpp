/*
 * Runs a client against a test server through the turn of a day and checks what each side has
 * reset. Three of the tests first write an account into the server's folder, restart the server so
 * that it starts from the changed account, and only then log in. The clock is then moved near or
 * past midnight, and StepUntil lets the client run until the change shows in its data store or in
 * a panel. Panels are opened before midnight and not again after it, so the checks cover the
 * refresh of what is already on the screen.
 */
#include "client/base/NotificationCenter.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Clock.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"
#include "tests/net/GameSession.h"
#include "tests/support/TimeZone.h"
#include "tools/server/Accounts.h"

namespace
{

using Engine::Json;

// Both readers look into panels that have to exist already, so a test waits for IsShown before it
// calls them.
class NewDay : public Testing::GameSession
{
protected:
    /// Which the list of trials shows at the duel while it has nothing to pay.
    static const Engine::Node* FindMarkOfTheDuel()
    {
        // "LevelMap" is the list with the cards, while "LevelMapPanel" is the map whose
        // Header/List button opens it. A result of null means that no card bears the name.
        const Engine::Node& list = *Client::UIManager::state.InstantiatedPanelDic["LevelMap"];
        for (const Engine::Node* card : list.FindChild("Map_Panel/Grid/Trials")->GetChildren())
        {
            const Engine::Node* const name = card->FindChild("Name");
            if (name != nullptr && name->Get<Engine::Label>()->GetText() == "A Duel")
            {
                return card->FindChild("Done");
            }
        }
        return nullptr;
    }
    /// What "Where to find it" says of it.
    static std::string ReadWayToTheDuel()
    {
        const Engine::Node& panel = *Client::UIManager::state.InstantiatedPanelDic["ItemGetWayPanel"];
        for (const Engine::Node* way : panel.FindChild("Ways")->GetChildren())
        {
            const auto read = [way](const char* part)
            { return way->FindChild(part)->Get<Engine::Label>()->GetText(); };
            // The check for activity comes first, so a hidden row is skipped before its labels are
            // looked up. If no row fits, the empty text returned fails both expectations of the
            // test that reads it.
            if (way->IsActive() && read("Name") == "A Duel")
            {
                return read("Problem");
            }
        }
        return "";
    }
};

/// It begins where he and his server are.
TEST_F(NewDay, ReachesWhoPlaysThroughMidnight)
{
    constexpr double wednesday =
        1'700'107'100; // a hundred seconds are left of it there; the duel pays on Thursdays
    // The sign is the POSIX one: Etc/GMT+4 lies four hours behind UTC. 1'700'107'100 is 03:58:20
    // UTC on a Thursday, thus 23:58:20 on Wednesday here, and midnight falls at 1'700'107'200. The
    // zone is set before Start so that client and server both begin in it.
    const Testing::TimeZone west("Etc/GMT+4");
    Start();
    Engine::Clock::Hold(wednesday);
    Tools::Accounts accounts(serverOptions.folder / "accounts", serverOptions.content);
    const auto account = accounts.LogIn("Ariane");
    account.data["game"]["trials"].Set("40002", 1); // he has won it
    accounts.Save(account);
    RestartServer();
    LogIn();
    // This wound is written only into the client's store, after login, so the client has to drop
    // it itself when the day turns.
    Client::DataCenterManager::GetInstance().UpdateUserDataByKey("crusadeData&&herosInfo&&1&&HP", 0);
    const Json day = Read("today&&day");
    Client::UIManager::ShowUIPanel("LevelMapPanel");
    ASSERT_TRUE(StepUntil([] { return IsShown("LevelMapPanel"); }));
    Engine::Node& map = *Client::UIManager::state.InstantiatedPanelDic["LevelMapPanel"];
    Engine::EventListener::Get(*map.FindChild("Header/List")).OnClick();
    ASSERT_TRUE(StepUntil([] { return IsShown("LevelMap"); }));
    // The node is kept and read again after midnight, so the open list has to update this very
    // card.
    const Engine::Node* const mark = FindMarkOfTheDuel();
    ASSERT_NE(mark, nullptr);
    EXPECT_TRUE(mark->IsActive());
    constexpr int gems = 2;
    Client::UIManager::ShowTipPanel("ItemGetWayPanel", {Engine::ToValue(gems)});
    ASSERT_TRUE(StepUntil([] { return IsShown("ItemGetWayPanel"); }));
    EXPECT_THAT(ReadWayToTheDuel(), testing::StartsWith("Pays again"));
    Engine::Clock::Advance(80);
    // The 80 seconds stop short of the 100 that were left, so midnight is crossed while the client
    // is being stepped, as it would be in play.
    EXPECT_TRUE(StepUntil([&] { return Read("today&&day").AsInt() == day.AsInt() + 1; }));
    EXPECT_EQ(Read("today&&again").Write(), "[40002]");
    EXPECT_TRUE(Read("trials&&40002").IsNull());
    EXPECT_TRUE(Read("crusadeData&&herosInfo&&1").IsNull()) << "wounds heal overnight";
    EXPECT_FALSE(mark->IsActive()) << "the list is still open";
    EXPECT_EQ(ReadWayToTheDuel(), "×20");
}

/// He was away when it was won, and for so long that it pays again.
TEST_F(NewDay, FindsTheTrialOpenOfWhichHeOnlyReadsNow)
{
    Start();
    Tools::Accounts accounts(serverOptions.folder / "accounts", serverOptions.content);
    const auto account = accounts.LogIn("Ariane");
    // The report lies beside "game", not in it. The temporary Json is there because account is
    // const, and what it sets has to be seen through account.data, as Save gets nothing else.
    Json(account.data).Set("unread", *Json::Parse(R"([{"missionId": 40002, "isWon": true, "items": []}])"));
    accounts.Save(account);
    RestartServer();
    LogIn();
    // Waiting for the panel comes first: the count would be null before the report was read too,
    // and would prove nothing.
    ASSERT_TRUE(StepUntil([] { return IsShown("ConfirmCancelPanel"); }));
    EXPECT_TRUE(Read("trials&&40002").IsNull());
}

/// On the days on which all who wait there are back.
TEST_F(NewDay, MakesTheCaveUnknownAgain)
{
    // Exactly two days (172,800 seconds) after the Wednesday above, so again 23:58:20 in this
    // zone, with Saturday a hundred seconds away.
    constexpr double friday = 1'700'279'900;
    const Testing::TimeZone west("Etc/GMT+4");
    Start();
    Engine::Clock::Hold(friday);
    LogIn();
    Run("local Cave = require('ui.Cave') Cave.Win(Cave.LevelAt(2))");
    Client::UIManager::ShowUIPanel("BigSecretMissionMapPanel", false);
    ASSERT_TRUE(StepUntil([] { return IsShown("BigSecretMissionMapPanel"); }));
    const Engine::Node& cave = *Client::UIManager::state.InstantiatedPanelDic["BigSecretMissionMapPanel"];
    const auto isWayOnKnown = [&cave] { return cave.FindChild("View/Map/Points/2")->IsActive(); };
    ASSERT_TRUE(StepUntil(isWayOnKnown));
    Engine::Clock::Advance(80);
    // Point 2 was opened by the win and has to vanish first. Point 1 is awaited after that, and
    // the last check makes sure that its return hasn't brought point 2 back.
    EXPECT_TRUE(StepUntil([&] { return !isWayOnKnown(); }));
    EXPECT_TRUE(StepUntil([&cave] { return cave.FindChild("View/Map/Points/1")->IsActive(); }))
        << "he comes in anew";
    EXPECT_FALSE(isWayOnKnown());
}

TEST_F(NewDay, BringsWhoStaysOvernightNoMoreEnergyThanHisLevelHolds)
{
    Start();
    Tools::Accounts accounts(serverOptions.folder / "accounts", serverOptions.content);
    const auto account = accounts.LogIn("Ann");
    Json player = account.data["game"]["player_info"];
    // The cap is read from the server's own table for his level, so the test holds when the table
    // changes. With a cap of 60, say, he would start at 55 and twelve hours later have to stand at
    // 60.
    const int cap = accounts.FindRow("user_level", player["level"])["energyCap"].AsInt();
    player.Set("energy", cap - 5);
    player.Set("energyCTS", static_cast<int>(Engine::Clock::Wall()));
    player.Set("diamond", 1000);
    accounts.Save(account);
    RestartServer();
    LogIn("Ann");
    // Without this, an account that was full from the start would pass the last check too.
    EXPECT_LT(Read("player_info&&energy").AsInt(), cap);
    Engine::Clock::Advance(12 * 3600);
    Step(100);
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    const int gems = Read("player_info&&diamond").AsInt();
    connection->Request("connector.heroHandler.recruit", Json::Object(), [](bool, const Json&) {});
    // The callback is empty, so the falling number of diamonds is the sign that the server's
    // answer has reached the store.
    ASSERT_TRUE(StepUntil([&] { return Read("player_info&&diamond").AsInt() < gems; }));
    Step(100); // until it is counted on
    EXPECT_EQ(Read("player_info&&energy").AsInt(), cap);
}

TEST_F(NewDay, APurchaseLeavesTheListOfTrialsAlone)
{
    Start();
    LogIn();
    Client::UIManager::ShowUIPanel("LevelMapPanel");
    ASSERT_TRUE(StepUntil([] { return IsShown("LevelMapPanel"); }));
    Press("LevelMapPanel", "Header/List");
    ASSERT_TRUE(StepUntil([] { return IsShown("LevelMap"); }));
    Step(5);
    const Engine::Node& content =
        *Client::UIManager::state.InstantiatedPanelDic["LevelMap"]->FindChild("Map_Panel");
    auto& list = *content.Get<Engine::ScrollView>();
    list.Press(true);
    // Dragging from the head by -90 pulls the content below its place, and once released it moves
    // up again, so its y grows from step to step.
    list.Drag({0, 0}, {0, -90}); // it was at its head, and springs back
    list.Press(false);
    // The change is made in a clone, so that the store gets it through the update below and not
    // before.
    Json today = Read("today").Clone(); // he buys energy, and has the answer
    today.Set("bought", Json::Object({{"7", 1}}));
    Client::DataCenterManager::GetInstance().UpdateUserDataByKey("today", today);
    TavNotification::NotificationCenter::GetInstance().PostNotification(
        TavNotification::Events::REFRESH_HEADER_ASSETS);
    Step();
    // Taken after the refresh, while the list is still on its way back. Had the purchase rebuilt
    // the list or put it at its head, it would be at rest and the two readings would be equal.
    const float place = content.GetLocalPosition().y;
    Step(5);
    EXPECT_GT(content.GetLocalPosition().y, place);
}

} // namespace
