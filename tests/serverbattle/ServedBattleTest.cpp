/*
 * Plays whole battles of the client against a battle server run by the test, and checks that each
 * finds its way to a result or back home. Most tests enter the game, begin a level, wait until it
 * is fought, and then disturb it: datagrams get lost, the connection is cut, the app is paused,
 * replies are replaced or messages are made up. Progress is made by stepping frames until a
 * condition holds or a time limit runs out. What happened is read from the panels shown, the
 * fighters, the log, the noted events and the server's accounts, so logs and notes are emptied
 * before the part that counts.
 */
#include "client/assets/PoolManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/Hero.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/MemberButton.h"
#include "client/hud/MemberButtonList.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/Player.h"
#include "client/records/MapLevelItem.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/scenes/LevelFinishedLoading.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/serverbattle/ServerTeamSoulActor.h"
#include "client/skills/performing/DiceController.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/scene/Hooks.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/serverbattle/ServedSession.h"
#include "tests/support/Scripts.h"

namespace
{

using namespace Client;
using Engine::Vector3;
using TavGamePlay::BattleTypes;
using TavNotification::NotificationCenter;

// The helpers build on each other: LoseAndReturn begins with Lose and answers the question that it
// leaves open, while SeeTheEnd takes over once a battle is decided and leaves the player at home,
// ready for another Begin. A failed ASSERT in a helper returns from that helper only; the test
// that called it runs on.
class ServedBattles : public Testing::ServedSession
{
protected:
    /// The connection ends, and the player reads what became of the fight.
    void Lose()
    {
        // Only the connection to the game server is cut here. The panel is then closed and the
        // reconnection started directly, in place of a press on its button. Lose stops at the
        // question and leaves it unanswered, so that each test can choose when, or whether, the
        // player agrees.
        server.GetConnector().Cut();
        ASSERT_TRUE(StepFor(30, [] { return IsShown("ReConnectNetWorkPanel"); }));
        UIManager::CloseTipPanel("ReConnectNetWorkPanel");
        connection->ReConnectNetWork();
        ASSERT_TRUE(StepFor(30, [] { return IsShown("ConfirmCancelPanel"); }));
    }

    /// Behind the panel that tells how it went one side has fallen. Returns whether it was the others'.
    bool SeeTheEnd()
    {
        // This helper returns a value, and the ASSERT macros work only in functions returning
        // void. So a failure is noted with EXPECT and the rest is still tried.
        EXPECT_TRUE(
            StepFor(90, [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); }));
        const auto& fighters = Services::battleManager->fighters;
        const auto isAnybodyLeft = [](const auto& team)
        { return std::ranges::any_of(team, TavGamePlay::IsLiving); };
        // Allies count as his own side: the battle is won even if his whole team has fallen, as
        // long as somebody beside it lives.
        const bool hasOwn = isAnybodyLeft(fighters.players) || isAnybodyLeft(fighters.allies);
        EXPECT_EQ(IsShown("BattleVictoryPanel"), hasOwn);
        // Exactly one side may have somebody left. Two living sides, or none, fail here even if
        // the panel shown agrees with the line above.
        EXPECT_NE(isAnybodyLeft(fighters.GetEnemies()), hasOwn);
        Leave();
        EXPECT_TRUE(StepFor(60, IsAtHome));
        return hasOwn;
    }

    void LoseAndReturn()
    {
        Lose();
        EXPECT_FALSE(IsFighting());
        // Emptied before he agrees, so that the trace holds only what is run from his return on:
        // the records caught up with and those of the next 100 steps.
        log.clear();
        Confirm();
        ASSERT_TRUE(StepFor(60, IsFighting));
        // The fight is there again before it has caught up. Only when that is done may the time
        // run at its usual pace, which the scale of 1 shows.
        EXPECT_TRUE(Battle().IsReconnecting());
        EXPECT_TRUE(StepFor(30, [] { return !Battle().IsReconnecting(); }));
        EXPECT_EQ(Engine::Time::GetScale(), 1);
        Step(100);
        auto numbers = GetNumbers(GetTrace());
        // Sorting brings equal numbers side by side, so one look at neighbours finds any record
        // that was run twice. At least ten are asked for, as an empty trace would hold no repeats
        // either.
        std::ranges::sort(numbers);
        EXPECT_GE(numbers.size(), 10u);
        EXPECT_EQ(std::ranges::adjacent_find(numbers), numbers.end()); // each once
    }
};

// The same duel is fought twice, first undisturbed and then with datagrams lost, repeated and
// delayed. Both times the client has to run the same records in the same order. The faults are set
// at the end of the first round and thus hold for the second.
TEST_F(ServedBattles, GoAlikeThroughAnyWeather)
{
    Enter();
    std::vector<std::string> traces[2];
    for (auto& trace : traces)
    {
        log.clear();
        Begin(Duel);
        // The wait below looks at the last note for "event 101"; one left from the round before
        // would end it at once.
        notes.clear();
        ASSERT_TRUE(StepFor(90, [this] { return !notes.empty() && notes.back().starts_with("event 101"); }));
        // The result comes by the other connection and may be faster than the last blows.
        ASSERT_TRUE(
            StepFor(30, [&] { return (trace = GetTrace()).back().starts_with("ExcuteBattleEndReport"); }));
        Leave();
        ASSERT_TRUE(StepFor(60, IsAtHome));
        server.SetFaults(
            {.datagramLossChance = 0.3, .datagramRepeatChance = 0.3, .datagramDelayChance = 0.3});
    }
    // Two empty traces would be equal too, so the comparison only means something if a real fight
    // was recorded.
    EXPECT_GT(traces[0].size(), 100u);
    // The search stops at the first difference or at the end of the shorter trace. Only if both
    // iterators stand at their ends are the traces equal; if one has 120 reports and the other 118
    // alike, just the second is at its end, and the message prints "none" for it.
    const auto [clear, stormy] = std::ranges::mismatch(traces[0], traces[1]);
    EXPECT_TRUE(clear == traces[0].end() && stormy == traces[1].end())
        << "of " << traces[0].size() << " and " << traces[1].size() << " reports number "
        << clear - traces[0].begin() << " differs: " << (clear == traces[0].end() ? "none" : *clear) << ", "
        << (stormy == traces[1].end() ? "none" : *stormy);
    EXPECT_TRUE(std::ranges::is_sorted(GetNumbers(traces[1])));
}

TEST_F(ServedBattles, EndWhereTheServerSaysForWhoWasAway)
{
    Enter();
    constexpr float usual = 10;
    // With the usual patience both levels are tried; the third round repeats the first level with
    // a patience of 0, so that both ways of catching up with a long absence are taken.
    for (const auto& [level, patience] : {std::pair(Giant, usual), {Duel, usual}, {Giant, 0.0f}})
    {
        Begin(level);
        ASSERT_TRUE(StepFor(60, IsFighting));
        Battle().GetEnding().SetPatience(patience); // 0: nobody is shown the rest blow by blow
        // The app is in the background while the servers go on. 250 seconds are more than the
        // battle lasts, so the player finds everything decided when the pause ends, and the panel
        // must agree with who is left on the field.
        Engine::Hooks::RaisePause(true);
        PassTime(250); // the result is there, too
        Engine::Hooks::RaisePause(false);
        SeeTheEnd();
    }
}

/// He is let in while it goes on, but the battle's server hears of him only after its end.
TEST_F(ServedBattles, EndWhereTheServerSaysForWhoComesBackAfterwards)
{
    Enter();
    for (const int level : {Giant, Duel})
    {
        Begin(level);
        ASSERT_TRUE(StepFor(60, IsFighting));
        Lose();
        EXPECT_FALSE(IsFighting());
        // Only datagrams are lost. The connection to the game server still works, so his agreement
        // gets through and he is let in, while the battle's server hears nothing from him.
        server.SetFaults({.datagramLossChance = 1});
        Confirm();
        // A few frames let the agreement go out before the 60 seconds pass in which the battle
        // ends. Only then do datagrams get through again.
        Step(10);
        PassTime(60);
        server.SetFaults({});
        SeeTheEnd();
    }
}

/// The server's word on how it went came while he had no connection to the game server.
TEST_F(ServedBattles, TellWhoWonToWhoWasAwayWhenThatWasSaid)
{
    Enter();
    for (const int level : {Giant, Duel})
    {
        Begin(level);
        ASSERT_TRUE(StepFor(60, IsFighting));
        ASSERT_TRUE(StepFor(90, [] { return Battle().GetEnding().IsOver(); }));
        const auto beAway = [this]
        {
            // Refusing has to be set before the cut, or the client could be connected again at
            // once and would hear the result in the ordinary way.
            server.SetFaults({.isRefusing = true});
            server.GetConnector().Cut();
            ASSERT_TRUE(StepFor(30, [] { return IsShown("ReConnectNetWorkPanel"); }));
            PassTime(10); // the server says it after six
            server.SetFaults({});
            UIManager::CloseTipPanel("ReConnectNetWorkPanel");
            connection->ReConnectNetWork();
        };
        // The first absence covers the moment at which the result is said, so the client has to
        // learn it after its return. The second comes when the panel is already open, and must not
        // bring up a question about returning on top of it.
        beAway();
        ASSERT_TRUE(
            StepFor(90, [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); }));
        beAway();
        ASSERT_TRUE(StepFor(30, [this] { return connection->IsInGame; }));
        // A long run of frames gives a late question the time to appear; checking right after the
        // reconnection would prove little.
        Step(600);
        EXPECT_FALSE(IsShown("ConfirmCancelPanel")); // his way home is the panel that tells it
        SeeTheEnd();
    }
}

/// Nobody lost sight of the last blow, and only the word on how it went is still to come.
TEST_F(ServedBattles, TellAtOnceHowTheyWentToWhoComesBackAfterTheLastBlow)
{
    Enter();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    ASSERT_TRUE(StepFor(90, [] { return Battle().GetEnding().IsOver(); }));
    server.GetConnector().Cut();
    ASSERT_TRUE(StepFor(30, [] { return IsShown("ReConnectNetWorkPanel"); }));
    Press("ReConnectNetWorkPanel", "Again");
    // Waits for whichever panel comes first. If it waited for the result alone, a question that
    // had been shown for a while before it would go unnoticed.
    const auto isAskedOrTold = [] {
        return IsShown("ConfirmCancelPanel") || IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel");
    };
    ASSERT_TRUE(StepFor(30, isAskedOrTold));
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
    SeeTheEnd();
}

/// The server has said that there is no battle any more, and then tells how it went after all.
TEST_F(ServedBattles, TellHowTheyWentInPlaceOfTheWordThatTheyWereBrokenOff)
{
    Enter();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // A room id of 0 stands for no battle to return to. Lose still ends with a panel of the same
    // name, but this one only says that the battle is broken off, and it must give way once the
    // result is known.
    server.SetReply("connector.playerHandler.afterEnterGame",
                    *Engine::Json::Parse(R"({"code": 200, "data": {"roomId": 0}})"));
    Lose();
    EXPECT_TRUE(StepFor(90, [] { return Battle().GetEnding().IsKnown(); }));
    Step(2);
    EXPECT_FALSE(IsShown("ConfirmCancelPanel")); // its button would lead home past that
    EXPECT_TRUE(StepFor(30, [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); }));
    Leave();
    EXPECT_TRUE(StepFor(60, IsAtHome));
}

/// What he had open would be between him and the panel that leads home.
TEST_F(ServedBattles, CloseWhatThePlayerHasOpenWhenTheyEnd)
{
    Enter();
    Begin(Giant);
    ASSERT_TRUE(StepFor(60, IsFighting));
    auto& ui = *BattleMainUI::current;
    // The clicks go to the listeners of the buttons, so the panels are opened by the same handlers
    // as by a player's tap.
    Engine::EventListener::Get(*ui.MPVEButtonsContainer->FindChild("chat_button")).OnClick();
    Engine::EventListener::Get(*ui.SettingButton).OnClick();
    ASSERT_TRUE(StepFor(10, [] { return IsShown("ChatPanel") && IsShown("BattleSettingPanel"); }));
    EXPECT_EQ(Engine::Time::GetScale(), 1); // it doesn't stand still for him alone
    ASSERT_TRUE(StepFor(120, [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); }));
    EXPECT_FALSE(IsShown("ChatPanel"));
    EXPECT_FALSE(IsShown("BattleSettingPanel"));
    EXPECT_EQ(UIManager::state.ShowingPanelStack->Count(), 1); // no way back leads past the panel
    Leave();
    ASSERT_TRUE(StepFor(60, IsAtHome));

    // At home he may read on when he hears of those that he has missed.
    UIManager::ShowUIPanel("ChatPanel");
    ASSERT_TRUE(StepFor(10, [] { return IsShown("ChatPanel"); }));
    // The reply lists two battles, a lost one and a won one. The single event pushed afterwards
    // makes the client ask for them, and the panel has to name both, in the order of the reply.
    server.SetReply(
        "connector.missionHandler.endTrial",
        *Engine::Json::Parse(
            R"({"code": 200, "data": {"items": [], "battles": [{"isWon": false}, {"isWon": true}]}})"));
    server.GetConnector().Push(
        "onTeamMissionEvent", *Engine::Json::Parse(R"({"eventType": 7, "isWon": true, "missionId": 40001})"));
    ASSERT_TRUE(StepFor(10, [] { return IsShown("ConfirmCancelPanel"); }));
    const auto& news = *UIManager::state.InstantiatedPanelDic.at("ConfirmCancelPanel");
    EXPECT_THAT(Testing::GetWords(news), testing::ContainsRegex("has lost without you.*has won without you"));
    EXPECT_TRUE(IsShown("ChatPanel"));
}

/// The server waits for nobody: whoever is at the settings sees how his duel goes on behind them.
TEST_F(ServedBattles, BetweenPlayersGoOnBehindTheSettings)
{
    Enter();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting)); // both teams run towards each other
    Engine::EventListener::Get(*BattleMainUI::current->SettingButton).OnClick();
    ASSERT_TRUE(StepFor(10, [] { return IsShown("BattleSettingPanel"); }));
    const Engine::Node& hero = Services::battleManager->fighters.players.front()->GetNode();
    const Vector3 before = hero.GetPosition();
    // The fighters must have moved by more than 1 within 25 frames while the panel stays open; a
    // paused battle would leave the hero where he was.
    Step(25);
    EXPECT_GT(Engine::Distance(hero.GetPosition(), before), 1);
    EXPECT_TRUE(IsShown("BattleSettingPanel"));
}

/// The server lets everybody see the last picture before it tells and pays.
TEST_F(ServedBattles, PayWhoLeavesRightAfterTheLastBlow)
{
    Enter();
    // The coins are read from the server's own account, so what is checked is the payment itself
    // and not what the client displays.
    const auto getCoins = [this] { return server.GetGame("Ariane")["player_info"]["coin"].AsInt(); };
    const int before = getCoins();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    ASSERT_TRUE(StepFor(90, [] { return Battle().GetEnding().IsOver(); }));
    // He gives up after the last blow but before the result has been told. The server must pay him
    // by the time the question is on the screen, and the question names the victory instead of a
    // fight broken off.
    Run("require('ui.Battle').GiveUp()");
    ASSERT_TRUE(StepFor(30, [] { return IsShown("ConfirmCancelPanel"); }));
    const auto& question = *UIManager::state.InstantiatedPanelDic.at("ConfirmCancelPanel");
    EXPECT_THAT(Testing::GetWords(question), testing::HasSubstr("your side has won without you"));
    EXPECT_EQ(getCoins(), before + 1000);
    Confirm();
    Begin(Giant);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // The wait is meant to run out: it fails if the fight ends at any frame within those 20
    // seconds. The unchanged coins afterwards show that the first duel isn't paid a second time.
    EXPECT_FALSE(StepFor(20, [] { return !IsFighting(); })); // no late word on the first one ends it
    EXPECT_EQ(getCoins(), before + 1000);
}

/// It ends before it has told and paid: so it does with its last client, who closes the game after a won
/// fight.
TEST_F(ServedBattles, PayWhoHasWonWhenTheServerEndsRightAfterTheLastBlow)
{
    Enter();
    const auto getCoins = [this] { return server.GetGame("Ariane")["player_info"]["coin"].AsInt(); };
    const int before = getCoins();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    ASSERT_TRUE(StepFor(90, [] { return Battle().GetEnding().IsOver(); }));
    // The restart comes between the last blow and the payment, so the server has to settle the
    // duel while it shuts down. The coins are checked at once, before the client has connected
    // again.
    RestartServer();
    EXPECT_EQ(getCoins(), before + 1000);
    ASSERT_TRUE(StepFor(30, [] { return IsShown("ReConnectNetWorkPanel"); }));
    Press("ReConnectNetWorkPanel", "Again");
    // The result outlives the restart: the client that returns is still shown its victory. The
    // coins are compared again after that, as telling the result must not pay for it twice.
    EXPECT_TRUE(SeeTheEnd());
    EXPECT_EQ(getCoins(), before + 1000);
}

/// Both want it once more: whoever the server invites to the other's duel is in it by his own wish.
TEST_F(ServedBattles, CanBeHadOnceMoreWithoutAQuestionByWhoeverWantsItToo)
{
    Enter();
    Begin(Duel);
    // Begin is called only once, before the loop. The second round starts from the end of the
    // fight that the first round's Again has led to.
    for (const bool isInvitedFirst : {true, false}) // else he hears of it only after he has said so
    {
        ASSERT_TRUE(
            StepFor(120, [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); }));
        notes.clear();
        server.GetConnector().Push("onTeamEvent", Engine::Json::Object({{"eventType", 4},
                                                                        {"invitation", 99},
                                                                        {"missionId", Duel},
                                                                        {"roleName", "Ben"},
                                                                        {"seconds", 15}}));
        // In the first round the invitation is known before he asks for another fight. In the
        // second nothing is waited for, so his wish may go out before the invitation is read; both
        // ways have to lead into the same duel.
        EXPECT_TRUE(!isInvitedFirst || StepUntilNoted("event 15 "));
        Run("require('ui.Battle').Again('BattleVictoryPanel')");
        bool isAsked = false;
        EXPECT_TRUE(StepFor(60,
                            [&isAsked]
                            {
                                // Gathered over all frames of the wait, as a question that is
                                // shown briefly and closed again would be gone by the time the
                                // fight begins.
                                isAsked |= IsShown("ConfirmCancelPanel");
                                return IsFighting();
                            }));
        EXPECT_FALSE(isAsked) << isInvitedFirst;
    }
}

/// He has waited for others, and by the time that their battle begins he is in another level: his word that
/// he won't come is late.
TEST_F(ServedBattles, CallNobodyAwayFromAnotherLevel)
{
    constexpr int another = 10004;
    Enter();
    // The prepared reply says that he has left, but the room itself learns nothing of it and goes
    // on calling him.
    server.SetReply("connector.battleHandler.leaveRoom", Engine::Json::Object({{"code", 200}}));
    for (const std::string moment : {"before he is", "as he is", "while he loads it", "while he fights"})
    {
        SCOPED_TRACE(moment);
        if (moment == "before he is")
        {
            server.SetFaults({.datagramLossChance = 1}); // it has closed the room to him
            Begin(Giant);
            ASSERT_TRUE(StepFor(30, [] { return ServerBattleUDPClient::GetInstance().HasLink(); }));
        }
        else if (moment == "as he is")
        {
            Begin(Giant);
            ASSERT_TRUE(StepFor(30, [] { return Services::battleManager->IsShared(); }));
        }
        Begin(another);
        if (moment == "while he loads it")
        {
            // Puts the client back into the state of somebody still waiting for the shared level,
            // so that the announced start looks as if it were meant for him.
            Battle().MissionId = Giant;
            Tell(R"({"act": 1, "res": 0, "areaStage": 1})");
        }
        ASSERT_TRUE(StepFor(60, LevelSession::IsFighting));
        if (moment == "while he fights")
        {
            const char* const call = R"({"eventType": 1, "areaId": 3, "host": "127.0.0.1", "port": 9,
                                         "secretCode": "a", "missionId": 40001, "players": []})";
            log.clear();
            server.GetConnector().Push("onBattleEvent", *Engine::Json::Parse(call));
            // The call must have arrived before anything is checked, or the expectations below
            // would hold simply because nothing has happened yet.
            ASSERT_TRUE(StepFor(10, [this] { return HasLogged("onBattleEvent"); }));
        }
        EXPECT_FALSE(ServerBattleUDPClient::GetInstance().HasLink()) << "its silence would end his fight";
        EXPECT_FALSE(IsShown("MultiPlayersLoadingPanel"));
        EXPECT_TRUE(Play({"BattleVictoryPanel"}));
        EXPECT_EQ(Services::clientBattleManager->CurrentLevelId, another);
        server.SetFaults({});
        Leave();
        ASSERT_TRUE(StepFor(60, IsAtHome));
    }
}

/// In whatever order the servers say that it is over (e: the battle's record), closed (c), and won (w; r: as
/// a match does): he sees how it went, or is told that it is over.
TEST_F(ServedBattles, EndWithAResultInWhateverOrderTheServersCloseThem)
{
    Enter();
    auto& battle = *Services::battleManager;
    // Each string is played letter by letter as one sequence of messages. Repeated letters stand
    // for a word that comes twice, as in "wwc" and "rr"; strings without w or r are battles of
    // which nobody tells the result.
    for (const std::string order : {"wc", "cw", "ewc", "ecw", "wce", "cwe", "wec", "cew", "w", "ew", "wwc",
                                    "c", "ec", "ce", "r", "er", "re", "rr"})
    {
        SCOPED_TRACE(order);
        // No battle is really fought here. The data are reset and the type is set by hand, RPVP
        // for strings with an r and MPVE for the others, so that the handlers take the messages
        // for those of a running battle.
        Battle().InitBattleData();
        battle.type = order.find('r') != std::string::npos ? BattleTypes::RPVP : BattleTypes::MPVE;
        NotificationCenter::GetInstance().PostNotification("close_loading_panel");
        notes.clear();
        for (const char word : order)
        {
            if (word == 'e')
            {
                // The record is put into the timeline and run directly, without waiting for the
                // clock to reach moment 1.
                Battle().GetTimeLine().ManagermentBattleReports(
                    *Engine::Json::Parse(R"({"1": [[1, 99, 1]]})"));
                Battle().GetTimeLine().AnalysisBattleReport(1);
            }
            else
            {
                server.GetConnector().Push(word == 'r' ? "onRankMatchEvent" : "onTeamMissionEvent",
                                           Engine::Json::Object({{"eventType", word == 'w'   ? 7
                                                                               : word == 'c' ? 5
                                                                                             : 1},
                                                                 {"isWon", true}}));
                // A chat message sent behind the word serves as a marker. Both travel over the
                // same connection in order, so once the chat is noted the word before it has been
                // received as well, and the next letter can't overtake it.
                server.GetConnector().Push("onChat", Engine::Json::Object({{"text", "next"}}));
                ASSERT_TRUE(StepUntilNoted("next"));
                // Takes the marker away again, so that the wait after the next letter ends with
                // its own marker and not with this one.
                notes.pop_back();
            }
        }
        // For "ec" there is no w or r, so he can only be told that it is over. For "cew" the
        // victory comes last and still has to win over the word that the battle is closed.
        const bool isClosedOnly = order.find_first_of("wr") == std::string::npos;
        const char* const panel = isClosedOnly ? "ConfirmCancelPanel" : "BattleVictoryPanel";
        const auto wait = [panel]
        {
            Battle().GetEnding().WaitForLastBlows(1); // time goes faster here
            return IsShown(panel);
        };
        // The limit is shorter when nobody tells a result: the panel must come within 7 seconds,
        // although the game has no victory to show.
        EXPECT_TRUE(StepFor(isClosedOnly ? 7 : 20, wait)); // nobody sits before a battle that is over
        Step(200);
        EXPECT_TRUE(IsShown(panel));
        if (isClosedOnly)
        {
            Confirm();
            EXPECT_EQ(battle.type, BattleTypes::None);
            // Being at home isn't enough, the loading of the scene has to be finished too; else
            // the next order would begin in the middle of it.
            const auto hasCome = []
            { return TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentProgress >= 1 && IsAtHome(); };
            EXPECT_TRUE(StepFor(60, hasCome));
        }
        else
        {
            UIManager::CloseUIPanelByName(panel, false, false);
        }
    }
}

/// The scene and the server's word on the beginning come in any order.
TEST_F(ServedBattles, AreLoadedOnceBothAreThere)
{
    Enter();
    // Loading may begin only when the scene has been entered and the field is known. Whichever
    // comes second has to start it, and it must start once only, even if the closing record is
    // repeated.
    for (const bool isSceneFirst : {true, false})
    {
        Battle().EndBattle();
        int loaded = 0;
        const auto enterScene = [&] { Battle().PreparePreloadResources([&loaded] { ++loaded; }); };
        if (isSceneFirst)
        {
            enterScene();
        }
        // Record kind 98 closes the description of the field only when it is first in the list of
        // its moment. Here it follows record 1, so the count stays at 0; in the next message it
        // stands alone at moment 2 and completes the field.
        Tell(
            R"({"act": 11, "report": {"0": [], "1": [[1, 3], [2, 98]]}})"); // not at the front: there is more
        EXPECT_EQ(loaded, 0);
        Tell(R"({"act": 11, "report": {"2": [[3, 98]]}})");
        if (!isSceneFirst)
        {
            enterScene();
        }
        EXPECT_EQ(loaded, 1) << isSceneFirst;
        Tell(R"({"act": 11, "report": {"2": [[4, 98]]}})");
        EXPECT_EQ(loaded, 1) << isSceneFirst;
    }
    Battle().EndBattle();
}

TEST_F(ServedBattles, TellScriptsWhatOnlyTheyShow)
{
    using TavNotification::Events;
    Enter();
    for (const auto& [action, event] : {std::pair(2, Events::LUA_EVENT_REFRESH_LOADING_PROGRESS),
                                        {8, Events::LUA_EVENT_REFRESH_BOSS_INFO},
                                        {9, Events::LUA_EVENT_ALLIANCE_BOSS_MSG}})
    {
        notes.clear();
        Tell(Engine::Concat(R"({"act": )", action, R"(, "uid": 7})"));
        // Both the event's number and the message's content have to reach the scripts: a forwarded
        // event without its "uid" would be of no use to them.
        EXPECT_THAT(notes, testing::Contains(testing::StartsWith(Engine::Concat("event ", event, " "))));
        EXPECT_THAT(notes, testing::Contains(testing::HasSubstr(R"("uid":7)")));
    }
}

/// Whoever stands on the other side sees the field mirrored: his team is always on the left, in a replay too.
TEST_F(ServedBattles, AreSeenFromEitherSide)
{
    Enter();
    Testing::Scripts scripts;
    // The player fights as camp 1 and then as camp 2. The server's camps change places, but on the
    // screen his team has to stay at negative x and the enemies at positive x, in the fight as
    // well as in its replay.
    for (const int camp : {1, 2})
    {
        Run(Engine::Concat(
            "require('ui.TeamBattle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(",
            static_cast<int>(Duel), "), ", camp, ")"));
        ASSERT_TRUE(StepFor(60, IsFighting));
        EXPECT_EQ(Battle().GetSides().MyCamp, camp);
        EXPECT_EQ(Battle().GetSides().GetCampByUid(Services::player->UID), camp);
        scripts.Set("battle", &Battle());
        // Reads the camp through the script binding, where the first entry has the index 1, and
        // tells whether the player himself heads it.
        const auto leads = [&](const char* side) {
            return scripts.Run(Engine::Concat("return battle.", side, "[1].UID")).AsInt() ==
                   Services::player->UID;
        };
        EXPECT_EQ(leads("AttackCamp"), camp == 1);
        EXPECT_EQ(leads("DefenseCamp"), camp == 2);
        EXPECT_EQ(Services::battleManager->fighters.players.size(), 5u);
        EXPECT_FALSE(Battle().GetEnemies().empty());
        // Multiplying by the side folds both checks into one: at x = -3 the product with -1 is 3
        // and passes, the product with 1 is -3 and fails. An actor exactly in the middle is on
        // neither side.
        const auto isOn = [](float side)
        { return [side](const auto& actor) { return actor->GetNode().GetPosition().x * side > 0; }; };
        EXPECT_TRUE(std::ranges::all_of(Services::battleManager->fighters.players, isOn(-1)));
        EXPECT_TRUE(std::ranges::all_of(Battle().GetEnemies(), isOn(1)));
        const auto& last = Battle().GetEnemies().back();
        const auto isAimedAt = [&last]
        { return Services::battleManager->fighters.players[0]->GetDefaultAttackTarget() == last.Get(); };
        EXPECT_FALSE(isAimedAt());
        // The click is only a request to the server, so the target changes some frames later. The
        // check before it makes sure that the last enemy wasn't the target anyway.
        Battle().OnClickActorRequest(last->ActorId);
        EXPECT_TRUE(StepFor(30, isAimedAt));
        // A skill at somebody whom the player has chosen.
        auto& hero = *Services::battleManager->fighters.players[1];
        const auto skill = hero.Hero->GetSkillByItemId(hero.Hero->CurrentSmallSkillId);
        ASSERT_TRUE(skill);
        const auto isCast = [&]
        {
            // This runs at each frame of the wait. A skill that isn't accepted yet is simply
            // chosen again, but not while a choice is open or the skill is already being
            // performed.
            if (!Services::battleManager->GetChoice().isOn && hero.CurrentSkill != skill.get())
            {
                Services::battleManager->GetChoice().Begin(hero, *skill);
                Services::battleManager->GetChoice().End(last.Get());
            }
            return hero.CurrentSkill == skill.get() && hero.GetLockedTargets()[0] == last.Get();
        };
        EXPECT_TRUE(StepFor(30, isCast));
        EXPECT_LT(Battle().GetOwnSoul()->GetNode().GetPosition().x, -0.5f); // amid his team
        // Its replay, too.
        Engine::Hooks::RaisePause(true);
        PassTime(250);
        Engine::Hooks::RaisePause(false);
        // Kept as the measure for the replay, which has to end with the same winner. The replay
        // shows ArenaVictoryPanel for a victory, the fight itself BattleVictoryPanel.
        const bool hasWon = SeeTheEnd();
        Begin(Replay);
        const auto hasBegun = []
        { return Services::battleManager->fighters.players.size() == 5 && !Battle().GetEnemies().empty(); };
        ASSERT_TRUE(StepFor(60, hasBegun));
        EXPECT_TRUE(std::ranges::all_of(Services::battleManager->fighters.players, isOn(-1))) << camp;
        EXPECT_TRUE(std::ranges::all_of(Battle().GetEnemies(), isOn(1))) << camp;
        Battle().SkipPVPBattle();
        EXPECT_TRUE(StepFor(30, [] { return IsShown("ArenaVictoryPanel") || IsShown("BattleDefeatPanel"); }));
        EXPECT_EQ(IsShown("ArenaVictoryPanel"), hasWon) << camp;
        Leave();
        ASSERT_TRUE(StepFor(60, IsAtHome));
    }
}

TEST_F(ServedBattles, LetAHealBeAimedThroughTheListOfMembers)
{
    Enter();
    Run("require('ui.Settings').Set('teamFrame', true)");
    Begin(Giant);
    ASSERT_TRUE(StepFor(60, IsFighting));
    constexpr int heal = 3002;
    const auto& team = Services::battleManager->fighters.players;
    // The healer is found by his skill, as his place in the team isn't fixed for this test.
    const auto healer = std::ranges::find_if(team, [](const auto& actor)
                                             { return actor->Hero->CurrentSmallSkillId == heal; });
    ASSERT_NE(healer, team.end());
    TavGamePlay::Actor& caster = **healer;
    // The target must be somebody other than the healer, or a skill that falls back on its caster
    // would pass as well. If he is the first of the team the second is taken, otherwise the first.
    const Engine::Ref wanted = caster.ActorId == team[0]->ActorId ? team[1] : team[0];
    auto* const list = Client::BattleMainUI::current.Get()->GetNode().GetInChildren<MemberButtonList>();
    ASSERT_NE(list, nullptr);
    const std::string name = list->Name->GetText();
    // The small form is tried first and the large one last, because the list is used afterwards:
    // its large name is compared with the player's, and one of its buttons is pressed.
    for (const auto type :
         {TavGamePlay::MapLevelTypes::Map_AllianceTeam, TavGamePlay::MapLevelTypes::Map_Team_Instance})
    {
        const bool isSmall =
            type == TavGamePlay::MapLevelTypes::Map_AllianceTeam; // fifteen of them beside each other
        list->InitData(team, name, type);
        EXPECT_EQ(list->Name->GetText(), isSmall ? "" : name);
        EXPECT_EQ(list->NameFor15->GetText(), name);
        EXPECT_EQ(list->NameFor15->GetNode().IsActive(), isSmall);
        EXPECT_EQ(list->BgSprite->GetAlpha(), isSmall ? 0 : 1);
    }
    const Engine::Widget& lists = *Client::BattleMainUI::current->MembersContainer;
    EXPECT_TRUE(StepFor(2, [&] { return lists.GetAlpha() == 1; }));
    ASSERT_EQ(list->Name->GetText(), Services::player->GetName());
    EXPECT_EQ(Battle().GetPlayerName(1), Services::player->GetName());
    EXPECT_EQ(Battle().GetPlayerName(2), "Tamsin"); // who came along
    // The buttons stand in the order of the team, so the place of the wanted hero in the team is
    // also that of his button.
    MemberButton& button = *list->memberButtons.at(wanted == team[0] ? 0 : 1);
    const auto isCast = [&]
    {
        const auto skill = caster.Hero->GetSkillByItemId(heal);
        // A choice is begun only with a skill that is ready and while no other choice is open. The
        // button then takes the place of a tap on the hero himself in the field.
        if (!Services::battleManager->GetChoice().isOn && skill->IsReady)
        {
            Services::battleManager->GetChoice().Begin(caster, *skill);
            button.OnClick();
        }
        return caster.CurrentSkill != nullptr && caster.CurrentSkill->ItemID == heal &&
               caster.GetLockedTargets()[0] == wanted;
    };
    EXPECT_TRUE(StepFor(30, isCast));
    // Hiding has to work at once, with no frame in between, whereas the list is allowed up to 2
    // seconds to appear.
    Client::BattleMainUI::current->members.Hide();
    EXPECT_EQ(lists.GetAlpha(), 0);
    Leave();
    EXPECT_TRUE(StepFor(60, IsAtHome));
}

/// Whoever has loaded sees how far the others are, and need not wait for them.
TEST_F(ServedBattles, MayBeLeftWhileOthersLoad)
{
    Enter();
    for (const auto& [level, panel] :
         {std::pair(Giant, "MultiPlayersLoadingPanel"), std::pair(Duel, "RankingBattleLoadingPanel")})
    {
        // The round before ends with every datagram lost, and this one needs the connection again
        // to load at all.
        server.SetFaults({});
        Begin(level);
        ASSERT_TRUE(StepFor(30, [name = panel] { return IsShown(name); }));
        Engine::Node& loading = *UIManager::state.InstantiatedPanelDic.at(panel);
        const auto* const other = loading.FindDeep("Players")->FindChild("2/Progress")->Get<Engine::Label>();
        // The other player has to be seen at 100 % before the datagrams stop, as no further
        // progress would arrive after that.
        ASSERT_TRUE(StepFor(30, [other] { return other->GetText() == "100 %"; }));
        server.SetFaults({.datagramLossChance = 1}); // it never hears that the player is ready
        // His own five heroes are there, so his loading is done. The panel must stay nevertheless,
        // because the server doesn't know that he is ready and the fight can't begin.
        ASSERT_TRUE(StepFor(30, [] { return Services::battleManager->fighters.players.size() == 5; }));
        Step(50);
        EXPECT_TRUE(IsShown(panel));
        EXPECT_FALSE(IsFighting());
        // Index 1 in the data is the row named "2" in the panel. The next message writes all rows
        // anew: the one without a name has to disappear, and the first has to stay.
        Battle().GetSides().GetPlayers().players.At(1).Remove("roleName");
        Tell(R"({"act": 2, "uid": 7, "progress": 50})"); // all is written anew
        EXPECT_FALSE(other->GetNode().GetParent()->IsActive()) << "somebody without a name";
        EXPECT_TRUE(loading.FindDeep("Players")->FindChild("1")->IsActive());
        Engine::EventListener::Get(*loading.FindDeep("Close")).OnClick();
        EXPECT_TRUE(StepFor(30, IsAtHome));
        EXPECT_FALSE(IsShown(panel));
    }
    // Leaving from the loading panel must not spoil what comes next, so a whole battle is begun
    // after it, with the connection restored.
    server.SetFaults({});
    Begin(Giant);
    EXPECT_TRUE(StepFor(60, IsFighting));
    Leave();
    EXPECT_TRUE(StepFor(60, IsAtHome));
}

TEST_F(ServedBattles, TurnWithAFingerAndGoOnAfterAPauseAndALostConnection)
{
    Enter();
    Begin(Giant);
    ASSERT_TRUE(StepFor(60, IsFighting));
    EXPECT_EQ(BattleMainUI::current->StrategyBtnContainer->GetAlpha(), 0) << "the server places the team";
    // The centre of the team is looked up by the player's id each time, so it is the current one
    // and not that of an earlier state.
    const auto getCentre = [] { return Battle().GetField().GetTeams().Find(Services::player->UID)->Pos; };
    const Vector3 before = getCentre();
    const Engine::Node* const bar = Engine::Node::Find("HeroStatusBar"); // a finger may begin anywhere
    ASSERT_NE(bar, nullptr);
    // The bar belongs to the interface and needs the camera of the interface; the enemy tapped
    // later stands in the scene and needs the main camera.
    const Vector3 start = Services::uiCameraComponent->WorldToScreen(bar->GetPosition());
    Engine::Input::PressTouch(2, {start.x, start.y});
    Step(2);
    // The finger goes left in 20 moves of 6, up to 114 from where it began, with a frame after
    // each so that the turn is read as a drag and not as a jump.
    for (float way = 0; way < 120; way += 6)
    {
        Engine::Input::MoveTouch(2, {start.x - way, start.y});
        Step();
    }
    EXPECT_TRUE(Battle().GetField().GetTeams().Find(Services::player->UID)->IsFingerMove);
    Step(20);
    EXPECT_GT(glm::distance(before, getCentre()), 1);
    // Another finger chooses whom a skill hits.
    auto& archer = *Services::battleManager->fighters.players[3];
    Services::battleManager->GetChoice().Begin(
        archer, *archer.Hero->GetSkillByItemId(archer.Hero->CurrentSmallSkillId));
    EXPECT_TRUE(Find(1)->CanBeChoosed);
    // Raised by 1.5 above the actor's position, so that the tap hits the body and not the ground
    // at its feet.
    const Vector3 chest = Find(1)->GetNode().GetPosition() + Vector3(0, 1.5f, 0);
    const Vector3 tap = Services::mainCameraComponent->WorldToScreen(chest);
    // The second finger taps while the first is still down. The choice has to end by that, without
    // the turning finger being taken for the tap.
    Engine::Input::PressTouch(3, {tap.x, tap.y});
    Step(2);
    EXPECT_FALSE(Services::battleManager->GetChoice().isOn);
    Engine::Input::ReleaseTouch(3, {tap.x, tap.y});
    Engine::Input::ReleaseTouch(2, {300, 180});
    // What the server had said before it heard of that may turn the team a little more.
    EXPECT_TRUE(
        StepFor(30, [] { return !Battle().GetField().GetTeams().Find(Services::player->UID)->IsMoving; }));

    // A reference to the battle's clock, so that it can be put wrong here and be watched further
    // on. After the pause it has to agree with the timeline again, which counts milliseconds,
    // hence the division by 1000.
    float& clock = Services::battleManager->GetClock().used;
    clock += 8; // as for who was away while the others counted down
    Engine::Hooks::RaisePause(true);
    PassTime(3);
    Engine::Hooks::RaisePause(false);
    // While it catches up the game runs at four times its speed; the scale returns to 1 only when
    // the reconnection is over.
    EXPECT_EQ(Engine::Time::GetScale(), 4);
    EXPECT_TRUE(Battle().IsReconnecting());
    EXPECT_TRUE(StepFor(30, [] { return !Battle().IsReconnecting(); }));
    EXPECT_EQ(Engine::Time::GetScale(), 1);
    EXPECT_NEAR(clock, Battle().GetTimeLine().GetBattleTime() / 1000, 1);

    const float used = clock;
    auto& screenAfterwards = TavDaemon::LevelFinishedLoading::ShowingPanelName;
    screenAfterwards.clear(); // as for somebody who comes from the log-in
    LoseAndReturn();
    EXPECT_EQ(screenAfterwards, "LevelMapPanel");
    // The clock goes on from where it was. If the return started the battle's time anew, it would
    // be below the value noted before.
    EXPECT_GT(clock, used);
    ASSERT_NE(Find(1), nullptr);
    EXPECT_FALSE(Find(1)->IsDead());
    // Drops the requests sent so far, so that leaveRoom is found only if giving up has sent it.
    server.TakeRequests();
    Run("require('ui.Battle').GiveUp()");
    ASSERT_TRUE(StepFor(60, IsAtHome));
    EXPECT_TRUE(TakeResult("leaveRoom")) << "the next log-in would lead back";

    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    LoseAndReturn();
    EXPECT_NE(Find(20), nullptr);
}

TEST_F(ServedBattles, LetWhoComesBackReviveWhoFellBefore)
{
    {
        Tools::Accounts accounts(serverFolder / "accounts", serverOptions.content);
        const Tools::Accounts::Account account = accounts.LogIn("Ariane");
        // The heroes are changed in the stored account before the server starts again: weak
        // attacks make the fight long, and little health makes one hero fall early in it.
        for (const Engine::Json& hero : account.data["game"]["user_hero"].Items())
        {
            hero["attrs"].SetAt(1, 50); // what he does to the giant, who is to live a while
            hero["attrs"].SetAt(2, 50);
        }
        account.data["game"]["user_hero"].At(1)["attrs"].SetAt(5, 300); // health: less than a quake takes
        accounts.Save(account);
    }
    RestartServer();
    Enter();
    Begin(Giant);
    ASSERT_TRUE(StepFor(60, IsFighting));
    const auto& team = Services::battleManager->fighters.players;
    const auto findFallen = [&team]
    { return std::ranges::find_if(team, [](const auto& hero) { return hero->IsDead(); }); };
    ASSERT_TRUE(StepFor(90, [&] { return findFallen() != team.end(); }));
    // The number is kept instead of the actor, as the fighters are built anew when he returns;
    // Find then gives the one that stands there now.
    const int fallen = (*findFallen())->ActorId;
    LoseAndReturn();
    ASSERT_TRUE(Find(fallen)->IsDead());
    // The button is found through the skill of the fallen hero. Its own way to revive is pressed,
    // so the return must have restored the button as well as the hero.
    auto* const button = BattleMainUI::current->skills.Find(Find(fallen)->Hero->CurrentBigSkillId);
    ASSERT_NE(button, nullptr);
    Engine::EventListener::Get(button->ReviveBtn->GetNode()).OnClick();
    ASSERT_TRUE(StepFor(30, [fallen] { return !Find(fallen)->IsDead(); }));
    using Status = SkillButton::SkillStatus;
    EXPECT_TRUE(StepFor(30, [button] { return button->GetStatus() == Status::Ready; }));
}

/// His room was never told that he doesn't come, and after a lost connection he agrees to go there.
TEST_F(ServedBattles, CanBeReachedFromAnotherLevelAfterALostConnection)
{
    Enter();
    // With this prepared reply the first level's room still expects him. After the lost connection
    // it is that room, and not the level he was in, which the question offers him.
    server.SetReply("connector.battleHandler.leaveRoom", Engine::Json::Object({{"code", 200}}));
    Begin(Giant);
    Begin(10004);
    // This waits for the fight of the other level; the last wait of the test uses the fixture's
    // own IsFighting, which stands for a fight on the server.
    ASSERT_TRUE(StepFor(60, LevelSession::IsFighting));
    Lose();
    Confirm();
    EXPECT_TRUE(StepFor(60, IsFighting));
}

/// The server has closed the room while the player was away: he is not asked for ever.
TEST_F(ServedBattles, ThatAreOverLeadHomeAfterALostConnection)
{
    Enter();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // Returning is refused with an error. The player first sees the error, then another question,
    // and answering that one leads home; asking him to return again would go round in circles.
    server.SetReply("connector.battleHandler.returnRoom",
                    Engine::Json::Object({{"code", 500}, {"data", "it is over"}}));
    server.GetConnector().Cut();
    ASSERT_TRUE(StepFor(30, [] { return IsShown("ReConnectNetWorkPanel"); }));
    connection->ReConnectNetWork();
    ASSERT_TRUE(StepFor(30, [] { return IsShown("ConfirmCancelPanel"); }));
    Confirm(); // back into the fight
    ASSERT_TRUE(StepFor(30, [] { return IsShown("RequestErrorPanel"); }));
    ASSERT_TRUE(StepFor(30, [] { return IsShown("ConfirmCancelPanel"); }));
    Confirm();
    EXPECT_TRUE(StepFor(60, IsAtHome));
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
}

/// He was asked while it went on, and agrees after its last blow, before anybody has told him of that.
TEST_F(ServedBattles, TellHowTheyWentToWhoWantsToReturnTooLate)
{
    constexpr double later = 2;
    Enter();
    const double duration = TimeADuel();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // The length of a duel is measured beforehand. With a duel of 40 seconds the end is set 42
    // after its beginning: the last blow has fallen, but the result, which the server tells some
    // seconds later, isn't out yet.
    const double end = Engine::Clock::Elapsed() + duration + later;
    Lose();
    // Losing the connection has taken time of its own, so only what remains until the chosen
    // moment is passed.
    PassTime(end - Engine::Clock::Elapsed());
    ASSERT_TRUE(IsShown("ConfirmCancelPanel"));
    Confirm();
    EXPECT_TRUE(StepFor(30, [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); }));
    EXPECT_FALSE(IsShown("RequestErrorPanel"));
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
    Leave();
    EXPECT_TRUE(StepFor(60, IsAtHome));
}

/// He is asked whether he wants to return, and thinks about it for long.
TEST_F(ServedBattles, TellHowTheyWentBehindAQuestionToo)
{
    Enter();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    Lose();
    const auto isTold = [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); };
    // Empties the list of routes, so that the later check covers only what is sent while the
    // question is open. The result has to come without a request to return.
    TakeRoutes();
    ASSERT_TRUE(StepFor(90, isTold));
    EXPECT_FALSE(IsShown("ConfirmCancelPanel")); // there is nothing to return to any more
    EXPECT_FALSE(IsShown("BattleMainUI"));
    Step(100);
    EXPECT_TRUE(isTold());
    EXPECT_THAT(TakeRoutes(), testing::Not(testing::Contains("returnRoom")));
    Leave();
    EXPECT_TRUE(StepFor(60, IsAtHome));
}

/// What the battle's server has said since the last frame is for nobody any more.
TEST_F(ServedBattles, MayBeLeftWithTheProgramOrTheAccount)
{
    for (const bool isProgramLeft : {true, false})
    {
        Enter();
        Begin(Duel);
        ASSERT_TRUE(StepFor(60, IsFighting));
        // The time passes without frames, so the words of the battle's server pile up unread. They
        // must be dropped when the program ends or the player logs out, since their handlers would
        // find no battle any more.
        PassTime(20);
        log.clear();
        if (isProgramLeft)
        {
            End();
        }
        else
        {
            connection->LogoutGame();
        }
        EXPECT_FALSE(HasLogged("HandleProtocolCallBack"));
    }
}

/// Its server has said that it is over, and the game's never says how it went.
TEST_F(ServedBattles, ThatNobodyTellsTheEndOfLeaveThePlayerAWayOut)
{
    Enter();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    server.SetFaults({.damageChance = 1}); // none of its words is understood
    ASSERT_TRUE(StepFor(120, [] { return Battle().GetEnding().IsOver(); }));
    // The first wait must run out and the second must succeed, so the panel may come only between
    // 15 and 25 seconds after the last blow.
    EXPECT_FALSE(StepFor(15, [] { return IsShown("ReConnectNetWorkPanel"); }));
    EXPECT_TRUE(StepFor(10, [] { return IsShown("ReConnectNetWorkPanel"); }));
}

/// No room leads back into it.
TEST_F(ServedBattles, OfAnAllianceAreNotCalledOverAfterALostConnectionAndCanBeEnteredAgain)
{
    Enter();
    Begin(AlliancesGiant);
    ASSERT_TRUE(StepFor(60, IsFighting));
    Lose();
    const auto labels = Engine::Node::FindComponents<Engine::Label>();
    // Finds the label by its text. The message has to speak of the lost connection and not claim
    // that the battle is over, as it goes on and can be entered again.
    const auto text =
        std::ranges::find(labels, "The connection to the battle is lost.", &Engine::Label::GetText);
    EXPECT_NE(text, labels.end());
    Confirm();
    ASSERT_TRUE(StepFor(60, IsAtHome));
    Begin(AlliancesGiant);
    EXPECT_TRUE(StepFor(60, IsFighting));
}

/// Where he would send his hero in again there is a victory by then, also if he has just tapped for that.
TEST_F(ServedBattles, OfAnAllianceAreWonByWhoLiesFallenToo)
{
    constexpr const char* question = "AllianceBossPlayerDeadPanel";
    Enter();
    // The fallen player is either still looking at the question or has already pressed its button
    // and reads the next panel. Both have to close when the victory comes.
    for (const bool isTapped : {false, true})
    {
        Begin(AlliancesGiant);
        ASSERT_TRUE(StepFor(90, [] { return IsShown(question); }));
        if (isTapped)
        {
            server.SetReply("connector.allianceHandler.joinBossBattle",
                            *Engine::Json::Parse(R"({"code": 200, "data": {"success": 0}})"));
            Press(question, "Leave");
            ASSERT_TRUE(StepFor(10, [] { return IsShown("ConfirmCancelPanel"); }));
        }
        // The record is dated with the timeline's current time, so it is due at once and isn't
        // kept for a later moment.
        const auto now = static_cast<int>(Battle().GetTimeLine().GetBattleTime());
        Tell(Engine::Concat(R"({"act": 4, "report": {")", now, R"(": [[999999, 99, 1]]}})"));
        EXPECT_TRUE(Battle().GetEnding().IsOver());
        EXPECT_FALSE(IsShown(question));
        EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
        EXPECT_TRUE(StepFor(30, [] { return IsShown("AllianceBossBattleVictoryPanel"); }));
        Leave();
        ASSERT_TRUE(StepFor(60, IsAtHome));
    }
}

TEST_F(ServedBattles, AreReplayedJoinedAndLeft)
{
    Enter();
    Begin(Replay);
    ASSERT_TRUE(StepFor(
        60, [] { return Services::battleManager->fighters.players.size() == 5 && Find(20) != nullptr; }));
    EXPECT_EQ(Find(20)->Side, BattleSide::Enemy);
    ASSERT_TRUE(StepFor(60, [this] { return HasLogged("ActorReleaseSkill"); }));
    const Engine::Node& skipping = BattleMainUI::current->PVPContainer->GetNode();
    Engine::Node& skip = *skipping.FindChild("SkipButton");
    const auto& left = *skipping.FindChild("CountDownLabel")->Get<Engine::Label>();
    // The button is made visible first, so that Start has something to undo; a button that is
    // hidden anyway would pass without it.
    skip.SetActive(true); // as the replay before left it
    BattleMainUI::current->skipping.Start();
    EXPECT_FALSE(skip.IsActive()); // not before its seconds have been counted
    EXPECT_EQ(left.GetAlpha(), 1);
    // 200 frames have to carry the replay about 4000 milliseconds further, which is 20 for each
    // frame. A replay that ran faster or stood still would miss the allowed 1000.
    const int moment = Battle().CurrentAnalysisReportKey();
    Step(200);
    EXPECT_NEAR(Battle().CurrentAnalysisReportKey() - moment, 4000, 1000); // milliseconds, as it was fought
    ASSERT_TRUE(StepFor(10, [&skip] { return skip.IsActive(); }));
    EXPECT_EQ(left.GetAlpha(), 0);
    Engine::Ref<DiceController> die;
    PoolManager::GetInstance().InstantiateTemplate(
        [&die](Engine::Node* container)
        {
            die = container->Get<DiceController>();
            // An effect is still on the screen when the replay is skipped. It is made from the
            // template and waited for, as only a visible one can show that skipping clears it
            // away.
            die->StartRollingDice(3, false);
        },
        "TavPrefabs/Skills/Boss/Gambler/DiceContainer_Plus.prefab", Vector3(0), {1, 0, 0, 0},
        Services::scenePanels.Get());
    ASSERT_TRUE(StepFor(30, [&die] { return die && die->GetNode().IsActive(); }));
    const double skipped = Engine::Time::Now();
    Engine::EventListener::Get(skip).OnClick();
    EXPECT_TRUE(StepFor(30, [] { return IsShown("ArenaVictoryPanel") || IsShown("BattleDefeatPanel"); }));
    EXPECT_LT(Engine::Time::Now() - skipped, 1.5);  // the last blow isn't waited for
    EXPECT_FALSE(die && die->GetNode().IsActive()); // it lay over the result
    Leave();
    ASSERT_TRUE(StepFor(60, IsAtHome));

    Begin(AlliancesGiant);
    ASSERT_TRUE(StepFor(60, IsFighting));
    ASSERT_TRUE(StepFor(
        60, [] { return Services::battleManager->fighters.players.size() == 1; })); // one hero of each
    EXPECT_TRUE(Battle().AllianceBossJoinBattleResult);
    const auto isFree = [] { return !Battle().IsReconnecting(); };
    EXPECT_TRUE(StepFor(30, isFree));
    notes.clear();
    Battle().ChatInAllianceBossBattle(2);
    const auto isHeard = [this]
    { return std::ranges::any_of(notes, [](const auto& note) { return note.starts_with("event 84"); }); };
    EXPECT_TRUE(StepFor(30, isHeard));
    const Engine::Ref hero = Services::battleManager->fighters.players[0];
    ASSERT_TRUE(StepFor(90, [&hero] { return hero->IsDead(); }));
    Battle().ReviveActor(*hero);
    EXPECT_TRUE(StepFor(30, [&hero] { return !hero->IsDead(); }));
    // Nothing that the client says arrives from here on, and the silence is counted 40 times over
    // below. Once he has left, that must not replace the defeat panel by the message about a lost
    // server.
    server.SetFaults({.datagramLossChance = 1}); // it closes the room, and need not hear that we have left
    Battle().GetEnding().Leave(false);
    EXPECT_TRUE(StepFor(30, [] { return IsShown("BattleDefeatPanel"); })); // the boss still stands
    for (int i = 0; i < 40; ++i)
    {
        ServerBattleUDPClient::GetInstance().CheckSilence(1);
    }
    Step(20);
    EXPECT_TRUE(IsShown("BattleDefeatPanel"));
    Leave();
    EXPECT_TRUE(StepFor(60, IsAtHome));
}

TEST_F(ServedBattles, OfAnAllianceEndAtNightWhetherOrNotAnybodySeesTheClock)
{
    Enter();
    auto& battle = *Services::battleManager;
    for (const bool isSeen : {true, false})
    {
        Begin(AlliancesGiant);
        ASSERT_TRUE(StepFor(60, IsFighting));
        Client::BattleMainUI* const ui = Client::BattleMainUI::current.Get();
        if (ui != nullptr && !isSeen)
        {
            // Takes the whole interface away, so that the end at midnight can't depend on the
            // widget that displays the clock.
            ui->GetNode().Destroy();
        }
        // Sets the end of the battle 1.5 seconds ahead of the time used so far, so that it comes
        // while the test looks on.
        battle.GetClock().total = battle.GetClock().used + 1.5f;
        EXPECT_TRUE(StepFor(30, [] { return IsShown("BattleDefeatPanel"); }));
        const auto& panel = *UIManager::state.InstantiatedPanelDic.at("BattleDefeatPanel");
        EXPECT_THAT(Testing::GetWords(panel), testing::HasSubstr("comes back after midnight"));
        const auto& seen = Client::BattleMainUI::current;
        EXPECT_FALSE(seen && seen->GetNode().IsActive()); // nor anything else of the fight that goes on
        EXPECT_FALSE(IsShown("AllianceBossBattleUI"));
        if (!isSeen)
        {
            constexpr double untilEvening = 10 * 3600; // from noon
            // The jump leads from noon to ten in the evening. It may cost the connection, so the
            // client has to be in the game again before the button is pressed.
            Engine::Clock::Advance(untilEvening);
            ASSERT_TRUE(StepFor(60, [this] { return connection->IsInGame; }));
            Press("BattleDefeatPanel", "Lost/Again");
            EXPECT_TRUE(StepFor(10, [] { return IsShown("TextTipsPanel"); }));
            // Trying again is refused with a hint, and the panel must stay, as it is still his way
            // home. The wait is meant to run out.
            EXPECT_FALSE(StepFor(5, [] { return !IsShown("BattleDefeatPanel"); })) << "nobody is there";
        }
        Leave();
        EXPECT_TRUE(StepFor(60, IsAtHome));
    }
    // The hint of the last round is closed, or it would be taken for the one that the next attempt
    // has to bring.
    UIManager::CloseTipPanel("TextTipsPanel");
    Begin(AlliancesGiant); // from a window that was open since the afternoon
    EXPECT_EQ(battle.type, BattleTypes::None);
    EXPECT_TRUE(StepFor(10, [] { return IsShown("TextTipsPanel"); })) << "nobody says why";
}

TEST_F(ServedBattles, ThatCannotGoOnLeadHome)
{
    ExpectErrors(
        {"no id 99999999", "buff 10010: row 0 is too short", "the battle server does not answer any more"});
    Enter();
    Begin(Giant);
    ASSERT_TRUE(StepFor(30, IsFighting));
    auto& link = ServerBattleUDPClient::GetInstance();
    // Each message is wrong in another way: reports missing or of the wrong type, moments that
    // aren't numbers or lie below zero, records too short or with unknown ids, and actions without
    // their fields. Each bad record must be left out by itself, with the battle going on and the
    // fighters unharmed.
    for (
        const char* text :
        {R"({"act": 4})", R"({"act": 4, "report": 7})",
         R"({"act": 4, "report": {"soon": [[1, 2]], "-5": [], "0": 3}})",
         R"({"act": 4, "report": {"0": [[], 7, [1], [2, "x"], [3, 1], [4, 1, 2, 99999999, 1, [0, 0], 1, 1, [], [], 0, 0, [], [], 2, 1, 0],
              [5, 3, 10, [0], [0, 0], 1], [6, 4, 10, 99999999, [1], 0], [7, 5, 10, 99999999, 1, 1, 1], [8, 77], [9, 6, 10, 10010, 1, 0, [[101]]],
              [10, 17, 1, 99999999, [0, 0], 20502, 1], [11, 23, 5, 1, 99999999, 0], [12, 11, [[1]]], [13, 9, 1, 1, 1, "x"]]}})",
         R"({"act": 1, "res": 9})", R"({"act": 1})", R"({"act": 3})", R"({"act": 11, "report": {"0": [7]}})",
         R"({"act": 12345})"})
    {
        Tell(text);
    }
    EXPECT_TRUE(IsFighting());
    EXPECT_FALSE(Find(10)->IsDead());
    EXPECT_TRUE(HasLogged("battle report"));

    // What a soul can't do, and whom nobody here knows.
    const size_t heroes = Services::battleManager->fighters.allies.size();
    Tell(
        R"({"act": 4, "report": {"0": [[20, 3, 90, [0, 0], [1, 1], 1], [21, 14, 90, [0, 0], [1, 1], 1], [22, 21, 90, [0, 0], 1],
         [23, 26, 90, [1, 1]], [24, 2, 90], [25, 15, 90, 1, 5, 5], [26, 5, 90, 10010, 1, 1, 1], [27, 7, 90, 10010, 1],
         [28, 1, 77, 99999999, 1, [0, 0], 9, 9, [], [], 5, 0, [], [], 1, 4, 0], [29, 15, 77, 1, 5, 5]]}})");
    EXPECT_TRUE(IsFighting());
    EXPECT_FALSE(Find(90)->IsDead());
    EXPECT_EQ(Find(77), nullptr);
    EXPECT_EQ(Services::battleManager->fighters.allies.size(), heroes);

    // Nobody hears us any more.
    server.SetFaults({.datagramLossChance = 1});
    // The request goes out into the void, so there is something that the server leaves unanswered
    // when its silence is counted.
    Battle().OnClickActorRequest(1);
    Step(10);
    // Counts up to 40 seconds of silence without waiting for them, and stops as soon as the link
    // is given up.
    for (int i = 0; i < 40 && link.HasLink(); ++i)
    {
        link.CheckSilence(1);
    }
    EXPECT_FALSE(link.HasLink());
    EXPECT_TRUE(StepFor(60, IsAtHome));
    EXPECT_TRUE(IsShown("ConfirmCancelPanel")); // there the player reads why
    Confirm();
}

/// A word that was lost, or that another version of the server says in another way.
TEST_F(ServedBattles, BeginOrLeadHomeWhateverTheServerLeavesOut)
{
    ExpectErrors({"nobody tells how the battle begins"});
    using Action = ServerBattleUDPClient::BattleAction;
    Enter();
    auto& link = ServerBattleUDPClient::GetInstance();
    // A copy of the real handler. Each filter below is built on this copy and not on the handler
    // in place, so the second one replaces the first: when PrepareInitialData is lost, CountDown
    // is heard again. At the end the copy is put back.
    const auto hear = link.Handle;
    const auto loseEach = [&](Action lost)
    {
        link.Handle = [hear, lost](Action action, const Engine::Json& message)
        {
            if (action != lost)
            {
                hear(action, message);
            }
        };
    };
    const auto seeHome = [this](const char* reason)
    {
        EXPECT_TRUE(StepFor(60, IsAtHome));
        EXPECT_TRUE(StepFor(10, [reason] { return IsShown(reason); }));
    };

    loseEach(Action::CountDown);
    Begin(Giant);
    ASSERT_TRUE(StepFor(60, IsFighting));
    EXPECT_TRUE(StepFor(10, [] { return !IsShown("MultiPlayersLoadingPanel"); }));
    // The server's time is far ahead, and the clock has to take it over in one go: 100,000
    // milliseconds become 100 seconds used.
    Battle().HandleBattleInfoEvents(100'000); // the device has slept, and the others have not
    EXPECT_NEAR(Services::battleManager->GetClock().used, 100, 1);
    Run("require('ui.Battle').GiveUp()");
    ASSERT_TRUE(StepFor(60, IsAtHome));

    loseEach(Action::PrepareInitialData);
    Begin(Giant);
    const auto isGivenUp = []
    {
        // Each look counts one more second of waiting for the field, so the client gives up long
        // before a real wait would have ended.
        Battle().GetLoading().WaitForField(1); // time goes faster here
        return IsShown("ConfirmCancelPanel");
    };
    EXPECT_TRUE(StepFor(60, isGivenUp));
    seeHome("ConfirmCancelPanel");
    Confirm();
    link.Handle = hear;

    Battle().MissionId = 99999999; // a level that this build doesn't know
    // The start is announced for a level that can't be looked up. The client has to tell him so at
    // home instead of loading something that isn't there.
    Tell(R"({"act": 1, "res": 0, "areaStage": 1})");
    seeHome("ConfirmCancelPanel");
    Confirm();

    // The reply reports success but brings no data. That has to count as a failed request and lead
    // home with the error panel, not into an empty replay.
    server.SetReply("connector.battleHandler.getReplay", *Engine::Json::Parse(R"({"code": 200})"));
    Begin(Replay);
    seeHome("RequestErrorPanel");
}

} // namespace
