/*
 * Cuts the connection during a battle and checks that its time stands still until the player is
 * back in the game. Fight starts a battle, Lose takes the server away and waits for the question,
 * and pressing "Again" or "Leave" there decides how it goes on. The server refuses connections
 * before the cut and until the faults are cleared, so a test chooses when the way back opens.
 */
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleClock.h"
#include "client/net/GameLink.h"
#include "client/net/NetWorkConnection.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/scene/Hooks.h"
#include "engine/scene/Time.h"
#include "tests/battle/LevelSession.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/courses/SoundWatch.h"

namespace
{

using testing::HasSubstr;

// The name serves both to ask whether the panel is shown and as the key in the dictionary of
// panels.
constexpr const char* Question = "ReConnectNetWorkPanel";

/// The server is gone in the middle of a fight that the device runs.
class LostFight : public Testing::LevelSession
{
protected:
    void Fight(int level)
    {
        Enter();
        Begin(level);
        ASSERT_TRUE(StepFor(60, IsFighting));
        EXPECT_TRUE(IsRunning());
    }
    void Lose(int level = 10002)
    {
        Fight(level);
        server.SetFaults({.isRefusing = true});
        server.GetConnector().Cut();
        ASSERT_TRUE(StepUntil([] { return IsShown(Question); }));
        EXPECT_FALSE(IsRunning());
    }
    // This is no mere look: it plays 25 frames and compares the game's time before and after. A
    // running battle moves on by as much with each call.
    bool IsRunning()
    {
        const auto before = Engine::Time::Now();
        Step(25);
        return Engine::Time::Now() > before;
    }
    static std::string Read()
    {
        // at throws if the panel has never been created, so the question must have been shown
        // before.
        return Testing::GetWords(*Client::UIManager::state.InstantiatedPanelDic.at(Question));
    }
};

TEST_F(LostFight, WaitsUntilThePlayerIsBack)
{
    Lose();
    EXPECT_THAT(Read(), HasSubstr("The connection was lost."));
    // Each failed attempt has to bring the question back, with other words than the first time,
    // and must not let the battle run in between.
    for (int i = 0; i < 2; ++i)
    {
        Press(Question, "Again");
        EXPECT_FALSE(IsShown(Question));
        ASSERT_TRUE(StepUntil([] { return IsShown(Question); }));
        EXPECT_THAT(Read(), HasSubstr("The server doesn't answer yet."));
        EXPECT_FALSE(IsRunning());
    }
    // The settings hold the battle too. Coming back takes away one of the two reasons, and only
    // "Resume" takes away the other.
    Run("UIManager.ShowTipPanel('BattleSettingPanel', {})");
    server.SetFaults({});
    Press(Question, "Again");
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    EXPECT_FALSE(IsRunning()) << "the settings are still open";
    Press("BattleSettingPanel", "Resume");
    EXPECT_TRUE(IsRunning());
}

TEST_F(LostFight, WaitsForWhoeverComesBackToIt)
{
    Fight(10002);
    // The connection is lost while the game is in the background. The question and the settings
    // are both there on return, and closing the settings alone must not start the battle.
    Engine::Hooks::RaisePause(true);
    server.SetFaults({.isRefusing = true});
    server.GetConnector().Cut();
    ASSERT_TRUE(StepUntil([this] { return !connection->GetLink().IsConnected(); }));
    Engine::Hooks::RaisePause(false);
    ASSERT_TRUE(StepUntil([] { return IsShown(Question) && IsShown("BattleSettingPanel"); }));
    Press("BattleSettingPanel", "Resume"); // with the back key, say
    EXPECT_FALSE(IsRunning());
    server.SetFaults({});
    Press(Question, "Again");
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    EXPECT_TRUE(IsRunning());
}

TEST_F(LostFight, EndsWithARaceWhoseClockRunsOn)
{
    Lose(21201);
    // An end of 0 lies in the past, so the race is over by its clock. Its result still waits
    // behind the question and appears only after the return.
    Client::Services::battle->GetClock().raceEnd = 0; // the server's time doesn't stand still
    Step(25);
    EXPECT_TRUE(IsShown(Question));
    server.SetFaults({});
    Press(Question, "Again");
    EXPECT_TRUE(StepFor(30, [] { return IsShown("RaceChallengeBattleEndPanel"); }));
}

TEST_F(LostFight, HoldsUpNothingAfterALogOut)
{
    Lose();
    // The server must answer again before "Leave", because the log-in screen and the next log-in
    // need it.
    server.SetFaults({});
    Press(Question, "Leave");
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    LogIn();
    ASSERT_TRUE(StepFor(10, IsAtHome));
    Begin(10002);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // A hold left over from the lost battle would stop this new one as well.
    EXPECT_TRUE(IsRunning());
}

/// Also the second time, when the panel is there already.
TEST_F(LostFight, IsHeardAtOnceAndNotOnTheWayBack)
{
    const Testing::Follower follower;
    Fight(10002);
    Testing::SoundWatch sounds;
    // The first round creates the panel, the second finds it in place; the sound must come in
    // both.
    for (int i = 0; i < 2; ++i)
    {
        server.SetFaults({.isRefusing = true});
        server.GetConnector().Cut();
        // Listen hands over what was heard and starts afresh. This call only discards earlier
        // sounds.
        sounds.Listen();
        ASSERT_TRUE(StepUntil([] { return IsShown(Question); }));
        Step();
        EXPECT_THAT(sounds.Listen(), testing::Contains(HasSubstr("PanelShow")));
        server.SetFaults({});
        Press(Question, "Again");
        ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
        Step();
        // Exactly one panel sound is expected from the press to the return. A second would mean
        // that coming back had opened something audible.
        const std::vector<std::string> heard = sounds.Listen();
        EXPECT_EQ(std::ranges::count_if(heard, [](const auto& sound) { return sound.starts_with("Panel"); }),
                  1)
            << testing::PrintToString(heard);
        Step(50);
    }
}

} // namespace
