/*
 * Runs UIManager against packed templates and a made-up panel table, stepping the world so that
 * loads can finish. Tests ask for panels, close them or go back, then compare the notes that the
 * panels left, the nodes on screen and the stack of names. Reading the notes with Take also
 * empties them, so a check covers what happened since the last one. The manager's state, the
 * services and the script bridge are static and shared, which is why some tests put values back at
 * their end. Loading takes several steps: a call without a Step after it leaves a panel still on
 * its way.
 */
#include "client/ui/panels/UIManager.h"
#include "client/assets/ABManager.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/heroes/BattleTerms.h"
#include "client/records/BattleTypes.h"
#include "client/records/StaticConfigManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/scenes/LevelFinishedLoading.h"
#include "client/scenes/LoadingScenePanel.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/PanelLoadingCircle.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/ShopPanel.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "tests/support/PackedContent.h"
#include "tests/support/PanelNotes.h"
#include "tests/support/Scripts.h"
#include "tests/support/Tables.h"

namespace
{

using namespace Client;
using Engine::Node;
using Engine::ToValue;
using testing::ElementsAre;
using testing::IsEmpty;

/// Panels A to G, the screen "Full", a template that is missing, and a home scene.
class UIManagerTest : public Testing::PackedContent
{
protected:
    // Prepares the content before the tables, then builds the loading circle by hand, as no
    // template supplies it.
    UIManagerTest()
    {
        // The list is left open here; the loop appends further rows and LoadTables gets the
        // closing bracket. "Missing" points to a template that is never added, and several ids
        // share A.prefab.
        std::string rows = R"([{"id": "Full", "path": "Full.prefab", "isFullScreen": 1},
            {"id": "MainScenePanel", "path": "Header.prefab"}, {"id": "Missing", "path": "Nowhere.prefab"},
            {"id": "WithScene", "path": "A.prefab", "scenePath": "Part.prefab"},
            {"id": "BattleMainUI", "path": "A.prefab"}, {"id": "TextTipsPanel", "path": "A.prefab"},
            {"id": "ReConnectNetWorkPanel", "path": "A.prefab"})";
        for (const char* name : {"A", "B", "C", "D", "E", "F", "G", "Full", "Header", "Part"})
        {
            // Templates are all named "any", yet the tests find panels by their id, so the name on
            // screen has to come from the table and not from the template.
            AddFile(Engine::Concat("templates/TavPrefabs/UI/", name, ".prefab"), R"({"name": "any"})");
            rows += Engine::Concat(R"(, {"id": ")", name, R"(", "path": ")", name, R"(.prefab"})");
        }
        Pack();
        Testing::LoadTables({{"panel", rows + "]"}});
        Client::StaticConfigManager::GetInstance().InitConfigData(); // other tests have other panels
        Testing::LoadTexts(*Engine::Json::Parse(R"({"panel_can_not_back": "Not now."})"));

        // Created inactive, so that its fields are filled in before it is first shown.
        Node& circle = Node::Create("circle", &panels.screen, false);
        auto& behaviour = circle.Add<TavGameUI::PanelLoadingCircle>();
        behaviour.LoadingCircle = Node::Create("spinner", &circle);
        behaviour.CountDownContainer = Node::Create("count-down", &circle);
        behaviour.CountDownLabel = behaviour.CountDownContainer->Add<Engine::Label>();
        UIManager::Instance->PanelLoadingCircle = behaviour;
    }
    // The flag is static and would otherwise reach the next test when one fails halfway.
    ~UIManagerTest() override { TavDaemon::LevelFinishedLoading::IsWaitingPanelLoading = false; }

    /// Until it is there.
    void Show(const std::string& name, bool canBeDestroyed = true)
    {
        // Five steps are enough for a template to load and appear. Tests that need a panel still
        // loading call UIManager directly instead.
        UIManager::ShowUIPanel(name, canBeDestroyed);
        Step(5);
    }
    /// The home scene, with its header on screen.
    void GoHome()
    {
        // Drops the notes about the header at the end, so a test that starts at home starts with
        // an empty list.
        Services::mainScene = Node::Create("home");
        UIManager::ShowHeader();
        Step(5);
        panels.Take();
    }
    bool IsOn(const char* name)
    {
        // False both for a panel that is hidden and for one that is gone; tests that must tell
        // these apart compare FindDeep with nullptr.
        return panels.screen.FindDeep(name) != nullptr && panels.screen.FindDeep(name)->IsActive();
    }
    static std::string GetStack()
    {
        std::string names;
        // Pops from a copy, so that looking doesn't change the manager's stack. The newest name
        // comes first: "BA" means that B is on top.
        auto stack = *UIManager::state.ShowingPanelStack;
        while (stack.Count() > 0)
        {
            names += stack.Pop();
        }
        return names;
    }

    Testing::PanelNotes panels;
};

TEST_F(UIManagerTest, TheSixthPanelEndsTheOldest)
{
    // Five panels may live side by side, so nothing is closed or unloaded yet.
    for (const char* name : {"A", "B", "C", "D", "E"})
    {
        Show(name);
    }
    EXPECT_THAT(panels.Take(), ElementsAre("show A new []", "show B new []", "show C new []", "show D new []",
                                           "show E new []"));
    // A is reused, hence no "new" in its note, and becomes the newest. That leaves B as the
    // oldest, and F, the sixth, ends B rather than A.
    Show("A"); // is the newest again
    Show("F");
    EXPECT_THAT(panels.Take(), ElementsAre("show A []", "close B", "unload B", "show F new []"));
    EXPECT_EQ(panels.screen.FindDeep("B"), nullptr);
    EXPECT_TRUE(HasLogged("RefreshPanelByName")); // there are no scripts to hear of it
    // B's name is still on the way back although its node is gone, and A has moved from the bottom
    // to just below F.
    EXPECT_EQ(GetStack(), "FAEDCB");
    Show("G", false); // stays, and takes no place
    EXPECT_THAT(panels.Take(), ElementsAre("show G new []"));
    // G wasn't counted, so the living ones are C, D, E, A and F from old to new; B makes six again
    // and C has to go.
    Show("B");
    EXPECT_THAT(panels.Take(), ElementsAre("close C", "unload C", "show B new []"));
}

/// The map of the levels: a fight that ends shows it as it would any other panel.
TEST_F(UIManagerTest, WhatWasLoadedToStayStaysWhoeverShowsIt)
{
    // The later Show of G passes true for canBeDestroyed. It must not undo this false, or E, the
    // sixth, would end G as the oldest.
    Show("G", false);
    for (const char* name : {"G", "A", "B", "C", "D", "E"})
    {
        Show(name);
    }
    EXPECT_NE(panels.screen.FindDeep("G"), nullptr);
}

/// The same map, when a fight's end was the first to show it.
TEST_F(UIManagerTest, WhatIsShownToStayStaysWhoeverLoadedIt)
{
    // The other order: first destroyable, then to stay. Six more panels follow, which would be
    // enough to push G out if the second call had no effect.
    Show("G");
    Show("G", false);
    for (const char* name : {"A", "B", "C", "D", "E", "F"})
    {
        Show(name);
    }
    EXPECT_NE(panels.screen.FindDeep("G"), nullptr);
}

TEST_F(UIManagerTest, WhatIsSeenOrGoneBackToStaysAsLongAsThereIsAnother)
{
    panels.AddCodePanel("BattleMainUI");
    // Not stepped here; the Show of A that follows gives both the time to load.
    UIManager::ShowUIPanel(PanelName::BattleMainUI);
    Show("A");
    // Each pass opens a panel and goes back to A, which keeps A recent. With E there are six:
    // BattleMainUI is older than B but still on screen, so B, already closed, is the one to go.
    for (const char* name : {"B", "C", "D", "E"})
    {
        Show(name);
        UIManager::BackUIPanel();
        Step(5);
    }
    EXPECT_TRUE(IsOn("BattleMainUI") && IsOn("A"));
    EXPECT_EQ(panels.screen.FindDeep("B"), nullptr);
}

TEST_F(UIManagerTest, WhatIsOnItsWayComesHoweverManyAreAskedForAtOnce)
{
    for (const char* name : {"A", "B", "C", "D"})
    {
        Show(name);
    }
    // Both are requested before either has loaded, with four panels already there. Making room for
    // the one must not throw out the other, which is new and not yet shown.
    UIManager::ShowUIPanel("E");
    UIManager::ShowUIPanel("F");
    Step(5);
    EXPECT_TRUE(IsOn("E") && IsOn("F"));
    EXPECT_EQ(GetStack(), "FEDCBA");
}

TEST_F(UIManagerTest, AScreenWaitsUntilTheHeaderHasGone)
{
    GoHome();
    // With a slow header, hiding only begins on its own; the test reports the end of it through
    // OnHeaderHideCompleted.
    panels.isHeaderSlow = true;
    Show("Full");
    EXPECT_THAT(panels.Take(), ElementsAre("hide header"));
    EXPECT_FALSE(IsOn("Full"));
    // Full had its five steps to load and was held back only by the header, so it appears within
    // this call, without a further step.
    UIManager::OnHeaderHideCompleted();
    EXPECT_THAT(panels.Take(), ElementsAre("show Full new []"));
    EXPECT_TRUE(IsOn("Full"));
    EXPECT_FALSE(IsOn("MainScenePanel"));
    // The first argument asks for the way back. Nothing lies below Full, so the header returns.
    UIManager::CloseUIPanel(true, false);
    EXPECT_THAT(panels.Take(), ElementsAre("close Full", "show MainScenePanel"));
    EXPECT_TRUE(IsOn("MainScenePanel"));
}

TEST_F(UIManagerTest, TheWayBackLeadsHome)
{
    GoHome();
    Show("A");
    // The parameters belong to this one showing of B; when the way back leads to A, A is shown
    // with an empty list.
    UIManager::ShowUIPanel("B", true, {ToValue(7)});
    Step(5);
    EXPECT_EQ(GetStack(), "BA");
    panels.Take();
    UIManager::BackUIPanel();
    EXPECT_THAT(panels.Take(), ElementsAre("close B", "show A []"));
    // A is the last on the stack, so going back from it shows the header. A further call finds the
    // stack empty and shows the header once more.
    UIManager::BackUIPanel();
    EXPECT_THAT(panels.Take(), ElementsAre("close A", "show MainScenePanel"));
    UIManager::BackUIPanel();
    EXPECT_THAT(panels.Take(), ElementsAre("show MainScenePanel"));
    Services::mainScene = nullptr;
    UIManager::BackUIPanel(); // no way back and no home
    EXPECT_THAT(panels.Take(), IsEmpty());
}

TEST_F(UIManagerTest, APanelCanGiveWayToTheNext)
{
    GoHome();
    Show("A");
    Show("B");
    panels.Take();
    // With true as the second argument a panel stays visible until the next one arrives, so the
    // player sees no gap. B and A are both marked this way and close, in the order they were
    // marked, just before C is shown.
    UIManager::CloseUIPanel(false, true);
    UIManager::CloseUIPanelByName("A", false, true);
    EXPECT_TRUE(IsOn("A") && IsOn("B"));
    Show("C");
    EXPECT_THAT(panels.Take(), ElementsAre("close B", "close A", "show C new []"));
    EXPECT_FALSE(IsOn("A") || IsOn("B"));
    // Without the way back C closes and nothing takes its place on screen. C keeps its entry in
    // the stack, so the call after this one closes it again and then reaches the header.
    UIManager::CloseUIPanel(false, false); // it came in place of another
    EXPECT_THAT(panels.Take(), ElementsAre("close C"));
    UIManager::CloseUIPanel(true, false);
    EXPECT_THAT(panels.Take(), ElementsAre("close C", "show MainScenePanel")); // it was still on the way back
}

TEST_F(UIManagerTest, APanelOfTheProgramTakesThePlaceOfOthersToo)
{
    // Gives the template a panel written in C++, which the overload taking a PanelName needs.
    panels.AddCodePanel("BattleMainUI");
    Show("A");
    UIManager::CloseUIPanel(false, true);
    EXPECT_TRUE(IsOn("A"));
    // This overload, too, has to close the panel that waits for its successor.
    UIManager::ShowUIPanel(PanelName::BattleMainUI);
    Step(5);
    EXPECT_FALSE(IsOn("A"));
    EXPECT_TRUE(IsOn("BattleMainUI"));

    // A is hidden and the oldest, so these five push it out while B survives. Showing BattleMainUI
    // again then takes a place and costs B its own.
    for (const char* name : {"B", "C", "D", "E", "F"})
    {
        Show(name);
    }
    EXPECT_EQ(panels.screen.FindDeep("A"), nullptr);
    EXPECT_NE(panels.screen.FindDeep("B"), nullptr);
    UIManager::ShowUIPanel(PanelName::BattleMainUI);
    Step(5);
    EXPECT_EQ(panels.screen.FindDeep("B"), nullptr) << "it counts as one of them";
}

TEST_F(UIManagerTest, WhatIsClosedWhileItLoadsNeverAppears)
{
    // Closed before a single step has passed. The load is given up and its bundle is not left in
    // memory.
    UIManager::ShowUIPanel("A");
    UIManager::CloseUIPanelByName("A", false, false);
    Step(10);
    EXPECT_EQ(ABManager::GetLoadedAssetBundle("templates/tavprefabs/ui"), nullptr);
    GoHome();
    // Asking for a full screen hides the header at once. As the screen is called off, the header
    // has to be brought back, or the player would face nothing.
    UIManager::ShowUIPanel("Full");
    UIManager::CloseUIPanelByName("Full", false, false);
    UIManager::ShowTipPanel("A");
    UIManager::CloseTipPanel("A");
    EXPECT_THAT(panels.Take(), ElementsAre("hide header", "show MainScenePanel"));
    Step(10);
    EXPECT_THAT(panels.Take(), IsEmpty());
    // Cancelled loads must also end their wait for the circle, for the ordinary panel as well as
    // for the tip.
    EXPECT_FALSE(IsOn("circle"));
    EXPECT_EQ(panels.screen.FindDeep("Full"), nullptr);
    EXPECT_EQ(panels.screen.FindDeep("A"), nullptr);
}

TEST_F(UIManagerTest, WhatIsAskedForTwiceComesOnceWithTheLatestParameters)
{
    // Both rounds happen before any step, so the second finds the loads of the first still
    // running. It replaces their parameters, 1 by 2, and starts no second instance.
    for (const int number : {1, 2})
    {
        UIManager::ShowUIPanel("A", true, {ToValue(number)});
        UIManager::ShowUIPanel("B", true, {ToValue(number)});
        UIManager::ShowTipPanel("C", {ToValue(number)});
    }
    Step(5);
    EXPECT_THAT(panels.Take(),
                testing::UnorderedElementsAre("show A new [2]", "show B new [2]", "show C new [2]"));
    // C was shown as a tip, and tips don't enter the stack.
    EXPECT_EQ(GetStack(), "BA");
    EXPECT_EQ(Services::scenePanels->GetChildCount(), 3u);
    EXPECT_FALSE(IsOn("circle"));
}

TEST_F(UIManagerTest, AMissingTemplateLeavesThePlayerWhereHeWas)
{
    GoHome();
    // The loading screen waits on this flag. A load that fails must clear it just like one that
    // succeeds, or the wait would not end.
    TavDaemon::LevelFinishedLoading::IsWaitingPanelLoading = true; // behind the loading screen
    Node::Create("driver").Add<TavDaemon::AsyncLoadSceneManager>();
    Show("Missing");
    EXPECT_TRUE(HasLogged("Nowhere.prefab"));
    EXPECT_FALSE(TavDaemon::LevelFinishedLoading::IsWaitingPanelLoading);
    EXPECT_FALSE(IsOn("circle"));
    Show("A");
    // The failed panel left no name behind, so going back cannot lead to it.
    EXPECT_EQ(GetStack(), "A");
}

/// He goes home unless he still sees a screen.
TEST_F(UIManagerTest, AMissingScreenLeadsHomeFromNowhere)
{
    using Lines = std::vector<std::string>;
    GoHome();
    for (const bool isOpen : {true, false})
    {
        Show("A");
        // Switches the node off directly, without telling the manager. A stays on the stack, which
        // shows that the choice depends on what can be seen and not on the stack.
        panels.screen.FindDeep("A")->SetActive(isOpen);
        panels.Take();
        Show("Missing");
        EXPECT_EQ(panels.Take(), isOpen ? Lines{} : Lines{"show MainScenePanel"});
    }
}

TEST_F(UIManagerTest, TheShopHasEachWareOnceHoweverOftenItOpens)
{
    AddFile("templates/TavPrefabs/UI/Windows/ShopPanel/GridItem.prefab", R"({"name": "item", "children": [
        {"name": "name", "components": [{"type": "Engine.Label"}]},
        {"name": "count", "components": [{"type": "Engine.Label"}]}]})");
    // The constructor has packed already; a file added later needs another Pack to be found.
    Pack();
    Node& node = Node::Create("ShopPanel", &panels.screen);
    Node& grid = Node::Create("grid", &node);
    grid.Add<Engine::Grid>();
    auto& shop = node.Add<TavGameUI::ShopPanel>();
    // The second opening must fill the nine items that exist and not add nine more. Child 8 is the
    // ninth, hence "item9" and "x 9".
    for (int i = 0; i < 2; ++i)
    {
        shop.OnShowCompleted({});
        Step();
        ASSERT_EQ(grid.GetChildCount(), 9u);
        EXPECT_EQ(grid.GetChild(8)->FindChild("name")->Get<Engine::Label>()->GetText(), "item9");
        EXPECT_EQ(grid.GetChild(8)->FindChild("count")->Get<Engine::Label>()->GetText(), "x 9");
    }
}

TEST_F(UIManagerTest, ASceneChangeEndsWhatIsThereAndWhatLoads)
{
    // Sets up one of each kind: the header, A that may be destroyed, B that stays, a loading
    // screen among the kept panels, and C and D still loading.
    GoHome();
    CoreBindLua::GetInstance().IsLuaStartupSuccess = true;
    Show("A");
    Show("B", false);
    Node::Create("LoadingScenePanel", Services::keptPanels.Get());
    UIManager::ShowTipPanel("C");
    panels.Take();
    UIManager::ShowUIPanel("D");
    // With false, A is closed and unloaded, while B is only taken off the screen and leaves
    // scenePanels. The loads of C and D are dropped, so ten more steps bring nothing.
    UIManager::ClearCameraUI(false);
    EXPECT_THAT(panels.Take(), ElementsAre("close A", "unload A"));
    Step(10);
    EXPECT_THAT(panels.Take(), IsEmpty());
    EXPECT_EQ(Services::scenePanels->GetChildCount(), 0u);
    EXPECT_TRUE(IsOn("LoadingScenePanel"));
    EXPECT_FALSE(IsOn("B") || IsOn("MainScenePanel") || IsOn("circle"));
    EXPECT_EQ(GetStack(), "");
    // No "new" in the note: it is the same B as before the change. With true, as below, kept
    // panels are destroyed as well.
    Show("B", false);
    EXPECT_THAT(panels.Take(), ElementsAre("show B []"));
    UIManager::ClearCameraUI(true);
    EXPECT_EQ(panels.screen.FindDeep("B"), nullptr);
}

TEST_F(UIManagerTest, TheBackKeyClosesWhatIsOnTop)
{
    auto& bridge = CoreBindLua::GetInstance();
    // Puts a C++ answer in place of the script function that says whether the guide is running.
    // The bridge is shared, so the test empties the field at its end.
    const auto guide = [&bridge](bool isOn)
    {
        bridge.IsInGuideFunc = CoreBindLua::Function(
            "IsInGuide", ToValue(std::function<bool()>([isOn] { return isOn; })).AsFunction());
    };
    panels.AddScriptPanel("TextTipsPanel");
    panels.AddCodePanel("BattleMainUI");
    guide(false);
    Show("A");
    UIManager::ShowTipPanel("B");
    UIManager::ShowTipPanel("C");
    Step(5);
    panels.Take();
    // Tips go first, all in one press and the oldest first; A underneath hears nothing of it. Only
    // the next press reaches A, which gets the key and isn't closed by the manager.
    UIManager::ClosePanelByDevice();
    EXPECT_THAT(panels.Take(), ElementsAre("close B", "close C"));
    UIManager::ClosePanelByDevice();
    EXPECT_THAT(panels.Take(), ElementsAre("back key A"));
    UIManager::ShowUIPanel("D");
    // D is still loading, so this press does nothing. Passing it on to A would act on a panel that
    // is about to be covered.
    UIManager::ClosePanelByDevice(); // what it was meant for is on its way out
    EXPECT_THAT(panels.Take(), IsEmpty());
    Step(5);
    UIManager::ClosePanelByDevice();
    EXPECT_THAT(panels.Take(), ElementsAre("show D new []", "back key D"));
    // Takes D off so that A is on top again. Even during a fight an open panel comes before the
    // fight's own; with the stack empty, the key goes to BattleMainUI.
    UIManager::state.ShowingPanelStack->Pop();
    Client::BattleTerms::Get().type = TavGamePlay::BattleTypes::PVE;
    UIManager::ClosePanelByDevice();
    EXPECT_THAT(panels.Take(), ElementsAre("back key A"));
    UIManager::ClearPanelStack();
    UIManager::ClosePanelByDevice();
    EXPECT_THAT(panels.Take(), ElementsAre("back BattleMainUI"));
    // While the guide runs, the key only brings a tip with the text that the constructor loaded
    // for panel_can_not_back.
    guide(true);
    UIManager::ClosePanelByDevice();
    EXPECT_THAT(panels.Take(), ElementsAre(R"(show TextTipsPanel ["Not now."])"));
    bridge.IsInGuideFunc = {};
}

TEST_F(UIManagerTest, TheCircleShowsAfterASecondAndGivesUpAfterThirty)
{
    const Node& spinner = *panels.screen.FindDeep("spinner");
    const Node& countDown = *panels.screen.FindDeep("count-down");
    // The first argument asks for a count-down, the second names who is waiting. After 25 steps,
    // half a second, the circle is active but its spinner is still hidden.
    UIManager::ShowPanelLoadingCircle(true, "request");
    Step(25);
    EXPECT_TRUE(IsOn("circle") && !spinner.IsActive());
    UIManager::HidePanelLoadingCircle("request");
    EXPECT_FALSE(IsOn("circle"));

    UIManager::ShowPanelLoadingCircle(true, "request");
    UIManager::ShowPanelLoadingCircle(false, "panel");
    // 30 - 9.5 leaves 20.5 seconds, shown as 20. A thousand more steps make 29.5 seconds and "0s";
    // fifty more pass the thirty and the circle goes.
    Step(475); // 9.5 s
    EXPECT_TRUE(spinner.IsActive() && countDown.IsActive());
    EXPECT_EQ(countDown.Get<Engine::Label>()->GetText(), "Waiting for ( 20s )");
    // The circle stays as long as one name is left, and a name that never asked changes nothing.
    UIManager::HidePanelLoadingCircle("panel"); // somebody still waits
    UIManager::HidePanelLoadingCircle("nobody");
    Step(1000);
    EXPECT_TRUE(IsOn("circle"));
    EXPECT_EQ(countDown.Get<Engine::Label>()->GetText(), "Waiting for ( 0s )");
    Step(50);
    EXPECT_FALSE(IsOn("circle"));
    EXPECT_TRUE(HasLogged("given up after half a minute: request"));

    // Only "request" wants a count-down. Once it is done the circle stays for "panel", with the
    // spinner but without the numbers.
    UIManager::ShowPanelLoadingCircle(true, "request");
    UIManager::ShowPanelLoadingCircle(false, "panel");
    Step(100);
    UIManager::HidePanelLoadingCircle("request");
    Step();
    EXPECT_TRUE(spinner.IsActive() && !countDown.IsActive()) << "nobody counts any more";
}

TEST_F(UIManagerTest, ThePartOfASceneComesWithItsPanel)
{
    Show("WithScene");
    // The part is stored under the panel's id. This reference turns false once the node is
    // destroyed, which the check after the loop relies on.
    const Engine::Ref<Node> part = UIManager::state.Scene3DPanels["WithScene"];
    ASSERT_TRUE(part);
    EXPECT_FALSE(part->IsActive()); // until its script wants it
    part->SetActive(true);
    // Closing the panel hides its part, even though the script had switched it on. The five panels
    // that follow end WithScene, and the part goes with it.
    UIManager::CloseUIPanel(false, false);
    EXPECT_FALSE(part->IsActive());
    for (const char* name : {"A", "B", "C", "D", "E"})
    {
        Show(name);
    }
    EXPECT_FALSE(part);

    // A panel that stays when the scene goes gets a new one.
    Show("WithScene", false);
    // The panel itself survives this call but its part doesn't, so the next showing has to load
    // the part anew.
    UIManager::ClearCameraUI(false);
    Show("WithScene", false);
    EXPECT_TRUE(UIManager::state.Scene3DPanels["WithScene"]);
    EXPECT_TRUE(IsOn("WithScene"));
}

TEST_F(UIManagerTest, ScriptsOpenPanelsAndReadWhatIsOpen)
{
    Testing::Scripts scripts;
    EXPECT_EQ(scripts.ErrorOf(R"(UIManager.ShowUIPanel("A", true, {1, "two", false}))"), "");
    // Shown but not pushed: Peek still gives A and the count is 1, so the joined answer below
    // reads "A", "1", "B", "true".
    EXPECT_EQ(scripts.ErrorOf(R"(UIManager.ShowUIPanelNotPushStack("B", false, false, {}))"), "");
    Step(5);
    EXPECT_THAT(panels.Take(), ElementsAre(R"(show A new [1,"two",false])", "show B new []"));
    EXPECT_EQ(scripts
                  .Run(R"(return UIManager.ShowingPanelStack:Peek() .. UIManager.ShowingPanelStack.Count ..
        UIManager.InstantiatedPanelDic.B.name .. tostring(UIManager.PanelShowingState.A))")
                  .AsText(),
              "A1Btrue");
    // A name without a table row raises an error in the script, whereas a known panel with a
    // missing template only fails to arrive.
    EXPECT_NE(scripts.ErrorOf(R"(UIManager.ShowUIPanel("Nonsense", true, {}))"), "");
    EXPECT_EQ(scripts.ErrorOf(R"(UIManager.InstantiatePanel("D", AssetUnloadMode.Normal,
        function(panel) made = panel.name end))"),
              "");
    // The callback isn't called for a template that can't be loaded, so made keeps the "D" of the
    // request before it.
    EXPECT_EQ(scripts.ErrorOf(R"(UIManager.InstantiatePanel("Missing", AssetUnloadMode.Normal,
        function(panel) made = "nothing" end))"),
              "");
    Step(5);
    EXPECT_EQ(scripts.Run("return made").AsText(), "D");
    scripts.Run("UIManager.ShowPanelLoadingCircle(true)");
    // Long enough for the circle to be due and well short of the half minute after which it gives
    // up. The script passes no name, so showing and hiding must agree on the default.
    Step(80);
    EXPECT_TRUE(IsOn("circle"));
    scripts.Run("UIManager.HidePanelLoadingCircle()");
    EXPECT_FALSE(IsOn("circle"));
    // Entries belong to a panel and a path together: E is removed from A's list, while the call
    // for B leaves A's entry for F untouched.
    scripts.Run(R"(UIManager.RegisterUIDynamicAssets("A", "TavPrefabs/UI/E.prefab")
        UIManager.RegisterUIDynamicAssets("A", "TavPrefabs/UI/F.prefab")
        UIManager.UnloadSingleUIAssetBundle("A", "TavPrefabs/UI/E.prefab")
        UIManager.UnloadSingleUIAssetBundle("B", "TavPrefabs/UI/F.prefab"))");
    EXPECT_THAT(UIManager::state.UIDynamicAssets["A"], ElementsAre("TavPrefabs/UI/F.prefab"));
    UIManager::state.UIDynamicAssets.erase("A");
    Show("C"); // a name that no table has leaves no trace
    // D was only instantiated and "Nonsense" was refused, so neither is on the stack.
    EXPECT_EQ(GetStack(), "CA");
}

TEST_F(UIManagerTest, ATemplateWithoutItsPanelIsNamedAndOthersStillOpen)
{
    // No AddCodePanel came before, so the loaded template lacks its panel. The failure has to end
    // this load cleanly enough for B to open after it.
    UIManager::ShowUIPanel(PanelName::BattleMainUI);
    Step(5);
    EXPECT_TRUE(HasLogged("the panel BattleMainUI has no TemplatePanel"));
    Show("B");
    EXPECT_TRUE(IsOn("B"));
}

/// Three quarters of a minute each time; what waits for an answer isn't asked again each frame.
TEST_F(UIManagerTest, ALoadingThatStandsStillAsksNowAndThen)
{
    Settings::Use(*Engine::Json::Parse(R"({"server": {"gateway": "http://127.0.0.1:9"}})"));
    Engine::Node::Create("scenes").Add<TavDaemon::AsyncLoadSceneManager>();
    // Kept inactive until the progress bar is assigned, then switched on, so the panel starts with
    // its field set.
    Engine::Node& screen = Engine::Node::Create("loading", nullptr, false);
    auto& loading = screen.Add<TavGameUI::LoadingScenePanel>();
    loading.ProgressBar = screen.Add<Engine::ProgressBar>();
    screen.SetActive(true);
    // A hundred steps of one second contain the marks at 45 and 90 seconds, but not the one at
    // 135. The second showing reuses the panel, so its note has no "new".
    Step(100, 1);
    EXPECT_THAT(panels.Take(),
                ElementsAre("show ReConnectNetWorkPanel new []", "show ReConnectNetWorkPanel []"));
    Settings::Use({});
}

} // namespace
