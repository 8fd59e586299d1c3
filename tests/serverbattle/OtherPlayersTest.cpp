/*
 * Plays a whole game against a test server and checks what the player is shown and paid when
 * battles depend on others: invitations, waiting, lost connections and endings that he misses. The
 * fixture adds helpers to ServedSession that push events, can replies, change the stored heroes or
 * cut the connection. Most tests then wait for a panel by name and look at the requests that the
 * game has sent, which TakeRoutes hands out and forgets. Changes to the heroes restart the server,
 * so they come before the player enters.
 */
#include "client/net/NetWorkConnection.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/input/Input.h"
#include "engine/input/KeyCode.h"
#include "engine/scene/Hooks.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/serverbattle/ServedSession.h"
#include "tools/server/Accounts.h"

namespace
{

using namespace Client;
using Engine::Json;

/// Between battles that the server decides: who is asked, who waits, and who comes back as one ends.
class OtherPlayers : public Testing::ServedSession
{
protected:
    // Replies are set under this full name, while TakeRoutes reports just the last part,
    // "startTeamBattle".
    static constexpr const char* StartRoute = "connector.battleHandler.startTeamBattle";

    // Both events come before the first frame, as one short press. The frames that follow decide
    // how soon another press can come.
    void PressReturn(int frames)
    {
        Engine::Input::PressKey(Engine::KeyCode::Return);
        Engine::Input::ReleaseKey(Engine::KeyCode::Return);
        Step(frames);
    }
    /// To a duel; none are left once the other one has gone.
    void Invite(int seconds)
    {
        // The invitation has the same number in each call, so a second push with zero seconds
        // takes the first one back.
        server.GetConnector().Push("onTeamEvent", Json::Object({{"eventType", 4},
                                                                {"invitation", 1},
                                                                {"missionId", Duel},
                                                                {"roleName", "Ben"},
                                                                {"seconds", seconds}}));
    }
    static bool IsAsked() { return IsShown("ConfirmCancelPanel"); }
    void LetHimWait()
    {
        // This reply stands in for the server's own: no battle begins, and the game is told to
        // wait for another player.
        server.SetReply(StartRoute,
                        *Json::Parse(R"({"code": 200, "data": {"isWaiting": true, "seconds": 15}})"));
    }
    /// Then the alliance's giant falls within seconds.
    void StrengthenHeroes() { ChangeHeroes(100'000); }
    /// For none they live for ever, and hit nobody.
    void ChangeHeroes(int attack)
    {
        {
            // The accounts are changed in their folder and closed at the end of this block, before
            // the server starts again and reads them.
            Tools::Accounts accounts(serverFolder / "accounts", serverOptions.content);
            const Tools::Accounts::Account account = accounts.LogIn("Ariane");
            for (const Json& hero : account.data["game"]["user_hero"].Items())
            {
                // The hero shares its data with account, so what is set here is what Save writes.
                // With an attack of 0 the fifth value becomes a billion and the thirteenth 0;
                // otherwise the fifth stays as it was and the thirteenth becomes 1.
                hero["attrs"].SetAt(1, attack);
                hero["attrs"].SetAt(2, attack);
                hero["attrs"].SetAt(5, attack > 0 ? hero["attrs"].At(5) : Json(1'000'000'000));
                hero["attrs"].SetAt(13, attack > 0 ? 1 : 0);
            }
            accounts.Save(account);
        }
        RestartServer();
    }
    // The panel for a victory over the alliance's giant isn't among these, so tests that expect it
    // have to ask for it by name.
    static bool IsEndShown() { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); }
    /// His card in a level's window.
    static std::string FindWhoStaysAtHome()
    {
        // The window has to be open, or at() throws. The first card with a fully opaque picture
        // belongs to a hero outside the team. If there is none, the search ends at the first card
        // without a picture and returns that one.
        const Engine::Node& window = *UIManager::state.InstantiatedPanelDic.at("MapLevelInfoPanel");
        for (int i = 1;; ++i)
        {
            const std::string card = "Heroes/" + std::to_string(i);
            const Engine::Node* const picture = window.FindChild(card + "/Picture");
            if (picture == nullptr || picture->Get<Engine::Picture>()->GetAlpha() == 1)
            {
                return card;
            }
        }
    }
    /// The connection ends, and the player has it back at once.
    void LoseForAMoment()
    {
        server.GetConnector().Cut();
        ASSERT_TRUE(StepFor(30, [] { return IsShown("ReConnectNetWorkPanel"); }));
        Press("ReConnectNetWorkPanel", "Again");
        ASSERT_TRUE(StepFor(30, [this] { return connection->IsInGame; }));
        // Being in the game again isn't the end of it: these frames leave time for the requests
        // that follow, and for their answers.
        Step(50);
    }
};

TEST_F(OtherPlayers, CallNobodyWhoIsPressingSomethingElse)
{
    constexpr int often = 12; // frames
    Enter();
    UIManager::ShowUIPanel("ShoppingMallPanel");
    ASSERT_TRUE(StepFor(10, [] { return IsShown("ShoppingMallPanel"); }));
    // This forgets the requests made so far, so that the checks below see only what the key
    // presses cause.
    TakeRoutes();
    Invite(15);
    for (int i = 0; i < 20; ++i)
    {
        PressReturn(often);
    }
    // He has pressed Return twenty times, every twelve frames, with the invitation under way. The
    // question may come up, but no press may have answered it.
    ASSERT_TRUE(StepFor(5, IsAsked));
    Step(5);
    PressReturn(often); // once more, as it comes
    EXPECT_TRUE(IsAsked());
    EXPECT_THAT(TakeRoutes(), testing::Not(testing::Contains("startTeamBattle")));
    // The press before came soon after the question opened and was ignored. After thirty more
    // frames he has had time to read, and the same key accepts.
    Step(30);
    PressReturn(often);
    EXPECT_FALSE(IsAsked());
    EXPECT_THAT(TakeRoutes(), testing::Contains("startTeamBattle"));
}

/// He was about to answer, and what he reaches now would cost him gems.
TEST_F(OtherPlayers, WhoDoNotWaitForHisAnswerSellHimNothing)
{
    constexpr const char* shop = "BuyEnergyPanel";
    Enter();
    // The second round is the counterpart: without an invitation the same click does buy and
    // closes the shop. It proves that the first round was quiet because of the withdrawn question,
    // not because of a dead button.
    for (const bool isWithdrawn : {true, false})
    {
        UIManager::ShowTipPanel(shop);
        ASSERT_TRUE(StepFor(10, [] { return IsShown(shop); }));
        if (isWithdrawn)
        {
            Invite(15);
            ASSERT_TRUE(StepFor(5, IsAsked));
            Step(30);
            Invite(0);
            ASSERT_TRUE(StepFor(5, [] { return !IsAsked(); }));
        }
        TakeRoutes();
        // The click comes right after the question has vanished, when it was still meant for that
        // question.
        Engine::EventListener::Get(*UIManager::state.InstantiatedPanelDic.at(shop)->FindChild("Buy"))
            .OnClick();
        Step(30);
        EXPECT_EQ(TakeRoutes().empty(), isWithdrawn);
        EXPECT_EQ(IsShown(shop), isWithdrawn);
    }
}

/// As it opens he is still pressing something else, and goes on.
TEST_F(OtherPlayers, MeetWhoPressesReturnWhileTheirBattleLoads)
{
    Enter();
    Begin(Duel);
    const auto isLoading = [] { return IsShown("RankingBattleLoadingPanel"); };
    ASSERT_TRUE(StepFor(30, isLoading));
    while (isLoading())
    {
        PressReturn(2);
    }
    EXPECT_TRUE(StepFor(60, IsFighting));
}

TEST_F(OtherPlayers, FindTheHeroesWhomHeHasChosenLast)
{
    Enter();
    LetHimWait();
    // Presses a button of the level's window and returns the heroes of the formation that the game
    // sends because of it, or null if it sends none.
    const auto press = [this](const char* button)
    {
        Press("MapLevelInfoPanel", button);
        Step(20);
        return TakeResult("setFormation")["heros"];
    };
    // Takes the first hero out of the team and puts in one who was at home. The formation may be
    // sent only after the second press, as a team with a gap is nobody's choice.
    const auto exchange = [&](int level)
    {
        Run("UIManager.ShowUIPanel('MapLevelInfoPanel', true, {" + std::to_string(level) + "})");
        EXPECT_TRUE(StepFor(10, [] { return IsShown("MapLevelInfoPanel"); }));
        const std::string other = FindWhoStaysAtHome();
        EXPECT_TRUE(press("Team/1").IsNull()) << "they may come before another one is chosen";
        return press(other.c_str());
    };
    // The clone keeps the team as it was before the changes below.
    const Json team = Read("user_formation&&d1&&heros").Clone();
    EXPECT_TRUE(exchange(Giant).IsNull()); // that is for whoever fights
    Press("MapLevelInfoPanel", "Team/4");
    // The fourth hero is out and nobody has replaced him, so the team that goes to fight is one
    // short.
    EXPECT_EQ(press("Fight").Size(), team.Size() - 1);
    ASSERT_TRUE(StepFor(10, [] { return IsShown("TextTipsPanel"); }));
    // Now he waits for the giant, and an exchange is sent at once, without pressing Fight. One
    // goes and one comes, so the team stays one short.
    const Json others = exchange(Giant);
    EXPECT_EQ(others.Size(), team.Size() - 1);
    EXPECT_NE(others, team);
    EXPECT_TRUE(exchange(Duel).IsNull()); // where nobody is awaited
}

/// Who is away isn't waited for any more.
TEST_F(OtherPlayers, HearOnceMoreOfWhoComesBackToWaitForThem)
{
    const auto isAsked = [this]
    {
        // TakeRoutes empties the list, so each call tells only of what was asked since the last
        // one.
        const std::vector<std::string> routes = TakeRoutes();
        return std::ranges::find(routes, "startTeamBattle") != routes.end();
    };
    Enter();
    LetHimWait();
    Begin(Giant);
    ASSERT_TRUE(StepFor(10, [] { return IsShown("TextTipsPanel"); }));
    EXPECT_TRUE(isAsked());
    // Twice, because waiting has to survive more than the first loss.
    for (int i = 0; i < 2; ++i)
    {
        LoseForAMoment();
        EXPECT_TRUE(isAsked());
    }
    Begin(10002); // now he does something else
    ASSERT_TRUE(StepFor(60, LevelSession::IsFighting));
    // Beginning the other level made requests of its own, which must not count below.
    TakeRoutes();
    LoseForAMoment();
    EXPECT_FALSE(isAsked());
}

/// He has waited in vain, and goes into the cave, which has a screen of its own to come back to.
TEST_F(OtherPlayers, WhoDoNotComeLeaveTheWayBackAlone)
{
    constexpr int cave = 20401;
    Enter();
    LetHimWait();
    Begin(Duel);
    ASSERT_TRUE(StepFor(10, [] { return IsShown("TextTipsPanel"); }));
    Begin(cave);
    ASSERT_TRUE(StepFor(60, LevelSession::IsFighting));
    Leave();
    ASSERT_TRUE(StepFor(60, IsAtHome));
    EXPECT_TRUE(IsShown("BigSecretMissionMapPanel"));
}

/// It went on as he entered the game, and was over when he asked what had become of it.
TEST_F(OtherPlayers, TellWhoComesBackJustAsItEndsHowItWent)
{
    constexpr double later = 2; // before the server says by itself how it went
    Enter();
    // The duel is timed beforehand, so that the test knows when the real one will be over on the
    // server.
    const double duration = TimeADuel();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // If the duel begins at 10 and lasts 40 seconds, end is 52: two seconds after its last blow at
    // 50.
    const double end = Engine::Clock::Elapsed() + duration + later;
    server.GetConnector().Cut();
    ASSERT_TRUE(StepFor(30, [] { return IsShown("ReConnectNetWorkPanel"); }));
    TakeRoutes();
    // While the server holds its answers, the game's question goes out during the battle, but is
    // answered only after its end.
    server.SetFaults({.isHolding = true});
    Press("ReConnectNetWorkPanel", "Again");
    ASSERT_TRUE(StepUntil([this] { return !TakeRoutes().empty(); }));
    // The question has to be out before the last blow, or this would test an ordinary return after
    // a battle.
    ASSERT_LT(Engine::Clock::Elapsed(), end - later);
    PassTime(end - Engine::Clock::Elapsed());
    server.SetFaults({});
    bool isAsked = false;
    EXPECT_TRUE(StepFor(30,
                        [&isAsked]
                        {
                            // The question may show for a few frames only, so it is looked for at
                            // each step and not just at the end.
                            isAsked |= IsShown("ConfirmCancelPanel");
                            return IsEndShown();
                        }));
    EXPECT_FALSE(isAsked) << "he could read that nobody has won";
}

/// The alliance's giant falls while he is away. He comes back to its field, and sees that he has won.
TEST_F(OtherPlayers, FillThePurseOfWhoIsAway)
{
    StrengthenHeroes();
    Enter();
    const int before = Read("player_info&&coin").AsInt();
    Begin(AlliancesGiant);
    ASSERT_TRUE(StepFor(60, [] { return Battle().AllianceBossJoinBattleResult; }));
    // No connection is accepted and each datagram is lost, so the game can't learn of the giant's
    // fall while these forty seconds pass.
    server.SetFaults({.isRefusing = true, .datagramLossChance = 1});
    server.GetConnector().Cut();
    ASSERT_TRUE(StepFor(30, [] { return IsShown("ReConnectNetWorkPanel"); }));
    PassTime(40);
    server.SetFaults({});
    Press("ReConnectNetWorkPanel", "Again");
    ASSERT_TRUE(StepFor(30, [this] { return connection->IsInGame; }));
    EXPECT_EQ(Read("player_info&&coin").AsInt(), before + 2000);
    const auto isVictoryShown = [] { return IsShown("AllianceBossBattleVictoryPanel"); };
    // Either panel ends the wait, so a wrong one fails at the next line and not by running out of
    // time.
    ASSERT_TRUE(StepFor(30, [&] { return isVictoryShown() || IsEndShown(); }));
    EXPECT_TRUE(isVictoryShown());
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
    const auto& panel = *UIManager::state.InstantiatedPanelDic.at("AllianceBossBattleVictoryPanel");
    // The sum needn't be there in the first frame, so the panel gets some time to show it.
    EXPECT_TRUE(StepFor(10, [&] { return Testing::GetWords(panel).find("2000") != std::string::npos; }));
    Leave();
    ASSERT_TRUE(StepFor(60, IsAtHome));
    EXPECT_FALSE(StepFor(5, [] { return IsShown("ConfirmCancelPanel"); })) << "he has read it";
}

/// He has fought the giant, and gone home before it fell.
TEST_F(OtherPlayers, TellWhoIsAtHomeThatTheGiantHasFallen)
{
    StrengthenHeroes();
    Enter();
    const int before = Read("player_info&&coin").AsInt();
    Begin(AlliancesGiant);
    ASSERT_TRUE(StepFor(60, [] { return Battle().AllianceBossJoinBattleResult; }));
    // He leaves without a win, which is why the panel of a defeat comes first. The reward has to
    // reach him later, at home.
    Battle().GetEnding().Leave(false);
    ASSERT_TRUE(StepFor(10, [] { return IsShown("BattleDefeatPanel"); }));
    Leave();
    ASSERT_TRUE(StepFor(60, IsAtHome));
    ASSERT_TRUE(StepFor(60, [] { return IsShown("ConfirmCancelPanel"); }));
    EXPECT_TRUE(StepFor(10, [&] { return Read("player_info&&coin").AsInt() == before + 2000; }));
}

/// Neither has beaten the other.
TEST_F(OtherPlayers, HearThatTheTimeWasUp)
{
    const auto getReason = [this]
    {
        // The game counts as paused while 250 seconds go by, and so it finds the duel already
        // decided when it wakes.
        Engine::Hooks::RaisePause(true);
        PassTime(250);
        Engine::Hooks::RaisePause(false);
        // A failed ASSERT returns nothing, which a lambda with a result doesn't allow, so this is
        // an EXPECT.
        EXPECT_TRUE(StepFor(60, IsEndShown));
        const auto& panel = *UIManager::state.InstantiatedPanelDic.at("BattleDefeatPanel");
        return panel.FindChild("Lost/Reason")->Get<Engine::Label>()->GetText();
    };
    ChangeHeroes(0);
    Enter();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    EXPECT_EQ(getReason(), "The time was up.");
    Leave();
    ASSERT_TRUE(StepFor(60, IsAtHome));
    EXPECT_FALSE(StepFor(5, [] { return IsShown("ConfirmCancelPanel"); })) << "he has read it";
}

/// However he leaves the duel that he has won, and whoever is gone by then.
TEST_F(OtherPlayers, PayAndTellWhoHasWonOnce)
{
    const auto isAsked = [] { return IsShown("ConfirmCancelPanel"); };
    const auto wordsOf = [](const char* panel)
    { return IsShown(panel) ? Testing::GetWords(*UIManager::state.InstantiatedPanelDic.at(panel)) : ""; };
    int told = 0; // how often he reads what he gets
    // Closes whatever tells him of an end, one after another, until eight seconds bring nothing
    // new. Each round adds at most one to told, even if both panels name the sum.
    const auto readAll = [&]
    {
        const auto tells = [&](const char* panel)
        { return wordsOf(panel).find("1000") != std::string::npos; };
        while (StepFor(8, [&] { return isAsked() || IsEndShown(); }))
        {
            Step(20); // the server's answer
            told += tells("BattleVictoryPanel") || tells("ConfirmCancelPanel") ? 1 : 0;
            isAsked() ? Confirm() : Leave();
            ASSERT_TRUE(StepFor(60, IsAtHome));
        }
    };
    // Each way of leaving has an account of its own, so neither the coins nor the news of one can
    // reach another. "Both" means that the game and the server start again.
    const std::map<std::string, std::function<void(const std::string&)>> ways{
        {"Ariane Ann", [](const std::string&) {}}, // she sees the end
        {"Ariane Ben", [this](const std::string&) { Run("require('ui.Battle').GiveUp()"); }},
        {"Ariane Cid", [this](const std::string&) { LoseForAMoment(); }},
        {"Ariane Dan",
         [this](const std::string& name)
         {
             End();
             PassTime(30);
             Start();
             LogIn(name);
         }},
        {"Ariane Eve",
         [this](const std::string&)
         {
             RestartServer();
             ASSERT_TRUE(StepFor(30, [] { return IsShown("ReConnectNetWorkPanel"); }));
             Press("ReConnectNetWorkPanel", "Again");
         }},
        {"Ariane Fay", [this](const std::string& name) // both
         {
             End();
             RestartServer();
             Start();
             LogIn(name);
         }}};
    for (const auto& [name, leave] : ways)
    {
        SCOPED_TRACE(name);
        End();
        Start();
        LogIn(name);
        ASSERT_TRUE(StepFor(60, IsAtHome));
        const int before = Read("player_info&&coin").AsInt();
        Begin(Duel);
        ASSERT_TRUE(StepFor(60, IsFighting));
        // The duel is decided in the game by now, but he hasn't closed anything yet. Leaving at
        // this moment is what the ways differ in.
        ASSERT_TRUE(StepFor(90, [] { return Battle().GetEnding().IsOver(); }));
        told = 0;
        leave(name);
        readAll();
        EXPECT_EQ(told, 1);
        EXPECT_EQ(Read("player_info&&coin").AsInt(), before + 1000);
        // A new login would bring back news that the server still holds as unread.
        LogOut();
        LogIn(name);
        readAll();
        EXPECT_EQ(told, 1) << "he has read it already";
        // The game's own count could be wrong in the same way as its panels, so the server's
        // account is asked as well.
        EXPECT_EQ(server.GetGame(name)["player_info"]["coin"].AsInt(), before + 1000);
    }
}

/// Or he is in another fight by then, which goes on.
TEST_F(OtherPlayers, TellOfTheGiantsFallOnceAnotherFightIsOver)
{
    Enter();
    server.SetReply("connector.missionHandler.endTrial",
                    *Json::Parse(R"({"code": 200, "data": {"items": [], "battles": [{"isWon": true}]}})"));
    Begin(Giant);
    ASSERT_TRUE(StepFor(60, IsFighting));
    server.GetConnector().Push(
        "onTeamMissionEvent",
        Json::Object(
            {{"eventType", 6}, {"missionIds", Json::Array({AlliancesGiant})}, {"fallen", AlliancesGiant}}));
    // The news is here, but for twelve seconds it neither ends this fight nor takes part in it.
    EXPECT_FALSE(StepFor(12, [] { return Battle().GetEnding().IsOver(); }));
    ASSERT_TRUE(StepFor(120, IsEndShown));
    Leave();
    // Both have to hold at once: the question waits until he is home.
    EXPECT_TRUE(StepFor(60, [] { return IsAtHome() && IsShown("ConfirmCancelPanel"); }));
}

/// What he reads there is true, and leads home.
TEST_F(OtherPlayers, AreNotCalledLostOnThePanelThatEndsABattle)
{
    Enter();
    Begin(Duel);
    ASSERT_TRUE(StepFor(120, IsEndShown));
    LetHimWait();
    // He asks for another duel from the panel itself and has to wait, so the panel is still open
    // when the connection goes.
    Run("require('ui.Battle').Again('BattleVictoryPanel')");
    ASSERT_TRUE(StepFor(10, [] { return IsShown("TextTipsPanel"); }));
    LoseForAMoment();
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
    EXPECT_TRUE(IsEndShown());
    Leave();
    ASSERT_TRUE(StepFor(60, IsAtHome));

    Begin(AlliancesGiant);
    ASSERT_TRUE(StepFor(60, [] { return Battle().AllianceBossJoinBattleResult; }));
    // The win is set by hand, which spares the test from really beating the giant.
    Battle().GetEnding().SetResult(BattleResult::Attack_Win);
    Battle().GetEnding().Leave(false);
    ASSERT_TRUE(StepFor(10, [] { return IsShown("AllianceBossBattleVictoryPanel"); }));
    LoseForAMoment();
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
    EXPECT_TRUE(IsShown("AllianceBossBattleVictoryPanel"));
}

} // namespace
