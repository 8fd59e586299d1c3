/*
 * Plays the whole game with empty settings, from the login to battles and back home, and reads the
 * words on its panels. Panels are opened by script calls, and the tests step the game until a
 * panel or state has come. They check that battles can be repeated, that no panel speaks of
 * rewards or limits which nobody keeps here, and that wounds of a crusade heal with the next day.
 */
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/battle/Battle.h"
#include "client/battle/Fighters.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Clock.h"
#include "tests/battle/LevelSession.h"
#include "tests/courses/ScreenWatch.h"

namespace
{

/// The game without a server: nobody keeps score, and nothing is paid.
class Alone : public Testing::LevelSession
{
protected:
    Alone() { Client::Settings::Use({}); }

    // The tests begin at home, so the login has to be over before they open a panel or begin a
    // level.
    void SetUp() override
    {
        Start();
        Run("require('ui.Login').Enter('Ariane')");
        ASSERT_TRUE(StepFor(20, IsAtHome));
    }
    // The panel must have been shown before: asking for one that was never made throws.
    static std::string Read(const std::string& panel)
    {
        return Testing::GetWords(*Client::UIManager::state.InstantiatedPanelDic.at(panel));
    }
};

TEST_F(Alone, OpponentsOfACrusadeAreThereEachTime)
{
    // Taken once for both rounds, so the second battle has to fill the same list anew.
    const auto& opponents = Client::Services::battle->fighters;
    for (int i = 0; i < 2; ++i)
    {
        // The same level twice: opponents beaten in the first round must stand there again in the
        // second.
        Begin(20302);
        ASSERT_TRUE(StepFor(60, IsFighting));
        EXPECT_FALSE(opponents.GetEnemies().empty());
        ASSERT_TRUE(Play({"CrusadeBattleEndPanel"}));
        Leave();
        ASSERT_TRUE(StepFor(20, IsAtHome));
    }
}

TEST_F(Alone, NobodyIsPromisedWhatAServerPays)
{
    Run("UIManager.ShowUIPanel('MapLevelInfoPanel', true, {10002})");
    ASSERT_TRUE(StepFor(5, [] { return IsShown("MapLevelInfoPanel"); }));
    const Engine::Node& window = *Client::UIManager::state.InstantiatedPanelDic["MapLevelInfoPanel"];
    EXPECT_EQ(Testing::GetWords(*window.FindChild("Pay")), "");
    Run("UIManager.ShowUIPanel('MapLevelInfoPanel', true, {20601})");
    // The panel is already shown from the level before, so waiting for it would end at once, with
    // the old words still on it.
    Step(20);
    EXPECT_THAT(Read("MapLevelInfoPanel"), testing::Not(testing::HasSubstr("brings"))) << "the stair's prize";
    // The sign looked for below stands before an amount.
    Run("UIManager.ShowTipPanel('ItemGetWayPanel', {101})");
    ASSERT_TRUE(StepFor(5, [] { return IsShown("ItemGetWayPanel"); }));
    EXPECT_THAT(Read("ItemGetWayPanel"), testing::Not(testing::HasSubstr("×")));
    Client::UIManager::CloseTipPanel("ItemGetWayPanel");
    // The victory panel is the last place where a reward could be named, so the level is really
    // played to its end.
    Begin(10002);
    ASSERT_TRUE(Play({"BattleVictoryPanel"}));
    EXPECT_THAT(Read("BattleVictoryPanel"), testing::Not(testing::HasSubstr("experience")));
}

/// Nor what only a server keeps or brings.
TEST_F(Alone, NeitherEnergyNorWoundsAreSpokenOfThatNobodyKeeps)
{
    // Sets the energy to a known low value before the panel that sells it is opened.
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('player_info&&energy', 1)");
    Run("UIManager.ShowTipPanel('BuyEnergyPanel')");
    ASSERT_TRUE(StepFor(5, [] { return IsShown("BuyEnergyPanel"); }));
    EXPECT_EQ(Read("BuyEnergyPanel").find("One more"), std::string::npos) << Read("BuyEnergyPanel");
    // A question mark would stand where a value is missing, so it must not be shown either.
    EXPECT_EQ(Read("BuyEnergyPanel").find('?'), std::string::npos) << Read("BuyEnergyPanel");
    Client::UIManager::CloseTipPanel("BuyEnergyPanel");
    Run("UIManager.ShowUIPanel('MapLevelInfoPanel', true, {20301})");
    ASSERT_TRUE(StepFor(5, [] { return IsShown("MapLevelInfoPanel"); }));
    EXPECT_THAT(Read("MapLevelInfoPanel"), testing::Not(testing::HasSubstr("stays wounded")));
    Run("UIManager.ShowUIPanel('RecruitPanel', true, {})");
    ASSERT_TRUE(StepFor(5, [] { return IsShown("RecruitPanel"); }));
    EXPECT_THAT(Read("RecruitPanel"), testing::Not(testing::HasSubstr("100")));
}

TEST_F(Alone, WoundsOfACrusadeLastUntilTheNextDay)
{
    constexpr double day = 86'400;
    Begin(20301);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // One hero falls in level 20301 and must be named as wounded on the panel of the next level,
    // 20302.
    Fell({Client::Services::battle->fighters.players[1]});
    ASSERT_TRUE(Play({"CrusadeBattleEndPanel"}));
    Leave();
    ASSERT_TRUE(StepFor(20, IsAtHome));
    // Opens the panel anew for each reading, because its words are made for the day on which it is
    // shown.
    const auto read = [this]
    {
        Run("UIManager.ShowUIPanel('MapLevelInfoPanel', true, {20302})");
        EXPECT_TRUE(StepFor(5, [] { return IsShown("MapLevelInfoPanel"); }));
        return Read("MapLevelInfoPanel");
    };
    EXPECT_THAT(read(), testing::HasSubstr("back tomorrow: Bryn"));
    // The clock alone heals him; no battle or login comes between the two readings.
    Engine::Clock::Advance(day);
    EXPECT_THAT(read(), testing::Not(testing::HasSubstr("back tomorrow:")));
}

} // namespace
