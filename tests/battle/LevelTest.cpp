#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/TemplatePanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "tests/net/GameSession.h"

namespace
{

using Client::Services;
using Engine::Json;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleStates;

/// Whole levels, from the village to the panel that ends them, with heroes who choose their skills themselves.
class Levels : public Testing::GameSession
{
protected:
    void Enter()
    {
        Start();
        LogIn();
        ASSERT_TRUE(StepUntil([] { return Engine::Scenes::GetActiveName() == "MainScene"; }));
        ASSERT_TRUE(StepFor(10, IsAtHome));
    }
    static void Run(const std::string& script)
    {
        const auto compile = Client::CoreBindLua::GetInstance().Find("loadstring").GetFunction();
        compile->Call(std::array{Engine::ToValue(script)}).AsFunction()->Call({});
    }
    /// As the list of levels does it.
    static void Begin(int level, BattleModules module = BattleModules::None)
    {
        const std::string other =
            module == BattleModules::None ? "" : Engine::Concat(", ", static_cast<int>(module));
        Run(Engine::Concat("require('ui.Battle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(", level,
                           ")", other, ")"));
    }
    static void Leave() { Run("require('ui.Battle').Leave()"); }
    static bool IsAtHome()
    {
        const auto* const curtain = Client::UIManager::GetUI(Client::PanelName::LoadingScenePanel);
        return Engine::Scenes::GetActiveName() == "MainScene" &&
               (curtain == nullptr || !curtain->GetNode().IsActive());
    }

    /// Game time, as fast as it goes.
    bool StepFor(float seconds, const std::function<bool()>& isSo)
    {
        for (int left = static_cast<int>(seconds * 50); left > 0 && !isSo(); --left)
        {
            Step();
        }
        return isSo();
    }
    /// To the panel. Enemies who have begun to fight are felled, unless they are to defend themselves.
    bool Play(const std::string& panel, bool isFair = false)
    {
        Services::clientBattleManager->CurrentOperationMode = TavGamePlay::OperationModes::Automatic;
        const auto fight = [&]
        {
            auto& battle = *Services::clientBattleManager;
            battle.CurrentOperationMode = TavGamePlay::OperationModes::Automatic;
            const bool isFighting = battle.CurrentState == BattleStates::CheckPointBattle;
            for (const auto& enemy : TavGamePlay::ActorList(battle.GetCurrentSectionEnemies()))
            {
                if (isFighting && !isFair && IsLiving(enemy) &&
                    enemy->GetState() == TavGamePlay::Actor::States::InCheckPointBattle)
                {
                    enemy->SetActorToDead();
                }
            }
            return IsShown(panel);
        };
        return StepFor(400, fight);
    }
    /// What the server was told last, by the end of its route.
    Json TakeResult(const std::string& route)
    {
        Json body;
        for (const auto& request : server.TakeRequests())
        {
            body = request.route.ends_with("." + route) ? request.body : body;
        }
        return body;
    }
};

TEST_F(Levels, OfEachKindLeadToTheirPanelAndHome)
{
    Enter();
    struct Case
    {
        int level;
        const char* route;
        const char* panel;
        BattleModules module = BattleModules::None;
    };
    for (const Case& each : std::vector<Case>{
             {10002, "endMissionBattle", "BattleVictoryPanel"},
             {10004, "endMissionBattle", "BattleVictoryPanel"},
             {10005, "endMissionBattle", "BattleVictoryPanel"},
             {10006, "endMissionBattle", "BattleVictoryPanel"},
             {20101, "battleEnd", "GeneralBattleVictoryPanel"},
             {20203, "endResourceBattle", "MapResourcesBattleEndPanel"},
             {20301, "endAttackMonster", "CrusadeBattleEndPanel"},
             {20302, "endAttackMonster", "CrusadeBattleEndPanel"},
             {20401, "battleEnd", "SecretMissionBattleEndPanel"},
             {20501, "endBossBattle", "BattleVictoryPanel"},
             {20601, "endEndlessBattle", "EndlessChallengeEnd"},
             {20701, "endRaceBattle", "UltimateChallengeWinPanel"},
             {20801, "endProfessionBattle", "ProfessionChallengeEndPanel"},
             {21001, "endAttckWordBoss", "WorldBossBattleEndPanel"},
             {21101, "endUltimateBattle", "UltimateEndBattlePanel"},
             {21201, "endRaceChallengeBattle", "RaceChallengeBattleEndPanel"},
             {21301, "endHolyTempleMission", "BattleVictoryPanel"},
             {21401, "endArenaBattle", "ArenaVictoryPanel"},
             {21401, "", "BattleVictoryPanel", BattleModules::PVP_Simulator}})
    {
        server.TakeRequests();
        log.clear();
        Begin(each.level, each.module);
        const bool isEnded = Play(each.panel);
        EXPECT_TRUE(isEnded) << each.level << ": state " << static_cast<int>(Services::clientBattleManager->CurrentState);
        if (!isEnded)
        {
            std::string all;
            for (const std::string& line : log)
            {
                all += line + '\n';
            }
            ADD_FAILURE() << all.substr(0, 3000);
        }
        EXPECT_TRUE(*each.route == 0 || !TakeResult(each.route).IsNull()) << each.level;
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome)) << each.level;
    }
}

TEST_F(Levels, PlayedTwiceFromOneSeedAreReportedAlike)
{
    Enter();
    Services::battleManager->Seed = 7;
    std::array<std::string, 2> reports;
    for (std::string& report : reports)
    {
        Begin(10001);
        ASSERT_TRUE(Play("BattleVictoryPanel", true));
        report = TakeResult("endMissionBattle")["battleReport"].Write(true);
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
    EXPECT_GT(reports[0].size(), 5000u);
    const auto [first, second] = std::ranges::mismatch(reports[0], reports[1]);
    EXPECT_TRUE(reports[0] == reports[1])
        << std::string(first, std::min(first + 300, reports[0].end())) << "\n---\n"
        << std::string(second, std::min(second + 300, reports[1].end()));
}

} // namespace
