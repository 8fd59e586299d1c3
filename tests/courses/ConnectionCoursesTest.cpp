/*
 * Plays two long sessions between the game's client and a test server and tells, stage by stage,
 * which requests the server hears, which answers come back and which panels stand open. Go runs a
 * stage: it does one act, steps until a condition holds and then gathers the outcome in course. At
 * the end of a test, Compare holds the whole course against the kept text. The stages of a test
 * share one session, so each begins with the panels, faults and replies that the one before has
 * left, and moving or adding one may change those after it.
 */
#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Restore.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "tests/courses/Course.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/net/GameSession.h"

namespace
{

using Engine::Json;
using Testing::Course;

/// What the player reads and what the server hears when the way between them is bad. Both live in real time:
/// only the order of things is told.
class CoursesOfConnections : public Testing::GameSession
{
protected:
    CoursesOfConnections() : GameSession({}, Course::Content) {}

    /// Until something is so; then all that came of it.
    void Go(const std::string& stage, const std::function<void()>& act, const std::function<bool()>& isOver)
    {
        // Leftovers go before the act, or late requests of the last stage would be told as this
        // one's. An older request can still be answered during this stage; its note then belongs
        // here.
        notes.clear();
        server.TakeRequests();
        heard.clear();
        act();
        // If the condition isn't met, the stage tells nothing. The assertion leaves only Go: the
        // test itself goes on with its next stage.
        ASSERT_TRUE(StepUntil(isOver)) << stage;
        // The condition may hold at the first sign; these steps let in what follows it, such as a
        // second request or one more panel.
        Step(5);
        Listen();
        for (const auto& request : heard)
        {
            // The fields are taken out of a copy, so the entry in heard stays whole. Their values
            // change from run to run, and Compare needs the same text each time.
            Json body = request.body.Clone();
            for (const char* const ownOfEachRun : {"uuid", "token", "transId", "deviceInfo", "moment"})
            {
                body.Remove(ownOfEachRun);
            }
            course.Tell(stage, "hears", request.route, body.Write());
        }
        for (const std::string& note : notes)
        {
            if (!note.starts_with("data")) // the player's data: other tests know them
            {
                course.Tell(stage, "scripts", note.substr(0, 200), "");
            }
        }
        for (const auto& [name, panel] : Client::UIManager::state.InstantiatedPanelDic)
        {
            // A stage that waits for LoginPanel, such as the log-out, therefore has no line about
            // that panel.
            if (panel && panel->IsActive() && name != "MainScenePanel" && name != "LoginPanel")
            {
                course.Tell(stage, "shows", name, Testing::GetWords(*panel));
            }
        }
    }
    bool Listen()
    {
        // Adds to heard instead of replacing it, because conditions may call this many times in a
        // stage before Go makes the closing call. Once it has returned true it stays true until
        // the next stage clears heard.
        std::ranges::move(server.TakeRequests(), std::back_inserter(heard));
        return !heard.empty();
    }
    /// He has read what came by itself: at first that is deaf.
    static void TapWord(const std::string& word)
    {
        Run("EachFrame.now = EachFrame.now + 1");
        Engine::Clock::Advance(0.5);
        // Named with its class because this method hides the inherited one; without that it would
        // call itself without end.
        GameSession::TapWord(word);
    }
    std::function<bool()> Shows(const char* panel) const
    {
        // Only the pointer is kept, so the name has to outlive the stage. The callers pass
        // literals.
        return [panel] { return IsShown(panel); };
    }

    Client::NetWorkConnection::Callback Note(const std::string& name)
    {
        // The name leads the text, as in "answer ok " or "answer failed " with the data behind it,
        // and conditions find their note by it. The callback holds this, so the fixture has to be
        // there when it is called.
        return [this, name](bool ok, const Json& data)
        { notes.push_back(name + (ok ? " ok " : " failed ") + data["data"].Write()); };
    }

    Course course;
    const Engine::Restore<std::string> recorded{Engine::Application::version, "1.0.0"};
    // The type follows whatever the server hands out; decltype doesn't make the call.
    decltype(server.TakeRequests()) heard;
};

TEST_F(CoursesOfConnections, Connection)
{
    const auto isInGame = [this] { return connection->IsInGame; };
    const auto isAnswered = [this]
    { return std::ranges::any_of(notes, [](const auto& one) { return one.starts_with("answer"); }); };
    Start();
    Go(
        "The log-in", [this] { LogIn(); },
        [&] { return isInGame() && Engine::Scenes::GetActiveName() == "MainScene"; });
    // Three codes for three outcomes: 200 is a plain answer, 500 brings the RequestErrorPanel and
    // 1024 the StopServicesPanel. The routes are asked for by these names in the stages below.
    server.SetReply("good", Json::Object({{"code", 200}, {"data", "yes"}}));
    server.SetReply("refused", Json::Object({{"code", 500}, {"data", "no"}}));
    server.SetReply("closed", Json::Object({{"code", 1024}, {"data", "Back at noon."}}));
    Go(
        "A request",
        [this] {
            connection->Request("good", Json::Object({{"a", 1}}), Note("answer"));
        },
        isAnswered);
    Go(
        "One that is refused", [this] { connection->Request("refused", {}, Note("answer")); },
        [&] { return isAnswered() && IsShown("RequestErrorPanel"); });
    Client::UIManager::CloseAllTipPanels();
    Go(
        "One whose answer is lost",
        [this]
        {
            server.SetFaults({.isHolding = true});
            connection->Request("good", {}, Note("answer"));
            Step(3, 11); // seconds of the game's time
        },
        Shows("ReConnectNetWorkPanel"));
    // This stage makes no request with Note. The answer it waits for belongs to the callback
    // handed over in the stage before, which has to be called once the player is in the game
    // again.
    Go(
        "The player tries again",
        [this]
        {
            server.GetConnector().Cut(); // or the answer might still come
            server.SetFaults({});
            TapWord("Try again");
        },
        [&] { return isInGame() && isAnswered(); });
    Go(
        "The connection ends", [this] { server.GetConnector().Cut(); }, Shows("ReConnectNetWorkPanel"));
    // The fault is set before the tap, since the tap starts the new attempt. The next stage lifts
    // it in the same order.
    Go(
        "Nobody is there",
        [this]
        {
            server.SetFaults({.isRefusing = true});
            TapWord("Try again");
        },
        Shows("ReConnectNetWorkPanel"));
    Go(
        "The server is back",
        [this]
        {
            server.SetFaults({});
            TapWord("Try again");
        },
        isInGame);
    // Entering the game, the server tells of a battle that goes on without the player.
    for (const char* const route :
         {"connector.battleHandler.leaveRoom", "connector.battleHandler.returnRoom"})
    {
        server.SetReply(route, Json::Object({{"code", 200}, {"data", Json::Object()}}));
    }
    auto& battle = Client::Services::serverBattleManager->GetUnfinished();
    // The act runs after ask has returned, so room and isRelogin are copied into it; references to
    // them would dangle. The battle outlives the stages and is taken by reference.
    const auto ask = [&battle](int room, bool isRelogin)
    { return [=, &battle] { battle.CheckLastBattleState(room, isRelogin); }; };
    const auto isHeard = [this] { return Listen(); };
    // The same room is asked about twice, and only the flag differs. The first question is
    // answered with "Give up", the second with "OK", and both times the stage goes on until the
    // server has heard something.
    Go("A battle goes on", ask(77, false), Shows("ConfirmCancelPanel"));
    Go(
        "It is given up", [] { TapWord("Give up"); }, isHeard);
    Go("A battle goes on after a cut", ask(77, true), Shows("ConfirmCancelPanel"));
    Go(
        "It is loaded again", [] { TapWord("OK"); }, isHeard);
    Go(
        "One more is refused", [this] { connection->Request("refused", {}, Note("answer")); },
        Shows("RequestErrorPanel"));
    Go(
        "The server closes", [this] { connection->Request("closed", {}, Note("answer")); },
        Shows("StopServicesPanel"));
    Go(
        "The player logs out", [this] { connection->LogoutGame(); }, Shows("LoginPanel"));
    // Waits for the loading to end as well, or its panel might still be open and be told.
    Go(
        "He is back", [this] { LogIn(); },
        [] { return Engine::Node::Find("MainScenePanel") != nullptr && !IsShown("LoadingScenePanel"); });
    Go(
        "The connection ends once more", [this] { server.GetConnector().Cut(); },
        Shows("ReConnectNetWorkPanel"));
    Go(
        "He has had enough", [] { TapWord("Log out"); }, Shows("LoginPanel"));
    Go(
        "On his way in nobody answers",
        [this]
        {
            server.SetFaults({.isRefusing = true});
            Run("require('ui.Login').Enter(' Bryn ')");
        },
        Shows("ReConnectNetWorkPanel"));
    Go(
        "He tries that again",
        [this]
        {
            server.SetFaults({});
            TapWord("Try again");
        },
        isInGame);
    course.Compare("Connection");
}

/// Somebody waits for others, and the server asks whoever is free.
TEST_F(CoursesOfConnections, Invitations)
{
    // The stages with fight and duel mostly wait for a question. Those with unknown and closed
    // wait for a request to the server, and closed for a tip besides.
    constexpr int fight = 40001;
    constexpr int duel = 40002;
    constexpr int unknown = 49999;
    constexpr int closed = 10005;
    constexpr const char* start = "connector.battleHandler.startTeamBattle";
    Start();
    LogIn();
    ASSERT_TRUE(
        StepUntil([] { return Engine::Node::Find("MainScenePanel") && !IsShown("LoadingScenePanel"); }));
    int number = 0;
    const auto invite = [&](int level)
    {
        // The number is taken when invite is called, not when the message is pushed. The first
        // three calls below give 1, 2 and 3.
        const Json message = Json::Object({{"eventType", 4},
                                           {"invitation", ++number},
                                           {"missionId", level},
                                           {"roleName", "[b]Bryn"},
                                           {"seconds", 15}});
        return [this, message] { server.GetConnector().Push("onTeamEvent", message); };
    };
    const auto withdraw = [&](bool hasBegun)
    {
        // Takes back the latest invitation, as number isn't raised here: the first withdraw
        // follows the third invite and carries 3. No other invite may come between the two.
        const Json message =
            Json::Object({{"eventType", 4}, {"invitation", number}, {"seconds", 0}, {"hasBegun", hasBegun}});
        return [this, message] { server.GetConnector().Push("onTeamEvent", message); };
    };
    const auto answer = [&](const char* word, const char* data)
    {
        return [this, word, data]
        {
            // The reply has to be in place before the tap, which may send the request at once.
            server.SetReply(start, Json::Object({{"code", 200}, {"data", Json::Parse(data).value()}}));
            TapWord(word);
        };
    };
    const auto isHeard = [this] { return Listen(); };
    const auto isAsked = Shows("ConfirmCancelPanel");
    const auto isTold = Shows("TextTipsPanel");
    // Used between stages: a tip left open would be told again in the next one and would fulfil
    // isTold at once.
    const auto close = [] { Client::UIManager::CloseAllTipPanels(); };

    Go("To a fight", invite(fight), isAsked);
    Go("To another one meanwhile", invite(duel), isHeard);
    Go("He stays at home", answer("Not now", "{}"), isHeard);
    Go("To a duel", invite(duel), isAsked);
    Go("It has begun without him", withdraw(true), isTold);
    close();
    Go("To one more", invite(duel), isAsked);
    Go("The other one has gone", withdraw(false), isTold);
    close();
    Go("To one that runs out", invite(fight), isAsked);
    // 18 seconds are more than the 15 that the invitation allows, so the question has to go
    // without a tap.
    Go(
        "He says nothing", [] { Engine::Clock::Advance(18); }, [] { return !IsShown("ConfirmCancelPanel"); });
    Go("He comes", invite(fight), isAsked);
    Go("He waits, too", answer("I'm coming", R"({"isWaiting": true, "seconds": 15})"), isTold);
    close();
    Go("He comes again", invite(fight), isAsked);
    Go("It is too late", answer("I'm coming", R"({"isTooLate": true, "hasBegun": true})"), isTold);
    close();
    Go("He comes once more", invite(fight), isAsked);
    Go("It begins at once", answer("I'm coming", "{}"), isHeard);
    Go("To a place that he doesn't know", invite(unknown), isHeard);
    Go("To one that is still closed to him", invite(closed), [&] { return isHeard() && isTold(); });
    close();
    // The purchase and the invitation both ask in the ConfirmCancelPanel, so isAsked can't tell
    // them apart. The 50 steps give the invitation time to come in, and the words told show whose
    // question is open.
    const auto buy = [&]
    {
        Client::UIManager::Ask({.text = "Buy it?"});
        invite(fight)();
        Step(50);
    };
    Go("While he buys something", buy, isAsked);
    const auto pay = [this]
    {
        TapWord("OK");
        Step(10); // a double click ends here
    };
    Go("He buys it", pay, [] { return !IsShown("ConfirmCancelPanel"); });
    // Nothing is done here: the invitation pushed during the purchase has to come up by itself.
    Go(
        "He is free", [] {}, isAsked);
    course.Compare("Invitations");
}

} // namespace
