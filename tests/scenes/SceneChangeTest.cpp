/*
 * Plays whole scene changes against small packed scenes and checks the progress bar, the panels,
 * the start of battles and what is cleaned up. AsyncLoadScene picks and shows a loading panel,
 * then waits; the test calls LoadLoadingScene in that panel's place, and the load goes on as
 * frames are stepped. Panels and the closing notification write into one list of notes, which Take
 * hands over, so their order can be compared. The services and manager singletons are shared
 * state, so each test sets the battle's type and module before the call that reads them.
 */
#include "client/assets/ABManager.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/battle/BattleManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/BattleTypes.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/camera/MainCameraController.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/scenes/LevelFinishedLoading.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/services/Audio.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scenes.h"
#include "engine/widgets/InterfaceCamera.h"
#include "tests/support/PackedContent.h"
#include "tests/support/PanelNotes.h"
#include "tests/support/Tables.h"

namespace
{

using namespace Client;
using namespace TavDaemon;
using TavGamePlay::BattleModules;
using TavGamePlay::BattleTypes;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using testing::ElementsAre;

/// The driver and the hook, between a menu scene and a level scene. Panels and battles only note what they
/// are told; the test does the loading panel's part.
class SceneChange : public Testing::PackedContent
{
protected:
    SceneChange()
    {
        // The files have to be added before Pack, and the scenes refer to their templates by path.
        // MainScene has a place for the camera and LoginScene has none, which two of the tests
        // rely on.
        AddFile("scenes/LoadingScene.json",
                R"({"nodes": [{"components": [{"type": "TavDaemon.AsyncLoadLevel"}]}]})");
        AddFile("scenes/MainScene.json", R"({"nodes": [{"name": "camera_cutscenes", "position": [1, 2, 3]},
            {"template": "templates/Tree.prefab"}]})");
        AddFile("scenes/LoginScene.json", R"({"nodes": []})");
        AddFile("scenes/Forest.json", R"({"nodes": [{"template": "templates/Rock.prefab"}]})");
        AddFile("templates/Tree.prefab", R"({"name": "tree"})");
        AddFile("templates/Rock.prefab", R"({"name": "rock"})");
        Pack();

        // The base fixture must already have made this node, as the result of Find is used without
        // a check.
        Engine::Node& daemon = *Engine::Node::Find("daemon");
        driver = &daemon.Add<AsyncLoadSceneManager>();
        daemon.Add<LevelFinishedLoading>();
        daemon.Add<PoolManager>();
        Services::battleManager = daemon.Add<TavGamePlay::BattleManager>();
        Services::serverBattleManager = daemon.Add<ServerBattleManager>();
        Services::timeManager = daemon.Add<TavGamePlay::TimeManager>();
        Services::audio = &Engine::Node::Create("audio").Add<Audio>();
        Services::mainCamera = &Engine::Node::Create("camera_main");
        // Without this the camera would go with the old scene, and Services would point to a node
        // that is gone.
        Services::mainCamera->KeepAcrossScenes();
        Services::mainCameraController = &Services::mainCamera->Add<TavRender::MainCameraController>();
        // The list of rows stays open here; the loop appends the other panels, and the bracket
        // that closes it is added when the table is loaded.
        std::string rows = R"([{"id": "LoadingScenePanel", "showAudio": -1})";
        // A code panel is noted by its bare name, the script panels below as "show", name and
        // arguments; the expectations tell them apart by that.
        panels.AddCodePanel("LoadingScenePanel");
        for (const char* name : {"RankingBattleLoadingPanel", "MultiPlayersLoadingPanel", "LevelMapPanel",
                                 "MapResourcesPanel", "HolyTempleMainPanel", "InstanceZoneRaidPanel"})
        {
            rows += Engine::Concat(R"(, {"id": ")", name,
                                   R"(", "isFullScreen": 1, "showAudio": -1, "closeAudio": -1})");
            panels.AddScriptPanel(name);
        }
        Testing::LoadTables({{"panel", rows + "]"}});
        Client::StaticConfigManager::GetInstance().InitConfigData(); // other tests have other panels
        // The ear writes into the same notes as the panels, so a close shows up in its place among
        // them.
        ear.notes = &panels.notes;
        NotificationCenter::GetInstance().AddEventHandler<&Ear::OnClose>(Events::CLOSE_LOADING_PANEL, ear);
    }
    /// Seconds until the bar has come so far, to the frame.
    double TimeTo(float progress)
    {
        const double start = Engine::Time::Now();
        while (driver->CurrentProgress < progress && Engine::Time::Now() < start + 20)
        {
            Step();
        }
        return Engine::Time::Now() - start;
    }
    std::vector<std::string> Take() { return panels.Take(); }
    /// A full-screen panel appears once the header has gone, which is when the test says so.
    void ShowHeader()
    {
        panels.isHeaderSlow = true;
        UIManager::state.header = Engine::Node::Create("header", &panels.screen);
    }

    struct Ear : Engine::Object
    {
        void OnClose(Engine::Object*, TavNotification::TavEventArgs*)
        {
            notes->push_back("loading panel closes");
        }
        std::vector<std::string>* notes = nullptr;
    } ear;
    AsyncLoadSceneManager* driver = nullptr;
    Testing::PanelNotes panels;
};

TEST_F(SceneChange, WithoutABattleTheBarWaitsForThePanelThatComesBack)
{
    // The panel is asked for within this call, before a frame has passed.
    driver->AsyncLoadScene("MainScene");
    EXPECT_THAT(Take(), ElementsAre("LoadingScenePanel"));
    Step(10);
    EXPECT_EQ(driver->CurrentProgress, 0); // until the loading panel covers the screen
    // Names the panel to bring back. It is set before the load goes on, because the bar will wait
    // for that panel.
    LevelFinishedLoading::ShowingPanelName = "LevelMapPanel";
    ShowHeader();
    driver->LoadLoadingScene(false);
    EXPECT_NEAR(TimeTo(0.3f), 0.9, 0.03); // 3 s for the whole way
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "MainScene");
    EXPECT_THAT(Take(), ElementsAre("hide header"));
    // 4 s would be more than enough for the whole way, so the bar is being held at 0.96 by the
    // panel that has not appeared.
    Step(200);
    EXPECT_FLOAT_EQ(driver->CurrentProgress, 0.96f);
    UIManager::OnHeaderHideCompleted();
    EXPECT_THAT(Take(), ElementsAre("show LevelMapPanel []"));
    // The remaining 0.04 takes 0.012 s at this speed, which is one frame.
    EXPECT_NEAR(TimeTo(1), 0.02, 0.001); // 0.3 s for the whole way
    EXPECT_THAT(Take(), ElementsAre());
    // The close comes a frame after the bar is full, so the full bar is seen once.
    Step();
    EXPECT_THAT(Take(), ElementsAre("loading panel closes"));
    // The camera has been put at the place of camera_cutscenes in MainScene.
    EXPECT_EQ(Services::mainCamera->GetPosition(), Engine::Vector3(1, 2, 3));
}

TEST_F(SceneChange, TheEndOfOneDoesNotCloseThePanelOfTheNext)
{
    driver->AsyncLoadScene("LoginScene");
    driver->LoadLoadingScene(false);
    // The bar is full but the closing frame has not run, so the next load begins while the first
    // one's close is still due.
    TimeTo(1);
    Take();
    driver->AsyncLoadScene("MainScene");
    Step(5);
    // A close left over from the first load would be noted here and take away the panel that has
    // just opened.
    EXPECT_THAT(Take(), ElementsAre("LoadingScenePanel"));
}

TEST_F(SceneChange, ABattleHasTwoPartsAndStartsOnceBothAreThere)
{
    Services::battleManager->type = BattleTypes::PVE;
    driver->AsyncLoadScene("Forest");
    driver->LoadLoadingScene(false);
    // Drops the note of the opening panel, so that the last check sees only the close.
    Take();
    // Turned off first, so that finding it on later shows that the battle's start did it.
    Engine::Physics::SetStepping(false);
    EXPECT_LT(TimeTo(0.5f), 0.5);               // the scene is there at once: its part ends in 0.3 s
    EXPECT_TRUE(Engine::Physics::IsStepping()); // the battle has begun
    const float before = driver->CurrentProgress;
    Step(60);
    // 60 frames are 1.2 s, a fifth of the 6 s.
    EXPECT_NEAR(driver->CurrentProgress - before, 0.2f, 0.001f); // 6 s for the whole way
    Step(300);
    EXPECT_FLOAT_EQ(driver->CurrentProgress, 0.96f);
    // Reports the second part as done, which lets the bar leave 0.96.
    driver->EndingResourcesLoaded();
    Services::battleManager->type = BattleTypes::PLOT; // nobody is there who could land
    TimeTo(1);
    Step();
    EXPECT_THAT(Take(), ElementsAre("loading panel closes"));
}

TEST_F(SceneChange, NothingOfABattleGoesOnAfterALogOut)
{
    Engine::Node& camera = Engine::Node::Create("camera_ui");
    // The camera has to outlive the change to Forest, since fingers refers to a component on it.
    camera.KeepAcrossScenes();
    Services::uiCameraComponent = camera.Add<Engine::Camera>();
    const auto& fingers = camera.Add<Engine::InterfaceCamera>();
    Services::battleManager->type = BattleTypes::PVE;
    driver->AsyncLoadScene("Forest");
    driver->LoadLoadingScene(false);
    TimeTo(0.5f);
    EXPECT_TRUE(Engine::Physics::IsStepping());
    EXPECT_TRUE(fingers.allowsMultiTouch);
    // No frame is stepped before the checks, so the handlers must have stopped physics and
    // multi-touch by the time this call returns.
    NotificationCenter::GetInstance().PostNotification(Events::LOG_OUT_GAME);
    EXPECT_FALSE(Engine::Physics::IsStepping());
    EXPECT_FALSE(fingers.allowsMultiTouch);
}

TEST_F(SceneChange, EachKindOfBattleHasItsLoadingPanel)
{
    struct Case
    {
        BattleTypes type;
        BattleModules module;
        bool isReconnecting;
        const char* panel;
    };
    // A real-time ranking match and a team fight have panels of their own. Reconnecting to that
    // same fight falls back to the common panel, and so do the alliance boss and the normal match.
    for (const Case& each :
         {Case{BattleTypes::RPVP, BattleModules::PVP_RealTime, false, "show RankingBattleLoadingPanel []"},
          {BattleTypes::MPVE, BattleModules::MPVE_Dark_Area, false, "show MultiPlayersLoadingPanel []"},
          {BattleTypes::MPVE, BattleModules::MPVE_Dark_Area, true, "LoadingScenePanel"},
          {BattleTypes::MPVE, BattleModules::MPVE_ALLIANCEBOSS, false, "LoadingScenePanel"},
          {BattleTypes::PVP, BattleModules::PVP_Normal, false, "LoadingScenePanel"}})
    {
        Services::battleManager->type = each.type;
        Services::battleManager->module = each.module;
        // Type, module and this flag must be set before AsyncLoadScene, which chooses the panel at
        // once. No load is finished here: the next call simply takes over from the one before.
        Services::serverBattleManager->GetTimeLine().SetReconnecting(each.isReconnecting);
        driver->AsyncLoadScene("Forest");
        EXPECT_THAT(Take(), ElementsAre(each.panel));
    }
}

TEST_F(SceneChange, ASceneThatIsNotThereIsNamedAndLeadsHome)
{
    driver->AsyncLoadScene("Nowhere");
    driver->LoadLoadingScene(false);
    Step(200);
    EXPECT_TRUE(HasLogged("Nowhere"));
    // The driver has turned to MainScene by itself, but it waits for the loading panel again,
    // hence the second LoadLoadingScene.
    EXPECT_EQ(driver->CurrentAsyncLoadScene, "MainScene");
    driver->LoadLoadingScene(false);
    Step(100);
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "MainScene");
}

TEST_F(SceneChange, AMissingPlaceForTheCameraHoldsNothingUp)
{
    driver->AsyncLoadScene("LoginScene");
    driver->LoadLoadingScene(false);
    Step(60);
    EXPECT_TRUE(HasLogged("there is no camera_cutscenes in LoginScene"));
    // The missing node is only logged; the loading panel still closes within the 60 frames, or 1.2
    // s.
    EXPECT_THAT(Take(), ElementsAre("LoadingScenePanel", "loading panel closes"));
}

TEST_F(SceneChange, NothingOfTheOldSceneIsLeft)
{
    driver->AsyncLoadScene("MainScene");
    driver->LoadLoadingScene(false);
    Step(100);
    // The Ref does not keep the node alive: it turns false once the node is destroyed, which the
    // check near the end relies on.
    const Engine::Ref<Engine::Node> tree = Engine::Node::Find("tree");
    ASSERT_TRUE(tree);
    Services::battleManager->type = BattleTypes::PVE;
    driver->AsyncLoadScene("Forest");
    // Loaded in the middle of the change, so that two bundles are surely there for the cleanup to
    // find.
    ASSERT_TRUE(ABManager::LoadBundle("scenes/mainscene")); // with the one that holds the tree
    driver->LoadLoadingScene(false);
    // The bundles go during LoadLoadingScene itself, before another frame is stepped.
    EXPECT_TRUE(HasLogged("AssetBundle Manager : unload 2 bundles, 0 bundles remaining"));
    Step(100);
    EXPECT_FALSE(tree);
    EXPECT_NE(Engine::Node::Find("rock"), nullptr);
    EXPECT_EQ(ABManager::GetLoadedAssetBundle("scenes/mainscene"), nullptr);
}

TEST_F(SceneChange, TheLastBattlesPanelComesBack)
{
    auto& battle = *Services::battleManager;
    auto& data = DataCenterManager::GetInstance();
    // The raid panel takes its arguments from here: type 3 and id 301 become [3,301].
    data.UpdateUserDataByKey(
        "instance_zone", *Engine::Json::Parse(R"({"room_info": {"instanceType": 3, "instanceId": 301}})"));
    // This local hides the fixture's panels within the test, but Take and ShowHeader are members
    // and still use the fixture's. An empty string stands for a module that brings no panel back.
    const std::map<BattleModules, std::string> panels = {
        {BattleModules::PVE_Resources_EXP, "show MapResourcesPanel [2]"},
        {BattleModules::PVE_Teach, "show LevelMapPanel [1,1]"},
        {BattleModules::MPVE_Holy_Temple, "show HolyTempleMainPanel []"},
        {BattleModules::MPVE_Team_Instance, "show InstanceZoneRaidPanel [3,301]"},
        {BattleModules::MPVE_Dark_Area, ""}, // only for a team
        {BattleModules::PVE_Guide, ""}};
    for (const auto& [module, panel] : panels)
    {
        // Set anew on each pass, because ShowUIPanelAfterBattle leaves both at None, even for
        // modules without a panel.
        battle.module = module;
        battle.type = BattleTypes::PVE;
        ShowHeader();
        LevelFinishedLoading::ShowUIPanelAfterBattle();
        // The header is still there, so a panel that is due is only waited for, and the flag holds
        // the loading screen until it appears.
        EXPECT_EQ(LevelFinishedLoading::IsWaitingPanelLoading, !panel.empty());
        // Drops what was noted while the header was going, so that the next check sees the panel
        // alone.
        Take();
        UIManager::OnHeaderHideCompleted();
        EXPECT_EQ(Take(), panel.empty() ? std::vector<std::string>() : std::vector{panel});
        EXPECT_FALSE(LevelFinishedLoading::IsWaitingPanelLoading);
        EXPECT_EQ(battle.module, BattleModules::None);
        EXPECT_EQ(battle.type, BattleTypes::None);
    }
    // The joined key reaches into instance_zone and replaces room_info alone, leaving no type or
    // id to pass on.
    data.UpdateUserDataByKey("instance_zone&&room_info", Engine::Json::Object());
    battle.module = BattleModules::MPVE_Random_Instance;
    LevelFinishedLoading::ShowUIPanelAfterBattle();
    EXPECT_THAT(Take(), ElementsAre("show InstanceZoneRaidPanel []")); // the server has not said which

    // A panel that cannot be shown must not leave the loading screen up for ever.
    LevelFinishedLoading::ShowingPanelName = "Nonsense";
    LevelFinishedLoading::ShowUIPanelAfterBattle();
    EXPECT_FALSE(LevelFinishedLoading::IsWaitingPanelLoading);
}

} // namespace
