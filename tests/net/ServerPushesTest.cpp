/*
 * Sends server pushes into a running game session and checks what they do to the events for
 * scripts, the player's stored data and the battle. The helper Push is the common path: it resets
 * the server's battle, sends the message, waits for a marker behind it and returns the notes as
 * one string. The table of rows goes through it on a single session, so later rows rest on data
 * that earlier ones stored. Other tests hold an event back behind a loading screen, keep a fight
 * on the device running, and watch for the confirmation of a kept message.
 */
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattlePhase.h"
#include "client/net/NetWorkEventsListener.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "engine/core/Text.h"
#include "tests/net/GameSession.h"

namespace
{

using namespace Client;
using Engine::Json;
using testing::ElementsAre;

// Writes into the same list as the noted events, so Push can return both kinds in the order in
// which they came.
struct RoomListener : Engine::Object
{
    explicit RoomListener(std::vector<std::string>& notes) : notes(notes) {}
    void OnRoomInfoChange(Engine::Object*, TavNotification::TavEventArgs* arguments)
    {
        notes.push_back("players " + arguments->Data.Get(TavNotification::EventKeys::Players)->Write());
    }
    std::vector<std::string>& notes;
};

class Pushes : public Testing::GameSession
{
protected:
    RoomListener room{notes};

    /// What became of a push: events for the scripts, and the server's battle that ended or began. The chat
    /// line after it tells that it was handled.
    std::string Push(const char* route, const std::string& message)
    {
        notes.clear();
        auto& battle = *Services::serverBattleManager;
        // Each push meets a battle that has one attacker and no mission. A side found empty
        // afterwards, or a mission number, can therefore only come from the push itself.
        battle.InitBattleData();
        battle.MissionId = 0;
        battle.GetSides().GetPlayers().attackers = {{1, 1}};
        server.GetConnector().Push(route, Json::Parse(message).value());
        // Many rows expect no note at all, and silence alone would not show whether the push had
        // been handled yet. This line is noted in any case.
        server.GetConnector().Push("onChat", Json::Object({{"channelType", 9}, {"text", "end"}}));
        EXPECT_TRUE(StepUntilNoted("\"end\"")) << route;
        // The marker's own event came last and is no part of the result.
        notes.pop_back();
        // An ending is looked at first. Without one, an empty side means that the battle was set
        // up anew: with missionId 7 from onBattleEvent it begins, with the 0 from above it was
        // left. If the attacker still stands and nothing is over, no word about the battle is
        // added.
        if (battle.GetEnding().IsOver() || battle.GetSides().GetPlayers().attackers.empty())
        {
            notes.insert(notes.begin(), battle.GetEnding().IsOver() ? "battle is over"
                                        : battle.MissionId != 0     ? "battle begins"
                                                                    : "battle is left");
        }
        std::string all;
        for (const std::string& note : notes)
        {
            all += (all.empty() ? "" : "; ") + note;
        }
        return all;
    }
};

// The two defaults serve rows that name no data of their own: the player's level must still read
// 20 after them.
struct Row
{
    const char* route;
    const char* message;
    const char* notes;
    const char* path = "player_info&&level"; // what it changes in the player's data
    const char* value = "20";
};

// The order of the rows matters, as each one sees what those before it stored. Energy from 5 and
// then from 6 gives the list [5,6] with a count of 2. The secret mission of type 1 stores a box
// for member 8, type 3 adds isReady beside it, and type 2 must leave the punishTime of 60 as it
// was. The alliance's name joins the newApplyNum that an earlier row raised to 1. A row put in
// between, or moved, can change what later ones have to expect.
const Row Rows[] = {
    {"onNewData", R"({"wish": {"a": 1}, "user_mail": [7]})", "event 112 []; event 111 []",
     "user_sns&&wishList", R"({"a":1})"},
    {"onNewData", R"({"giveEnergy": 5})", "event 30 []", "user_sns&&givingList",
     R"({"energy":[5],"energyCount":1})"},
    {"onNewData", R"({"giveEnergy": 6})", "event 30 []", "user_sns&&givingList",
     R"({"energy":[5,6],"energyCount":2})"},
    {"onNewData", R"({"applyFriend": {"uid": 3}})", R"(event 53 [6,{"uid":3}]; event 74 [])",
     "user_sns&&applyList", R"([{"uid":3}])"},
    {"onNewData", R"({"applyAlliance": {"uid": 3}})", "", "user_alliance&&newApplyNum", "1"},
    {"onNewData", R"({"user_msg": [{"type": 2, "createTime": 9, "params": {"isAttack": false}}]})", "",
     "arena_report", R"([{"isAttack":false,"createTime":9}])"},
    {"onSecretMissionEvent",
     R"({"type": 1, "nodeId": 4, "uid": 8, "state": 2, "punishTime": 60, "box": [1]})",
     R"(event 2 [{"type":1,"nodeId":4,"uid":8,"state":2,"punishTime":60,"box":[1]}])", "iz_room_info",
     R"({"nodes":{"4":2},"punishTime":60,"membersInfo":{"8":{"box":[1]}}})"},
    {"onSecretMissionEvent", R"({"type": 3, "uid": 8, "isReady": true})",
     R"(event 2 [{"type":3,"uid":8,"isReady":true}])", "iz_room_info&&membersInfo",
     R"({"8":{"box":[1],"isReady":true}})"},
    {"onSecretMissionEvent", R"({"type": 2, "uid": 8})", R"(event 2 [{"type":2,"uid":8}])",
     "iz_room_info&&punishTime", "60"},
    {"onSendMessage", R"({"text": "hello"})", ""},
    {"onRoomInfoChange", R"({"players": [1, 2]})", "players [1,2]"},
    {"onChat", R"({"channelType": 2, "text": "a"})", R"(event 1 [{"channelType":2,"text":"a"}])",
     "chat&&zone_chat", R"([{"channelType":2,"text":"a"}])"},
    {"onChat", R"({"channelType": 6, "suid": 5, "sname": "Bryn", "avatar": 2})",
     R"(event 1 [{"channelType":6,"suid":5,"sname":"Bryn","avatar":2}])", "chat&&private_chat&&5&&roleName",
     R"("Bryn")"},
    {"onChat", R"({"channelType": 6, "suid": 5, "text": "b"})",
     R"(event 1 [{"channelType":6,"suid":5,"text":"b"}])", "chat&&private_chat&&5&&chat",
     R"([{"channelType":6,"suid":5,"sname":"Bryn","avatar":2},{"channelType":6,"suid":5,"text":"b"}])"},
    {"onNewFriend", R"({"uid": 3})", R"(event 73 [{"uid":3}])", "user_sns&&friendList", R"([{"uid":3}])"},
    {"onFriendInfo", R"({"uid": 3})", R"(event 4 [{"uid":3}])"},
    {"onAllianceItemDonate", R"({"id": 3})", R"(event 3 [{"id":3}])"},
    {"onAllianceChange", R"({"user_alliance": {"__cacheEvent": 1, "name": "Ash"}})", "", "user_alliance",
     R"({"newApplyNum":1,"name":"Ash"})"},
    {"onTeamEvent", R"({"eventType": "1", "id": 7})", R"(event 11 ["{\"eventType\":\"1\",\"id\":7}"])",
     "team&&info", R"({"eventType":"1","id":7})"},
    {"onTeamEvent", R"({"eventType": 2})", R"(event 14 ["{\"eventType\":2}"])", "team&&info", "null"},
    {"onTeamEvent", R"({"eventType": 3})", R"(event 18 [{"eventType":3}])"},
    {"onTeamEvent", R"({"eventType": 4})", R"(event 15 [{"eventType":4}])"},
    {"onTeamEvent", R"({"eventType": 5})", R"(event 17 [{"eventType":5}])"},
    {"onTeamEvent", R"({"eventType": 6})", "event 33 []"},
    {"onTeamEvent", R"({"eventType": 7})", ""},
    {"onTeamMissionEvent", R"({"eventType": 1})", R"(event 21 ["{\"eventType\":1}"])"},
    {"onTeamMissionEvent", R"({"eventType": 2})", R"(event 22 ["{\"eventType\":2}"])"},
    {"onTeamMissionEvent", R"({"eventType": 3})", R"(event 23 ["{\"eventType\":3}"])"},
    {"onTeamMissionEvent", R"({"eventType": 4})", "event 24 []"},
    {"onTeamMissionEvent", R"({"eventType": 5})", R"(battle is left; event 25 ["{\"eventType\":5}"])",
     "iz_member_info", "null"},
    {"onTeamMissionEvent", R"({"eventType": 6})", R"(event 26 ["{\"eventType\":6}"])"},
    {"onTeamMissionEvent", R"({"eventType": 7})", R"(battle is left; event 28 ["{\"eventType\":7}"])"},
    {"onMatchEvent", R"({"eventType": 1})", R"(event 31 ["{\"eventType\":1}"])"},
    {"onMatchEvent", R"({"eventType": 2})", R"(event 32 ["{\"eventType\":2}"])"},
    {"onMatchEvent", R"({"eventType": 3})", ""},
    {"onRaceChallengeEvent", R"({"eventType": 1})", R"(event 121 [{"eventType":1}])"},
    {"onRaceChallengeEvent", R"({"eventType": 5})", R"(event 125 [{"eventType":5}])"},
    {"onRaceChallengeEvent", R"({"eventType": 6})", ""},
    {"onRankMatchEvent", R"({"eventType": 1})", R"(battle is over; event 101 ["{\"eventType\":1}"])"},
    {"onRankMatchEvent", R"({"eventType": 2})", ""},
    {"onBattleEvent",
     R"({"eventType": 1, "areaId": 3, "host": "127.0.0.1", "port": 9, "secretCode": "a", "missionId": 7})",
     "battle begins"},
    {"onBattleEvent", R"({"eventType": 2, "areaId": 3})", ""},
    {"onBattleEvent",
     R"({"eventType": 4, "areaId": 3, "host": "127.0.0.1", "port": 9, "secretCode": "a", "missionId": 7})",
     "battle begins"},
};

TEST_F(Pushes, EachRouteDoesWhatItsRowSays)
{
    Start();
    LogIn();
    const TavNotification::EventHandler listener(
        TavNotification::EventHandler::To<&RoomListener::OnRoomInfoChange>(room));
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddEventHandler("room_info_change", listener);
    // The rows for these two parts add to an object, so there has to be one. What happens without
    // it is checked for the first part after the loop.
    for (const char* part : {"iz_room_info", "user_alliance"})
    {
        DataCenterManager::GetInstance().UpdateUserDataByKey(part, Json::Object());
    }
    for (const Row& row : Rows)
    {
        EXPECT_EQ(Push(row.route, row.message), row.notes) << row.route << row.message;
        // Read after Push has returned, when the message has certainly been handled.
        EXPECT_EQ(Read(row.path).Write(), row.value) << row.route << row.message;
    }
    // The listener refers to a member of this fixture, so it is taken off the bus before that
    // member goes.
    bus.RemoveEventHandler("room_info_change", listener);
    // He has left the cave, and the others go on in there.
    DataCenterManager::GetInstance().UpdateUserDataByKey("iz_room_info", Json());
    // The event is still told, but no room data may be made up from it: the part was set to null
    // and has to stay null.
    EXPECT_EQ(Push("onSecretMissionEvent", R"({"type": 3, "uid": 8})"), R"(event 2 [{"type":3,"uid":8}])");
    EXPECT_TRUE(Read("iz_room_info").IsNull());
    // Just one row brought a report, and it had isAttack false.
    EXPECT_EQ(DataCenterManager::GetInstance().ArenaReportCount, 1);
}

/// Not the player's own attacks.
TEST_F(Pushes, ReportsOfAttacksOnThePlayerAreNews)
{
    Start();
    LogIn();
    // The text goes into the JSON as it stands, so these are a boolean, a number and null. Both
    // true and 1 mean the player's own attack; null counts as an attack on him.
    const std::pair<const char*, int> reports[] = {
        {"true", 0}, {"1", 0}, {"false", 1}, {"0", 1}, {"null", 1}};
    for (const auto& [isAttack, news] : reports)
    {
        // The count goes on from push to push, so it starts at 0 for each form.
        DataCenterManager::GetInstance().ArenaReportCount = 0;
        Push("onNewData",
             Engine::Concat(R"({"user_msg": [{"type": 2, "params": {"isAttack": )", isAttack, "}}]}"));
        EXPECT_EQ(DataCenterManager::GetInstance().ArenaReportCount, news) << isAttack;
    }
}

TEST_F(Pushes, AMatchThatEndsBehindTheLoadingScreenWaits)
{
    Start();
    LogIn();
    auto& scenes = TavDaemon::AsyncLoadSceneManager::GetInstance();
    // Progress below 1 stands for a scene that is still loading. The empty results show that
    // neither the event nor the end of the battle gets through meanwhile.
    scenes.CurrentProgress = 0.5f;
    EXPECT_EQ(Push("onRankMatchEvent", R"({"eventType": 1, "id": 1})"), "");
    EXPECT_EQ(Push("onRankMatchEvent", R"({"eventType": 1, "id": 2})"), "");
    // A type that is not told must not push out the one that waits.
    EXPECT_EQ(Push("onRankMatchEvent", R"({"eventType": 2, "id": 3})"), "");
    // The last Push left the list empty, so the single note comes from these calls. It carries id
    // 2: the second message took the place of the first, and the second call finds nothing left to
    // tell.
    NetWorkEventsListener::ExcuteDelayListener();
    NetWorkEventsListener::ExcuteDelayListener();
    ASSERT_EQ(notes.size(), 1u);
    EXPECT_THAT(notes[0], testing::HasSubstr(R"(event 101 ["{\"eventType\":1,\"id\":2}"])"));
}

/// Who was away comes back while the server says how it went.
TEST_F(Pushes, AMatchThatEndsOnTheWayHomeIsToldThere)
{
    Start();
    LogIn();
    auto& scenes = TavDaemon::AsyncLoadSceneManager::GetInstance();
    scenes.CurrentProgress = 0.5f;
    EXPECT_EQ(Push("onRankMatchEvent", R"({"eventType": 1})"), "");
    // Nothing here calls ExcuteDelayListener; once the scene is loaded, the steps of the game
    // alone must bring the event.
    scenes.CurrentProgress = 1;
    EXPECT_TRUE(StepUntilNoted("event 101"));
}

TEST_F(Pushes, TheEndOfAMissionLeavesAFightOnTheDeviceAlone)
{
    Start();
    LogIn();
    auto& battle = *Services::battle;
    battle.type = TavGamePlay::BattleTypes::PVE;
    battle.phase.Enter(TavGamePlay::BattleStates::Patrolling);
    // The same three pushes end or leave the server's battle in the table above. With a PVE fight
    // on the device their events are still told, but the phase stays and no ending becomes known.
    for (const auto& [route, type, told] : {std::tuple("onTeamMissionEvent", 5, "event 25 "),
                                            {"onTeamMissionEvent", 7, "event 28 "},
                                            {"onRankMatchEvent", 1, "event 101 "}})
    {
        // Sent directly, since the helper would reset the server's battle first. The notes are not
        // cleared between rounds, so each round waits for an event number of its own.
        server.GetConnector().Push(route, Json::Object({{"eventType", type}}));
        EXPECT_TRUE(StepUntilNoted(told));
        EXPECT_EQ(battle.phase.GetState(), TavGamePlay::BattleStates::Patrolling);
        EXPECT_FALSE(Services::serverBattleManager->GetEnding().IsKnown()) << "a replay's would be ignored";
    }
    battle.phase.Enter(TavGamePlay::BattleStates::None);
    battle.type = TavGamePlay::BattleTypes::None;
}

TEST_F(Pushes, TheServerHearsThatAKeptMessageHasCome)
{
    Start();
    LogIn();
    // Throws away what was asked during the login, so that only the confirmation can be found
    // below.
    TakeRoutes();
    server.SetReply("connector.playerHandler.updateCacheEvent", Json::Object({{"code", 200}}));
    for (const char* const message : {R"({"__cacheEvent": true})", R"({"__cacheEvent": 1})"})
    {
        Push("onFriendInfo", message);
        std::vector<std::string> routes;
        // Taking the routes also empties the list, so the condition keeps what it took for the
        // check that follows. The next round then starts with none.
        ASSERT_TRUE(StepUntil([&] { return !(routes = TakeRoutes()).empty(); }));
        EXPECT_THAT(routes, ElementsAre("updateCacheEvent"));
    }
}

} // namespace
