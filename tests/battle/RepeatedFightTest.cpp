#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/playerdata/Player.h"
#include "client/startup/AsyncLoadSceneManager.h"
#include "engine/scene/Scenes.h"
#include "tests/net/GameSession.h"

namespace
{

using Client::Services;
using Engine::Json;

/// Levels of the sample game that are played as a player plays them, by a team that fights by itself.
class RepeatedFight : public Testing::GameSession
{
protected:
    void Enter(int level)
    {
        auto& battle = *Services::battleManager;
        battle.CurrentBattleType = TavGamePlay::BattleTypes::PVE;
        battle.CurrentBattleModule = TavGamePlay::BattleModules::PVE_Normal;
        battle.Seed = 7;
        Services::clientBattleManager->InitMapLevelInfo(level);
        Services::player->PlayerTeamIds = {1, 2, 3, 4};
        server.TakeRequests();
        TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene(level);
    }
    /// The report that the server gets, a record a line.
    std::string FightToTheEnd()
    {
        constexpr int longest = 300 * 50;
        for (int frame = 0; frame < longest; ++frame)
        {
            Services::clientBattleManager->CurrentOperationMode = TavGamePlay::OperationModes::Automatic;
            Step();
            for (const auto& request : server.TakeRequests())
            {
                if (request.route.ends_with("endMissionBattle"))
                {
                    std::string lines;
                    for (const Json& record : request.body["battleReport"].Items())
                    {
                        lines += record.Write() + '\n';
                    }
                    return lines;
                }
            }
        }
        ADD_FAILURE() << "it has no end";
        return {};
    }
    void GoHome()
    {
        Services::battleManager->EndBattle();
        ASSERT_TRUE(StepUntil([] { return Engine::Scenes::GetActiveName() == "MainScene"; }));
        Step(100);
    }
};

TEST_F(RepeatedFight, HasTheSameReportInEachBattleOfARun)
{
    Start();
    LogIn();
    for (const int level : {10001, 10003})
    {
        Enter(level);
        const std::string first = FightToTheEnd();
        EXPECT_GT(std::ranges::count(first, '\n'), 30) << level;
        GoHome();
        Step(1, 0.013f); // frames and fixed steps do not meet any more
        Enter(level);
        EXPECT_EQ(FightToTheEnd(), first) << level << " after another battle";
        Step(150);
        Services::battleManager->PlayAgain();
        EXPECT_EQ(FightToTheEnd(), first) << level << " with what waits in the pools";
        GoHome();
    }
}

} // namespace
