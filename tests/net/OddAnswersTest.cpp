/*
 * Feeds the client answers and pushes that are valid JSON but have the wrong shape, and checks
 * that only the bad part is lost. Replies are set by route on the test server before the client
 * asks, and pushes go out through its connector. The tests then step the client and look at the
 * panels, the data store, the log and the folder of crash reports, which has to stay empty where
 * it is checked. Some tests begin in the midst of play with Enter, others with Start and LogIn,
 * because there the way in is itself what is tried.
 */
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/heroes/Hero.h"
#include "client/net/GameEntry.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/services/LMCrashReportController.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/io/Files.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "tests/battle/LevelSession.h"

namespace
{

using namespace Client;
using Engine::Json;

/// What a server of another version says, or one whose people have made a mistake: the panels stay usable.
class OddAnswers : public Testing::LevelSession
{
protected:
    void Open(const std::string& panel, const std::string& parameters = "")
    {
        // The parameters are pasted as text into a Lua table: Open("HeroInfoPanelNew", "1") runs
        // UIManager.ShowUIPanel('HeroInfoPanelNew', true, {1}).
        Run("UIManager.ShowUIPanel('" + panel + "', true, {" + parameters + "})");
        ASSERT_TRUE(StepUntil([&] { return IsShown(panel); }));
    }
    static Engine::Node& Find(const std::string& panel, const std::string& path)
    {
        // The panel has to have been opened before, as at() throws for an unknown name, and the
        // path has to exist, as its result is dereferenced.
        return *UIManager::state.InstantiatedPanelDic.at(panel)->FindChild(path);
    }
    /// Answered in that way.
    void Order(Engine::Node& button, const std::string& route, const char* answer)
    {
        // The order matters: the reply must be in place before the click, and older requests are
        // taken away so that the wait below ends only with one sent after it. The last line's
        // condition is never true, so it runs its full time and lets the answer be handled.
        server.SetReply("connector.heroHandler." + route, Json::Parse(answer).value());
        server.TakeRequests();
        Engine::EventListener::Get(button).OnClick();
        ASSERT_TRUE(StepUntil([&] { return server.TakeRequests().size() > 0; }));
        StepFor(1, [] { return false; });
    }
};

TEST_F(OddAnswers, LeaveAWayOn)
{
    Enter();

    Open("RecruitPanel");
    // In turn: no data at all, a character without "isNew", and a character with an id made up for
    // the test. After each the panel has to offer its way out again.
    for (const char* const answer : {R"({"code": 200})", R"({"code": 200, "data": {"character": 7}})",
                                     R"({"code": 200, "data": {"character": 99999999, "isNew": true}})"})
    {
        Order(Find("RecruitPanel", "Bottom/Call"), "recruit", answer);
        EXPECT_TRUE(StepUntil([] { return Find("RecruitPanel", "Close_Button").IsActive(); })) << answer;
        Step(30); // what is pressed just then counts for nothing
    }
    UIManager::BackUIPanel();

    // A star that this build doesn't know costs only itself.
    Open("HeroInfoPanelNew", "1");
    const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(1);
    const int star = hero->ItemID;
    // The answer is half good: level 13 has to arrive in the hero and on the label, while the id
    // 99999999 must leave ItemID at the value noted above.
    Order(Find("HeroInfoPanelNew", "Pane/Way0/Go"), "drink",
          R"({"code": 200, "data": {"cid": 1, "heroId": 99999999, "level": 13, "xp": 2}})");
    EXPECT_EQ(hero->Level, 13);
    EXPECT_EQ(hero->ItemID, star);
    EXPECT_NE(Find("HeroInfoPanelNew", "Pane/Level").Get<Engine::Label>()->GetText().find("13"),
              std::string::npos);
    UIManager::BackUIPanel();

    // One line that is none doesn't silence all others.
    server.GetConnector().Push("onChat",
                               Json::Parse(R"({"channelType": 2, "sname": {}, "text": "a"})").value());
    server.GetConnector().Push(
        "onChat", Json::Parse(R"({"channelType": 2, "sname": "Bryn", "text": "hello"})").value());
    ASSERT_TRUE(StepUntilNoted("hello"));
    // Comparing the joined lines shows that the first message left nothing, not even an empty
    // line, which would give '|Bryn: hello'.
    Run("assert(table.concat(require('ui.Chat').Lines(), '|') == 'Bryn: hello')");

    // A battle without a place is the server's fault: no crash report tells of it.
    Client::UIManager::CloseAllTipPanels();
    // The event has a type and nothing more. Open tips were closed just before, so that an older
    // one can't pass for the message awaited below.
    server.GetConnector().Push("onBattleEvent", Json::Object({{"eventType", 1}}));
    EXPECT_TRUE(StepUntil([this] { return HasLogged("onBattleEvent can't be used"); }));
    EXPECT_TRUE(StepUntil([] { return IsShown("TextTipsPanel"); })) << "the player reads why nothing begins";
    EXPECT_THAT(Engine::Files::FilesIn(LMCrashReportController::GetFolder()), testing::IsEmpty());
}

TEST_F(OddAnswers, AboutZonesKeepNobodyOut)
{
    // Set before Start, as the zones are asked for on the way in. The entries are a null, one with
    // a number as its id, and one with an object as its region; LogIn has to get through all the
    // same.
    server.SetReply(
        "api/init_game",
        *Json::Parse(
            R"({"code": 200, "data": {"redirect_url": null, "client_version": "1.0.0", "zones": [null, {"_id": 1}, {"_id": "x", "region": {}}]}})"));
    Start();
    EXPECT_TRUE(HasLogged("a zone that is none"));
    LogIn();
}

/// On the way in a part of the account costs no more than itself, and an answer that is none is told.
TEST_F(OddAnswers, AboutTheAccountKeepNobodyOut)
{
    const std::string route = "connector.playerHandler.enterGame";
    Start();
    LogIn();
    // The first login provides a sound account. Its clone is then spoiled piece by piece, so that
    // everything not touched here stays as the server would send it.
    Json game = server.GetGame("Ariane").Clone();
    game.Set("extra_data", Json::Array());
    game.Set("user_activity", Json::Object({{"158", 5}}));
    game["player_info"].Set("energy", 1);
    // Far outside the range of the integer types, so a plain cast to one would have no defined
    // result in C++.
    game["player_info"].Set("energyCTS", -1e300);
    for (const char* const part : {"user_arena2", "race_mission", "user_artifact"})
    {
        game.Set(part, "nothing");
    }
    game["user_hero"].At(0).Remove("plate");
    game["user_hero"].At(0).Set("friendshipSkill", 5);
    server.SetReply(route, Json::Object({{"code", 200}, {"data", game}})); // without the time
    // The spoiled answer is used only by a new login, hence the way out and in again.
    connection->LogoutGame();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    LogIn();
    EXPECT_THAT(Engine::Files::FilesIn(LMCrashReportController::GetFolder()), testing::IsEmpty());
    // 1'700'000'000 lies in November 2023, so a clock that fell to zero for want of the server's
    // time would fail here.
    EXPECT_GT(Services::timeManager->GetServerTimeStamp(), 1'700'000'000);
    Run("UIManager.ShowUIPanel('HeroInfoPanelNew', true, { 1 })");
    EXPECT_TRUE(StepUntil([] { return IsShown("HeroInfoPanelNew"); }));
    UIManager::BackUIPanel();
    // Three steps of one second each; energy came in as 1 and has to rise despite the odd stamp
    // beside it.
    Step(3, 1); // seconds: energy grows
    EXPECT_GT(Read("player_info&&energy").AsInt(), 1);
    // "extra_data" arrived as an empty list, yet a value has to find its place under a name in it.
    DataCenterManager::GetInstance().UpdateUserDataByKey("extra_data&&clientData", 3);
    EXPECT_EQ(Read("extra_data&&clientData"), Json(3));
    // Another form of the same is no mistake.
    auto& data = DataCenterManager::GetInstance();
    // These go straight into the store, without the server. The id remembered must be 9, here both
    // the last and the greatest of the two.
    data.DoUpdateGameDataJob("user_stone", Json::Parse(R"([{"id": 5}, {"id": 9}])").value());
    data.DoUpdateGameDataJob("world_boss_group", true);
    data.DoUpdateGameDataJob("player_info", Json::Object({{"vipPoint", true}}));
    EXPECT_EQ(Read("user_stone").Write(), R"([{"id":5},{"id":9}])");
    EXPECT_EQ(data.LastHolyStoneId, 9);
    EXPECT_EQ(Read("world_boss_group"), Json(true));
    EXPECT_EQ(Read("player_info&&vipPoint"), Json(true));
    // A list has no place for what has a name.
    data.DoUpdateGameDataJob("user_mission", Json::Array({1}));
    // The list [1] has to be turned away whole: the progress from login can be read only if the
    // old object is still there.
    EXPECT_GT(Read("user_mission&&progress").AsInt(), 1);

    connection->LogoutGame();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    server.SetReply(route, Json::Object({{"code", 200}, {"data", "nothing"}}));
    // This login is meant to fail, so it is started at the entry itself, and the error panel is
    // the end that is awaited.
    connection->GetEntry().InitPlarformInfo("api/enter_game_debug", "Ariane", 0);
    EXPECT_TRUE(StepUntil([] { return IsShown("RequestErrorPanel"); }));
}

TEST_F(OddAnswers, WhoeverIsRefusedReadsWhy)
{
    Start();
    const auto readAnswer = [this](const char* words)
    {
        const auto isThere = [words]
        {
            // The labels are gathered anew at each try, since the one looked for may appear only
            // later. The whole text has to match, not a part of it.
            const auto labels = Engine::Node::FindComponents<Engine::Label>();
            return std::ranges::find(labels, words, &Engine::Label::GetText) != labels.end();
        };
        return StepUntil(isThere);
    };
    connection->GetEntry().InitPlarformInfo("api/enter_game_debug", std::string(100, 'x'), 0);
    EXPECT_TRUE(readAnswer("This name is too long. Please choose a shorter one."));
    UIManager::CloseTipPanel("RequestErrorPanel");
    LogIn();
    // Code 1012 brings the server's own words to the player, whereas code 400 further down has
    // them replaced by a general sentence.
    server.SetReply("refused", Json::Object({{"code", 1012}, {"data", "Come back at noon."}}));
    // No callback is given, so the message has to come from the connection's own handling and not
    // from the caller.
    connection->Request("refused", {}, {});
    EXPECT_TRUE(readAnswer("Come back at noon."));
    UIManager::CloseTipPanel("RequestErrorPanel");
    server.SetReply("refused", Json::Object({{"code", 400}, {"data", "no such row"}}));
    connection->Request("refused", {}, {});
    EXPECT_TRUE(readAnswer("That did not work. Please try again.")); // the other words are for engineers
}

} // namespace
