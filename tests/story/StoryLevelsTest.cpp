/*
 * Plays whole levels and checks how stories and plots take turns with the fight: when they hold it
 * up, when they run beside it, and what remains after a skip, a defeat, a lost connection or
 * leaving. Each test calls Enter before it begins a level, moves the game on with Step, StepFor or
 * StepUntil, and then reads state shared through Services, the story manager's Instance and nodes
 * found in the scene. Many conditions given to StepFor and StepUntil also act, felling enemies or
 * tapping, so how often they are called matters. Tests that begin several levels wait to be home
 * in between, unless a panel restarts the fight.
 */
#include "client/actors/Actor.h"
#include "client/base/LayersID.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleStars.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/heroes/Hero.h"
#include "client/hud/BattleMainUI.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/story/PlotBehaviour.h"
#include "client/story/PlotManager.h"
#include "client/story/PlotManagerBehaviour.h"
#include "client/story/PlotPartBehaviour.h"
#include "client/story/StoryCharactersPool.h"
#include "client/story/StoryCommandManager.h"
#include "client/story/StoryPanel.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Area.h"
#include "engine/widgets/Sprite.h"
#include "tests/battle/LevelSession.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/support/FaultyListener.h"

#include <algorithm>
#include <cmath>

namespace
{

using Client::Services;
using TavGamePlay::BattleStates;
using Command = Client::StoryCommandType;

class StoriesInLevels : public Testing::LevelSession
{
protected:
    // Null means that he isn't there yet; tests wait for another answer before they use his Hero.
    static TavGamePlay::Actor* FindEnemy(int monsterId)
    {
        return Services::clientBattleManager->GetEnemyByMonsterId(monsterId);
    }
    // Does nothing outside a fight, so conditions may call it on every frame while the team walks
    // or listens. With 0 it spares nobody whose InstanceID isn't 0.
    static void FellAllBut(int monsterId)
    {
        // The loop has an ActorList constructed for it, because felling an actor may change who
        // counts as a current enemy.
        for (const auto& enemy :
             TavGamePlay::ActorList(Services::clientBattleManager->GetCurrentSectionEnemies()))
        {
            // Asked again for each enemy: one death may end the fight, and the rest are then left
            // alone.
            if (IsFighting() && IsLiving(enemy) && enemy->Hero->InstanceID != monsterId)
            {
                enemy->SetActorToDead();
            }
        }
    }
    /// Up to that panel; in how many frames words were told.
    int WinAndListen(const std::string& panel = "BattleVictoryPanel")
    {
        const auto& story = Client::StoryCommandManager::Instance;
        int told = 0;
        const auto fight = [&]
        {
            // Set again at each check, so that it holds even if the level chooses another mode on
            // the way.
            Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Automatic;
            // One for each check during which a story plays, none while there is no manager.
            // Callers compare the sum with 10 and 100, that is, with hardly anything and plenty,
            // not with an exact length.
            told += story && story->IsPlaying ? 1 : 0;
            FellAllBut(0);
            return IsShown(panel);
        };
        EXPECT_TRUE(StepUntil(fight)) << panel;
        return told;
    }
};

TEST_F(StoriesInLevels, AGiantSpeaksAtHalfHisHealthAndTheFightWaits)
{
    ExpectErrors({"a handler's error"});
    constexpr int giant = 1000308;
    Enter();
    Begin(10003);
    // Clears the earlier fights until the giant is among the current enemies. He is spared, so the
    // fight with him stays open.
    const auto isMet = [&]
    {
        FellAllBut(giant);
        return IsFighting() && FindEnemy(giant) != nullptr;
    };
    ASSERT_TRUE(StepFor(120, isMet));
    Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Automatic;
    Step(150);
    // Whatever goes wrong where the interface is hidden and shown again, the fight goes on.
    FaultyListener faulty;
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    const auto names = {TavNotification::Events::HIDE_BATTLE_UI, TavNotification::Events::SHOW_BATTLE_UI};
    for (const auto& name : names)
    {
        bus.AddEventHandler<&FaultyListener::Fail>(name, faulty);
    }
    Client::Hero& hero = *FindEnemy(giant)->Hero;
    // Just below the half that sets him talking: of 1000 points 490 are left.
    hero.SetHP(hero.GetMaxHP() * 0.49f);
    Step(2);
    EXPECT_EQ(Services::battleManager->phase.GetState(), BattleStates::StoryMode);
    // Health and the used time are compared for equality below, since a fight that waits must not
    // move either of them at all.
    const float before = hero.GetHP();
    const float time = Services::battleManager->GetClock().used;
    Step(250);
    EXPECT_EQ(hero.GetHP(), before);
    EXPECT_EQ(Services::battleManager->GetClock().used, time);
    ASSERT_TRUE(StepFor(10, IsFighting));
    // The state alone would not prove that blows fall again; lost health does.
    EXPECT_TRUE(StepFor(10, [&] { return hero.GetHP() < before; }));
    // Two calls in all, which fits one hiding and one showing. The count is taken before the
    // victory, which may hide the interface again.
    EXPECT_EQ(faulty.heard, 2);
    for (const auto& name : names)
    {
        // The bus is shared and the listener is local, so it has to be taken off before the test
        // ends.
        bus.RemoveEventHandler<&FaultyListener::Fail>(name, faulty);
    }
    EXPECT_TRUE(Play({"BattleVictoryPanel"}));
    // An ambush, what was said after it, on the way, and at the end.
    for (const char* part : {"Ambush", "Boots", "Milestones", "Rest"})
    {
        EXPECT_TRUE(HasLogged(Engine::Concat("End ", part, ".."))) << part;
    }
}

/// Whoever talks on the way to a fight: the team hears him where it stands, and walks on from there.
TEST_F(StoriesInLevels, TheTeamStandsStillOnItsWayWhileSomebodySpeaks)
{
    constexpr int giant = 1000308;
    Enter();
    const auto& phase = Services::battleManager->phase;
    const auto isOnTheWay = [&phase] { return phase.GetState() == BattleStates::Patrolling; };
    const auto getPlace = []
    { return Services::battleManager->fighters.players.front()->GetNode().GetPosition().z; };
    // An ASSERT that fails in here leaves only this lambda, not the test. It expects that somebody
    // is about to speak, and returns when the team has reached its fight.
    const auto hearAndWalkOn = [&](float seconds)
    {
        ASSERT_TRUE(StepFor(5, [&phase] { return phase.GetState() == BattleStates::StoryMode; }));
        const float place = getPlace();
        // Seconds become frames at fifty a second: 4 gives 200 steps.
        Step(static_cast<int>(seconds * 50));
        EXPECT_EQ(getPlace(), place);
        EXPECT_EQ(phase.GetState(), BattleStates::StoryMode);
        float last = place;
        const auto isThere = [&]
        {
            // Compared with the frame before, not with the start, so that a jump back is noticed
            // wherever it happens. From 12 a step to 11.95 passes, one to 11.8 doesn't.
            EXPECT_GE(getPlace(), last - 0.1f);
            last = getPlace();
            return IsFighting();
        };
        ASSERT_TRUE(StepFor(40, isThere));
        EXPECT_GT(last, place + 2);
    };
    // Enemies of the earlier fights are felled while those last; the condition holds on the walk
    // that follows, once the giant is the one ahead.
    const auto isOnTheWayToHim = [&]
    {
        FellAllBut(giant);
        return isOnTheWay() && FindEnemy(giant) != nullptr;
    };
    for (const int steps : {0, 100}) // before anybody has set out, too
    {
        Begin(10003);
        ASSERT_TRUE(StepFor(120, isOnTheWayToHim));
        Step(steps);
        Client::Hero& hero = *FindEnemy(giant)->Hero;
        hero.SetHP(hero.GetMaxHP() * 0.49f);
        // Time for his lost health to be noticed, so that the story below comes upon a plot that
        // has begun.
        Step(2);
        Services::clientBattleManager->ExcuteStoryLine(1, {}); // which interrupts him
        // A condition that is never met lets the whole half second pass. The result is false by
        // design and is ignored.
        StepFor(0.5f, [] { return false; });
        hearAndWalkOn(4);
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
    // A friend who joins meanwhile comes along.
    Begin(10002);
    ASSERT_TRUE(StepFor(60, isOnTheWay));
    Step(50);
    Services::clientBattleManager->ExcuteStoryLine(1, {});
    Services::battleManager->InsertAvatarToBattle({2000403}, {});
    hearAndWalkOn(1);
    const auto& team = Services::battleManager->fighters.players;
    // Counted after the walk: the one inserted during the story is a full member of the team.
    ASSERT_EQ(team.size(), 6u);
    // First and last stand near each other, so nobody was left where the story was told.
    EXPECT_LT(Engine::Distance(team.front()->GetNode().GetPosition(), team.back()->GetNode().GetPosition()),
              8);
}

/// In a scene of a script's own, on the way to a fight and in it.
TEST_F(StoriesInLevels, WhomASceneSendsWalksWhileTheOthersStand)
{
    Enter();
    auto& battle = *Services::battleManager;
    const auto& team = battle.fighters.players;
    for (const auto state : {BattleStates::Patrolling, BattleStates::CheckPointBattle})
    {
        Begin(10002);
        ASSERT_TRUE(StepFor(60, [&] { return battle.phase.GetState() == state; }));
        Step(50);
        // A fight under way has to be ended before the story's state is entered by hand; on the
        // walk there is none to end.
        if (state == BattleStates::CheckPointBattle)
        {
            Services::clientBattleManager->TerminateBattleByPlot();
        }
        battle.phase.Enter(BattleStates::StoryMode);
        // A copy, since the position is compared after the walk.
        const Engine::Vector3 place = team.back()->GetNode().GetPosition();
        bool hasArrived = false;
        // The callback keeps a reference to a local flag, so the flag must live until the walk is
        // over; the wait below sees to that.
        team.front()->StartPatrolling(
            0, 0, [&hasArrived] { hasArrived = true; }, 0);
        EXPECT_TRUE(StepFor(20, [&hasArrived] { return hasArrived; }));
        // Equal, not merely near: only the one who was sent may have moved.
        EXPECT_EQ(team.back()->GetNode().GetPosition(), place);
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
}

/// The giant says more, and then there is a part for whoever comes to a place behind him. In the second fight
/// that one waits from the beginning.
TEST_F(StoriesInLevels, NobodyIsHeldWhileAPlotWaitsUntilHeWalksSomewhere)
{
    constexpr int giant = 1000308;
    Enter();
    for (const bool isOnTheWay : {true, false})
    {
        Begin(10003);
        const auto isThere = [&]
        {
            FellAllBut(giant);
            // One comparison serves both rounds: with true it asks for no fight, with false for a
            // fight.
            return FindEnemy(giant) != nullptr && IsFighting() != isOnTheWay;
        };
        ASSERT_TRUE(StepFor(120, isThere));
        Step(20);
        const auto& plots = Engine::Node::FindComponent<Client::PlotManagerBehaviour>()->PlotList;
        // Relies on this level having a plot with the ID 7. One star is for the iterator, the
        // other for the pointer in the list.
        Client::PlotBehaviour& plot =
            **std::ranges::find(plots, "7", [](const auto& one) { return one->ID; });
        // Built from the end of the chain backwards, because each part names the node of its
        // successor. In the first round this node starts inactive and is reached only through the
        // chain; in the second it is active at once.
        Engine::Node& node = Engine::Node::Create("Later", &plot.GetNode(), !isOnTheWay);
        auto& later = node.Add<Client::PlotPartBehaviour>();
        later.TriggerType = Client::PlotTriggerTypes::MoveToTrigger;
        Engine::Node& moreNode = Engine::Node::Create("More", &plot.GetNode(), false);
        auto& more = moreNode.Add<Client::PlotPartBehaviour>();
        more.TriggerType = Client::PlotTriggerTypes::Activated;
        more.PlotEventList.emplace_back().EventType = Client::EventTypes::PlayAudio;
        // Keeps this part busy for a while, so that the test can tell a part that speaks from one
        // that only waits.
        more.PlotEventList.back().EventTime = 2;
        more.NextPlot = node;
        // The order is now the giant's own part, then More, then Later. The parts also go into the
        // plot's list, which is how it knows them.
        plot.PlotPartList.front()->NextPlot = moreNode;
        plot.PlotPartList.emplace_back(more);
        plot.PlotPartList.emplace_back(later);
        Client::Hero& hero = *FindEnemy(giant)->Hero;
        hero.SetHP(hero.GetMaxHP() * 0.49f);
        const auto& phase = Services::battleManager->phase;
        ASSERT_TRUE(StepFor(5, [&phase] { return phase.GetState() == BattleStates::StoryMode; }));
        EXPECT_TRUE(StepFor(30, IsFighting));
        EXPECT_TRUE(moreNode.IsActive());
        // The fight may return only after this part is through, although the plot as a whole isn't
        // finished.
        EXPECT_FALSE(more.IsUnderWay()) << "he is still speaking";
        EXPECT_TRUE(node.IsActive());
        // Stands in for somebody who reaches the place. The part has no events, so a few frames
        // are enough for the plot to count as played.
        later.StartPlot();
        Step(5);
        EXPECT_TRUE(plot.Played);
        EXPECT_TRUE(IsFighting());
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
}

/// Those events of plots that have panels of their own.
TEST_F(StoriesInLevels, TheDarkTakesASecondAndTheTellerWaits)
{
    Enter();
    // The part hangs on a plot node made here, so its events run without any level.
    auto& part = Engine::Node::Create("part", &Engine::Node::Create("plot")).Add<Client::PlotPartBehaviour>();
    // Replaces the list, so each call plays exactly one event, and returns the moment it began,
    // from which the duration is measured.
    const auto play = [&part](const Client::PlotEvent& event)
    {
        part.PlotEventList = {event};
        part.StartPlot();
        return Engine::Time::Now();
    };
    Client::PlotEvent event;
    event.EventType = Client::EventTypes::BlackScreen;
    double start = play(event);
    ASSERT_TRUE(StepFor(10, [&part] { return !part.IsRunning(); }));
    EXPECT_NEAR(Engine::Time::Now() - start, 1, 0.2);

    event.EventType = Client::EventTypes::Narration;
    event.NarrationText = {"A line of fifty letters, for the sake of counting it."};
    event.Narration_IsTypeWriter = true;
    start = play(event);
    // Presses and releases on every check, so the text is tapped at all the while it is being
    // written.
    const auto touch = [&part]
    {
        Engine::Input::PressTouch(0, {10, 10});
        Engine::Input::ReleaseTouch(0, {10, 10});
        return !part.IsRunning();
    };
    ASSERT_TRUE(StepFor(10, touch)); // impatience doesn't help
    // The line has 53 characters, spaces included, and they come at 25 a second: 2.12 seconds,
    // with 1.82 to 2.42 allowed.
    EXPECT_NEAR(Engine::Time::Now() - start, 53 / 25.0, 0.3);
    EXPECT_FALSE(IsShown("DialogUI"));
}

/// A fight that a plot has begun and nobody won: the plot waits no longer, and the next attempt is an
/// ordinary one.
TEST_F(StoriesInLevels, ALostAmbushIsForgotten)
{
    Enter();
    Begin(10003);
    ASSERT_TRUE(StepFor(60, IsFighting));
    EXPECT_TRUE(HasLogged("Start Ambush.."));
    // Loses the fight without waiting for its clock.
    Services::clientBattleManager->BattleTimeOut();
    ASSERT_TRUE(StepFor(20, [] { return IsShown("BattleDefeatPanel"); }));
    // From here on the log speaks of the second attempt only; otherwise the ambush of the first
    // would still be found.
    log.clear();
    Run("require('ui.Battle').Again('BattleDefeatPanel')");
    EXPECT_TRUE(Play({"BattleVictoryPanel"}));
    EXPECT_FALSE(HasLogged("Start Ambush.."));
    EXPECT_FALSE(HasLogged("Start Boots.."));
    // The closing plot is told all the same: only what belonged to the ambush is left out.
    EXPECT_TRUE(HasLogged("End Rest.."));
}

/// What he has won before is not told again, in the same visit and in a later one. Somebody who joins does so
/// without a word.
TEST_F(StoriesInLevels, AKnownStoryIsNotToldAgain)
{
    Enter();
    BeginAgain(10002);
    // A few frames are allowed, since a story may count as playing for a moment before it is
    // passed over.
    EXPECT_LT(WinAndListen(), 10);
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));

    Begin(10002); // he has asked for it
    EXPECT_GT(WinAndListen(), 100);
    // A restart from the panel doesn't carry over the wish to hear the story that came with Begin.
    Run("require('ui.Battle').Again('BattleVictoryPanel')");
    EXPECT_LT(WinAndListen(), 10);
}

/// One that was won is new again on some days of the week.
TEST_F(StoriesInLevels, ATrialThatPaysAgainHasNothingNewToTell)
{
    Enter();
    // Each trial ends with a panel of its own, so the one to wait for goes along with the number.
    for (const auto& [trial, panel] :
         {std::pair(21201, "RaceChallengeBattleEndPanel"), {20701, "UltimateChallengeWinPanel"}})
    {
        // The key of the trial's record, such as trials&&21201.
        const std::string won = Engine::Concat("trials&&", trial);
        BeginAgain(trial);
        EXPECT_GT(WinAndListen(panel), 100) << trial;
        // The record must have arrived before the level is left and the records are emptied, or it
        // could come in afterwards and undo that.
        ASSERT_TRUE(StepFor(10, [&] { return !Read(won).IsNull(); })) << trial;
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
        // With no records left the trial counts as not yet won. That it stays silent below shows
        // that a told story is remembered apart from them.
        Client::DataCenterManager::GetInstance().UpdateUserDataByKey("trials", Engine::Json::Object());
        BeginAgain(trial);
        EXPECT_LT(WinAndListen(panel), 10) << trial;
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
}

TEST_F(StoriesInLevels, ASceneOfPlotsIsReadWithReturnAndLeadsHome)
{
    Enter();
    const auto isTelling = [] { return IsShown("DialogUI"); };
    Begin(30001);
    ASSERT_TRUE(StepFor(30, isTelling));
    EXPECT_TRUE(IsShown("PlotScenePanel"));
    Press("PlotScenePanel", "Skip"); // in the middle of a line
    ASSERT_TRUE(StepFor(30, IsAtHome));
    EXPECT_FALSE(isTelling());
    EXPECT_FALSE(IsShown("PlotScenePanel"));

    Begin(30001);
    ASSERT_TRUE(StepFor(30, isTelling));
    int frame = 0;
    bool hasMetLantern = false;
    float lean = 0;
    // One call is one frame of a patient reader. In each round of 40 frames he presses at 40 and
    // lets go at 42, then at 80 and 82. True means that the scene has led home.
    const auto read = [&]
    {
        const Engine::Node* const daughter = Services::plotManager->FindAvatar(1);
        // Keeps the largest tilt seen in the whole scene; frames without her count as upright.
        lean = std::max(lean, daughter != nullptr ? std::abs(daughter->GetForward().y) : 0);
        // Only a touch puts out the lantern.
        const Engine::Node* const lantern =
            Engine::Node::Find("LanternHint") != nullptr ? Engine::Node::Find("LanternTouch") : nullptr;
        // A place on the screen can be worked out only with both lantern and camera. Without them
        // the reader falls back on the Return key.
        const auto& camera = Services::mainCameraComponent;
        const bool isTouched = lantern != nullptr && camera;
        const Engine::Vector3 place =
            isTouched ? camera->WorldToScreen(lantern->GetPosition()) : Engine::Vector3(10);
        hasMetLantern = hasMetLantern || isTouched;
        if (++frame % 40 == 0)
        {
            isTouched ? Engine::Input::PressTouch(0, {place.x, place.y})
                      : Engine::Input::PressKey(Engine::KeyCode::Return);
        }
        else if (frame % 40 == 2)
        {
            // Lets go of both, whichever was pressed, because the lantern may have appeared or
            // vanished in the two frames between.
            Engine::Input::ReleaseTouch(0, {place.x, place.y});
            Engine::Input::ReleaseKey(Engine::KeyCode::Return);
        }
        return IsAtHome();
    };
    bool isAsked = false; // to run for the well
    const auto readUntilThere = [&]
    {
        // The order matters. Once asked, read isn't called any more and nothing is pressed. Frame
        // 10 of a round lies well after the release at 2, so no key is still down when the reading
        // stops. Coming home also ends the wait, and the check for the mill then tells.
        isAsked = isAsked || read() || (frame % 40 == 10 && Engine::Node::Find("player_goal") != nullptr);
        return isAsked;
    };
    ASSERT_TRUE(StepFor(120, readUntilThere));
    // Fifteen seconds in which the player does nothing, to see what burns without him.
    StepFor(15, [] { return false; });
    ASSERT_NE(Engine::Node::Find("Mill"), nullptr);
    const auto* const flames = Engine::Node::Find("Mill")->GetInChildren<Engine::ParticleSystem>();
    EXPECT_TRUE(flames != nullptr && flames->IsLive()) << "the mill burns while the player looks on";
    EXPECT_TRUE(StepFor(120, read));
    EXPECT_TRUE(hasMetLantern); // nothing was skipped
    EXPECT_LT(lean, 0.01f);     // though a candle hangs above her
    EXPECT_EQ(Services::battleManager->type, TavGamePlay::BattleTypes::None);
}

TEST_F(StoriesInLevels, SomebodyJoinsAndSomebodyLeaves)
{
    constexpr int thief = 1000206;
    Enter();
    Begin(10002);
    // The thief is spared in both fights, so he can be gone later only because the story took him
    // away.
    const auto isSecondFight = [&]
    {
        FellAllBut(thief);
        return Services::clientBattleManager->GetCurrentBattleSection() == 2 && IsFighting();
    };
    ASSERT_TRUE(StepFor(120, isSecondFight));
    EXPECT_EQ(Services::battleManager->fighters.players.size(), 6u);
    // He leaves some time after the fight has begun, hence the wait.
    EXPECT_TRUE(StepFor(5, [] { return Services::battleManager->fighters.FindMonsters(thief).empty(); }));
    // Looks at the lowest bit alone: a level of 6 would pass, 7 would not.
    EXPECT_EQ(Services::battleManager->GetStars().GetLevel(true) & 1, 0);
    EXPECT_TRUE(Play({"BattleVictoryPanel"})); // nobody waits for him
}

/// Whoever waits always sees something to tap, and no line goes before he has.
TEST_F(StoriesInLevels, EveryLineIsThereUntilItIsTappedAway)
{
    Enter();
    Begin(10002);
    ASSERT_TRUE(StepFor(60, IsFighting));
    const auto& story = Client::StoryCommandManager::Instance;
    std::set<std::string> speakers;
    // Looks at whoever stands on either side. The set keeps each name once, however many lines he
    // has.
    const auto lookAtSpeakers = [&speakers]
    {
        const auto& pool = *Engine::Node::FindComponent<Client::StoryCharactersPool>();
        for (const auto& anchor : {pool.Left, pool.Right})
        {
            for (size_t i = 0; i < anchor->GetChildCount(); ++i)
            {
                const Engine::Node& speaker = *anchor->GetChild(i);
                speakers.insert(speaker.GetName());
                EXPECT_EQ(speaker.GetLayer(), static_cast<int>(Client::LayersID::OSD)) << speaker.GetName();
            }
        }
    };
    constexpr std::pair<int, int> stories[] = {{1, 5}, {2, 5}, {3, 5},
                                               {4, 2}, {6, 4}, {7, 9}}; // with their taps
    for (const auto& [id, expected] : stories)
    {
        Services::clientBattleManager->ExcuteStoryLine(id, {});
        ASSERT_TRUE(StepFor(5, [&] { return story->IsPlaying; })) << id;
        const auto* const panel = Engine::Node::FindComponent<Client::StoryPanel>();
        ASSERT_NE(panel, nullptr);
        int taps = 0;
        // Five seconds before every look let a line come up fully. The limit of 10 lies above the
        // largest number expected, 9, so a story that never ends shows as a wrong count instead of
        // hanging. Story 4 is tapped twice and is over at the third look.
        for (Step(250); story->IsPlaying && taps < 10; Step(250))
        {
            EXPECT_TRUE(panel->Panel1->IsActive() || panel->Panel2->IsActive() ||
                        panel->NextButton->IsActive())
                << "story " << id << " after " << taps << " taps";
            lookAtSpeakers();
            story->ClickScreen(story->GetNode());
            ++taps;
        }
        EXPECT_EQ(taps, expected) << "story " << id;
    }
    EXPECT_GE(speakers.size(), 3u);
}

TEST_F(StoriesInLevels, WhatIsSaidAsideTakesNoTapFromTheFight)
{
    constexpr int told = 1;
    constexpr int aside = 5;
    Enter();
    Begin(10002);
    ASSERT_TRUE(StepFor(60, &IsFighting));
    const auto& story = Client::StoryCommandManager::Instance;
    // Each is begun and skipped once, so that neither has to be fetched later. The told one comes
    // last, which leaves the panel as such a story uses it; the one aside must then change that by
    // itself.
    for (const int id : {aside, told})
    {
        Services::clientBattleManager->ExcuteStoryLine(id, {});
        ASSERT_TRUE(StepUntil([&] { return story->IsPlaying; }));
        Step();
        story->StorySkip(story->GetNode());
    }
    Services::clientBattleManager->ExcuteStoryLine(aside, {}); // it is at hand now, and begins at once
    ASSERT_TRUE(story->IsPlaying);
    // An active mask would catch the taps that are meant for the fight.
    EXPECT_FALSE(Engine::Node::FindComponent<Client::StoryPanel>()->Mask->GetNode().IsActive());
}

TEST_F(StoriesInLevels, WhoLeavesInTheMiddleOfAStoryHearsItAnew)
{
    Enter();
    const auto& story = Client::StoryCommandManager::Instance;
    // The second visit proves that a story broken off is not taken for a known one.
    for (int visit = 0; visit < 2; ++visit)
    {
        Begin(10001);
        ASSERT_TRUE(StepUntil([&] { return story->IsPlaying; }));
        Step(30);
        Leave();
        ASSERT_TRUE(StepUntil([] { return IsAtHome(); }));
        EXPECT_FALSE(story->IsPlaying);
        // Leaving may remove the panel or merely hide it; both will do.
        const auto* const panel = Engine::Node::FindComponent<Client::StoryPanel>();
        EXPECT_TRUE(panel == nullptr || !panel->GetNode().IsActive());
    }
    // Shown and put away with no story playing: the panel must close even then.
    story->ShowStoryDialog(); // a script may
    story->DestoryStory();
    EXPECT_FALSE(story->_scenePanel->IsActive());
}

/// Where heroes fight by themselves lines go on by themselves, but not behind a question.
TEST_F(StoriesInLevels, WaitForWhoeverIsAskedSomething)
{
    Enter();
    Begin(10002);
    const auto& story = Client::StoryCommandManager::Instance;
    ASSERT_TRUE(StepUntil([&] { return story->IsPlaying; }));
    Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Automatic;
    // The pointer to the member serves as the predicate, so this counts the commands already
    // carried out.
    const auto countRead = [&story]
    { return std::ranges::count_if(story->CommandList, &Client::StoryCommand::IsExcuted); };
    // Checked on every frame, so the question comes right after the first line, while others are
    // still to follow.
    ASSERT_TRUE(StepUntil([&] { return countRead() == 1; }));
    Client::UIManager::Ask({.text = "?"});
    // Thirty seconds at fifty frames each, ample for a line to go on by itself if the question
    // didn't stop it.
    Step(1500);
    EXPECT_EQ(countRead(), 1);
    Client::UIManager::WithdrawQuestions();
    EXPECT_TRUE(StepUntil([&] { return !story->IsPlaying; }));
}

/// What the player presses there isn't meant for them.
TEST_F(StoriesInLevels, WaitBehindALostConnection)
{
    // Long enough for the line to stand there complete, so that a key which got through would move
    // the story on.
    constexpr int untilRead = 500; // frames
    constexpr const char* question = "ReConnectNetWorkPanel";
    // Answers the question once by key and once by touch, since either might also reach the story
    // behind it.
    const auto loseAndReturn = [this](bool isByKey)
    {
        server.GetConnector().Cut();
        ASSERT_TRUE(StepUntil([] { return IsShown(question); }));
        Step(50); // it is deaf at first
        if (isByKey)
        {
            Engine::Input::PressKey(Engine::KeyCode::Return);
            Engine::Input::ReleaseKey(Engine::KeyCode::Return);
        }
        else
        {
            TapWord("Try again");
        }
        ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
        // A press that was passed on would show its effect in these frames.
        Step(10);
    };
    Enter();
    Begin(10002);
    const auto& story = Client::StoryCommandManager::Instance;
    ASSERT_TRUE(StepUntil([&] { return story->IsPlaying; }));
    Step(untilRead);
    const auto countRead = [&story]
    { return std::ranges::count_if(story->CommandList, &Client::StoryCommand::IsExcuted); };
    const auto read = countRead();
    loseAndReturn(true);
    loseAndReturn(false);
    EXPECT_EQ(countRead(), read);
    Leave();
    ASSERT_TRUE(StepFor(60, IsAtHome));

    Begin(30001); // one of plots
    ASSERT_TRUE(StepFor(30, [] { return IsShown("DialogUI"); }));
    Step(untilRead);
    // The words on the panel, or none if it is gone; a closed panel therefore counts as a changed
    // line.
    const auto getLine = []
    {
        const auto* const teller = Client::UIManager::GetUI(Client::PanelName::DialogUI);
        return teller != nullptr ? Testing::GetWords(teller->GetNode()) : "";
    };
    const std::string line = getLine();
    loseAndReturn(true);
    loseAndReturn(false);
    EXPECT_EQ(getLine(), line);
    // The counter-check: the same key does move the lines on once no question is in front, so the
    // silence above was due to the question.
    for (int i = 0; i < 2; ++i)
    {
        Engine::Input::PressKey(Engine::KeyCode::Return);
        Engine::Input::ReleaseKey(Engine::KeyCode::Return);
        Step(10);
        EXPECT_NE(getLine(), line);
        EXPECT_TRUE(IsShown("PlotScenePanel")) << "that has ended it";
    }
}

/// Also where a portrait asks for it.
TEST_F(StoriesInLevels, GoOnWithATapAnywhere)
{
    Enter();
    Begin(10002);
    const auto& story = Client::StoryCommandManager::Instance;
    // Taps the story on, but stops as soon as the button is there, so that the tap below is the
    // first to answer it.
    const auto isAsked = [&]
    {
        FellAllBut(0);
        const auto* const panel = Engine::Node::FindComponent<Client::StoryPanel>();
        const bool isThere = panel != nullptr && panel->NextButton->IsActive();
        if (story->IsPlaying && !isThere)
        {
            story->ClickScreen(story->GetNode());
        }
        return isThere;
    };
    ASSERT_TRUE(StepUntil(isAsked));
    Step(100); // what is tapped at once was meant for the fight
    // A corner of the screen, not the button itself.
    Engine::Input::PressTouch(0, {10, 10});
    Engine::Input::ReleaseTouch(0, {10, 10});
    EXPECT_TRUE(StepUntil([&] { return !story->IsPlaying; }));
}

TEST_F(StoriesInLevels, GoOnByThemselvesBeforeAFightThatDoesSo)
{
    Enter();
    // Has to be set before the level begins. Nothing is tapped or felled after that, so the story
    // must reach the fight unaided.
    Services::battleManager->GetSettings().isAutomaticKept = true;
    Begin(10007);
    const auto& story = Client::StoryCommandManager::Instance;
    ASSERT_TRUE(StepUntil([&] { return story->IsPlaying; }));
    EXPECT_TRUE(StepUntil(IsFighting));
}

/// Whoever skips a story in its middle gets the rest of it, and nothing twice.
TEST_F(StoriesInLevels, AFriendJoinsOnceHoweverItIsTold)
{
    Enter();
    Begin(10002);
    ASSERT_TRUE(StepFor(60, IsFighting));
    const auto& story = Client::StoryCommandManager::Instance;
    const auto& allies = Services::battleManager->fighters.players;
    const size_t before = allies.size();
    int ends = 0;
    Services::clientBattleManager->ExcuteStoryLine(3, [&ends] { ++ends; });
    Step(5);
    // Begun while story 3 is still playing. The end of that one must be reported all the same,
    // which the counter shows below.
    story->StoryBegin(4, {}); // one at a time; nobody else's end is forgotten
    // At most 2000 frames. The loop stops as soon as the friend has joined, which leaves the story
    // in its middle, where skipping might bring him a second time.
    for (int i = 0; i < 400 && allies.size() == before; ++i)
    {
        Step(5);
        story->ClickScreen(story->GetNode());
    }
    ASSERT_EQ(allies.size(), before + 1);
    // Without this the skip would have nothing left to skip and would prove nothing.
    ASSERT_TRUE(story->IsPlaying);
    story->StorySkip(story->GetNode());
    Step(50);
    EXPECT_EQ(allies.size(), before + 1);
    EXPECT_EQ(ends, 1);
    // The interface is fully visible again after the skip.
    EXPECT_EQ(Client::BattleMainUI::current->Get<Engine::Area>()->GetAlpha(), 1);
}

TEST_F(StoriesInLevels, StepsMoveTheBattleOn)
{
    ExpectErrors({"speaker 77777"});
    Enter();
    Begin(10005);
    ASSERT_TRUE(StepFor(60, IsFighting));
    auto& battle = *Services::clientBattleManager;
    battle.ExcuteStoryLine(5, {}); // one that is told aside
    ASSERT_TRUE(StepFor(5, [] { return Client::StoryCommandManager::Instance->IsPlaying; }));
    EXPECT_TRUE(IsFighting());
    auto* const panel = Engine::Node::FindComponent<Client::StoryPanel>();
    ASSERT_NE(panel, nullptr);
    // Hands a single command straight to the panel, without a story's list around it. The default
    // -1 is for steps that have no speaker.
    const auto run = [panel](Command type, int id = -1)
    {
        Client::StoryCommand command;
        command.Type = type;
        command.ID = id;
        command.Content = "story_ford_1";
        panel->OnStoryExecute(command);
    };
    for (const int nobody : {-1, 77777}) // without a portrait, and with one that nobody has
    {
        run(Command::Dialog, nobody);
        EXPECT_TRUE(panel->IsTyping());
    }
    // A portrait that is lost comes back, and once.
    const auto* const speakers = Engine::Node::FindComponent<Client::StoryCharactersPool>();
    // Both sides together, since the test doesn't depend on where he is placed.
    const auto count = [&] { return speakers->Left->GetChildCount() + speakers->Right->GetChildCount(); };
    const size_t present = count();
    // The first round brings the portrait and destroys it, the second must bring it back, the
    // third must not add another.
    for (const bool isLost : {true, false, false})
    {
        run(Command::Dialog, 7);
        ASSERT_TRUE(StepFor(5, [&] { return count() == present + 1; }));
        Step(20);
        EXPECT_EQ(count(), present + 1);
        if (isLost)
        {
            // He came last, so he is the last child of the left side if anybody stands there,
            // otherwise of the right.
            const Engine::Node& anchor =
                speakers->Left->GetChildCount() > 0 ? *speakers->Left : *speakers->Right;
            anchor.GetChild(anchor.GetChildCount() - 1)->Destroy();
            // The loss has to take effect before the next count, or the old portrait would pass
            // for the new one.
            Step();
        }
    }
    run(Command::FlashToNextBattle);
    run(Command::StartNextBattleSection);
    EXPECT_TRUE(StepFor(10, [&battle] { return battle.GetCurrentBattleSection() == 2; }));
    EXPECT_TRUE(StepFor(30, IsFighting));
    // In the middle of a fight this step must change nothing.
    run(Command::StartCheckPointBattle);
    EXPECT_TRUE(IsFighting());
    run(Command::StartNextBattleSection); // after the last: it ends the story too
    EXPECT_TRUE(StepFor(20, [] { return !Client::StoryCommandManager::Instance->IsPlaying; }));
    // Which side wins is left open; it matters only that the battle comes to its end.
    EXPECT_TRUE(StepFor(20, [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); }));
}

} // namespace
