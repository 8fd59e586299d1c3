/*
 * Ends fights on purpose and checks which request the server gets, what it holds, and what the
 * client then stores and shows. A test logs in, calls Begin to set up a fight, End to decide it,
 * and TakeResult to step until the request arrives. Begin and End work on the managers shared
 * through Services, so Begin has to come before each End that should count as a new fight. Replies
 * are set before the request they answer, and what follows from a reply is awaited by stepping.
 */
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattleStars.h"
#include "client/battle/ClientBattleManager.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/widgets/Label.h"
#include "tests/net/GameSession.h"

namespace
{

using Client::Services;
using Engine::Json;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleStatus;
using TavGamePlay::BattleTypes;

/// Fights that are over as soon as they have begun, and a server that hears how they went.
class BattleResult : public Testing::GameSession
{
protected:
    // Puts both battle managers into a fresh fight of the given module and level. The stars begin
    // anew here, so a rule that should count against them has to be counted after this call.
    void Begin(BattleModules module, int level = 10002)
    {
        auto& battle = *Services::battleManager;
        battle.type = BattleTypes::PVE;
        battle.module = module;
        battle.level = Client::StaticConfigManager::GetInstance().GetMapLevelItemByItemID(level);
        battle.ClearBattleData(false);
        battle.GetStars().Begin();
        Services::clientBattleManager->ClearBattleData(false);
        Services::clientBattleManager->CurrentLevelId = level;
        // Drops what was sent before the fight, so that TakeResult does not take an older request
        // for the result.
        server.TakeRequests();
    }
    static void End(BattleStatus status, bool isEscape = false)
    {
        // The status has to be set before the mission is ended, for MissionAccomplished is told
        // only whether the player escaped, not who won.
        Services::clientBattleManager->SetCurrentBattleStatus(status);
        Services::clientBattleManager->MissionAccomplished(isEscape);
    }
    /// "endMissionBattle battleReport missionId …", or nothing.
    std::string TakeResult()
    {
        std::string text;
        const auto hear = [&]
        {
            // The text starts over with each request, so if several arrive at once the last one is
            // reported, and body belongs to that same one.
            for (const auto& request : server.TakeRequests())
            {
                // Keeps what follows the last dot: "connector.battleHandler.endMissionBattle"
                // gives "endMissionBattle". A route without a dot stays whole, as npos + 1 is 0.
                text = request.route.substr(request.route.rfind('.') + 1);
                for (const auto& [key, value] : request.body.Members())
                {
                    // The keys are added in the order of the body, so the expected texts depend on
                    // that order too. transId is left out of the text but stays in body.
                    text += key == "transId" ? "" : " " + key;
                }
                body = request.body;
            }
            return !text.empty();
        };
        // Listens before each step and once more after the last. A test that expects "" therefore
        // runs through all 25 frames before it may say that nothing was sent.
        for (int frames = 0; !hear() && frames < 25; ++frames) // by then the server has got what there was
        {
            Step();
        }
        return text;
    }

    // The body of the last request heard. It is not cleared when TakeResult hears nothing, so read
    // it only after a result has come.
    Json body;
};

TEST_F(BattleResult, EveryModuleHasItsRouteAndItsBody)
{
    Start();
    LogIn();
    Client::DataCenterManager::GetInstance().UpdateUserDataByKey("RaceChallengeData",
                                                                 Json::Object({{"buff", 0}}));
    using enum BattleModules;
    // One row of the table: each of its modules is fought with the same status and escape flag and
    // must send the same request. An empty request means that the server hears nothing.
    struct Case
    {
        std::vector<BattleModules> modules;
        BattleStatus status;
        bool isEscape;
        const char* request;
    };
    const auto won = BattleStatus::Win;
    const auto lost = BattleStatus::Lose;
    // Collects the modules the table covers, for the comparison with the whole enum at the end.
    std::set<int> told;
    for (const Case& each : std::vector<Case>{
             {{None, PVE_Normal, MPVE_Team_Instance, MPVE_Random_Instance, MPVE_ALLIANCEBOSS, PVP_Normal,
               PVP_RealTime, MPVE_Dark_Area, MPVE_Alliance_Team, MPVE_Holy_Temple, MPVE_Festival_Instance},
              won,
              false,
              "endMissionBattle battleReport missionId starLevel reviveCount"},
             {{PVE_Crusade_Monster, PVE_Crusade_Hero},
              won,
              false,
              "endAttackMonster gridId herosInfo artifactInfo battleState"},
             {{PVE_Crusade_Hero},
              lost,
              false,
              "endAttackMonster enemyInfo gridId herosInfo artifactInfo battleState"},
             {{PVE_Crusade_Hero}, lost, true, "endAttackMonster gridId battleState"},
             {{PVE_Training, PVE_Teach, PVP_Simulator}, lost, false, ""},
             {{PVE_Training}, won, false, "battleEnd battleReport difficultyLevel"}, // of no known training
             {{PVE_Resources_Coin, PVE_Resources_EXP, PVE_Resources_Talent, PVE_Resources_Dust},
              won,
              false,
              "endResourceBattle battleReport starLevel missionId ratio"},
             {{PVE_Resources_Coin}, lost, true, "endResourceBattle battleReport starLevel"},
             {{PVE_BIG_SECRET}, won, false, "battleEnd battleReport nodeId result dieNum"},
             {{PVE_ENDLESS_CHALLENGE},
              won,
              false,
              "endEndlessBattle battleReport missionId battleResult time"},
             {{PVE_BOSS_CHALLENGE}, won, false, "endBossBattle battleReport missionId starLevel reviveCount"},
             {{PVE_UltimateChallenge},
              lost,
              false,
              "endRaceBattle battleReport missionId battleResult buffIndex"},
             {{PVE_ProfessionChallenge},
              lost,
              false,
              "endProfessionBattle battleReport missionId time battleResult"},
             {{PVE_World_Boss},
              won,
              false,
              "endAttckWordBoss battleReport groupId damage reviveCount battleResult"},
             {{PVE_World_Boss}, lost, true, "endAttckWordBoss battleReport battleResult"},
             {{PVE_UltimateTraining}, lost, false, "endUltimateBattle battleReport missionId starLevel"},
             {{PVE_RaceChallenge}, won, false, "endRaceChallengeBattle battleReport result useTime"},
             {{PVE_Holy_Temple}, won, false, "endHolyTempleMission battleReport missionId starLevel"},
             {{PVE_Arena}, won, false, "endArenaBattle battleReport result"},
             {{PVE_Guide}, won, false, "saveClientData clientData"}})
    {
        // Begin runs again for each module, so no row depends on how the one before it ended.
        for (const BattleModules module : each.modules)
        {
            told.insert(static_cast<int>(module));
            Begin(module);
            End(each.status, each.isEscape);
            EXPECT_EQ(TakeResult(), each.request) << static_cast<int>(module);
        }
    }
    // Walks the enumerators known to reflection, so a module added to the enum without a row in
    // the table fails here by name.
    for (const auto& [name, module] : Engine::FindClass<BattleModules>()->GetEnumerators())
    {
        EXPECT_TRUE(told.contains(module)) << "what does the server hear of " << name << "?";
    }
}

TEST_F(BattleResult, ACrusadeTellsHowItWent)
{
    Start();
    LogIn();
    // The list takes its type from the first entry, which is why that one spells out std::tuple
    // and the others need only braces. An escape is a loss too, but is told as 2 instead of 0.
    for (const auto& [status, isEscape, state] : {std::tuple(BattleStatus::Win, false, 1),
                                                  {BattleStatus::Lose, false, 0},
                                                  {BattleStatus::Lose, true, 2}})
    {
        Begin(BattleModules::PVE_Crusade_Hero);
        End(status, isEscape);
        // Called for its side effect: it fills body.
        TakeResult();
        EXPECT_EQ(body["battleState"], Json(state));
    }
}

TEST_F(BattleResult, AFirstWinIsKeptWithItsStars)
{
    Start();
    LogIn();
    auto& data = Client::DataCenterManager::GetInstance();
    // Progress starts below 10002, which makes the coming win a first one.
    data.UpdateUserDataByKey("user_mission&&progress", 0);
    const int battles = Read("user_mission&&finishBattleCount").AsInt();
    // Fights and wins level 10002, and returns whether the victory panel came up. A slow win
    // breaks two star rules, which leaves one star.
    const auto win = [&](bool isSlow)
    {
        Begin(BattleModules::PVE_Normal);
        if (isSlow) // and a thief has got away
        {
            Services::battleManager->GetStars().Count(Client::BattleStarRuleTypes::Time_Limited);
            Services::battleManager->GetStars().Count(
                Client::BattleStarRuleTypes::Thief_Escape_Count_Limited);
        }
        End(BattleStatus::Win);
        EXPECT_NE(TakeResult(), "");
        return StepUntilShown("BattleVictoryPanel");
    };
    // The reply brings no data, so the progress, count and stars checked below do not come out of
    // it.
    server.SetReply("connector.battleHandler.endMissionBattle",
                    Json::Object({{"code", 200}, {"data", Json::Object()}}));
    EXPECT_TRUE(win(true));
    EXPECT_EQ(Read("user_mission&&progress"), Json(10002));
    EXPECT_EQ(Read("user_mission&&finishBattleCount"), Json(battles + 1));
    EXPECT_EQ(Read("user_mission&&starLevel&&10002"), Json(1));
    win(false); // with all of them it needs no entry
    // The entry of 1 from the slow win has to vanish. The count read after it is still battles +
    // 1, because a level won again is not counted twice.
    EXPECT_TRUE(StepUntil([] { return Read("user_mission&&starLevel&&10002").IsNull(); }));
    EXPECT_EQ(Read("user_mission&&finishBattleCount"), Json(battles + 1));
}

TEST_F(BattleResult, AWinOpensTheNextLevelOfItsKindAlone)
{
    using TavGamePlay::MapLevelTypes;
    Start();
    LogIn();
    auto& data = Client::DataCenterManager::GetInstance();
    auto& battle = *Services::battleManager;
    constexpr int level = 10002;
    // The module decides the route and the map type decides the key, so the first two kinds share
    // a module and differ only in where their progress is kept.
    const std::tuple<BattleModules, MapLevelTypes, std::string> kinds[] = {
        {BattleModules::PVE_Normal, MapLevelTypes::Map_General, "progress"},
        {BattleModules::PVE_Normal, MapLevelTypes::Map_Elite, "eliteProgress"},
        {BattleModules::PVE_BOSS_CHALLENGE, MapLevelTypes::Map_BossChallenge, "bossProgress"}};
    // Goes up with each fight and comes back in the reply, so a stored value equal to it proves
    // that this reply, and not an earlier one, has been handled.
    int attacks = 0;
    for (const auto& [module, type, key] : kinds)
    {
        for (const int before : {level - 1, level + 2}) // for the first time, and long after
        {
            for (const auto& [otherModule, otherType, other] : kinds)
            {
                // The kind under test starts at 10001 or 10004 and the others at 10003, a value
                // that writing 10002 to the wrong key would change.
                data.UpdateUserDataByKey("user_mission&&" + other, other == key ? before : level + 1);
            }
            const Json reply =
                Json::Object({{"code", 200}, {"data", Json::Object({{"attackCount", ++attacks}})}});
            server.SetReply("connector.battleHandler.endMissionBattle", reply);
            server.SetReply("connector.battleHandler.endBossBattle", reply);
            Begin(module, level);
            // Works on a copy, so that the changed map type does not reach the item the config
            // manager handed out. It has to follow Begin, which sets battle.level itself.
            const auto own = std::make_shared<TavGamePlay::MapLevelItem>(*battle.level);
            own->MapType = type;
            battle.level = own;
            End(BattleStatus::Win);
            ASSERT_TRUE(StepUntil([&] { return Read("user_mission&&attackCount&&10002") == Json(attacks); }));
            for (const auto& [otherModule, otherType, other] : kinds)
            {
                // Progress never goes back: from 10001 it rises to 10002, from 10004 it stays at
                // 10004, and the other kinds keep 10003.
                EXPECT_EQ(Read("user_mission&&" + other),
                          Json(other == key ? std::max(before, level) : level + 1))
                    << key << " " << before << ": " << other;
            }
        }
    }
}

TEST_F(BattleResult, NothingThatHappensAfterTheEndChangesIt)
{
    Start();
    LogIn();
    Begin(BattleModules::PVE_RaceChallenge);
    End(BattleStatus::Win);
    // Both the timeout and the second end come before the request is taken, yet the win must
    // stand: result is 1 and no second request follows.
    Services::clientBattleManager->BattleTimeOut();
    End(BattleStatus::Lose, true);
    EXPECT_EQ(TakeResult(), "endRaceChallengeBattle battleReport result useTime");
    EXPECT_EQ(body["result"], Json(1));
    EXPECT_EQ(TakeResult(), "");
}

TEST_F(BattleResult, AGuidedFightEndsWhenTheScriptsLetIt)
{
    Start();
    LogIn();
    // isOver is a global of the scripts, so the later Run can change what mayEnd answers.
    Run("isOver = false; function mayEnd() return isOver end");
    auto& scripts = Client::CoreBindLua::GetInstance();
    scripts.CheckEndBattleGuideFunc = scripts.Find("mayEnd");
    Begin(BattleModules::PVE_Guide);
    End(BattleStatus::Win);
    // While mayEnd returns false the win is held back and nothing is sent. The script then has to
    // ask for the end itself through EndBattleRequest.
    EXPECT_EQ(TakeResult(), "");
    Run("isOver = true; TavDaemon.Daemon.BattleManagerClient:EndBattleRequest()");
    EXPECT_EQ(TakeResult(), "saveClientData clientData");
    Run("TavDaemon.Daemon.BattleManagerClient:EndBattleRequest()");
    EXPECT_EQ(TakeResult(), "") << "once";
}

TEST_F(BattleResult, AResultThatIsRefusedCanBeSentAgain)
{
    Start();
    LogIn();
    const char* const route = "connector.battleHandler.endMissionBattle";
    server.SetReply(route, Json::Object({{"code", 500}, {"data", "refused on purpose"}}));
    Begin(BattleModules::PVE_Normal);
    End(BattleStatus::Win);
    const std::string first = TakeResult();
    // The refusal brings up two panels, the question whether to try again and the error. Both must
    // be there before Confirm answers the question.
    ASSERT_TRUE(StepUntil([] { return IsShown("ConfirmCancelPanel") && IsShown("RequestErrorPanel"); }));
    server.SetReply(route, Json::Object({{"code", 200}, {"data", Json::Object()}}));
    Confirm();
    // Equal texts mean the same route and the same keys; the values are not compared.
    EXPECT_EQ(TakeResult(), first);
    EXPECT_TRUE(StepUntilShown("BattleVictoryPanel"));
    EXPECT_FALSE(IsShown("RequestErrorPanel")) << "it says that this did not work";
    // Stands in for the end of a scene change, after which the old error must not come up again.
    TavNotification::NotificationCenter::GetInstance().PostNotification(
        TavNotification::Events::CLOSE_LOADING_PANEL);
    Step(5);
    EXPECT_FALSE(IsShown("RequestErrorPanel")) << "the next scene says it again";
}

TEST_F(BattleResult, WhoseResultIsRefusedReadsWhy)
{
    Start();
    LogIn();
    // Sets the answer to the next result, so it has to be called before the End or Confirm that
    // sends one.
    const auto refuse = [this](int code, const char* said)
    {
        server.SetReply("connector.battleHandler.endMissionBattle",
                        Json::Object({{"code", code}, {"data", said}}));
    };
    refuse(1012, "refused_closed");
    Begin(BattleModules::PVE_Normal);
    End(BattleStatus::Win);
    const auto asks = [](const char* words)
    {
        // IsShown is asked first, so the panel is looked up and read only once it is on screen.
        return IsShown("ConfirmCancelPanel") &&
               Client::UIManager::state.InstantiatedPanelDic.at("ConfirmCancelPanel")
                       ->Get<Client::ConfirmCancelPanel>()
                       ->PanelInfo->GetText() == words;
    };
    // With code 1012 a known key such as "refused_closed" is shown as its sentence, while a text
    // that is no key is shown as it came. With code 400 the server's words are replaced by a
    // general sentence.
    EXPECT_TRUE(StepUntil([&] { return asks("This level isn't open to you yet."); }));
    refuse(1012, "Come back at noon.");
    Confirm();
    EXPECT_TRUE(StepUntil([&] { return asks("Come back at noon."); }));
    refuse(400, "no such row"); // for engineers
    Confirm();
    EXPECT_TRUE(StepUntil([&] { return asks("That did not work. Please try again."); }));
}

} // namespace
