/*
 * Plays whole sessions of the client against a test server: log-in, requests, lost connections,
 * returns and log-outs. Start and then LogIn come before anything that needs the game, and time
 * passes only through Step and its relatives. Answers and events gather in the shared notes, while
 * the server's list of requests shows what really went out. Both are emptied before a phase whose
 * entries are to be counted. Faults are set before the action they shall meet, and
 * ReConnectNetWorkPanel is the sign that the player is being asked what to do.
 */
#include "client/net/NetWorkConnection.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/base/TavEventArgs.h"
#include "client/base/TimeManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/net/GameEntry.h"
#include "client/net/GameLink.h"
#include "client/net/ReplyMerge.h"
#include "client/net/session/SessionClient.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/ui/panels/PanelLoadingCircle.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Clock.h"
#include "engine/core/Restore.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/scene/Hooks.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/TextInput.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/net/GameSession.h"

namespace
{

using namespace Client;
using Engine::Json;
using testing::ElementsAre;
using testing::HasSubstr;

class Connection : public Testing::GameSession
{
protected:
    // Makes a callback that writes one line such as "a ok 1" or "c failed {...}". A reply without
    // data ends in "null". The callback keeps a pointer to the fixture and must not outlive it.
    NetWorkConnection::Callback Note(const std::string& name)
    {
        return [this, name](bool ok, const Json& data)
        { notes.push_back(Engine::Concat(name, ok ? " ok " : " failed ", data.Write())); };
    }
    // Counts the notes that contain the part, not its occurrences, so "first ok" matches whatever
    // data follows.
    size_t CountNotes(const std::string& part) const
    {
        return static_cast<size_t>(std::ranges::count_if(notes, [&](const std::string& note)
                                                         { return note.find(part) != std::string::npos; }));
    }
};

TEST_F(Connection, ProgressIsThereAgainAfterTheNextLogIn)
{
    Start();
    // The script's function is replaced before the log-in, so that the call made during the log-in
    // is caught.
    Run("CoreBindLua.GetInstance().LocalNotificationInit = function(id) notices = id end");
    LogIn();
    Run("assert(notices == 0, 'nobody has asked the scripts for their notices')");
    // TakeRoutes gives the last part of each route and empties the list.
    EXPECT_THAT(TakeRoutes(), ElementsAre("enterGame", "commitDeviceInfo", "afterEnterGame"));
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "MainScene");
    EXPECT_EQ(CountNotes("event 6 null"), 1u);
    EXPECT_EQ(InstanceDataManager::GetInstance().AllHeros.size(), 6u);
    const int coins = Read("player_info&&coin").AsInt();

    // Won though it isn't open yet: those before it are not won by that.
    connection->Request("connector.battleHandler.endMissionBattle",
                        Json::Object({{"missionId", 10006}, {"starLevel", 7}}), Note("locked"));
    ASSERT_TRUE(StepUntilNoted("locked ok"));
    connection->Request(
        "connector.battleHandler.endMissionBattle",
        Json::Object(
            {{"battleReport", Json::Array()}, {"missionId", 10004}, {"starLevel", 3}, {"reviveCount", 0}}),
        Note("result"));
    ASSERT_TRUE(StepUntilNoted("result ok"));
    EXPECT_GT(Read("player_info&&coin").AsInt(), coins);
    // The order of the heroes matters: [6,2] has to come back as [6,2], not sorted.
    connection->Request("connector.heroHandler.setFormation",
                        Json::Object({{"name", "d1"}, {"heros", Json::Array({6, 2})}}), Note("team"));
    ASSERT_TRUE(StepUntilNoted("team ok"));

    connection->LogoutGame();
    EXPECT_EQ(CountNotes("event 999 []"), 1u);
    // The log-in screen asks for the version each time it starts: once at Start and once after
    // this log-out.
    ASSERT_TRUE(StepUntil([this] { return server.versionChecks == 2; }));
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "LoginScene");
    EXPECT_EQ(server.GetConnector().CountConnections(), 0);
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    LogIn();
    // From here on the values come from the server's account, since the log-out has ended the
    // first session.
    EXPECT_EQ(Read("user_mission&&progress"), Json(10004));
    EXPECT_EQ(Read("user_mission&&starLevel").Write(), R"({"10004":3})");
    EXPECT_EQ(Read("user_mission&&finishBattleCount"), Json(1));
    EXPECT_EQ(Read("user_formation&&d1&&heros").Write(), "[6,2]");
    EXPECT_FALSE(IsShown("ReConnectNetWorkPanel"));

    // One joined text lets a single search cover all lines of the log.
    std::string all;
    for (const std::string& line : log)
    {
        all += line + "\n";
    }
    EXPECT_THAT(all, HasSubstr("\"token\":\"***\""));
    // The masked token above proves that the requests are logged at all; without it these checks
    // would pass on an empty log.
    for (const std::string& secret :
         {Settings::GetText("server.passPhrase"), Settings::GetText("server.loginToken"),
          connection->player.AuthToken, connection->player.GetSig(PlayerIdentity::GetTimeStap())})
    {
        EXPECT_THAT(all, testing::Not(HasSubstr(secret)));
    }
}

TEST_F(Connection, RequestsLeaveOneByOne)
{
    Start();
    // Asked before there is a game to send it to. It is kept and answered after the log-in, not
    // dropped.
    connection->Request("early", {}, Note("early")); // waits for the game
    LogIn();
    ASSERT_TRUE(StepUntilNoted("early"));
    // Three kinds of answer: with data the callback gets the data alone, without data it gets
    // null, and for "c", which has no reply set, it gets the whole answer with its code 404.
    server.SetReply("a", Json::Object({{"code", 200}, {"data", 1}}));
    server.SetReply("b", Json::Object({{"code", 200}}));
    // The server takes requests but keeps its answers back, so the queue stands still where it can
    // be looked at.
    server.SetFaults({.isHolding = true});
    server.TakeRequests();
    notes.clear();
    for (const char* route : {"a", "b", "c"})
    {
        connection->Request(route, {}, Note(route));
    }
    // A notice expects no answer. It needn't wait for that of "a" and overtakes "b" and "c".
    connection->Notify("notice");
    std::vector<std::string> seen;
    std::vector<int> numbers;
    // TakeRequests empties the server's list, so each look adds to what earlier frames have shown.
    const auto look = [&]
    {
        for (const auto& request : server.TakeRequests())
        {
            seen.push_back(request.route);
            numbers.push_back(request.body["transId"].AsInt());
        }
        return seen.size();
    };
    ASSERT_TRUE(StepUntil([&] { return look() >= 2; }));
    EXPECT_THAT(seen, ElementsAre("a", "notice")); // the rest waits for the answer
    server.SetFaults({});
    ASSERT_TRUE(StepUntil([&] { return look() >= 4 && notes.size() == 3; }));
    EXPECT_THAT(seen, ElementsAre("a", "notice", "b", "c"));
    // Numbers are given when a message leaves, not when it is asked for. If "a" has 10, the notice
    // has 11 and "b" and "c" have 12 and 13, although the notice was asked for last.
    EXPECT_THAT(numbers, ElementsAre(numbers[0], numbers[0] + 1, numbers[0] + 2, numbers[0] + 3));
    EXPECT_EQ(notes[0], "a ok 1");
    EXPECT_EQ(notes[1], "b ok null");
    EXPECT_THAT(notes[2], HasSubstr(R"(c failed {"code":404)"));
}

TEST_F(Connection, ALateAnswerTakesNobodyElsesPlace)
{
    Start();
    LogIn();
    server.SetReply("a",
                    Json::Object({{"code", 200},
                                  {"items", Json::Array({Json::Object({{"itemId", 101}, {"count", 3}})})}}));
    server.SetReply("b", Json::Object({{"code", 200}}));
    server.SetFaults({.isHolding = true});
    server.TakeRequests();
    connection->Request("a", {}, Note("first"));
    // Three frames of 11 seconds make 33, enough for the client to give up waiting for "a".
    Step(3, 11); // seconds of the game's time
    EXPECT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
    connection->Request("b", {}, Note("second")); // and with it the first goes out once more
    server.SetFaults({});
    ASSERT_TRUE(StepUntilNoted("second"));
    // The unanswered "a" goes out again ahead of "b", which keeps the order of the requests.
    EXPECT_THAT(TakeRoutes(), ElementsAre("a", "a", "b"));
    // The server answers "a" twice, once for each sending. The callback runs for one of them, and
    // the other must not be taken for the answer to "b".
    EXPECT_EQ(CountNotes("first ok"), 1u);
    EXPECT_EQ(CountNotes("second ok"), 1u);
    EXPECT_EQ(InstanceDataManager::GetInstance().GetInventoryCount(101), 3);
}

TEST_F(Connection, ALongAnswerOnASlowLineIsWaitedFor)
{
    Start();
    LogIn();
    server.SetReply("a", Json::Object({{"code", 200}, {"data", std::string(10'000, 'x')}}));
    server.SetFaults({.speed = 10'000});
    connection->Request("a", {}, Note("answer"));
    // Waiting starts only once a part of the answer has arrived; before that the client couldn't
    // tell a slow line from a silent one.
    ASSERT_TRUE(StepUntil([this] { return connection->GetLink().IsReceiving(); }));
    // That makes 55 seconds, more than the 33 after which a silent server brings up the question.
    Step(5, 11); // seconds of the game's time
    EXPECT_FALSE(IsShown("ReConnectNetWorkPanel"));
    EXPECT_TRUE(StepUntilNoted("answer ok"));
}

TEST_F(Connection, WhatTheLastOneOwedIsNotLateOnTheNext)
{
    Start();
    LogIn();
    server.SetReply("a", Json::Object({{"code", 200}}));
    server.SetFaults({.isHolding = true});
    connection->Request("a", {}, Note("answer"));
    // The answer to "a" is still owed when the connection ends. It must be asked for again on the
    // next one.
    server.GetConnector().Cut();
    ASSERT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
    // The loading circle has to be gone, or it would still show waiting while the player is asked.
    EXPECT_FALSE(UIManager::Instance->PanelLoadingCircle->GetNode().IsActive());
    server.SetFaults({});
    UIManager::CloseTipPanel("ReConnectNetWorkPanel");
    connection->ReConnectNetWork();
    ASSERT_TRUE(StepUntilNoted("answer ok"));
    // These 40 seconds would bring the question back if the old connection's debt were still being
    // timed.
    Step(4, 10); // seconds of the game's time
    EXPECT_FALSE(IsShown("ReConnectNetWorkPanel"));
    EXPECT_TRUE(connection->IsInGame);
}

TEST_F(Connection, WhatHasComeMeanwhileIsSeenOnceThePlayerIsBack)
{
    Start();
    LogIn();
    UIManager::ShowUIPanel("ShoppingMallPanel");
    ASSERT_TRUE(StepUntil([] { return IsShown("ShoppingMallPanel"); }));
    const Json game = server.GetGame("Ariane");
    // Parts of a Json are shared, not copied: Set changes the object inside game, although game
    // itself is const.
    game["player_info"].Set("diamond", 77'777);
    server.SetReply("connector.playerHandler.enterGame", Json::Object({{"code", 200}, {"data", game}}));
    // The shop stays open throughout. It has to show the new amount by itself, without being
    // opened again.
    connection->ReConnectNetWork();
    const Engine::Node& shop = *UIManager::state.InstantiatedPanelDic["ShoppingMallPanel"];
    EXPECT_TRUE(StepUntil([&shop] { return Testing::GetWords(shop).find("77777") != std::string::npos; }));
}

TEST_F(Connection, ALogOutEndsAnEntryThatIsUnderWay)
{
    Start();
    LogIn();
    // Takes away the enterGame of the log-in, so that the check below sees only a later one.
    TakeRoutes();
    connection->ReConnectNetWork();
    // No Step lies between the two calls, so the way back has begun but its entry can't be
    // finished.
    connection->LogoutGame();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    EXPECT_THAT(TakeRoutes(), testing::Not(testing::Contains("enterGame")));
    EXPECT_FALSE(connection->IsInGame);
}

TEST_F(Connection, AScreenThatIsOnItsWayEndsWithTheAccount)
{
    Start();
    LogIn();
    UIManager::ShowUIPanel("HeroInfoPanelNew", true, {Engine::ToValue(1)});
    EXPECT_FALSE(IsShown("HeroInfoPanelNew")); // it is being loaded
    // The log-out comes while the panel is still loading. What the load brings afterwards belongs
    // to an account that has left.
    connection->LogoutGame();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    EXPECT_FALSE(HasLogged("ShowPanelByName"));
}

TEST_F(Connection, RefusalsAreToldAndHoldUpNothing)
{
    ExpectErrors({"the callback is broken"});
    Start();
    LogIn();
    server.SetReply("refused", Json::Object({{"code", 500}, {"data", "no"}}));
    server.SetReply("closed", Json::Object({{"code", 1024}, {"data", "Back at noon."}}));
    connection->Request("refused", {}, Note("refused"));
    ASSERT_TRUE(StepUntilNoted(R"(refused failed {"code":500,"data":"no")"));
    ASSERT_TRUE(StepUntil([] { return IsShown("RequestErrorPanel"); }));
    // A callback that throws must not stop the queue: the request after it still goes out and is
    // answered.
    connection->Request("closed", {},
                        [](bool, const Json&) { throw std::runtime_error("the callback is broken"); });
    connection->Request("refused", {}, Note("next"));
    ASSERT_TRUE(StepUntilNoted("next failed"));
    // Code 1024 opens a panel of its own, unlike code 500, which shows the general error.
    EXPECT_TRUE(IsShown("StopServicesPanel"));
    // The block on input must be lifted after refusals too, or the player could press nothing.
    EXPECT_FALSE(TavNotification::NotificationCenter::GetInstance().IsIGBBlocking);
}

TEST_F(Connection, ARequestThatCanNeverGoOutIsRefusedAndHoldsUpNothing)
{
    ExpectErrors({"Route is too long!", "too long for the game connection"});
    Start();
    LogIn();
    // A route of 256 characters is too long. So is the text below, with 1 << 24 = 16,777,216
    // characters.
    const std::string route(256, 'r');
    connection->Request("before", {}, Note("before"));
    connection->Request(route, {}, Note("long route"));
    connection->Request("bulk", Json::Object({{"text", std::string(1 << 24, 'x')}}), Note("long text"));
    connection->Request("after", {}, Note("after"));
    // "after" fails only because the server has no reply for it. That it is answered at all shows
    // that the two before it didn't block the queue.
    ASSERT_TRUE(StepUntilNoted("after failed"));
    EXPECT_EQ(CountNotes("long route failed"), 1u);
    EXPECT_EQ(CountNotes("long text failed"), 1u);
    // The refusal has to work with an empty queue too, where no earlier answer sets the next
    // request going.
    connection->Request(route, {}, Note("alone")); // nobody is before it
    ASSERT_TRUE(StepUntilNoted("alone failed"));
    EXPECT_TRUE(IsShown("RequestErrorPanel"));
    EXPECT_FALSE(IsShown("ReConnectNetWorkPanel"));
    EXPECT_FALSE(IsWaiting());
}

TEST_F(Connection, RepliesMergeInTheirOwnOrder)
{
    Start();
    LogIn();
    // Taken before the reply, because its item count is the new total and not an addition.
    const int items = InstanceDataManager::GetInstance().GetInventoryCount(102);
    auto& data = DataCenterManager::GetInstance();
    // The reply raises the daily score from 20 to 35. The gain of 15 is added to the camp's score
    // below: 100 + 15 = 115.
    data.UpdateUserDataByKey("user_task", Json::Object({{"dailyScore", 20}}));
    data.UpdateUserDataByKey("user_camp", Json::Object({{"score", 100}}));
    data.UpdateUserDataByKey("user_mission&&progress", 10006); // from there on there is a camp
    notes.clear();
    std::string atPlayerInfo;
    // Runs in the middle of the merge, when the header is told to refresh. What it reads shows
    // which parts of the reply were in place by then.
    const std::function<void()> read = [&]
    {
        atPlayerInfo =
            Engine::Concat(Services::timeManager->GetServerTime(), " ",
                           InstanceDataManager::GetInstance().GetInventoryCount(102), " ",
                           InstanceDataManager::GetInstance().GetHeroByInstanceID(2)->GetBattlePoint());
    };
    // Kept in a variable because the same handler has to be handed over again to remove it.
    const TavNotification::EventHandler look(Engine::ToValue(read).AsFunction());
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddEventHandler("refresh_header_assets", look);
    Json hero = Read("user_hero");
    // Writing and parsing again makes a separate copy, so the new battlePoint doesn't reach the
    // server's own data.
    hero = Json::Parse(server.GetGame("Ariane")["user_hero"].At(1).Write()).value();
    hero.Set("battlePoint", 4321);
    server.SetReply(
        "mixed",
        Json::Object({{"code", 200},
                      {"dailyScore", 35},
                      {"stone", *Json::Parse(R"({"update": {"7": {"id": 7}, "9": {"id": 9}}})")},
                      {"heros", Json::Array({hero})},
                      {"player_info", Json::Object({{"coin", 5}})},
                      {"items", Json::Array({Json::Object({{"itemId", 102}, {"count", items + 7}})})},
                      {"suit", 5}, // what does not fit keeps nobody else out
                      {"ts", 1'700'500'000},
                      {"darkAreaTime", 12}}));
    connection->Request("mixed", {}, Note("callback"));
    // The change of the hero with id 2 is reported last of what this test needs, after the
    // callback.
    ASSERT_TRUE(StepUntilNoted("data 2 "));
    bus.RemoveEventHandler("refresh_header_assets", look);
    const auto parts = Engine::Split(atPlayerInfo, ' ');
    // Server time and items are already new at the refresh, but the hero still has the old value.
    EXPECT_EQ(parts[0], "1700500000");
    EXPECT_EQ(parts[1], Engine::ToText(items + 7));
    EXPECT_NE(parts[2], "4321"); // heroes come later
    EXPECT_EQ(InstanceDataManager::GetInstance().GetHeroByInstanceID(2)->GetBattlePoint(), 4321);
    EXPECT_EQ(Read("user_mission&&darkAreaTime"), Json(12));
    EXPECT_EQ(Read("user_task&&dailyScore"), Json(35));
    EXPECT_EQ(data.LastHolyStoneId, 9);             // the newest
    EXPECT_EQ(Read("user_camp&&score"), Json(115)); // by what the player has gained
    // The event is posted at once, changes of the data after the callback.
    ASSERT_GE(notes.size(), 3u);
    EXPECT_EQ(notes[0], R"(event 5 [{"coin":5}])");
    EXPECT_EQ(notes[1], "callback ok null");
    EXPECT_THAT(notes[2], HasSubstr("data "));
}

TEST_F(Connection, TheServerHearsOfAnAssetThatNoBundleHas)
{
    ExpectErrors({"Units/Bear.prefab"});
    Start();
    LogIn();
    const auto note = [this](const Engine::Node* node)
    { notes.push_back(node == nullptr ? "nothing to see" : "a picture"); };
    // An empty path calls back at once with no node and must not be reported as missing.
    PoolManager::GetInstance().InstantiateTemplate(note, "", Engine::Vector3(0), {1, 0, 0, 0});
    EXPECT_EQ(notes.back(), "nothing to see"); // an effect that has none is none that is missing
    AssetLoader::LoadAssetAsync("Units/Bear.prefab", {});
    Json report;
    const auto isReported = [&]
    {
        for (const auto& request : server.TakeRequests())
        {
            if (request.route == "connector.playerHandler.assetBundleMissing")
            {
                // Fails if a second report arrives in the same batch, such as one for the empty
                // path above.
                EXPECT_TRUE(report.IsNull()) << report.Write();
                report = request.body;
            }
        }
        return !report.IsNull();
    };
    ASSERT_TRUE(StepUntil(isReported));
    // The client adds the leading folders: the short path asked for is reported as the full one.
    EXPECT_EQ(report["assetPath"], Json("Assets/ABOriginalResources/Units/Bear.prefab"));
    EXPECT_EQ(report["versionCode"], Json("20"));
}

TEST_F(Connection, APauseIsMendedWithoutAWord)
{
    Start();
    LogIn();
    Engine::Hooks::RaisePause(true);
    Step();
    Engine::Hooks::RaisePause(false);
    Step(5);
    // The same connection is still there after a pause below the limit.
    EXPECT_EQ(server.GetConnector().CountConnections(), 1); // a short one changes nothing
    TakeRoutes();
    notes.clear();

    // Lowers the limit to 50 milliseconds for this test and puts the old value back at the end of
    // the scope, whichever way it is left.
    const Engine::Restore limit(SessionClient::BackgroundLimit, std::chrono::milliseconds(50));
    const double begin = Engine::Time::Real();
    Engine::Hooks::RaisePause(true);
    // The client gives up the connection by itself while still paused; the server has done
    // nothing.
    ASSERT_TRUE(
        StepUntil([this] { return server.GetConnector().CountConnections() == 0 && !connection->IsInGame; }));
    Step(5);
    Engine::Hooks::RaisePause(false);
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    const auto requests = server.TakeRequests();
    ASSERT_FALSE(requests.empty());
    // The first request after the pause is the entry itself, marked with relogin 0.
    EXPECT_EQ(requests[0].body["relogin"], Json(0));
    // The time away is real time: at least the limit of 0.05 seconds, and no more than has passed
    // since begin.
    EXPECT_GE(connection->GameInBackendDuration, 0.05f);
    EXPECT_LE(connection->GameInBackendDuration, Engine::Time::Real() - begin);
    Step(5);
    EXPECT_FALSE(IsShown("ReConnectNetWorkPanel"));
    EXPECT_EQ(CountNotes("event 998 []"), 1u);
    // A return has event 7 where a log-in has event 6, so the scripts can tell the two apart.
    EXPECT_EQ(CountNotes("event 7 null"), 1u);
    EXPECT_EQ(CountNotes("event 6 null"), 0u);
}

TEST_F(Connection, ALostOneIsTheQuestionOfThePlayer)
{
    Start();
    LogIn();
    // The reference turns false once its node is gone. This shows later whether the scene was
    // kept.
    const Engine::Ref<Engine::Node> village = Engine::Node::Find("Village");
    ASSERT_TRUE(village);
    server.GetConnector().Kick();
    ASSERT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
    EXPECT_THAT(Testing::GetWords(*Client::UIManager::state.InstantiatedPanelDic["ReConnectNetWorkPanel"]),
                testing::AllOf(HasSubstr("logged in with this account elsewhere"),
                               testing::Not(HasSubstr("Try again"))));
    EXPECT_FALSE(connection->IsInGame);
    // Asked for without a connection. It has to outlast a failed attempt and go out after the one
    // that succeeds.
    connection->Request("later", {}, Note("later"));

    // The first attempt is refused on purpose; a second one must be possible after it.
    server.SetFaults({.isRefusing = true});
    connection->ReConnectNetWork();
    ASSERT_TRUE(StepUntil([this] { return !connection->GetLink().IsConnected(); }));
    server.SetFaults({});
    connection->ReConnectNetWork();
    ASSERT_TRUE(StepUntilNoted("later")); // nothing that was asked for is lost
    EXPECT_TRUE(village);                 // nobody has left the scene
}

/// Its owner has begun anew, and "Try again" would never lead there.
TEST_F(Connection, WhoMeetsAnotherServerThereReadsWhomToAsk)
{
    Start();
    LogIn();
    // Without its .pem files the restarted server has to make new ones, and the client doesn't
    // know them.
    for (const auto& file : Engine::Files::FilesIn(serverFolder.GetPath()))
    {
        file.extension() == ".pem" ? void(std::filesystem::remove(file)) : void();
    }
    RestartServer();
    ASSERT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
    connection->ReConnectNetWork();
    ASSERT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
    EXPECT_THAT(Testing::GetWords(*UIManager::state.InstantiatedPanelDic["ReConnectNetWorkPanel"]),
                HasSubstr("Ask whoever runs it"));
}

/// What has become of heroes and things meanwhile: they come whole, and somebody may be fighting.
TEST_F(Connection, TheAccountIsAsTheServerHasItAfterTheWayBack)
{
    Start();
    LogIn();
    const auto find = [](int id) { return InstanceDataManager::GetInstance().GetHeroByInstanceID(id); };
    const auto hero = find(1);
    // Sends the client through a reconnect with an altered account: the first hero gets the given
    // values and the first item is missing. The change is made on a clone, so each call starts
    // from the server's real data.
    const auto comeBack = [&](const std::vector<std::pair<const char*, Json>>& changes)
    {
        Json game = server.GetGame("Ariane").Clone();
        for (const auto& [name, value] : changes)
        {
            game["user_hero"].At(0).Set(name, value);
        }
        game["user_item"].RemoveAt(1); // below the columns' names
        server.SetReply("connector.playerHandler.enterGame",
                        Json::Object({{"code", 200}, {"ts", 1'700'000'000}, {"data", game}}));
        connection->ReConnectNetWork();
        // First out, then in again: waiting for IsInGame alone would succeed at once on the old
        // session.
        return StepUntil([this] { return !connection->IsInGame; }) &&
               StepUntil([this] { return connection->IsInGame; });
    };
    // The changes go to row 0, and this makes sure that it is the hero looked up by id 1.
    ASSERT_EQ(server.GetGame("Ariane")["user_hero"].At(0)["cid"], Json(1));
    const float before = hero->GetPanelMaxHP();
    // Read before the return takes it away; the first column of an item is its id.
    const int item = server.GetGame("Ariane")["user_item"].At(1).At(0).AsInt();
    ASSERT_GT(InstanceDataManager::GetInstance().GetInventoryCount(item), 0);
    ASSERT_TRUE(comeBack({{"level", 20}, {"xp", 7}}));
    EXPECT_EQ(InstanceDataManager::GetInstance().GetInventoryCount(item), 0);
    // The hero is updated in place, so panels that hold it see the new values without looking it
    // up again.
    EXPECT_EQ(find(1), hero);
    EXPECT_EQ(hero->Level, 20);
    EXPECT_EQ(hero->XP, 7);
    EXPECT_GT(hero->GetPanelMaxHP(), before);

    const size_t count = Services::player->AllHeros.size();
    ASSERT_TRUE(comeBack({{"level", 21}, {"heroId", 99'999'999}})); // a star that this build doesn't know
    // An unknown heroId leaves the whole row unused: the level stays 20 and doesn't become 21, and
    // the hero isn't lost either.
    EXPECT_EQ(hero->Level, 20);
    EXPECT_EQ(Services::player->AllHeros.size(), count);

    const Engine::Restore battle(BattleTerms::Get().type, TavGamePlay::BattleTypes::PVE);
    ASSERT_TRUE(comeBack({{"level", 22}}));
    // During a battle the object in use is left as it is, and a new one with level 22 takes its
    // place in the account. A fighter therefore doesn't change in mid-fight.
    EXPECT_EQ(hero->Level, 20);
    EXPECT_EQ(find(1)->Level, 22);
}

/// One that never arrived may be the same in all.
TEST_F(Connection, AnOrderThatGoesOutAgainIsCarriedOutOnce)
{
    Start();
    LogIn();
    const Json order = Json::Object({{"id", 4}}); // a script may use its own for all
    // Reads the server's account and not the client's, because the question is how often the
    // server has carried out the order.
    const auto countGems = [this] { return server.GetGame("Ariane")["player_info"]["diamond"].AsInt(); };
    const int before = countGems();
    int after = before;
    // The order arrives but its answer doesn't, so the client can't know that it has been carried
    // out.
    server.SetFaults({.lossChance = 1});
    connection->Request("connector.shopHandler.buy", order, Note("bought"));
    // Keeps the amount in after while waiting for it to fall.
    ASSERT_TRUE(StepUntil([&] { return (after = countGems()) < before; }));
    const auto comeBack = [this]
    {
        ASSERT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
        connection->ReConnectNetWork();
    };
    server.SetFaults({});
    server.GetConnector().Cut();
    comeBack();
    ASSERT_TRUE(StepUntilNoted("bought ok"));
    // The order went out a second time with the new connection, yet the gems were taken once.
    EXPECT_EQ(countGems(), after);

    const int price = before - after;
    // The same content asked for anew is a new order and must be paid for. What marks a repetition
    // can't be the content alone.
    connection->Request("connector.shopHandler.buy", order, Note("once more"));
    ASSERT_TRUE(StepUntilNoted("once more ok"));
    EXPECT_EQ(countGems(), after - price);

    server.GetConnector().Cut();
    server.GetConnector().Settle();
    // No Step lies between the cut and this request, so the client still takes the connection for
    // a living one. This order never reached the server and has to be carried out after the
    // return.
    connection->Request("connector.shopHandler.buy", order, Note("into the void"));
    comeBack();
    ASSERT_TRUE(StepUntilNoted("into the void ok"));
    // If 100 gems become 70, the price is 30: the second order leaves 40 and this one 70 - 2 * 30
    // = 10.
    EXPECT_EQ(countGems(), after - 2 * price);
}

/// Two windows with one name would hear of each other's battles.
TEST_F(Connection, EndsWhereThePlayerWasWhenHeComesInElsewhere)
{
    Start();
    LogIn();
    // No second client is started: the server's connector is given this player's UID instead, and
    // the first place has to notice.
    server.GetConnector().SetPlayer(0, connection->player.UID);
    EXPECT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
}

/// Whatever takes the question off the screen: nobody is left in a game that leads nowhere.
TEST_F(Connection, TheQuestionStaysUntilItIsAnswered)
{
    const auto isAsked = [] { return IsShown("ReConnectNetWorkPanel"); };
    Start();
    LogIn();
    auto& scenes = TavDaemon::AsyncLoadSceneManager::GetInstance();
    server.GetConnector().Cut();
    // The new scene starts loading right after the cut, so the question must appear although the
    // screens are changing.
    scenes.AsyncLoadScene("BattleForest");
    ASSERT_TRUE(StepUntil([&] { return scenes.CurrentProgress >= 1 && isAsked(); }));
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "BattleForest");
    UIManager::CloseAllTipPanels(); // the back key
    EXPECT_TRUE(StepUntil(isAsked));

    connection->ReConnectNetWork();
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    // Sixty quiet frames show that what brings the question back stops once the player is in the
    // game.
    Step(60);
    EXPECT_FALSE(isAsked());

    // An answer that was given up is asked about in the same way.
    server.SetFaults({.isHolding = true});
    connection->Request("a");
    Step(3, 11); // seconds of the game's time
    ASSERT_TRUE(StepUntil(isAsked));
    // Clearing the whole screen is another way to lose the panel than closing it, and it must come
    // back here too.
    UIManager::ClearCameraUI(false);
    EXPECT_TRUE(StepUntil(isAsked));
    server.SetFaults({});

    Engine::Hooks::RaisePause(true);
    server.GetConnector().Cut();
    ASSERT_TRUE(StepUntil([this] { return !connection->IsInGame; }));
    UIManager::CloseAllTipPanels();
    Step(60);
    EXPECT_FALSE(isAsked()); // nobody looks
    Engine::Hooks::RaisePause(false);
    // On return the client connects by itself, so a loss during the pause needs no answer from the
    // player.
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    EXPECT_FALSE(isAsked());

    server.GetConnector().Cut();
    ASSERT_TRUE(StepUntil(isAsked));
    UIManager::CloseTipPanel("ReConnectNetWorkPanel");
    // A log-out answers the question as well. It must not follow the player to the log-in screen.
    connection->LogoutGame();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    EXPECT_FALSE(isAsked());
}

TEST_F(Connection, OnlyTheNewestLogInCounts)
{
    ExpectErrors({"connect to server"}); // "Couldn't" or "Could not", as libcurl has it
    Start();
    // Its question stands until somebody else comes.
    const std::string way = std::exchange(NetWorkConnection::HTTP_URL, "https://127.0.0.1:1/");
    connection->GetEntry().InitPlarformInfo("api/enter_game_debug", "Ariane", 0);
    ASSERT_TRUE(StepUntil([] { return IsShown("ConfirmCancelPanel"); }));
    NetWorkConnection::HTTP_URL = way;
    connection->GetEntry().InitPlarformInfo("api/enter_game_debug", "Ariane",
                                            0); // answered later than the next one is asked
    LogIn("Corvin");
    // The new log-in takes away the question that the failed one had left open.
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
    EXPECT_EQ(Read("player_info&&roleName"), Json("Corvin"));
    // One entry only: the answer for Ariane came too late to start a second.
    EXPECT_THAT(TakeRoutes(), ElementsAre("enterGame", "commitDeviceInfo", "afterEnterGame"));

    connection->LogoutGame();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    connection->GetEntry().InitPlarformInfo("api/enter_game_debug", "Ariane", 0);
    // The log-out follows at once, while the platform's answer is still on its way.
    connection->LogoutGame();
    // Three version checks: at Start and after each of the two log-outs.
    EXPECT_TRUE(StepUntil([this] { return server.versionChecks == 3 && IsShown("LoginPanel"); }));
    // Leaves time for the late answer to arrive; if it still counted, an entry would show among
    // the routes.
    Step(20);
    EXPECT_THAT(TakeRoutes(), ElementsAre());
}

/// Closed for maintenance: the log-in starts over, and works again once the server is back.
TEST_F(Connection, AClosedServerLeavesTheLogInAlive)
{
    // The panel must have been created before, since at throws for an unknown name.
    const auto find = [](const char* panel, const char* part) -> Engine::Node&
    { return *UIManager::state.InstantiatedPanelDic.at(panel)->Find(part); };
    const auto enter = [&]
    {
        find("LoginPanel", "Bottom/Name").Get<Engine::TextInput>()->SetValue("Ariane");
        Engine::EventListener::Get(find("LoginPanel", "Bottom/Enter")).OnClick();
    };
    server.SetReply("api/enter_game_debug", Json::Object({{"code", 1024}, {"data", "Back at noon."}}));
    Start();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    enter();
    ASSERT_TRUE(StepUntil([] { return IsShown("StopServicesPanel"); }));
    // Takes the prepared reply away, so that the server answers the log-in by itself again.
    server.SetReply("api/enter_game_debug", nullptr);
    Engine::Clock::Advance(0.5); // he has read it: at first it is deaf
    Engine::EventListener::Get(find("StopServicesPanel", "Button")).OnClick();
    // Closing the notice starts the log-in over, which the second version check shows.
    ASSERT_TRUE(StepUntil([this] { return server.versionChecks == 2 && IsShown("LoginPanel"); }));
    enter();
    EXPECT_TRUE(StepUntil([this] { return connection->IsInGame; }));
}

/// The server may open a battle while its player is still on his way home.
TEST_F(Connection, HomeGivesWayToABattle)
{
    Start();
    auto& scenes = TavDaemon::AsyncLoadSceneManager::GetInstance();
    const auto open = [&] { scenes.AsyncLoadScene("BattleForest"); };
    // Stands in for the scripts' receiver of events. It opens the battle within the enter event
    // itself, before home has been loaded.
    const std::function<void(int, std::optional<Engine::Value::List>)> onEnter =
        [&](int event, const std::optional<Engine::Value::List>&)
    {
        if (event == TavNotification::Events::LUA_EVENT_ENTER_GAME)
        {
            open();
        }
    };
    // Two moments are tried: the first round opens the battle in the event, the second while home
    // is loading. Each ends with a log-out, so the next begins at the log-in screen.
    for (const bool isLater : {false, true})
    {
        // The second round takes the receiver away, or the battle would be opened in the event
        // again.
        CoreBindLua::GetInstance().DistributeCSEventsFunc =
            isLater ? CoreBindLua::Function()
                    : CoreBindLua::Function("enter", Engine::ToValue(onEnter).AsFunction());
        connection->GetEntry().InitPlarformInfo("api/enter_game_debug", "Ariane", 0);
        if (isLater)
        {
            ASSERT_TRUE(StepUntil([] { return !IsShown("LoginPanel"); })); // home is being loaded
            open();
        }
        ASSERT_TRUE(StepUntil([&] { return connection->IsInGame && scenes.CurrentProgress >= 1; }));
        // Home gets ten more frames in which it could still push itself in front of the battle.
        Step(10);
        EXPECT_EQ(Engine::Scenes::GetActiveName(), "BattleForest") << isLater;
        EXPECT_EQ(scenes.CurrentAsyncLoadScene, "BattleForest");
        EXPECT_FALSE(IsShown("ReConnectNetWorkPanel"));
        connection->LogoutGame();
        ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    }
}

TEST_F(Connection, ARefusedWayBackIsNoDeadEnd)
{
    Start();
    LogIn();
    // The server no longer accepts the token, so the way back is refused although the connection
    // itself works.
    connection->player.AuthToken = "stolen";
    connection->ReConnectNetWork();
    ASSERT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
    EXPECT_FALSE(connection->IsInGame);
    EXPECT_TRUE(IsShown("RequestErrorPanel"));
    const auto getQuestion = []
    { return Testing::GetWords(*UIManager::state.InstantiatedPanelDic["ReConnectNetWorkPanel"]); };
    EXPECT_THAT(getQuestion(), HasSubstr("logged in with this account elsewhere"));
    // This attempt doesn't get as far as an answer. The question must go on naming the server's
    // last reason and not replace it with that of a lost connection.
    server.SetFaults({.isRefusing = true});
    connection->ReConnectNetWork();
    ASSERT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
    EXPECT_THAT(getQuestion(), HasSubstr("elsewhere")) << "nobody has asked the server again";
}

} // namespace
