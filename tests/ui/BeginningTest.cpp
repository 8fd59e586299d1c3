/*
 * Plays a new account's first hours against a server that the test holds in its hand. Every test
 * calls Start and then LogIn, and from there drives the client by key presses, touches, button
 * handlers or Lua calls, stepping frames until a condition holds. Results are read from three
 * places: the panels that UIManager has opened, the client's own data, and what the server has
 * kept or received. Waits whose outcome later lines depend on are ASSERTs, since a panel that
 * never opened can't be looked into.
 */
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/story/StoryCommandManager.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/input/Input.h"
#include "engine/input/KeyCode.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "tests/net/GameSession.h"

#include <gmock/gmock.h>

namespace BeginningTest
{

using namespace Client;
using namespace Engine;

/// Somebody whom the server has never seen.
class Beginning : public Testing::GameSession
{
protected:
    // Static, so that lambdas without a capture can ask it from within StepUntil.
    static bool IsInGuide() { return CoreBindLua::GetInstance().IsInGuide(); }
};

TEST_F(Beginning, TheFirstFightTeachesOneSkillAndLeavesTheWayOut)
{
    Start();
    LogIn("Nora");
    ASSERT_TRUE(StepUntilShown("GuidePanel"));
    EXPECT_EQ(Services::clientBattleManager->CurrentLevelId, 10001);
    // The back key must do nothing while the guide is up. The same call after the guide has gone
    // opens the battle's settings.
    UIManager::ClosePanelByDevice();
    EXPECT_TRUE(IsShown("GuidePanel"));
    ASSERT_TRUE(StepUntil([] { return !IsInGuide(); })); // without a tap, too
    EXPECT_FALSE(IsShown("GuidePanel"));
    UIManager::ClosePanelByDevice();
    EXPECT_TRUE(StepUntil([] { return IsShown("BattleSettingPanel"); }));
}

/// Where nothing is selected, Return would choose the button that skips the story.
TEST_F(Beginning, AStoryIsReadWithKeysToItsEnd)
{
    Start();
    LogIn("Nora");
    const auto& story = *StoryCommandManager::Instance;
    const auto countRead = [&story]
    { return std::ranges::count_if(story.CommandList, &StoryCommand::IsExcuted); };
    ASSERT_TRUE(StepUntil([&] { return story.IsPlaying && countRead() == 1; }));
    for (int line = 2; line <= 5; ++line)
    {
        const KeyCode key = line % 2 == 0 ? KeyCode::Return : KeyCode::Space;
        // The condition does the pressing itself, so the key is struck anew at each check until
        // the count has reached the line.
        const auto press = [&, key]
        {
            Input::PressKey(key);
            Input::ReleaseKey(key);
            // A story that was skipped ends the wait at once, and the check after it then fails
            // instead of the wait running out.
            return countRead() >= line || !story.IsPlaying;
        };
        ASSERT_TRUE(StepUntil(press));
        ASSERT_TRUE(story.IsPlaying);
    }
}

TEST_F(Beginning, WhoeverIsRaisedIsStrongerAndStaysSo)
{
    Start();
    LogIn();
    const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(6);
    const int level = hero->Level;
    // Both numbers are copied before the taps, because the same hero object is read again
    // afterwards.
    const int strength = hero->GetBattlePoint();
    UIManager::ShowUIPanel("HeroInfoPanelNew", true, {ToValue(6)});
    ASSERT_TRUE(StepUntil([] { return IsShown("HeroInfoPanelNew"); }));
    const Node& panel = *UIManager::state.InstantiatedPanelDic["HeroInfoPanelNew"];
    const auto tap = [&panel] { EventListener::Get(*panel.FindChild("Pane/Way0/Go")).OnClick(); };
    tap();
    // No step lies between the taps, so the second arrives before the first can have its effect.
    // Together they may raise the hero by one level only and use one of the three items 201.
    tap(); // a double click
    ASSERT_TRUE(StepUntil([&] { return hero->GetBattlePoint() > strength; }));
    EXPECT_EQ(hero->Level, level + 1);
    const auto getKept = [this] { return server.GetGame("Ariane")["user_hero"].At(5)["battlePoint"]; };
    // The server's own copy is compared, and waited for: strength that only the client has
    // reckoned would not survive the next login.
    EXPECT_TRUE(StepUntil([&] { return getKept() == Json(hero->GetBattlePoint()); }));
    EXPECT_EQ(InstanceDataManager::GetInstance().GetInventoryCount(201), 2); // of three

    // He has passed the one before him, but whoever looks through them all still comes to the next.
    EXPECT_GT(hero->GetBattlePoint(),
              InstanceDataManager::GetInstance().GetHeroByInstanceID(4)->GetBattlePoint());
    EventListener::Get(*panel.FindChild("After")).OnClick();
    EXPECT_EQ(panel.FindChild("Pane/Name")->Get<Label>()->GetText(), "Ismar");
}

TEST_F(Beginning, WhatAStepLacksLeadsToWhereItIsFound)
{
    Start();
    LogIn();
    UIManager::ShowUIPanel("HeroInfoPanelNew", true, {ToValue(1)});
    ASSERT_TRUE(StepUntil([] { return IsShown("HeroInfoPanelNew"); }));
    const Node& panel = *UIManager::state.InstantiatedPanelDic["HeroInfoPanelNew"];
    for (const char* part : {"Frame", "Go"}) // the picture as well as the button
    {
        EventListener::Get(*panel.FindChild("Pane/Way1")->FindChild(part)).OnClick();
        ASSERT_TRUE(StepUntil([] { return IsShown("ItemGetWayPanel"); })) << part;
        const Node& ways = *UIManager::state.InstantiatedPanelDic["ItemGetWayPanel"];
        EXPECT_EQ(ways.FindChild("Name")->Get<Label>()->GetText(), "Shard of Odrun");
        // Left open, the panel of the first round would satisfy the wait of the second, whatever
        // the tap on Go did.
        UIManager::CloseAllTipPanels();
    }
}

TEST_F(Beginning, WhatAnArtifactDoesIsSaidWhenItShinesAndOnceInAFight)
{
    Start();
    LogIn();
    // Gives an empty text while the panel isn't shown, so it can be polled before the panel stands
    // in the dictionary.
    const auto read = [](const char* panel, const char* part)
    {
        return IsShown(panel)
                   ? UIManager::state.InstantiatedPanelDic[panel]->FindChild(part)->Get<Label>()->GetText()
                   : "";
    };
    // An unfinished Lua call. With "Claim" before it and Concat(20301, "))") after it, it becomes
    // Claim(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(20301)).
    const std::string level = "(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(";
    // Without any artifact at the start, the first reply is a gain and the second an improvement,
    // which have different words.
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('user_artifact', {})");
    const std::pair<int, const char*> wins[]{
        {20301, "The Lantern of Morning is lit. All heroes are stronger, and in fights you can use it."},
        {20302, "The Lantern of Morning shines brighter: all heroes are stronger."}};
    for (int stars = 1; const auto& [crusade, words] : wins)
    {
        Json reply =
            Json::Parse(R"({"code": 200, "data": {"items": [], "heros": []}, "new_data": {"user_artifact":
            {"1": {"artifactId": 1, "level": [1, 1], "evolution": 0}}}})")
                .value();
        // The replies differ in this alone: star 1 for level 20301, star 2 for 20302.
        reply["new_data"]["user_artifact"]["1"].Set("star", stars++);
        server.SetReply("connector.missionHandler.endTrial", reply);
        Run("require('ui.Trials').Claim" + level + Concat(crusade, "))")); // he didn't wait for the answer
        EXPECT_TRUE(StepUntil([&, words = words] { return read("TextTipsPanel", "Tip/Label") == words; }))
            << words;
    }

    const auto isExplained = [&]
    {
        // A reference to the manager's pointer, not a copy, so it follows the actor that the new
        // fight creates; until then it may be null.
        const auto& soul = Services::clientBattleManager->TeamSoulActor;
        Run("require('ui.Battle').Start" + level + "10003))");
        // The loading screen has to come first. In the second fight, the BattleMainUI of the one
        // before could otherwise be taken for the new one.
        EXPECT_TRUE(StepUntil([] { return IsShown("LoadingScenePanel"); }));
        EXPECT_TRUE(StepUntilShown("BattleMainUI"));
        EXPECT_TRUE(StepUntil([&] { return soul && soul->Hero->Skills.front().second->IsReady; }));
        Step(2);
        return IsShown("GuidePanel");
    };
    // Empties the list, so that the search below finds only what the fight itself has sent.
    server.TakeRequests();
    EXPECT_TRUE(isExplained());
    const auto isNotice = [](const auto& one)
    { return one.route.ends_with(".saveClientData") && !one.hasAnswer; };
    EXPECT_TRUE(StepUntil([&] { return std::ranges::any_of(server.TakeRequests(), isNotice); }))
        << "no tap waits until it is saved";
    EXPECT_THAT(read("GuidePanel", "Says/Text"),
                testing::StartsWith("Tap here: the Lantern of Morning is ready.\nHits all enemies"));
    // While he aims, the words would lie over whom he aims at.
    ChooseTarget();
    Step(2);
    EXPECT_FALSE(IsShown("GuidePanel"));
    // Aiming ends without a target, so the skill is still unused and the words have to come back.
    Run("TavDaemon.Daemon.BattleManager:EndChooseSkillTarget(nil)");
    Step(2);
    EXPECT_TRUE(IsShown("GuidePanel"));
    const Node& mark = *UIManager::state.InstantiatedPanelDic["GuidePanel"]->FindChild("Mark");
    const Engine::Vector2 button = Engine::InterfaceCamera::ToScreen(mark, {0, 0});
    // A real touch at the mark's place on the screen, not a call of a handler: it has to reach the
    // button beneath the guide. The step before the release lets a frame see the finger down.
    Input::PressTouch(0, button);
    Step();
    Input::ReleaseTouch(0, button);
    Step(2);
    EXPECT_FALSE(IsShown("GuidePanel")) << "he has tapped there";
    EXPECT_FALSE(isExplained());
}

} // namespace BeginningTest
