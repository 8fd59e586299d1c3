/*
 * Plays levels from the village to their last panel and checks what the player sees, what the
 * server is told and what is left afterwards. Most tests go the same way: Enter, Begin a level,
 * wait for a phase with StepFor, interfere through the battle's objects or a script, Play to the
 * panel and Leave. The battle lives in Services and outlasts a single level, so a test that begins
 * another one first waits until it is at home. Reports of fights are compared as text, which needs
 * a fixed seed and heroes who learn nothing in between.
 */
#include "client/actors/Actor.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/special/ThiefActor.h"
#include "client/assets/PoolManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleStars.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/battle/MapTasks.h"
#include "client/battle/Revivals.h"
#include "client/battle/TargetChoice.h"
#include "client/config/GlobalConstants.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/hud/BattleMainUI.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/MapRecords.h"
#include "client/records/RecordFields.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/story/StoryCommandManager.h"
#include "client/story/StoryPanel.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/KeyFocus.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"
#include "tests/battle/LevelSession.h"
#include "tools/server/Accounts.h"

namespace
{

using Client::Services;
using Engine::Json;
using TavGamePlay::Actor;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleStates;

// What the tests of levels share: beginning one with damaged data, holding the heroes' progress
// still, reading the guide's hints and taking the interface away.
class Levels : public Testing::LevelSession
{
protected:
    using Level = TavGamePlay::MapLevelItem;

    // Goes round the script that starts a level, so it sets the type, module, level and team
    // itself before the scene is loaded.
    static void BeginDamaged(const std::function<void(Level&)>& damage)
    {
        const auto record = Client::StaticConfigManager::GetInstance().GetMapLevelItemByItemID(10004);
        // The damage is done to a copy, because the record in the table also serves the levels
        // that are begun later.
        const auto damaged = std::make_shared<Level>(*record);
        damage(*damaged);
        Services::battleManager->type = TavGamePlay::BattleTypes::PVE;
        Services::battleManager->module = BattleModules::PVE_Normal;
        Services::battleManager->level = damaged;
        Run("TavDaemon.Daemon.Player.PlayerTeamIds = require('ui.Account').Team()");
        TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene(damaged->SceneId);
    }
    /// Heroes who learn would fight otherwise the next time.
    void LearnNothing()
    {
        // An empty list of heroes in the answer leaves their level and experience as they were, so
        // a second fight starts from the same values.
        server.SetReply("connector.battleHandler.endMissionBattle",
                        *Json::Parse(R"({"code": 200, "data": {"heros": []}})"));
    }
    /// As the game has them, in the words of the server.
    Json ListHeroes()
    {
        // The server's list gives the ids and their order, the client's heroes give the level and
        // experience. The result has the form of the server's own list, so the two can be compared
        // directly.
        Json heroes = Json::Array();
        for (const Json& told : Tools::Accounts::ListHeroes(server.GetGame("Ariane")).Items())
        {
            const auto hero =
                Client::InstanceDataManager::GetInstance().GetHeroByInstanceID(told["cid"].AsInt());
            heroes.Append(Json::Object({{"cid", told["cid"]}, {"level", hero->Level}, {"xp", hero->XP}}));
        }
        return heroes;
    }
    static const Engine::Node& GetGuide()
    {
        return *Client::UIManager::state.InstantiatedPanelDic["GuidePanel"];
    }
    static bool IsGuided(const char* words)
    {
        // The panel is asked for first, since GetGuide needs it to exist. Any text ends with an
        // empty one, so IsGuided("") means that some hint is shown.
        return IsShown("GuidePanel") &&
               GetGuide().FindChild("Says/Text")->Get<Engine::Label>()->GetText().ends_with(words);
    }
    void TapWhereGuided()
    {
        const Engine::Vector2 place =
            Engine::InterfaceCamera::ToScreen(*GetGuide().FindChild("Mark"), {0, 0});
        // The press and the release are a step apart, so that the game sees a finger that was
        // down. The release is met by the caller's next step.
        Engine::Input::PressTouch(0, place);
        Step();
        Engine::Input::ReleaseTouch(0, place);
    }
    /// Before the fight begins.
    void LoseInterface()
    {
        // The interface comes only with the scene, so it has to be waited for before it can be
        // taken away.
        ASSERT_TRUE(StepFor(60, [] { return Client::BattleMainUI::current.Get() != nullptr; }));
        Client::BattleMainUI::current.Get()->GetNode().Destroy();
    }
};

TEST_F(Levels, OfEachKindLeadToTheirPanelAndHome)
{
    Enter();
    // Taken before the first level, so that the end of the test can tell whether the fights
    // changed anything.
    const Json before = ListHeroes();
    server.SetReply("connector.arena2Handler.endArenaBattle", // which may say nothing of the battle
                    *Json::Parse(R"({"code": 200, "data": {}})"));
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
                           {21401, "", "BattleVictoryPanel", BattleModules::PVP_Simulator}})
    {
        // Requests and log lines of the level before are dropped, or a report of its kind could
        // pass for this one's.
        server.TakeRequests();
        log.clear();
        Begin(each.level, each.module);
        const bool isEnded = Play({each.panel});
        EXPECT_TRUE(isEnded) << each.level << ": state "
                             << static_cast<int>(Services::battleManager->phase.GetState());
        if (!isEnded)
        {
            std::string all;
            for (const std::string& line : log)
            {
                all += line + '\n';
            }
            // The first 3000 characters of the log are enough to tell where a level got stuck.
            ADD_FAILURE() << all.substr(0, 3000);
        }
        EXPECT_TRUE(*each.route == 0 || !TakeResult(each.route).IsNull()) << each.level;
        const auto& shown = Client::UIManager::state.InstantiatedPanelDic[each.panel];
        const Engine::Node* const victory = shown ? shown->FindChild("Won") : nullptr;
        // Not every panel has a "Won" part; one without it passes here, having been reached at
        // all.
        EXPECT_TRUE(victory == nullptr || victory->IsActive()) << each.level << " was won";
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome)) << each.level;
    }
    EXPECT_NE(ListHeroes(), before) << "they have learned";
    // What the client has added up for itself must be what the server has stored.
    EXPECT_EQ(ListHeroes(), Tools::Accounts::ListHeroes(server.GetGame("Ariane")));
}

TEST_F(Levels, AgainstOwnHeroesGoOnWithoutOneWhoIsGone)
{
    Enter();
    Begin(21401, BattleModules::PVP_Simulator);
    // Begin has already filled the list, so an id that no hero has can be added before the enemies
    // are made.
    auto& rivals = Services::clientBattleManager->PVPSimulatorEnemyIds;
    const size_t present = rivals.size();
    rivals.push_back(999);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // The unknown one is left out and the others still come: with three rivals and the id 999,
    // three enemies stand there.
    EXPECT_EQ(Services::clientBattleManager->GetCurrentSectionEnemies().size(), present);
}

TEST_F(Levels, OfACrusadeLeadBackToTheListWhereItBegan)
{
    Enter();
    Run("UIManager.ShowUIPanel('LevelMapPanel', false, {})");
    ASSERT_TRUE(StepUntilShown("LevelMapPanel"));
    Press("LevelMapPanel", "Header/List");
    ASSERT_TRUE(StepUntilShown("LevelMap"));
    Step(); // its buttons start
    constexpr const char* trial = "Map_Panel/Grid/Trials/Level_5";
    // Looked up anew at each call, because the panel is not the same one after the fight.
    const auto findTrial = []
    { return Client::UIManager::state.InstantiatedPanelDic["LevelMap"]->FindChild(trial); };
    // The selection is set by hand, so that there is something to find again when the list comes
    // back.
    Engine::InterfaceCamera::Select(findTrial());
    Press("LevelMap", trial);
    ASSERT_TRUE(StepUntilShown("MapLevelInfoPanel"));
    Press("MapLevelInfoPanel", "Fight");
    ASSERT_TRUE(Play({"CrusadeBattleEndPanel"}));
    Press("CrusadeBattleEndPanel", "Onward");
    ASSERT_TRUE(StepFor(30, [] { return IsAtHome() && IsShown("MapLevelInfoPanel"); }));
    // On the way home the level's own window opens by itself, and the list waits behind it until
    // the window is closed.
    EXPECT_FALSE(IsShown("LevelMap"));
    Press("MapLevelInfoPanel", "Close");
    ASSERT_TRUE(StepUntilShown("LevelMap"));
    EXPECT_EQ(Engine::InterfaceCamera::GetSelected(), findTrial());
}

/// Also the next time that he plays.
TEST_F(Levels, OfTrialsShowTheGoalsThatWereReached)
{
    Enter();
    Begin(20101);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // One fallen hero costs one of the goals, so that reached and missed ones can be told apart.
    Fell({Services::battleManager->fighters.players.front()});
    ASSERT_TRUE(Play({"GeneralBattleVictoryPanel"}));
    // The result is stored only with the server's answer, which may come after the panel.
    ASSERT_TRUE(StepFor(10, [] { return !Read("trials&&20101").IsNull(); }));
    // Each goal is a bit of starLevel, so the bits are counted: 6 is 110 in binary and means two
    // goals.
    const int stars = std::popcount(static_cast<unsigned>(TakeResult("endTrial")["starLevel"].AsInt()));
    ASSERT_EQ(stars, 2);
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    // The first round reads what the client remembers from the fight, the second what it gets
    // after a new login.
    for (const bool isNextTime : {false, true})
    {
        if (isNextTime)
        {
            LogOut();
            LogIn();
            ASSERT_TRUE(StepFor(30, IsAtHome));
        }
        Run("UIManager.ShowUIPanel('MapLevelInfoPanel', true, {20101})");
        ASSERT_TRUE(StepUntilShown("MapLevelInfoPanel"));
        const auto& window = *Client::UIManager::state.InstantiatedPanelDic["MapLevelInfoPanel"];
        int reached = 0;
        for (const Engine::Node* const rule : window.FindChild("Rules")->GetChildren())
        {
            const Engine::Node* const star = rule->FindChild("Star");
            // A star counts only if its rule is shown, it is active itself and it is not dimmed.
            reached += rule->IsActive() && star->IsActive() && star->Get<Engine::Sprite>()->GetAlpha() == 1;
        }
        EXPECT_EQ(reached, stars);
    }
}

/// The answer may find him at the panel that ended the fight, or on his way home.
TEST_F(Levels, ThatBringThePlayerALevelSaySo)
{
    Enter();
    Json reply =
        *Json::Parse(R"({"code": 200, "data": {"items": [], "heros": []}, "new_data": {"player_info": {}}})");
    // In the first round the player stays at the panel until the answer has come; in the second he
    // leaves before.
    for (const bool isWaitedFor : {true, false})
    {
        // One more than the present level, so that the second round is a rise again.
        reply["new_data"]["player_info"].Set("level", Read("player_info&&level").AsInt() + 1);
        server.SetReply("connector.missionHandler.endTrial", reply);
        Begin(20101);
        ASSERT_TRUE(Play({"GeneralBattleVictoryPanel"}));
        if (!isWaitedFor)
        {
            Leave();
        }
        ASSERT_TRUE(StepFor(30, [] { return IsShown("PlayerLevelUpPanel"); })) << isWaitedFor;
        // This proves that the two rounds really met the answer in different scenes.
        EXPECT_EQ(Engine::Scenes::GetActiveName() == "MainScene", !isWaitedFor);
        Press("PlayerLevelUpPanel", "Card");
        if (isWaitedFor)
        {
            Leave();
        }
        ASSERT_TRUE(StepFor(30, IsAtHome));
        Step(50);
        EXPECT_FALSE(IsShown("PlayerLevelUpPanel")) << "it is told once";
        // Without the stored trial the next victory is a first one again.
        Run("DataCenterManager.GetInstance():UpdateUserDataByKey('trials', {})"); // it pays again
    }
}

/// A fight's player who has only a keyboard.
class LevelsByKeys : public Levels
{
protected:
    using KeyCode = Engine::KeyCode;

    // The key is down for one step and has two more to take effect. The name hides the Press that
    // takes a panel and a control, so tests by keys can't call that one without naming its class.
    void Press(KeyCode key)
    {
        Engine::Input::PressKey(key);
        Step();
        Engine::Input::ReleaseKey(key);
        Step(2);
    }
    static std::string GetSelected()
    {
        const Engine::Node* const selected = Engine::InterfaceCamera::GetSelected();
        return selected != nullptr ? selected->GetName() : "";
    }
    void GoTo(const char* control)
    {
        // Thirty tabs are the limit, so a control that can't be reached fails the test instead of
        // hanging it. If one of that name is already selected, no key is pressed.
        for (int i = 0; i < 30 && GetSelected() != control; ++i)
        {
            Press(KeyCode::Tab);
        }
        ASSERT_EQ(GetSelected(), control);
    }
};

TEST_F(LevelsByKeys, HaveAFallenHeroBack)
{
    Enter();
    Begin(10004);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // A reference of its own, so that the hero can be asked about after his fall.
    const auto hero = Services::battleManager->fighters.players.at(0);
    Fell({hero});
    Step(30);
    GoTo("Revive");
    Press(KeyCode::Return);
    // The revival may ask for a confirmation first; its default button is then pressed with the
    // same key.
    if (IsShown("ConfirmCancelPanel"))
    {
        Press(KeyCode::Return);
    }
    EXPECT_TRUE(StepFor(10, [&] { return !hero->IsDead(); }));
}

TEST_F(LevelsByKeys, GoOnAtTheSkillsOnceATargetWasChosen)
{
    Enter();
    Begin(10004);
    ASSERT_TRUE(StepFor(60, IsFighting));
    Step(100); // until somebody is in reach
    GoTo("SkillButton");
    // The skill buttons share one name, so GoTo stops at the first, and a further tab is needed to
    // tell whether the game remembers which one it was.
    Press(KeyCode::Tab); // the second one
    ASSERT_EQ(GetSelected(), "SkillButton");
    const Engine::Node* const skill = Engine::InterfaceCamera::GetSelected();
    ChooseTarget();
    Step();
    GoTo("HeroStatusBar"); // past the others
    Press(KeyCode::Return);
    // The node is compared and not its name, which the other skill buttons have too.
    EXPECT_EQ(Engine::InterfaceCamera::GetSelected(), skill);
}

/// Who taps skills, or reads on with a key, doesn't lose what he has won; a moment later each way leads on.
TEST_F(Levels, WhatIsPressedAsTheyEndWasMeantForTheFight)
{
    // The finger goes to the button that a key would press, so the tap would lead on if it were
    // accepted.
    const auto tap = [this]
    {
        const Engine::Node& button = *Engine::KeyFocus::FindDefault();
        const Engine::Vector2 place = Engine::InterfaceCamera::ToScreen(button, {0, 0});
        Engine::Input::PressTouch(0, place);
        Step();
        Engine::Input::ReleaseTouch(0, place);
    };
    const auto pressReturn = [this]
    {
        Engine::Input::PressKey(Engine::KeyCode::Return);
        Step();
        Engine::Input::ReleaseKey(Engine::KeyCode::Return);
    };
    const auto goBack = [] { Client::UIManager::ClosePanelByDevice(); };
    Enter();
    // The first act comes five steps after the panel and must do nothing. The second comes 25
    // steps after the first, half a second later, and must close it.
    const auto press = [&](const char* panel, const std::function<void()>& act)
    {
        Step(5);
        act();
        Step(5);
        EXPECT_TRUE(IsShown(panel)) << panel;
        Step(20);
        act();
        EXPECT_TRUE(StepFor(30, [&] { return !IsShown(panel); })) << panel;
    };
    struct Case
    {
        int level;
        const char* panel;
        std::function<void()> act;
        bool hasRisen = false;
    };
    // Tap, key and the device's back button are tried at victories of two kinds and at a defeat.
    // With hasRisen the panel of the new level lies on top.
    for (const auto& [level, panel, act, hasRisen] :
         std::vector<Case>{{10004, "BattleVictoryPanel", tap},
                           {10004, "BattleVictoryPanel", pressReturn, true},
                           {10004, "BattleVictoryPanel", goBack, true},
                           {20101, "GeneralBattleVictoryPanel", tap},
                           {20101, "GeneralBattleVictoryPanel", pressReturn},
                           {20101, "GeneralBattleVictoryPanel", goBack},
                           {10004, "BattleDefeatPanel", tap},
                           {10004, "BattleDefeatPanel", goBack}})
    {
        BeginAgain(level);
        ASSERT_TRUE(StepFor(60, IsFighting));
        if (panel == std::string("BattleDefeatPanel"))
        {
            // The defeat is brought about by the clock, since Play would win the level.
            Services::clientBattleManager->BattleTimeOut();
        }
        // Set by hand before the end of the fight, so no real experience is needed to have the
        // second panel shown.
        Client::DataCenterManager::GetInstance().IsPlayerLevelUp = hasRisen;
        ASSERT_TRUE(Play({panel}));
        if (hasRisen)
        {
            ASSERT_TRUE(StepFor(5, [] { return IsShown("PlayerLevelUpPanel"); }));
            press("PlayerLevelUpPanel", act);
            // The press that closed the upper panel must not reach the one below; that one takes a
            // press of its own.
            EXPECT_TRUE(IsShown(panel)) << "one press has closed both";
            act();
        }
        else
        {
            press(panel, act);
        }
        // The default button of a panel may go on to another fight instead of home, and then that
        // fight has to be left.
        if (TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene != "MainScene")
        {
            Leave(); // it has led into the next fight
        }
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
}

TEST_F(Levels, AStoryIsReadByTapsAndThenTheFightBegins)
{
    Enter();
    Begin(10001);
    const auto& story = Client::StoryCommandManager::Instance;
    ASSERT_TRUE(StepFor(60, [&] { return story->IsPlaying; }));
    Step(10);
    // Calls the story's own handler directly, so no place on the screen matters.
    const auto tap = [&] { story->ClickScreen(story->GetNode()); };
    const auto* const panel = Engine::Node::FindComponent<Client::StoryPanel>();
    ASSERT_TRUE(panel != nullptr && panel->IsTyping());
    // The first tap completes the line that is being typed, and only the second one turns to the
    // next.
    tap(); // the line is there at once
    EXPECT_FALSE(panel->IsTyping());
    Step(10);
    tap(); // the next one
    Step(2);
    EXPECT_TRUE(panel->IsTyping());
    EXPECT_EQ(Services::battleManager->phase.GetState(), BattleStates::StoryMode);
    // Two seconds without a tap. Step is used here and not StepFor, which would skip the story.
    Step(100);
    EXPECT_TRUE(story->IsPlaying); // nobody is hurried
    story->StorySkip(story->GetNode());
    EXPECT_FALSE(story->IsPlaying);
    EXPECT_TRUE(StepFor(60, IsFighting));

    // One that a skill tells, and that nobody waits for.
    Services::clientBattleManager->ExcuteStoryLine(1, {});
    // StepFor asks before it steps, so it stops at the story that has just begun and leaves it
    // running.
    ASSERT_TRUE(StepFor(5, [&] { return story->IsPlaying; }));
    story->StorySkip(story->GetNode());
    EXPECT_TRUE(StepFor(5, IsFighting));

    // The one that tells of its end, broken off by leaving.
    Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Automatic;
    // Automatic heroes win the fight by themselves, and the story of the end begins with their
    // victory.
    ASSERT_TRUE(StepFor(170, [&] { return story->IsPlaying; }));
    Leave();
    EXPECT_TRUE(StepFor(30, IsAtHome));
    EXPECT_FALSE(story->IsPlaying);
}

// Reports have more than ten thousand characters, so a failure shows just 300 of each, from the
// first difference on.
void Compare(const std::string& a, const std::string& b)
{
    const auto [first, second] = std::ranges::mismatch(a, b);
    EXPECT_TRUE(a == b) << std::string(first, std::min(first + 300, a.end())) << "\n---\n"
                        << std::string(second, std::min(second + 300, b.end()));
}

TEST_F(Levels, PlayedTwiceFromOneSeedAreReportedAlike)
{
    Enter();
    LearnNothing();
    // The seed is set before the level begins; all the fights of this test start from it.
    Services::battleManager->Seed = 7;
    const auto report = [this]
    {
        // A fair fight: nobody is felled by the test, so the report has the whole course of blows.
        EXPECT_TRUE(Play({"BattleVictoryPanel"}, true));
        return TakeResult("endMissionBattle")["battleReport"].Write(true);
    };
    // One with a boss, his introduction and his friends; and one that is also replayed on the spot.
    Begin(10006);
    const std::string boss = report();
    // Nobody is introduced any more, and time is between two steps.
    Run("require('ui.Battle').Again('BattleVictoryPanel')");
    // One step of 0.007 seconds moves the later steps off their usual grid. The report must not
    // depend on where a frame falls.
    Step(1, 0.007f);
    Compare(report(), boss);
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    Begin(10005);
    const std::string chapel = report();
    Run("require('ui.Battle').Again('BattleVictoryPanel')");
    Compare(report(), chapel);
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    // Nothing is at hand any more, again and again.
    Begin(10006);
    Client::PoolManager::GetInstance().CallLater(3, &EmptyPools, 1.3f);
    Compare(report(), boss);
    // Two short or empty reports would also be alike.
    EXPECT_GT(boss.size(), 10'000u);
    std::set<int> kinds;
    int last = 0;
    for (const Json& record : Json::Parse(boss)->Items())
    {
        const int kind = record.At(0).AsInt();
        // The second value of a record may never be less than that of the record before; exchange
        // hands out the old value and keeps the new one. 5, 5, 9 passes, 9, 5 does not.
        EXPECT_GE(record.At(1).AsInt(), std::exchange(last, record.At(1).AsInt()));
        EXPECT_TRUE(kind != 2 || record.At(7).Size() == 9) << record.Write();
        kinds.insert(kind);
    }
    // The fight has to bring forth exactly these kinds, so that the comparison above has covered
    // each of them.
    EXPECT_EQ(kinds, (std::set{1, 2, 3, 4, 6, 7}));
}

/// Somebody walks beside the team there, and the time of summoned ones runs out.
TEST_F(Levels, GoTheSameWayHoweverLongTheirStoriesAreRead)
{
    Enter();
    LearnNothing();
    auto& battle = *Services::battleManager;
    battle.Seed = 7;
    Begin(10005);
    // The battle gets a copy with stories at three moments, and the table's record stays as it is.
    const auto told = std::make_shared<Level>(*battle.level);
    told->StoryLine = {{"battle_before", 1}, {"sub_battle_before_1", 3}, {"sub_battle_end_1", 1}};
    battle.level = told;
    const auto report = [&](int pages)
    {
        // The report has no places in it, so the walk of the companion is written down beside it.
        std::string walk; // what the report doesn't have
        int section = 0;
        const auto& story = Client::StoryCommandManager::Instance;
        const auto& client = *Services::clientBattleManager;
        const auto read = [&]
        {
            if (story->IsPlaying)
            {
                // A story is left standing for that many steps before StepFor skips it: none in
                // the first run, 200 or four seconds at a time in the second.
                Step(pages);
            }
            // The section starts at 0, so this happens once at the beginning of each section's
            // fight, the first included.
            if (IsFighting() && section < client.GetCurrentBattleSection())
            {
                section = client.GetCurrentBattleSection();
                walk += Engine::ToText(client.Stratagem.at(0)->GetNode().GetPosition().z) + " ";
                Actor& master = *battle.fighters.players.at(0);
                // Given at the same moment of both runs, so that any difference in its end comes
                // from the reading.
                Give(master, master, {701, 90101, 2, 90, 30, 1});
            }
            return IsShown("BattleVictoryPanel");
        };
        battle.GetSettings().mode = TavGamePlay::OperationModes::Automatic;
        EXPECT_TRUE(StepFor(400, read));
        return walk + TakeResult("endMissionBattle")["battleReport"].Write(true);
    };
    const std::string skipped = report(0);
    EXPECT_GT(skipped.size(), 10'000u);
    Run("require('ui.Battle').Again('BattleVictoryPanel')");
    // The slow reader's walk and report must be the same text as those of the run without waiting.
    Compare(report(200), skipped);
}

TEST_F(Levels, GoTheSameWayWhetherOrNotAnybodySeesThem)
{
    Enter();
    LearnNothing();
    Services::battleManager->Seed = 3;
    const auto report = [this](const char* route)
    {
        server.TakeRequests();
        EXPECT_TRUE(Play({"BattleVictoryPanel", "ProfessionChallengeEndPanel"}, true));
        Engine::Json body = TakeResult(route);
        // The number of the transaction belongs to the request and not to the fight, so it is made
        // the same before the texts are compared.
        body.Set("transId", 0);
        return body.Write(true);
    };
    // A plain level, one with a boss and one with a report of its own, each fought first with the
    // interface and then without.
    for (const auto& [level, route] :
         {std::pair(10002, "endMissionBattle"), std::pair(10006, "endMissionBattle"),
          std::pair(20801, "endProfessionBattle")})
    {
        Begin(level);
        const std::string seen = report(route);
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
        Begin(level);
        // The interface goes after the level has been begun and before anybody fights, so the
        // whole fight runs without it.
        LoseInterface();
        Compare(report(route), seen);
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
}

TEST_F(Levels, KnowRevivalAndDefeatWithoutTheirButtons)
{
    Enter();
    Begin(21201); // a race, in which the fallen get up by themselves
    LoseInterface();
    ASSERT_TRUE(StepFor(60, IsFighting));
    auto& clock = TavGamePlay::BattleClock::Of(*Services::battleManager);
    const float whole = clock.total;
    Step(100);
    // Starting a clock that already runs must not give the fight more time.
    clock.Start(); // as after somebody's introduction
    EXPECT_EQ(clock.total, whole);
    int falls = 0;
    const auto isLost = [&falls]
    {
        // A copy is walked through, and the state is asked for as well: one who is just getting up
        // is not felled before he fights again.
        for (const auto& hero : TavGamePlay::ActorList(Services::battleManager->fighters.players))
        {
            if (IsFighting() && IsLiving(hero) &&
                hero->GetState() == TavGamePlay::Actor::States::InCheckPointBattle)
            {
                hero->SetActorToDead();
                ++falls;
            }
        }
        return IsShown("RaceChallengeBattleEndPanel");
    };
    EXPECT_TRUE(StepFor(60, isLost));
    // Each hero falls once, and the three revivals allow three falls more: a team of five makes
    // eight.
    EXPECT_EQ(falls, static_cast<int>(Services::battleManager->fighters.players.size()) + 3);
}

TEST_F(Levels, ThatTeachBeginAnewWhenTheHeroesFall)
{
    Enter();
    Begin(20901);
    auto& battle = *Services::clientBattleManager;
    const auto& heroes = Services::battleManager->fighters.players;
    // The heroes themselves are asked and not the phase, as after a defeat the list may be empty
    // or have gaps while the level is set up again.
    const auto areFighting = [&]
    {
        return !heroes.empty() &&
               std::ranges::all_of(
                   heroes, [](const auto& hero)
                   { return hero && hero->GetState() == TavGamePlay::Actor::States::InCheckPointBattle; });
    };
    ASSERT_TRUE(StepFor(60, areFighting));
    for (int wave = 1; wave <= 2; ++wave)
    {
        Fell(heroes);
        EXPECT_TRUE(battle.PlayerTeamAllDead());
        // The team's movement and a task of its own with the count 3 are planted here, to see that
        // a new beginning clears them.
        battle.GetCirclingTeam().IsMoving = true; // as scripts may leave it
        battle.TaskValue.emplace_back(77, 3);
        ASSERT_TRUE(StepFor(20, areFighting));
        EXPECT_FALSE(battle.GetCirclingTeam().IsMoving);
        // The task stays in the list and only its count goes back, so 77 with 3 becomes 77 with 0.
        EXPECT_EQ(battle.TaskValue.back(), std::pair(77, 0)) << "what is asked of the hero is counted anew";
        EXPECT_GE(battle.EnemyAliveCount(), 2) << wave;
        // After the first defeat the enemies are felled too, so the second defeat comes in a later
        // fight.
        if (wave == 1)
        {
            Fell(battle.GetCurrentSectionEnemies());
            ASSERT_TRUE(StepFor(40, [&] { return battle.EnemyAliveCount() >= 2 && areFighting(); }));
        }
    }
    EXPECT_TRUE(Play({"TeacherEndBattle"}));
}

/// Whoever has only watched is told what was asked of him, and can learn it at once.
TEST_F(Levels, ThatTeachPayOnceEverythingIsDone)
{
    Enter();
    Begin(20901);
    const auto find = [](const char* part)
    { return Client::UIManager::state.InstantiatedPanelDic["TeacherEndBattle"]->FindChild(part); };
    for (const bool isDone : {false, true})
    {
        ASSERT_TRUE(StepFor(60, IsFighting));
        if (isDone)
        {
            // The script's table says that the task is done, which saves the test from really
            // interrupting a cast.
            Run("TavDaemon.Daemon.BattleManagerClient.TaskValue[1] = 1");
        }
        server.TakeRequests();
        ASSERT_TRUE(Play({"TeacherEndBattle"}));
        Step(5); // the server hears of it
        EXPECT_EQ(find("Won")->IsActive(), isDone);
        EXPECT_EQ(find("Lost")->IsActive(), !isDone);
        // The server is told of the level only when the task is done, so a mere victory brings no
        // request.
        EXPECT_EQ(TakeResult("endTrial").IsNull(), !isDone);
        if (!isDone)
        {
            EXPECT_EQ(find("Lost/Reason")->Get<Engine::Label>()->GetText(), "Still to do: Interrupt a cast");
            // The button begins the level again, and the second round of the loop plays it with
            // the task done.
            Press("TeacherEndBattle", "Lost/Again");
        }
    }
    Leave();
    EXPECT_TRUE(StepFor(30, IsAtHome));
}

TEST_F(Levels, ThatTeachShowFirstWhatStopsACast)
{
    Enter();
    // The second hint has to come whether the first was followed or simply left standing.
    for (const bool isFirstHintFollowed : {false, true})
    {
        BeginAgain(20901);
        ASSERT_TRUE(StepFor(60, [] { return IsGuided("has a skill that is ready."); }));
        if (isFirstHintFollowed)
        {
            TapWhereGuided();
            ASSERT_TRUE(StepFor(5, [] { return !IsGuided(""); }));
        }
        // The one who casts comes later, so those of the first fight are cleared away.
        Fell(Services::clientBattleManager->GetCurrentSectionEnemies());
        // An enemy is the one who casts if he has the skill 20404.
        const auto isCaster = [](const auto& enemy) { return enemy->GetSkillByID(20404) != nullptr; };
        const auto& enemies = Services::clientBattleManager->GetCurrentSectionEnemies();
        ASSERT_TRUE(StepFor(60, [&] { return IsFighting() && std::ranges::any_of(enemies, isCaster); }));
        // Both skills are made ready together: the hero's that stops a cast and the enemy's that
        // is to be stopped. Otherwise the hint would wait for their cool-downs.
        Services::battleManager->fighters.players.front()->GetSkillByID(1003)->SetSkillToReady();
        (*std::ranges::find_if(enemies, isCaster))->GetSkillByID(20404)->SetSkillToReady();
        EXPECT_TRUE(StepFor(20, [] { return IsGuided("Tap here, now: Odrun stops what they prepare."); }));
        // The hint must go away again by itself, as nobody taps it here.
        EXPECT_TRUE(StepFor(20, [] { return !IsGuided("stops what they prepare."); }));
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
}

TEST_F(Levels, ThatTeachPointEachTimeTheyBegin)
{
    Enter();
    Begin(20901);
    for (int time = 1; time <= 2; ++time)
    {
        ASSERT_TRUE(StepFor(60, [] { return IsGuided("has a skill that is ready."); })) << time;
        TapWhereGuided();
        ASSERT_TRUE(StepFor(5, [] { return !IsGuided(""); }));
        ASSERT_TRUE(Play({"TeacherEndBattle"}));
        // Play has left the heroes in automatic mode, and the second round has to begin by hand
        // like the first.
        Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Manually;
        Step(5);
        Press("TeacherEndBattle", "Lost/Again");
    }
}

TEST_F(Levels, LeaveAScriptTheTasksThatItHolds)
{
    Enter();
    Begin(20901);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // The script keeps references to both tables from the first attempt, as a level's own script
    // may do.
    Run("client = TavDaemon.Daemon.BattleManagerClient held, tasks = client.TaskValue, client.TaskData");
    for (int attempt = 2; attempt <= 3; ++attempt)
    {
        Services::battleManager->PlayAgain();
        ASSERT_TRUE(StepFor(60, IsFighting));
    }
    // What is written through the client must show in the table held since the first attempt, so
    // the table was emptied and not replaced. The count of 4 shows that the tasks were not added
    // once more with each attempt.
    Run("client.TaskValue[4] = 3 assert(held[4] == 3 and tasks[4].Count == 4)");
}

TEST_F(Levels, AreLostWithTheLastRevivalAndCanBeFoughtAgain)
{
    Enter();
    Begin(21201); // a race, in which the fallen get up by themselves
    auto& battle = *Services::clientBattleManager;
    const auto& heroes = Services::battleManager->fighters.players;
    // The phase alone doesn't tell whether somebody is up again, so both are asked.
    const auto areFighting = [&battle] { return IsFighting() && !battle.PlayerTeamAllDead(); };
    ASSERT_TRUE(StepFor(60, areFighting));
    EXPECT_EQ(Services::battleManager->GetRevivals().leftTimes, 3);
    int falls = 0;
    // The loop ends with the panel; twenty falls are only a guard against a level that can't be
    // lost.
    while (!IsShown("RaceChallengeBattleEndPanel") && falls < 20)
    {
        Fell(heroes);
        ++falls;
        // The answer is not needed, since the loop's own condition looks at the panel again.
        StepFor(10, [&] { return areFighting() || IsShown("RaceChallengeBattleEndPanel"); });
    }
    EXPECT_GT(falls, 1);
    // One fall at first and at most one for each of the three revivals make four.
    EXPECT_LT(falls, 5);
    EXPECT_EQ(TakeResult("endRaceChallengeBattle")["result"], Json(2));
    Run("require('ui.Battle').Again('RaceChallengeBattleEndPanel')");
    // The new fight has all its revivals again and counts its actors from 1, as the first one did.
    EXPECT_EQ(Services::battleManager->GetRevivals().leftTimes, 3);
    EXPECT_EQ(heroes.at(0)->ActorId, 1);
    EXPECT_TRUE(Engine::Node::Find("BattleMainUI") != nullptr); // buttons and all
    ASSERT_TRUE(Play({"RaceChallengeBattleEndPanel"}));
    // The victory is reported with 1, where the defeat before it had 2.
    EXPECT_EQ(TakeResult("endRaceChallengeBattle")["result"], Json(1));
}

TEST_F(Levels, BringTheirWavesWhenTheyAreDue)
{
    Enter();
    auto& battle = *Services::clientBattleManager;
    // Fells up to that many living enemies and puts the others out of the heroes' reach. A wave
    // that this calls is not in the copied list, so it can be attacked until the next call.
    const auto fell = [&battle](int count)
    {
        for (const auto& enemy : TavGamePlay::ActorList(battle.GetCurrentSectionEnemies()))
        {
            if (IsLiving(enemy) && count-- > 0)
            {
                enemy->SetActorToDead();
            }
            enemy->SetActorCanBeAttack(false); // but by the test
        }
    };
    // By number and by time: the second section's waves are 3, 2 when one is left, and 2 six seconds later.
    Begin(10005);
    ASSERT_TRUE(StepFor(60, IsFighting));
    fell(4);
    ASSERT_TRUE(StepFor(30, [&] { return battle.GetCurrentBattleSection() == 2 && IsFighting(); }));
    // Three are there. The first fall leaves two and calls nobody; the second leaves one, which
    // brings two more at once and makes three.
    fell(1);
    EXPECT_EQ(battle.EnemyAliveCount(), 2);
    fell(1);
    EXPECT_EQ(battle.EnemyAliveCount(), 3);
    // The clock of the fight is read and not the number of steps, as the last wave is due by it.
    const float called = Services::battleManager->GetClock().used;
    ASSERT_TRUE(StepFor(10, [&] { return battle.EnemyAliveCount() == 5; }));
    EXPECT_NEAR(Services::battleManager->GetClock().used - called, 6, 0.05f);
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    // Once the team has formed up again.
    Begin(10004);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // More than there are, so the whole section falls.
    fell(9);
    ASSERT_TRUE(StepFor(30, [&] { return battle.GetCurrentBattleSection() == 2 && IsFighting(); }));
    Step(100);
    const int first = battle.EnemyAliveCount();
    // One is spared, and for 15 seconds nobody may join him.
    fell(first - 1);
    EXPECT_FALSE(StepFor(15, [&] { return battle.EnemyAliveCount() != 1; })); // one keeps the others away
    fell(9);
    EXPECT_EQ(battle.EnemyAliveCount(), 0);
    // The next wave doesn't come with the last fall: two steps later the field is still empty.
    Step(2);
    EXPECT_EQ(battle.EnemyAliveCount(), 0);
    battle.ExcuteStoryLine(1, {}); // stops the team on its way back
    // The story interrupts the way back, yet the two must still come afterwards.
    EXPECT_TRUE(StepFor(15, [&] { return battle.EnemyAliveCount() == 2; }));
}

TEST_F(Levels, BringAWaveAtOnceWhenScriptsCallIt)
{
    Enter();
    Begin(10005);
    auto& battle = *Services::clientBattleManager;
    ASSERT_TRUE(StepFor(60, IsFighting));
    Fell(battle.GetCurrentSectionEnemies());
    ASSERT_TRUE(StepFor(30, [&] { return battle.GetCurrentBattleSection() == 2 && IsFighting(); }));
    const int first = battle.EnemyAliveCount();
    const auto call = [] { Run("TavDaemon.Daemon.BattleManagerClient:DoInstantiateSubEnemyJob(2)"); };
    call(); // the one that waits until a single enemy is left
    // Nobody has fallen and hardly any time has passed, so neither of the wave's own conditions
    // has brought it: three become five, then seven.
    EXPECT_EQ(battle.EnemyAliveCount(), first + 2);
    call(); // the last one, which waits for its time
    EXPECT_EQ(battle.EnemyAliveCount(), first + 4);
    // No wave is left, so a further call adds nobody and does no harm to the count.
    call();
    EXPECT_EQ(battle.EnemyAliveCount(), first + 4);
}

/// What a story tells after a fight is told in the next section.
TEST_F(Levels, TakeAFlashedTeamToTheNextSectionAndNotBeyond)
{
    Enter();
    Begin(10002);
    ASSERT_TRUE(StepFor(60, IsFighting));
    Fell(Services::clientBattleManager->GetCurrentSectionEnemies());
    const auto& story = Client::StoryCommandManager::Instance;
    ASSERT_TRUE(StepFor(20, [&] { return story->IsPlaying; }));
    // The flash comes in the middle of the story, before the team has set out for the next
    // section.
    Services::clientBattleManager->GetCourse().FlashBattleToNextWaypoint();
    const Engine::Node& hero = Services::battleManager->fighters.players.at(0)->GetNode();
    const auto* const place =
        Services::clientBattleManager->GetField().GetPlace(Client::BattleSide::Player, 1, 0, 0);
    ASSERT_NE(place, nullptr);
    // Within 0.1 of the place in the next section: had the team been taken on twice, it would
    // stand at another one.
    EXPECT_LT(glm::distance(hero.GetPosition(), place->GetPosition()), 0.1f);
}

TEST_F(Levels, GoOnAsTheyWereAfterAStoryAndARevival)
{
    Enter();
    auto& battle = *Services::battleManager;
    auto& client = *Services::clientBattleManager;
    // The server has fixed one hero's values.
    const auto own = Client::InstanceDataManager::GetInstance().GetHeroByInstanceID(1);
    own->RefreshBattleStartAttributes();
    // The list is the hero's own, but for the value at index 1: when one is already in it, 5000 is
    // put in place of the next.
    Json values = Json::Array();
    for (const float value : own->BattleStartAttributes)
    {
        values.Append(values.Size() == 1 ? 5000 : value);
    }
    battle.SetHeroBattleAttributes(Json::Object({{Engine::ToText(own->Item->ItemCID), values}}));
    Begin(10006);
    ASSERT_TRUE(StepFor(60, IsFighting));
    Step(50);
    // The friends already exist in the first section, but must not take part before the boss does.
    for (const auto& friendOfLater : client.BossBattleHostageTeam) // the boss is two sections away
    {
        EXPECT_NE(friendOfLater->GetState(), TavGamePlay::Actor::States::InCheckPointBattle);
    }

    // What has not struck yet is not spent.
    const Engine::Ref hero = client.GetPlayerByCId(1);
    Client::Skill* const skill = hero->GetSkillByID(hero->Hero->CurrentSmallSkillId);
    ASSERT_NE(skill, nullptr);
    skill->SetSkillToReady();
    // The skill is chosen and a target is given, as a player does it with two taps. The release is
    // only begun by that and not yet counted.
    battle.GetChoice().skill = skill;
    hero->ReleaseSkillToChoosedTarget(*client.GetCurrentSectionEnemies().at(0));
    EXPECT_EQ(skill->ReleaseCount, 0);
    client.ExcuteStoryLine(1, {});
    const auto& story = Client::StoryCommandManager::Instance;
    while (!story->IsPlaying)
    {
        Step();
    }
    // By the time the story plays the skill has been counted once, and no behaviour of it is left
    // to run on behind the story.
    EXPECT_EQ(skill->ReleaseCount, 1);
    EXPECT_FALSE(hero->CurrentSkillBehaviour);
    ASSERT_TRUE(StepFor(5, IsFighting));

    const auto attack = [&hero] { return hero->Hero->BattleStartAttributes[1]; };
    EXPECT_GE(attack(), 5000);
    hero->SetActorToDead();
    Step(10);
    // Reviving computes the hero's values anew, and those that the server has fixed must survive
    // it.
    battle.ReviveActor(*hero);
    ASSERT_TRUE(StepFor(10, [&] { return IsLiving(hero); }));
    EXPECT_GE(attack(), 5000);
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    Begin(10006);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // The fixed values were meant for one battle; in the next one the hero has his own again.
    EXPECT_LT(client.GetPlayerByCId(1)->Hero->BattleStartAttributes[1], 5000);
}

TEST_F(Levels, ThatAreReplayedKeepTheirBonuses)
{
    Enter();
    const auto& battle = *Services::battleManager;
    Client::DataCenterManager::GetInstance().UpdateUserDataByKey("race_mission&&buff",
                                                                 1); // it slows the clock
    Begin(20701);
    // The same checks are made in the first fight and in the replayed one.
    for (const char* time : {"first", "again"})
    {
        ASSERT_TRUE(StepFor(60, IsFighting)) << time;
        EXPECT_EQ(battle.GetClock().speed, 0.5f) << time;
        const Actor* const recommended = Services::clientBattleManager->GetPlayerByCId(4);
        ASSERT_NE(recommended, nullptr) << time;
        // A bonus that was added once more by the replay would give more than 20 in the second
        // round.
        EXPECT_EQ(recommended->Hero->BattleAttributes[1], 20) << time;
        // The experience changes during the fight, and the replay has to take the new value for
        // its start.
        Client::DataCenterManager::GetInstance().UpdateUserDataByKey("player_info&&xp", 4400);
        Services::battleManager->PlayAgain();
        EXPECT_EQ(battle.PlayerExpAtBattleStart, 4400);
    }
}

/// Before the level the player reads which ones.
TEST_F(Levels, OfTheSecretAreaGiveTheirEnemiesSkills)
{
    Enter();
    Begin(20401);
    constexpr int leech = 20402;
    for (const char* time : {"first", "again"})
    {
        ASSERT_TRUE(StepFor(60, IsFighting)) << time;
        for (const auto& enemy : Services::clientBattleManager->GetCurrentSectionEnemies())
        {
            // Exactly one: the replay must not add the skill to a list that already has it.
            EXPECT_EQ(std::ranges::count(enemy->Hero->UsingSkills, leech), 1) << time;
            // The id in the list is not enough, the enemy must also have the skill itself.
            EXPECT_NE(enemy->GetSkillByID(leech), nullptr) << time;
        }
        Services::battleManager->PlayAgain();
    }
}

TEST_F(Levels, GoOnWithoutThoseWhoFallOnTheWay)
{
    Enter();
    Begin(10006);
    auto& client = *Services::clientBattleManager;
    const auto& heroes = Services::battleManager->fighters.players;
    const auto isWalking = []
    { return Services::battleManager->phase.GetState() == BattleStates::Patrolling; };
    // Patrolling is the phase in which the team walks to its next fight.
    ASSERT_TRUE(StepFor(60, isWalking));
    Step(60);
    // The others have to arrive without him; a team that waited for the fallen one would never get
    // to fight.
    heroes.at(1)->SetActorToDead();
    ASSERT_TRUE(StepFor(60, IsFighting));
    // Nobody has been introduced: the word that it is over changes nothing.
    const auto endIntroduction = []
    {
        TavNotification::NotificationCenter::GetInstance().PostNotification(
            TavNotification::Events::BOSS_INTRODUCE_END);
    };
    endIntroduction();
    Step(50);
    EXPECT_TRUE(IsFighting());
    // Clears one section after the other until the third has begun to introduce its boss, which
    // happens in StoryMode.
    const auto isIntroducing = [&]
    {
        for (const auto& enemy : TavGamePlay::ActorList(client.GetCurrentSectionEnemies()))
        {
            if (IsFighting() && IsLiving(enemy))
            {
                enemy->SetActorToDead();
            }
        }
        return client.GetCurrentBattleSection() == 3 &&
               Services::battleManager->phase.GetState() == BattleStates::StoryMode;
    };
    ASSERT_TRUE(StepFor(120, isIntroducing));
    // The word is given twice, as two sources may give it. It must start the fight once: not yet
    // after 20 steps, but after 30.
    endIntroduction();
    endIntroduction();
    Step(20);
    EXPECT_FALSE(IsFighting());
    Step(10); // half a second later
    EXPECT_TRUE(IsFighting());
    // Doubled by the second word, the friends would be more than two.
    EXPECT_EQ(client.BossBattleHostageTeam.size(), 2u);
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));

    Begin(10006);
    ASSERT_TRUE(StepFor(60, isWalking));
    // With nobody left to walk, the level is lost on the way and no fight is needed for it.
    Fell(heroes);
    EXPECT_TRUE(StepFor(10, [] { return IsShown("BattleDefeatPanel"); }));
}

TEST_F(Levels, BeginThoughNobodySaysThatTheirBossHasBeenIntroduced)
{
    Enter();
    Begin(20501);
    auto& battle = *Services::battleManager;
    // The boss must exist already, but the fight must not have begun, so that the changes below
    // still come in time for his introduction.
    ASSERT_TRUE(StepFor(
        60, [&] { return battle.phase.GetState() == BattleStates::Patrolling && battle.circle.boss; }));
    // The level and the character are both copied before they are changed, since their records are
    // shared.
    const auto level = std::make_shared<TavGamePlay::MapLevelItem>(*battle.level);
    level->NeedBossIntroduce = true;
    battle.level = level;
    auto& hero = *battle.circle.boss->Hero;
    const auto character = std::make_shared<Client::HeroCharacterItem>(*hero.CharacterItem);
    character->InitialState = Client::CharacterInitialState::SpecialState;
    character->InitialBehaviour = "TavPrefabs/Skills/Monsters/Bonds.prefab"; // without a word at its end
    hero.CharacterItem = character;
    Engine::Node& body = *battle.circle.boss->Avatar;
    body.SetLocalPosition(TavAux::GlobalConstants::Vector3_OutSideWorld); // as one who shows himself later
    // For 20 seconds the game still waits for the introduction, and the boss's body stays where it
    // was put.
    EXPECT_FALSE(StepFor(20, IsFighting));
    EXPECT_NE(body.GetLocalPosition(), Engine::Vector3(0));
    // Then it gives up waiting and begins, and the body has to be back at its own place, or the
    // heroes would fight somebody out of sight.
    EXPECT_TRUE(StepFor(60, IsFighting));
    EXPECT_EQ(body.GetLocalPosition(), Engine::Vector3(0));
}

TEST_F(Levels, ThatAreGivenUpCostTheirRevivals)
{
    Enter();
    // Without revivals the player is simply led home. With two of them the defeat is shown and
    // reported, so that the server can count them.
    for (const int revivals : {0, 2})
    {
        Begin(10002);
        ASSERT_TRUE(StepFor(60, IsFighting));
        Services::battleManager->GetRevivals().count = revivals;
        server.TakeRequests();
        Run("require('ui.Battle').GiveUp()");
        if (revivals > 0)
        {
            ASSERT_TRUE(StepFor(10, [] { return IsShown("BattleDefeatPanel"); }));
            EXPECT_EQ(TakeResult("endMissionBattle")["reviveCount"], Json(revivals));
            Leave();
        }
        EXPECT_TRUE(StepFor(60, IsAtHome)) << revivals;
    }
}

TEST_F(Levels, ThatTheServerRefusesLeadHome)
{
    Enter();
    constexpr std::pair<int, const char*> levels[] = {
        {21201, "connector.raceChallengeHandler.startRaceChallengeBattle"},
        {40004, "connector.battleHandler.getReplay"}};
    for (const auto& [level, route] : levels)
    {
        server.SetReply(route, Json::Object({{"code", 500}, {"data", "refused on purpose"}}));
        Begin(level);
        // He has to be seen leaving first, or the wait for his return would be over at once.
        ASSERT_TRUE(StepFor(60, [] { return !IsAtHome(); })) << level;
        EXPECT_TRUE(StepFor(60, IsAtHome)) << level;
        // No battle may be left behind whose type a later level could mistake for its own.
        EXPECT_EQ(Services::battleManager->type, TavGamePlay::BattleTypes::None) << level;
    }
}

TEST_F(Levels, LetTheTeamCircleABossUpToTheWall)
{
    Enter();
    Begin(20501);
    auto& battle = *Services::battleManager;
    // The fight may begin while some are still walking, so each hero is asked whether he has taken
    // his place.
    const auto areReady = [&]
    {
        return IsFighting() && std::ranges::all_of(battle.fighters.players, [](const auto& hero)
                                                   { return hero->IsInBattlePostion(); });
    };
    const auto drag = [this](float x, int finger = 2)
    {
        Engine::Input::MoveTouch(finger, {x, 180});
        Step();
    };
    ASSERT_TRUE(
        StepFor(60, [] { return Services::battleManager->phase.GetState() == BattleStates::Patrolling; }));
    // This finger comes down while the team still walks. It must begin to lead once the fight is
    // there, without being lifted.
    Engine::Input::PressTouch(3, {600, 180});
    drag(610, 3);
    ASSERT_TRUE(StepFor(60, areReady));
    battle.circle.boss->SetActorCanBeAttack(false);
    const auto getYaw = [&battle] { return battle.circle.Centre->GetEuler().y; };
    const float early = getYaw();
    drag(560, 3); // a finger that has waited for the fight
    Step(20);
    // 20 steps are 0.4 seconds, and at 25 degrees a second that gives 10.
    EXPECT_NEAR(std::remainder(getYaw() - early, 360.0f), 10, 1);
    Engine::Input::ReleaseTouch(3, {560, 180});
    Step(2);
    const float start = getYaw();
    Engine::Input::PressTouch(2, {600, 180});
    Step();
    // Up to 20 away from where it came down the finger turns nobody; only the move to 560 does.
    for (int x = 595; x >= 580; x -= 5)
    {
        drag(static_cast<float>(x));
    }
    EXPECT_NEAR(getYaw(), start, 0.01f);
    drag(560);
    Step(60);
    // The 1.2 seconds of 60 steps at 25 degrees each make 30.
    EXPECT_NEAR(std::remainder(getYaw() - start, 360.0f), 30, 1);
    Engine::Input::ReleaseTouch(2, {560, 180});
    Step(2);
    const float released = getYaw();
    Step(20);
    EXPECT_NEAR(getYaw(), released, 0.01f); // it stops with the finger
    battle.TurnTeam(battle.GetTurnSpeed(1));
    // Six seconds of turning bring the team to the wall. More turning the same way must then
    // change nothing.
    Step(300);
    EXPECT_EQ(battle.circle.Wall, TavGamePlay::AroundDirection::Clockwise);
    const float blocked = getYaw();
    Step(20);
    EXPECT_NEAR(getYaw(), blocked, 0.01f);
    for (const auto& hero : battle.fighters.players) // though the finger is still down
    {
        EXPECT_FALSE(hero->GetCircling().isOnTheWay);
        EXPECT_EQ(hero->ActorAnimator()->GetFloat("Speed"), 0); // nobody runs on the spot
    }
    battle.TurnTeam(battle.GetTurnSpeed(-1));
    // The other way is free at once: 40 steps or 0.8 seconds give 20 degrees back.
    Step(40);
    EXPECT_NEAR(std::remainder(getYaw() - blocked, 360.0f), -20, 0.6f);
    // A buff that drives the team on needs no finger.
    battle.StopTeam();
    const auto drive = [&](float speed)
    {
        const float before = getYaw();
        // The entry holds a sum over the team, so the speed for one hero is multiplied by their
        // number.
        battle.circle.TeamBuffs[3] = speed * static_cast<float>(battle.fighters.players.size());
        // The changed entry takes effect with this word, and so does the 0 that ends the drive.
        TavNotification::NotificationCenter::GetInstance().PostNotification(
            TavNotification::Events::REFRESH_TEAM_MOVE_SPEED);
        Step(50);
        return std::remainder(getYaw() - before, 360.0f);
    };
    EXPECT_NEAR(drive(-0.2f), -10, 1);
    EXPECT_NEAR(drive(0), 0, 0.3f);
    // Whoever steps aside from a blow gets as far on one side as on the other.
    battle.TurnTeam(battle.GetTurnSpeed(-1));
    Step(400);
    EXPECT_EQ(battle.circle.Wall, TavGamePlay::AroundDirection::Anticlockwise);
    // Both ways are measured from the yaw at which the fight began, and may differ by 2 degrees at
    // most.
    EXPECT_NEAR(std::remainder(blocked - early, 360.0f), std::remainder(early - getYaw(), 360.0f), 2);
}

/// Where the Kind Flame's thanks burn nobody. With three before the boss one stands farthest from it.
TEST_F(Levels, HaveRoomForTheWholeTeamAtTheirWell)
{
    constexpr int wet = 222040;
    // Five heroes are put in the team before the login, which reads the account.
    ChangeAccount("enterGame.json", {{"user_formation/d1/heros", "[6, 1, 2, 3, 4]"}});
    Enter();
    Begin(10016);
    auto& battle = *Services::battleManager;
    ASSERT_TRUE(StepFor(60, IsFighting));
    Fell(Services::clientBattleManager->GetCurrentSectionEnemies());
    // The boss comes after the first section, so his circle has to exist before anybody can be in
    // place on it.
    ASSERT_TRUE(StepFor(60,
                        [&]
                        {
                            return battle.circle.boss && IsFighting() &&
                                   std::ranges::all_of(battle.fighters.players, [](const auto& hero)
                                                       { return hero->IsInBattlePostion(); });
                        }));
    ASSERT_EQ(battle.fighters.players.size(), 5u);
    // Neither he nor the heroes can be hurt, so the fight lasts and no place falls empty while the
    // team turns.
    battle.circle.boss->SetActorCanBeAttack(false);
    for (const auto& hero : battle.fighters.players)
    {
        hero->SetActorCanBeAttack(false);
    }
    battle.TurnTeam(battle.GetTurnSpeed(1));
    Step(300);
    for (const auto& hero : battle.fighters.players)
    {
        // The buff must be on each of the five when the team stands at the end of its circle, on
        // the outermost too.
        EXPECT_TRUE(hero->GetBuffManager()->FindBuffById(wet)) << hero->Hero->CharacterItem->ItemID;
    }
}

TEST_F(Levels, OfACrusadeKeepWhoIsWounded)
{
    Enter();
    const auto& battle = *Services::clientBattleManager;
    // The health of each enemy in whole percent, so that small differences between two battles
    // don't matter.
    const auto getShares = [&]
    {
        std::vector<int> shares;
        for (const auto& enemy : battle.GetCurrentSectionEnemies())
        {
            shares.push_back(
                static_cast<int>(std::lround(enemy->Hero->GetHP() / enemy->Hero->GetMaxHP() * 100)));
        }
        return shares;
    };
    Begin(20302); // the second of three heroes has fallen before
    ASSERT_TRUE(StepFor(60, IsFighting));
    EXPECT_EQ(getShares(), (std::vector{100, 100}));
    // 40.5 percent are set here, and the next battle has to begin with 40.
    battle.GetCurrentSectionEnemies()[1]->Hero->SetHP(battle.GetCurrentSectionEnemies()[1]->Hero->GetMaxHP() *
                                                      0.405f);
    // Found anew at each call, because the second battle has other actors. The same id then leads
    // to the same skill.
    const auto getSkill = [&]() -> Client::Skill&
    {
        const auto& skills = battle.GetCurrentSectionEnemies()[0]->GetActorSkillManager()->GetSkills();
        const auto isSmall = [](const auto& entry)
        { return entry.second->Item->ReleaseType == Client::SkillReleaseTypes::SmallSkill; };
        return *std::ranges::find_if(skills, isSmall)->second;
    };
    // With its timer off the cool-down stays at exactly 60, which is 6000 in the report.
    getSkill().DisableSkillTimer();
    getSkill().LeftCD = 60;
    const auto& heroes = Services::battleManager->fighters.players;
    for (size_t i = 1; i < heroes.size(); ++i)
    {
        heroes[i]->SetActorToDead(); // in full health
    }
    // The time runs out with two wounded enemies still there, so their state is what the crusade
    // has to keep.
    Services::clientBattleManager->BattleTimeOut();
    ASSERT_TRUE(StepFor(20, [] { return IsShown("BattleDefeatPanel"); }));
    const Json enemies = TakeResult("endAttackMonster")["enemyInfo"];
    EXPECT_EQ(enemies.Size(), 2u);
    EXPECT_EQ(enemies.At(0)["skills"][Engine::ToText(getSkill().ItemID)],
              Json(6000)); // hundredths of a second
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    Begin(20302);
    ASSERT_TRUE(StepFor(60, IsFighting));
    EXPECT_EQ(getShares(), (std::vector{100, 40}));
    Step(25);
    // Half a second has passed in the new battle, so the cool-down may have gone on a little from
    // 60.
    EXPECT_NEAR(getSkill().LeftCD, 60, 1);
    EXPECT_EQ(heroes.size(), 1u); // the others have fallen
}

TEST_F(Levels, KeepTheirTimeAndEndWithIt)
{
    Enter();
    Begin(10002);
    auto& battle = *Services::battleManager;
    ASSERT_TRUE(
        StepFor(60, [&] { return Services::battleManager->phase.GetState() == BattleStates::Patrolling; }));
    const auto measure = [&] // what a second brings
    {
        const float before = battle.GetClock().used;
        Step(50);
        return battle.GetClock().used - before;
    };
    // The clock follows the scale, so a second of 50 steps counts for 1.8.
    battle.GetClock().SetTimeScale(1.8f);
    EXPECT_NEAR(measure(), 1.8f, 0.001f);
    battle.GetClock().Pause();
    EXPECT_EQ(measure(), 0);
    battle.GetClock().Resume();
    // The pause must give back the scale that was set before it, and not 1.
    EXPECT_EQ(Engine::Time::GetScale(), 1.8f);
    battle.GetClock().SetTimeScale(1);
    ASSERT_TRUE(StepFor(20, [&] { return IsFighting(); }));
    // A story takes no time from the fight, though the steps go on.
    battle.phase.Enter(BattleStates::StoryMode);
    EXPECT_EQ(measure(), 0);
    battle.phase.Enter(BattleStates::CheckPointBattle);
    // Half a second before the end is set by hand, and the rest of the way to the defeat is left
    // to the game.
    battle.GetClock().used = battle.GetClock().total - 0.5f;
    EXPECT_TRUE(StepFor(10, [] { return IsShown("BattleDefeatPanel"); }));
    EXPECT_EQ(TakeResult("endMissionBattle")["starLevel"], Json(0));
}

TEST_F(Levels, OfRacesAndOfTheWorldsBossGoByTheServersTime)
{
    Enter();
    auto& battle = *Services::battleManager;
    Begin(21201);
    ASSERT_TRUE(StepFor(60, IsFighting));
    // The heroes could otherwise win before the time has been measured.
    for (const auto& enemy : Services::clientBattleManager->GetCurrentSectionEnemies())
    {
        enemy->SetActorCanBeAttack(false);
    }
    // In other levels a paused clock stands still. Here the five seconds of 250 steps must count
    // all the same.
    battle.GetClock().Pause();
    const float before = battle.GetClock().used;
    Step(250);
    EXPECT_NEAR(battle.GetClock().used - before, 5, 1); // whole seconds
    battle.GetClock().Resume();
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    Begin(21001);
    ASSERT_TRUE(StepFor(60, IsFighting));
    auto& time = *Services::timeManager;
    // The fight against the world's boss ends when the server's day does, whatever its own clock
    // says.
    time.SetServerTimeStamp(time.GetTimeStampWithPointBaseOnToday(0, 1), false); // midnight
    ASSERT_TRUE(StepFor(10, [] { return IsShown("WorldBossBattleEndPanel"); }));
    EXPECT_EQ(TakeResult("endAttckWordBoss")["battleResult"], Json(1));
}

TEST_F(Levels, LoseTheirThievesAndEndWithATask)
{
    Enter();
    Begin(10002);
    auto& battle = *Services::battleManager;
    auto& client = *Services::clientBattleManager;
    ASSERT_TRUE(StepFor(60, IsFighting));
    Step(5);
    Fell(client.GetCurrentSectionEnemies());
    ASSERT_TRUE(StepFor(30, [&] { return client.GetCurrentBattleSection() == 2 && IsFighting(); }));
    std::vector<double> births;
    // Notes when each thief was first seen: the list grows by the present time when there are more
    // of them than before, and never shrinks. With one at second 2 and another at 7 it has those
    // two moments, even after both have fled.
    const auto areGone = [&]
    {
        size_t thieves = 0;
        for (const auto& [id, actor] : battle.fighters.all)
        {
            // The enemies can't be hurt, so no thief is caught and both escape.
            if (actor && actor->Side == Client::BattleSide::Enemy)
            {
                actor->SetActorCanBeAttack(false);
            }
            thieves += dynamic_cast<TavGamePlay::ThiefActor*>(actor.Get()) != nullptr ? 1 : 0;
        }
        births.resize(std::max(births.size(), thieves), Engine::Time::Now());
        return client.GetEscapeThiefCount() == 2;
    };
    EXPECT_EQ(battle.GetStars().GetLevel(true), 6);
    EXPECT_TRUE(StepFor(30, areGone));
    ASSERT_EQ(births.size(), 2u);
    EXPECT_NEAR(births[1] - births[0], 5, 0.1); // in the seconds 2 and 7
    // Of the bits 110 only 010 is left: the escape has cost one goal.
    EXPECT_EQ(battle.GetStars().GetLevel(true), 2);
    // A skill that begins twice while a certain monster strikes.
    const auto& enemy = client.GetCurrentSectionEnemies().at(0);
    const auto task = std::make_shared<Client::MapTaskItem>();
    task->Type = 4;
    task->Count = 2;
    task->Value = {1003, enemy->Hero->InstanceID, 20201, 0, 100};
    client.GetTasks().tasks.emplace_back(9, task);
    client.GetTasks().counts.emplace_back(9, 0);
    const auto skill = battle.fighters.players.at(0)->Hero->InstantiateSkill(1003, 1);
    using States = TavGamePlay::SkillBehaviour::SkillStates;
    // Waits for a cast that is over although its behaviour still runs, which is the moment that
    // must no longer count.
    ASSERT_TRUE(StepFor(20,
                        [&]
                        {
                            const auto& cast = enemy->CurrentSkillBehaviour;
                            return cast && cast->GetState() == States::Finished && cast->GetTimeCounter() > 0;
                        }));
    client.GetTasks().OnStarted(*skill);
    EXPECT_EQ(client.GetTasks().counts.back().second, 0) << "he has struck already";
    // The start of the skill is reported at each asking, but it counts only while the enemy is
    // striking. The second count ends the battle.
    const auto isEnded = [&]
    {
        client.GetTasks().OnStarted(*skill);
        return Services::battleManager->phase.GetState() == BattleStates::None;
    };
    EXPECT_TRUE(StepFor(20, isEnded));
    EXPECT_EQ(client.GetTasks().counts.back().second, 2); // not once more
    EXPECT_TRUE(StepFor(10, [] { return IsShown("BattleDefeatPanel"); }));
    EXPECT_EQ(TakeResult("endMissionBattle")["starLevel"], Json(0));
}

TEST_F(Levels, WithDamagedDataEndTheBattleAndNotTheGame)
{
    // These errors are part of the test; others in the log are still failures.
    ExpectErrors({"Nowhere", "scenes/nowhere", "level 10004 has no", "no id "});
    Enter();
    // Each case spoils one thing in an otherwise playable level, so a failure names what the game
    // could not bear.
    const std::pair<const char*, void (*)(Level&)> cases[] = {
        {"no layout", [](Level& level) { level.BattleEditorId = "Nowhere.prefab"; }},
        {"no scene", [](Level& level) { level.SceneId = "Nowhere"; }},
        {"a monster that is unknown",
         [](Level& level) {
             level.EnemyIds = Level::IntRows{{1, 2000601}, {2}};
         }},
        {"no enemies", [](Level& level) { level.EnemyIds = Level::IntRows(); }},
        {"others who are unknown, and short rows",
         [](Level& level) {
             level.OtherIds = {{1, 5}, {2, 5}, {4}, {}, {9, 9}};
         }},
        {"a task that is unknown", [](Level& level) { level.MapTask = {99}; }},
        {"no sections", [](Level& level) { level.BattleSections = Level::Sections(); }},
        {"no time", [](Level& level) { level.BattleDuration = 0; }}};
    for (const auto& [name, damage] : cases)
    {
        BeginDamaged(damage);
        Step(10);
        // It doesn't matter whether such a level is won, lost or not begun at all, so long as the
        // player gets to a panel or home.
        EXPECT_TRUE(Play({"BattleVictoryPanel", "BattleDefeatPanel", "MainScenePanel"}) || IsAtHome())
            << name;
        if (!IsAtHome())
        {
            Leave();
            ASSERT_TRUE(StepFor(30, IsAtHome)) << name;
        }
    }
}

TEST_F(Levels, AreWonWithoutTheWavesAndStarsThatNobodyKnows)
{
    ExpectErrors({"no id 99", "no id 98"});
    Enter();
    BeginDamaged(
        [](Level& level)
        {
            // The unknown rule stands between two known ones, to see that its neighbours keep
            // their bits.
            level.StarRules = Level::Ints{1, 99, 2};
            level.EnemyIds.back() = {99, 98}; // they would come once the others have fallen
        });
    // The defeat is waited for as well, so that a lost level fails at once in the next line and
    // not after 400 seconds.
    ASSERT_TRUE(Play({"BattleVictoryPanel", "BattleDefeatPanel"}));
    EXPECT_TRUE(IsShown("BattleVictoryPanel"));
    // The first and the third rule are met, and the bit of the unknown one between them stays 0.
    EXPECT_EQ(Services::battleManager->GetStars().GetLevel(false), 0b101);
}

TEST_F(Levels, AreFoughtAndWonOnADayWhoseBonusNobodyKnows)
{
    ExpectErrors({"RaceBuffItem 99"});
    Enter();
    // A bonus that no table has must be reported as an error and otherwise do nothing.
    Client::DataCenterManager::GetInstance().UpdateUserDataByKey("race_mission&&buff", 99);
    Begin(20701);
    ASSERT_TRUE(Play({"UltimateChallengeWinPanel", "UltimateEndBattlePanel"}));
    EXPECT_TRUE(IsShown("UltimateChallengeWinPanel"));
}

TEST_F(Levels, LeftAtAnyMomentLeaveNothingBehind)
{
    Enter();
    size_t before = 0;
    for (int i = 0; i < 8; ++i)
    {
        Begin(10006);
        // The steps before leaving are 20, 117, 214 and so on up to 699, about 14 seconds, so each
        // round breaks off at another moment.
        Step(20 + i * 97 % 1500); // loading, landing, walking, fighting
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome)) << i;
        Step(100);
        const size_t now = Engine::Node::FindComponents<Engine::Component>().size();
        // The second round gives the number to compare with, since the first may load things that
        // rightly stay.
        before = i == 1 ? now : before;
        // From the third round on the number of components must be the same, whatever the level
        // was doing when it was left.
        EXPECT_TRUE(i < 2 || now == before) << i << ": " << now << " components, and not " << before;
    }
}

} // namespace
