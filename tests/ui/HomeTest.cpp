/*
 * Plays the game through the screens over the village, from the login to panels, purchases, fights
 * and back. HomeScreen builds on GameSession: ComeHome starts the game and logs in, Open and
 * Follow bring up panels through UIManager, and Click calls the listener of a button. Panels,
 * scenes and answers of the server come some frames later, so the tests wait with StepUntil before
 * they look. State that has no button is set by Lua through Run, and results of Lua come back
 * through the user data. End closes a session, and a second ComeHome shows what was kept.
 */
#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/publisher/standin/PluginStandIn.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/ui/home/MainSceneUI.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "client/ui/widgets/RightLayout.h"
#include "client/ui/widgets/SpinHero.h"
#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/input/KeyCode.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Toggle.h"
#include "tests/net/GameSession.h"

namespace HomeTest
{

using namespace Client;
using namespace Engine;

/// What the player sees over the village, and where its red dots lead.
class HomeScreen : public Testing::GameSession
{
protected:
    // An ASSERT in a helper leaves only the helper. If the village doesn't appear, the test that
    // called it goes on and fails at its next look.
    void ComeHome()
    {
        Start();
        LogIn();
        ASSERT_TRUE(StepUntil([] { return IsHome(); }));
    }
    // The panel may be there while the loading screen still covers it, so both are asked.
    static bool IsHome() { return Node::Find("MainScenePanel") != nullptr && !IsShown("LoadingScenePanel"); }
    // Looks the panel up anew with each call, because a change of scene or a new session makes
    // another one. It must exist, and so must the part: neither is checked for null.
    static Node& Home(const char* part) { return *Node::Find("MainScenePanel")->FindChild(part); }
    static bool IsGreeted() { return Home("Greeting").IsActive(); }
    // Waits until the panel is shown and hands out the instance that UIManager keeps by name. That
    // instance stays when the panel is closed, so the reference can be used again after the next
    // opening.
    const Node& Open(const char* panel, const Value::List& parameters = {})
    {
        UIManager::ShowUIPanel(panel, true, parameters);
        EXPECT_TRUE(StepUntil([panel] { return IsShown(panel); }));
        return *UIManager::state.InstantiatedPanelDic[panel];
    }
    static Toggle& Switch(const char* name)
    {
        return *UIManager::state.InstantiatedPanelDic["BattleSettingPanel"]->FindChild(name)->Get<Toggle>();
    }
    // Calls the listener directly, without a touch. So it works for buttons that are covered, and
    // says nothing about whether a finger could reach them.
    static void Click(const Node& panel, const char* path)
    {
        EventListener::Get(*panel.FindChild(path)).OnClick();
    }
    /// From a hero's screen, by where that item is found.
    const Node& Follow(int item, const std::string& way, const char* panel)
    {
        UIManager::ShowTipPanel("ItemGetWayPanel", {ToValue(item)});
        EXPECT_TRUE(StepUntil([] { return IsShown("ItemGetWayPanel"); }));
        for (Node* row :
             UIManager::state.InstantiatedPanelDic["ItemGetWayPanel"]->FindChild("Ways")->GetChildren())
        {
            // Inactive rows are passed over, as their labels don't belong to the list now shown.
            // If no row fits, nothing is clicked, and the wait below fails with the name of the
            // way.
            if (row->IsActive() && row->FindChild("Name")->Get<Label>()->GetText() == way)
            {
                EventListener::Get(*row).OnClick();
                break;
            }
        }
        EXPECT_TRUE(StepUntil([panel] { return IsShown(panel); })) << way;
        return *UIManager::state.InstantiatedPanelDic[panel];
    }
};

TEST_F(HomeScreen, GreetsWhoComesBackOnAnotherDayAndOnce)
{
    constexpr double day = 86400;
    ComeHome();
    EXPECT_FALSE(IsGreeted()) << "he has just begun";
    End();
    // The clock moves on by 86400 seconds between two sessions, so the second login falls on
    // another day.
    Clock::Advance(day);
    ComeHome();
    EXPECT_TRUE(IsGreeted());
    Step(20);
    Input::PressKey(KeyCode::Return);
    Step();
    Input::ReleaseKey(KeyCode::Return);
    Step();
    EXPECT_FALSE(IsGreeted());
    // Once the greeting is closed the selection lies on the main button, so that the keys have
    // somewhere to go on from.
    EXPECT_EQ(InterfaceCamera::GetSelected(), &Home("Adventure"));
    // Coming back from a panel is no new arrival, and neither is a second login on the same day
    // below.
    Open("HeroDisplayPanel");
    UIManager::ClosePanelByDevice();
    EXPECT_TRUE(StepUntil([] { return IsHome(); }));
    EXPECT_FALSE(IsGreeted());
    End();
    ComeHome();
    EXPECT_FALSE(IsGreeted());
}

TEST_F(HomeScreen, KeysGoOnWhereAWindowWasOpened)
{
    Start();
    LogIn("Ariane"); // several levels are open to her
    ASSERT_TRUE(StepUntil([] { return IsHome(); }));
    const auto press = [this]
    {
        // The 20 frames let the screen settle before the key counts. Pressing and releasing get a
        // frame each, or the press would never be seen as held.
        Step(20);
        Input::PressKey(KeyCode::Return);
        Step();
        Input::ReleaseKey(KeyCode::Return);
        Step();
    };
    const auto openAndClose = [&](Node& button, const char* panel)
    {
        // The button is selected and pressed by key and not clicked, because the point is where
        // the selection lands after the window has closed again.
        InterfaceCamera::Select(&button);
        press();
        EXPECT_TRUE(StepUntil([panel] { return IsShown(panel); }));
        Step(20);
        UIManager::ClosePanelByDevice();
        EXPECT_TRUE(StepUntil([panel] { return !IsShown(panel); }));
    };
    for (const auto& [button, panel] : {std::pair("Dock/Shop", "ShoppingMallPanel"),
                                        {"Dock/Heroes", "HeroDisplayPanel"}, // which takes their buttons away
                                        {"Purses/Coin", "WelfareActivityPanel"},
                                        {"Purses/Diamond", "ShoppingMallPanel"}})
    {
        openAndClose(Home(button), panel);
        // Home finds the button anew, and the selection must be that very node and not just one at
        // a similar place.
        EXPECT_EQ(InterfaceCamera::GetSelected(), &Home(button));
    }
    openAndClose(Home("Adventure"), "LevelMapPanel");
    EXPECT_EQ(InterfaceCamera::GetSelected(), &Home("Adventure"));
    const Node& map = Open("LevelMapPanel");
    // The same holds one level deeper: a window opened from the map gives the selection back to
    // the map and not to the village.
    openAndClose(*map.FindChild("Map/Cave"), "BigSecretMissionMapPanel");
    EXPECT_EQ(InterfaceCamera::GetSelected(), map.FindChild("Map/Cave"));
    Click(map, "Before"); // to where she has won them all
    Node& level = *map.FindChild("Map/Levels/1");
    openAndClose(level, "MapLevelInfoPanel");
    press();
    EXPECT_EQ(InterfaceCamera::GetSelected(), &level);
}

TEST_F(HomeScreen, AHeroGivesWayToThePlaceWhereSomethingForHimIsFound)
{
    constexpr int shard = 1001;
    constexpr int iron = 101;
    ComeHome();
    const auto& home = *Services::mainScene->Get<MainSceneUI>();
    Open("HeroInfoPanelNew", {ToValue(1)});
    Follow(shard, "Recruit", "RecruitPanel");
    // The hero's panel makes room together with the scene in which he stands. Closing the gate
    // alone brings the panel back, without a new call to open it.
    EXPECT_FALSE(IsShown("HeroInfoPanelNew") || home.HeroInfoScene->IsActive());
    UIManager::ClosePanelByDevice();
    ASSERT_TRUE(StepUntil([] { return IsShown("HeroInfoPanelNew"); }));

    const Node& cave = Follow(iron, "A Turn in the Cave", "BigSecretMissionMapPanel");
    EXPECT_TRUE(home.Environment->IsActive()) << "it is seen until the cave has come";
    // The village is switched off only when the cave covers it. Hiding it at once would show an
    // empty background while the panel is still coming in.
    Step(15);
    EXPECT_FALSE(home.Environment->IsActive());
    Click(cave, "Header/Close_Button");
    ASSERT_TRUE(StepUntil([] { return IsShown("HeroInfoPanelNew"); }));
    EXPECT_TRUE(home.Environment->IsActive() && home.HeroInfoScene->IsActive());

    Follow(iron, "A Turn in the Cave", "BigSecretMissionMapPanel");
    // The same instance as before, opened a second time. Unlike the close button, the button home
    // forgets the way back: the hero's panel and his scene stay closed, and the village and its
    // heroes are shown.
    cave.GetInChildren<RightLayout>()->OnMain(); // its button home
    ASSERT_TRUE(StepUntil([] { return IsHome(); }));
    EXPECT_FALSE(IsShown("HeroInfoPanelNew") || home.HeroInfoScene->IsActive());
    EXPECT_TRUE(home.Environment->IsActive() && home.HeroList[0]->IsActive());
}

TEST_F(HomeScreen, TheWayToAnItemLeadsPastNoFightOfACrusade)
{
    ComeHome();
    // Opens the panel anew for each reading, so that its rows are filled from the present state.
    // Without a row for the crusade it gives an empty text, which matches neither expectation.
    const auto read = [this]
    {
        constexpr int thread = 103;
        UIManager::ShowTipPanel("ItemGetWayPanel", {ToValue(thread)});
        EXPECT_TRUE(StepUntil([] { return IsShown("ItemGetWayPanel"); }));
        const Node& panel = *UIManager::state.InstantiatedPanelDic["ItemGetWayPanel"];
        for (const Node* row : panel.FindChild("Ways")->GetChildren())
        {
            if (row->IsActive() && row->FindChild("Name")->Get<Label>()->GetText() == "Crusade: The Camp")
            {
                return row->FindChild("Problem")->Get<Label>()->GetText();
            }
        }
        return std::string();
    };
    // Lets trial 20311 pay 8 of item 103, so that the crusade turns up among the ways to it.
    Run("require('server.trials')['20311'] = { { itemId = 103, count = 8 } }");
    EXPECT_EQ(read(), "Win Crusade: The Pack first.");
    // Marks trial 20301 as won. That was what barred the way, so the row now shows the amount
    // instead of the condition.
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('trials&&20301', 1)");
    EXPECT_EQ(read(), "×8");
}

TEST_F(HomeScreen, EnergyIsOfferedOnlyWhileThereIsSome)
{
    ComeHome();
    const auto read = [this](const char* part)
    {
        UIManager::ShowTipPanel("BuyEnergyPanel");
        EXPECT_TRUE(StepUntil([] { return IsShown("BuyEnergyPanel"); }));
        return UIManager::state.InstantiatedPanelDic["BuyEnergyPanel"]->FindChild(part);
    };
    EXPECT_TRUE(read("Buy")->IsActive());
    // Five purchases noted for today use up the offer, so the button goes. The text must still be
    // complete, without a question mark where a number belongs.
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('today&&bought&&6', 5)");
    EXPECT_FALSE(read("Buy")->IsActive());
    EXPECT_THAT(read("Text")->Get<Label>()->GetText(), testing::Not(testing::HasSubstr("?")));
}

/// A good win may bring two levels at once.
TEST_F(HomeScreen, ANewLevelNamesAllTrialsThatItOpens)
{
    // The account is changed before the login, because the player's data come with its answer.
    ChangeAccount("enterGame.json", {{"player_info/level", "3"}});
    ComeHome();
    const auto read = [](const Node& node) { return node.Get<Label>()->GetText(); };
    EXPECT_EQ(read(Home("Player/Ahead")), "Level 4 opens Training Ground, A Turn in the Cave");
    // From level 3 to 5 in one step. The card must also name the two trials of level 4, which
    // would be missed if only those of the level just reached were listed.
    DataCenterManager::GetInstance().UpdatePlayerInfo(*Json::Parse(R"({"level": 5})"));
    UIManager::ShowTipPanel("PlayerLevelUpPanel", {});
    ASSERT_TRUE(StepUntil([] { return IsShown("PlayerLevelUpPanel"); }));
    const Node& card = *UIManager::state.InstantiatedPanelDic["PlayerLevelUpPanel"];
    EXPECT_EQ(read(*card.FindChild("Card/List")),
              "[FFD978]You are now level 5.[-]\nTraining Ground is open.\nA Turn in the Cave is open.\n"
              "The Coin Cart is open.\nThe Stone Giant is open.\n\n+20 energy\n"
              "From now on up to 65 energy gathers by itself.");
}

/// As the server pays.
TEST_F(HomeScreen, NothingIsPromisedThatCannotBeUsedAnyMore)
{
    // The player and six heroes at level 60 and the artifact at 20 stars, so that of the four
    // things the trial pays only item 1 is still of use.
    std::map<std::string, std::string> changes{{"player_info/level", "60"}, {"user_artifact/1/star", "20"}};
    for (const char* const hero : {"0", "1", "2", "3", "4", "5"})
    {
        changes[Concat("user_hero/", hero, "/level")] = "60";
    }
    ChangeAccount("enterGame.json", changes);
    ComeHome();
    Run("require('server.trials')['20302'] = { { itemId = 1, count = 9 }, { itemId = 521, count = 1 }, "
        "{ itemId = 5, count = 9 }, { itemId = 4, count = 9 } }");
    const auto read = [this]
    {
        // Run hands nothing back, so the script joins the ids, writes them under "told", and Read
        // fetches them from there. The order is that of the pay.
        Run("local ids = '' for _, item in ipairs(require('ui.Pay').Of(StaticConfigManager.GetInstance():"
            "GetMapLevelItemByItemID(20302))) do ids = ids .. item.itemId .. ' ' end "
            "DataCenterManager.GetInstance():UpdateUserDataByKey('told', ids)");
        return Read("told").AsText();
    };
    EXPECT_EQ(read(), "1 ");
    // One hero a level lower and one star less are enough for 521 and 5 to be named again. Item 4
    // stays out in both cases.
    InstanceDataManager::GetInstance().GetHeroByInstanceID(1)->SetLevel(59);
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('user_artifact&&1&&star', 19)");
    EXPECT_EQ(read(), "1 521 5 ");
}

TEST_F(HomeScreen, NoPriceIsAskedOnceNobodyIsLeftToCall)
{
    ComeHome();
    // A thousand of each shard from 1001 to 1007, so that the call below is the last that can
    // bring somebody new.
    for (int shard = 1001; shard <= 1007; ++shard)
    {
        InstanceDataManager::GetInstance().AddInventoryItem(shard, 1000);
    }
    const Node& gate = Open("RecruitPanel");
    const auto isAsked = [&gate] { return gate.FindChild("Bottom")->IsActive(); };
    EXPECT_TRUE(isAsked()) << "one hero is still to come";
    Click(gate, "Bottom/Call");
    ASSERT_TRUE(StepUntil([&] { return gate.FindChild("Who")->IsActive(); }));
    // The price goes as soon as the last hero is shown, and not only when the gate is opened
    // again, which is checked after that.
    EXPECT_FALSE(isAsked());
    UIManager::ClosePanelByDevice();
    Open("RecruitPanel");
    EXPECT_FALSE(isAsked());
    EXPECT_THAT(gate.FindChild("Hint/Label")->Get<Label>()->GetText(), testing::HasSubstr("Nobody new"));
}

/// He has paid for it.
TEST_F(HomeScreen, WhoeverCallsAHeroHearsWhoCameHoweverSoonHeLeaves)
{
    ComeHome();
    const Node& gate = Open("RecruitPanel");
    Click(gate, "Bottom/Call");
    // Leaves before the server has answered. The call is already on its way, so the answer has to
    // find the player elsewhere, as a tip.
    UIManager::ClosePanelByDevice();
    EXPECT_FALSE(IsShown("RecruitPanel"));
    ASSERT_TRUE(StepUntil([] { return IsShown("TextTipsPanel"); }));
    EXPECT_THAT(UIManager::state.InstantiatedPanelDic["TextTipsPanel"]
                    ->FindChild("Tip/Label")
                    ->Get<Label>()
                    ->GetText(),
                testing::HasSubstr(": "));

    Open("RecruitPanel");
    Click(gate, "Bottom/Call");
    // The close button disappears once the hero is on his way in. From then on the back key is
    // refused too, until it is shown who came.
    ASSERT_TRUE(StepUntil([&] { return !gate.FindChild("Close_Button")->IsActive(); }));
    UIManager::ClosePanelByDevice();
    EXPECT_TRUE(IsShown("RecruitPanel"));
    ASSERT_TRUE(StepUntil([&] { return gate.FindChild("Who")->IsActive(); }));
    // Empties the list of requests sent so far, among them the first call, so that the check below
    // speaks only of the next tap.
    TakeRoutes();
    // The same button has two meanings: while the new hero is shown a tap only goes on, and no
    // second call is sent or paid for.
    Click(gate, "Bottom/Call");
    Step(30);
    EXPECT_THAT(TakeRoutes(), testing::Not(testing::Contains("recruit"))) << "he taps to get on";
    UIManager::ClosePanelByDevice();
    EXPECT_FALSE(IsShown("RecruitPanel"));
}

TEST_F(HomeScreen, AFingerTurnsTheHeroWhoStandsAlone)
{
    ComeHome();
    const Node& panel = Open("HeroInfoPanelNew", {ToValue(1)});
    ASSERT_TRUE(StepUntil([] { return Node::FindComponent<SpinHero>() != nullptr; }));
    Node& hero = Node::FindComponent<SpinHero>()->GetNode();
    Step(10);
    const float before = hero.GetLocalRotation().y;
    // The touch begins in the middle of the stand, on the place of the hero, and is turned from
    // there into pixels of the screen.
    const Vector2 place = InterfaceCamera::ToScreen(*panel.FindChild("Stand"), {0, 0});
    Input::PressTouch(0, place);
    Step();
    Input::MoveTouch(0, place - Vector2(90, 0));
    Step();
    Input::ReleaseTouch(0, place - Vector2(90, 0));
    // Rotations are quaternions, where a turn by an angle about y gives y = sin(angle / 2). 90
    // pixels to the left turn him by 45 degrees, so y grows by sin(22.5°), about 0.383. Simply
    // adding this holds only because he starts unturned.
    EXPECT_NEAR(hero.GetLocalRotation().y, before + std::sin(glm::radians(22.5f)),
                0.01f); // by half of 45 degrees
}

/// Gear takes wood: once that is used up the dot is where there is more of it.
TEST_F(HomeScreen, ADotAtTheShopGoesWithThePurchaseThatMakesAStepPossible)
{
    constexpr int wood = 102;
    const auto countWood = [] { return InstanceDataManager::GetInstance().GetInventoryCount(wood); };
    const auto hasNews = [](const Node& place) { return place.FindChild("News")->IsActive(); };
    ComeHome();
    EXPECT_FALSE(hasNews(Home("Dock/Shop")));
    const Node& hero = Open("HeroInfoPanelNew", {ToValue(1)});
    // Takes the step that costs wood until at most 2 are left. Each round waits for the count to
    // fall, as the server has to answer first; if it doesn't fall, the test stops instead of
    // running for ever.
    for (int before = countWood(); before > 2; before = countWood())
    {
        Click(hero, "Pane/Way2/Go");
        ASSERT_TRUE(StepUntil([&] { return countWood() < before; }));
    }
    UIManager::ClosePanelByDevice();
    ASSERT_TRUE(StepUntil([] { return IsHome(); }));
    EXPECT_TRUE(hasNews(Home("Dock/Shop")));

    const std::vector<Node*> wares = Open("ShoppingMallPanel").FindChild("Wares")->GetChildren();
    // The dot at the shop must lead on to one of the wares, and it has to be the wood that is
    // missing.
    const auto found =
        std::ranges::find_if(wares, [&](const Node* ware) { return ware->IsActive() && hasNews(*ware); });
    ASSERT_NE(found, wares.end());
    EXPECT_EQ((*found)->FindChild("Name")->Get<Label>()->GetText(), "Ash Wood ×5");
    Click(**found, "Buy");
    ASSERT_TRUE(StepUntil([&] { return countWood() > 2; }));
    EXPECT_FALSE(hasNews(**found));
    UIManager::ClosePanelByDevice();
    ASSERT_TRUE(StepUntil([] { return IsHome(); }));
    // The dot has moved: with five more pieces of wood there is nothing left to fetch at the shop,
    // and the step waits at the heroes.
    EXPECT_FALSE(hasNews(Home("Dock/Shop")));
    EXPECT_TRUE(hasNews(Home("Dock/Heroes")));
}

TEST_F(HomeScreen, ADotAtAHeroLeadsToWhatRaisesHimWhateverPageWasReadLast)
{
    ComeHome();
    const auto isRaising = [](const Node& hero) { return hero.FindChild("Pane/Way0")->IsActive(); };
    const Node& hero = Open("HeroInfoPanelNew", {ToValue(1)});
    EXPECT_TRUE(isRaising(hero));
    Click(hero, "Skills");
    EXPECT_FALSE(isRaising(hero));
    UIManager::ClosePanelByDevice();
    ASSERT_TRUE(StepUntil([] { return IsHome(); }));
    // The panel is the same instance and was left on the skills. Opening it has to go back to the
    // first page, or the dot would lead to a page without anything to do.
    EXPECT_TRUE(isRaising(Open("HeroInfoPanelNew", {ToValue(1)})));
}

TEST_F(HomeScreen, ADotAtATrialGoesOnceItHasPaid)
{
    ComeHome();
    const auto isWaiting = [this]
    {
        // The answer takes the way through the user data, as Run gives nothing back. A missing
        // entry wouldn't equal Json(true) and would count as not waiting.
        Run("local level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(21401) "
            "DataCenterManager.GetInstance():UpdateUserDataByKey('waits', "
            "require('ui.Pay').IsWaiting(level))");
        return Read("waits") == Json(true);
    };
    EXPECT_TRUE(isWaiting());
    Run("require('ui.Battle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(21401))");
    EXPECT_TRUE(isWaiting()) << "a try is no win";
    // Claiming is what ends the waiting. Its answer comes from the server, hence the wait, while
    // starting the fight changes nothing.
    Run("require('ui.Trials').Claim(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(21401))");
    EXPECT_TRUE(StepUntil([&] { return !isWaiting(); }));
}

/// Other screens have such a bar too, without a chat.
TEST_F(HomeScreen, ADotTellsWhatWasSaidWhileThePlayerWasElsewhereUntilHeReadsIt)
{
    ComeHome();
    // Found once and kept through the whole test, so the village's panel must live on while others
    // cover it.
    const Node& dot = *Node::Find("MainScenePanel")->FindDeep("chat")->FindChild("news");
    EXPECT_FALSE(dot.IsActive());
    for (const char* const place : {"LevelMapPanel", "BigSecretMissionMapPanel"})
    {
        Open(place);
        server.GetConnector().Push("onChat", Json::Object({{"channelType", 2}, {"text", place}}));
        // Waits for the message to arrive while the other screen is still open. Otherwise it might
        // come only after the return, and the test would show nothing.
        ASSERT_TRUE(
            StepUntil([&] { return Read("chat&&zone_chat").Write().find(place) != std::string::npos; }));
        UIManager::ClosePanelByDevice();
        ASSERT_TRUE(StepUntil([] { return IsHome(); }));
        EXPECT_TRUE(dot.IsActive()) << place;
        UIManager::ShowTipPanel("ChatPanel", {ToValue(1), ToValue(2)});
        ASSERT_TRUE(StepUntil([] { return IsShown("ChatPanel"); }));
        EXPECT_FALSE(dot.IsActive()) << place;
        UIManager::ClosePanelByDevice();
        // Closed panels are kept, so they must be destroyed by hand. The bar of that screen goes
        // too, and the dot at home has to follow the chat without it, as the last message shows.
        UIManager::state.InstantiatedPanelDic[place]->Destroy(); // as where memory is scarce
    }
    server.GetConnector().Push("onChat", Json::Object({{"channelType", 2}, {"text", "It snows"}}));
    EXPECT_TRUE(StepUntil([&] { return dot.IsActive(); }));
}

TEST_F(HomeScreen, ADotTellsAfterAFightWhatWasSaidMeanwhileInTheZone)
{
    constexpr int zone = 2;
    constexpr int team = 5;
    const auto isMarkedAfter = [this](int channel)
    {
        auto& scenes = TavDaemon::AsyncLoadSceneManager::GetInstance();
        scenes.AsyncLoadScene("BattleForest");
        EXPECT_TRUE(StepUntil(
            [] { return Scenes::GetActiveName() == "BattleForest" && !IsShown("LoadingScenePanel"); }));
        // Both rounds send the same words. Without this the second would find the note of the
        // first and go on before its own message had come.
        notes.clear();
        server.GetConnector().Push("onChat", Json::Object({{"channelType", channel}, {"text", "It snows"}}));
        EXPECT_TRUE(StepUntilNoted("It snows"));
        scenes.AsyncLoadScene("MainScene");
        EXPECT_TRUE(StepUntil([] { return IsHome(); }));
        // The village was left and loaded again, so this is a new panel that heard nothing of the
        // message itself. The dot must come from what was remembered.
        return Node::Find("MainScenePanel")->FindDeep("chat")->FindChild("news")->IsActive();
    };
    ComeHome();
    // The team comes first: a dot lit by the zone would stay until the chat is read, and would
    // spoil this check.
    EXPECT_FALSE(isMarkedAfter(team)) << "there is nothing to read";
    EXPECT_TRUE(isMarkedAfter(zone));
    LogOut();
    LogIn();
    ASSERT_TRUE(StepUntil([] { return IsHome(); }));
    EXPECT_FALSE(Node::Find("MainScenePanel")->FindDeep("chat")->FindChild("news")->IsActive())
        << "what was said before is gone";
}

/// On a phone that is the publisher's own; here it lies over the village.
TEST_F(HomeScreen, ThePublishersMenuGoesWithTheBackKeyAndATouchOfAnythingElse)
{
    using GameOrvani::PluginStandIn;
    ComeHome();
    PluginStandIn::PlayProxy("initMenu",
                             {ToValue(R"({"message": {"entries": [{"name": "Help", "target": "Outer"}]}})")});
    PluginStandIn::PlayProxy("toggleMenu", {ToValue(true)});
    const Node& list = *Node::Find("PublisherMenu")->FindChild("Edge/List");
    const auto open = [&]
    {
        // An ASSERT inside a lambda leaves only the lambda, so the calls are wrapped in
        // ASSERT_NO_FATAL_FAILURE, here and below, to end the test as well.
        ASSERT_NO_FATAL_FAILURE(TapWord("?"));
        Step(2);
        ASSERT_TRUE(list.IsActive());
    };
    const auto pressBack = [this]
    {
        Input::PressKey(KeyCode::Escape);
        Step();
        Input::ReleaseKey(KeyCode::Escape);
        Step(20);
    };
    ASSERT_NO_FATAL_FAILURE(open());
    UIManager::ShowTipPanel("BattleSettingPanel");
    ASSERT_TRUE(StepUntil([] { return IsShown("BattleSettingPanel"); }));
    Step(15); // it has faded in
    // The back key belongs to whatever lies on top. The first press closes only the settings, and
    // the second reaches the menu.
    pressBack();
    EXPECT_TRUE(list.IsActive() && !IsShown("BattleSettingPanel")) << "that lay over it";
    pressBack();
    EXPECT_FALSE(list.IsActive());

    ASSERT_NO_FATAL_FAILURE(open());
    // A corner away from the list. The press and the release together are the touch that closes
    // it.
    Input::PressTouch(0, {5, 5});
    Step();
    Input::ReleaseTouch(0, {5, 5});
    EXPECT_FALSE(list.IsActive());
    ASSERT_NO_FATAL_FAILURE(open());
    ASSERT_NO_FATAL_FAILURE(TapWord("?"));
    Step(2);
    EXPECT_FALSE(list.IsActive());
    PluginStandIn::PlayProxy("toggleMenu", {ToValue(false)});
    // The menu is driven through static calls, so its state would outlast this test.
    PluginStandIn::Forget();
}

TEST_F(HomeScreen, MusicAndSoundsAreSwitchedEachOnItsOwnAndStaySo)
{
    // Starts a new session and opens the settings, so that the switches show what was kept and not
    // what the last panel still held. Both are read each time, to notice when one moves the other.
    const auto see = [this](bool hasMusic, bool hasSound)
    {
        ComeHome();
        UIManager::ShowTipPanel("BattleSettingPanel");
        ASSERT_TRUE(StepUntil([] { return IsShown("BattleSettingPanel"); }));
        EXPECT_EQ(Switch("Music").GetValue(), hasMusic);
        EXPECT_EQ(Switch("Sound").GetValue(), hasSound);
    };
    see(true, true);
    // OnClick turns the switch over and doesn't set a fixed value, so each click relies on the
    // state just checked by see.
    Switch("Music").OnClick();
    End();
    see(false, true);
    Switch("Music").OnClick();
    Switch("Sound").OnClick();
    End();
    see(true, false);
    // Ends with both switched on again, as they were found, and proves that switching back is kept
    // as well.
    Switch("Sound").OnClick();
    End();
    see(true, true);
}

} // namespace HomeTest
