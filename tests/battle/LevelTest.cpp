#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/script/CoreBindLua.h"
#include "client/startup/AsyncLoadSceneManager.h"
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

/// Whole levels, from the village to the panel that ends them, with heroes who choose their skills
/// themselves.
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
        Run(Engine::Concat(
            "require('ui.Battle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(", level,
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
    bool Play(const std::vector<std::string>& panels, bool isFair = false)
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
            return std::ranges::any_of(panels, IsShown);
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
    for (const Case& each :
         std::vector<Case>{{10002, "endMissionBattle", "BattleVictoryPanel"},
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
                           {21401, "", "BattleVictoryPanel", BattleModules::PVP_Simulator},
                           {20901, "", "TeacherEndBattle"}})
    {
        server.TakeRequests();
        log.clear();
        Begin(each.level, each.module);
        const bool isEnded = Play({each.panel});
        EXPECT_TRUE(isEnded) << each.level << ": state "
                             << static_cast<int>(Services::clientBattleManager->CurrentState);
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
    const auto report = [this]
    {
        EXPECT_TRUE(Play({"BattleVictoryPanel"}, true));
        return TakeResult("endMissionBattle")["battleReport"].Write(true);
    };
    const auto compare = [](const std::string& a, const std::string& b)
    {
        const auto [first, second] = std::ranges::mismatch(a, b);
        EXPECT_TRUE(a == b) << std::string(first, std::min(first + 300, a.end())) << "\n---\n"
                            << std::string(second, std::min(second + 300, b.end()));
    };
    // One with a boss, his introduction and his friends; and one that is also replayed on the spot.
    Begin(10006);
    const std::string boss = report();
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    Begin(10005);
    const std::string chapel = report();
    Run("require('ui.Battle').Again('BattleVictoryPanel')");
    compare(report(), chapel);
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    Begin(10006);
    compare(report(), boss);
    EXPECT_GT(boss.size(), 10'000u);
}

TEST_F(Levels, ThatTeachBeginAnewWhenTheHeroesFall)
{
    Enter();
    Begin(20901);
    auto& battle = *Services::clientBattleManager;
    const auto& heroes = Services::battleManager->PlayerTeam;
    const auto areFighting = [&]
    {
        return !heroes.empty() &&
               std::ranges::all_of(
                   heroes, [](const auto& hero)
                   { return hero && hero->GetState() == TavGamePlay::Actor::States::InCheckPointBattle; });
    };
    ASSERT_TRUE(StepFor(60, areFighting));
    for (const auto& hero : TavGamePlay::ActorList(heroes))
    {
        hero->SetActorToDead();
    }
    EXPECT_TRUE(battle.PlayerTeamAllDead());
    ASSERT_TRUE(StepFor(20, areFighting));
    EXPECT_EQ(battle.EnemyAliveCount(), 2);
    EXPECT_TRUE(Play({"TeacherEndBattle"}));
}

TEST_F(Levels, WithDamagedDataEndTheBattleAndNotTheGame)
{
    Enter();
    using Level = TavGamePlay::MapLevelItem;
    const std::pair<const char*, void (*)(Level&)> cases[] = {
        {"no layout", [](Level& level) { level.BattleEditorId = "Nowhere.prefab"; }},
        {"no scene", [](Level& level) { level.SceneId = "Nowhere"; }},
        {"a monster that is unknown",
         [](Level& level) {
             level.EnemyIds = Level::IntRows{{1, 2000601}, {2}};
         }},
        {"no enemies", [](Level& level) { level.EnemyIds = Level::IntRows(); }},
        {"a star rule that is unknown", [](Level& level) { level.StarRules = Level::Ints{99}; }},
        {"others who are unknown, and short rows",
         [](Level& level) {
             level.OtherIds = {{1, 5}, {2, 5}, {4}, {}, {9, 9}};
         }},
        {"a task that is unknown", [](Level& level) { level.MapTask = {99}; }},
        {"no time", [](Level& level) { level.BattleDuration = 0; }}};
    for (const auto& [name, damage] : cases)
    {
        const auto record = Client::StaticConfigManager::GetInstance().GetMapLevelItemByItemID(10004);
        const auto damaged = std::make_shared<Level>(*record);
        damage(*damaged);
        Services::battleManager->CurrentBattleType = TavGamePlay::BattleTypes::PVE;
        Services::battleManager->CurrentBattleModule = BattleModules::PVE_Normal;
        Services::battleManager->CurrentMapLevelItem = damaged;
        TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene(damaged->SceneId);
        Step(10);
        EXPECT_TRUE(Play({"BattleVictoryPanel", "BattleDefeatPanel", "MainScenePanel"}) || IsAtHome())
            << name;
        if (!IsAtHome())
        {
            Leave();
            ASSERT_TRUE(StepFor(30, IsAtHome)) << name;
        }
    }
}

TEST_F(Levels, LeftAtAnyMomentLeaveNothingBehind)
{
    Enter();
    size_t before = 0;
    for (int i = 0; i < 8; ++i)
    {
        Begin(10006);
        Step(20 + i * 97 % 1500); // loading, landing, walking, fighting
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome)) << i;
        Step(100);
        const size_t now = Engine::Node::FindComponents<Engine::Component>().size();
        before = i == 1 ? now : before;
        EXPECT_TRUE(i < 2 || now == before) << i << ": " << now << " components, and not " << before;
    }
}

} // namespace
