/*
 * Runs the home scene of the sample game on real content: the team on its stands, the turns of
 * their performances, day and night, taps, and hiding behind screens. The fixture fills the shared
 * services, the tables and the player's data first, because the scene relies on them once it is
 * loaded. A test then opens the scene, writes a team into the data, has the scene compare its
 * stands with it, and steps time or sends touches. Services and data are shared by the whole
 * program, so each test sets them up anew.
 */
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/DiskManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/ui/home/MainSceneUI.h"
#include "client/ui/panels/UIManager.h"
#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorController.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"
#include "tests/support/PackedContent.h"
#include "tests/support/PanelNotes.h"
#include "tests/support/Tables.h"

namespace MainSceneTest
{

using namespace Client;
using namespace Engine;
using TavGamePlay::SkillBehaviour;
using testing::ElementsAre;
using testing::IsEmpty;

/// The sample game's home, with the player's data and without scripts.
class HomeScene : public Testing::PackedContent
{
protected:
    HomeScene()
    {
        OpenSample();
        Testing::LoadSampleTables();
        Node& kept = Node::Create("kept parts");
        // Opening the scene would otherwise remove this node, and the services would point to
        // parts that are gone. The camera is kept for the same reason.
        kept.KeepAcrossScenes();
        kept.Add<PoolManager>();
        kept.Add<TavGamePlay::TimeManager>();
        Services::timeManager = kept.Get<TavGamePlay::TimeManager>();
        Node& battle = Node::Create("battle", &kept, false);
        Services::clientBattleManager = battle.Add<TavGamePlay::ClientBattleManager>();
        Node& camera = Node::Create("camera_main");
        camera.KeepAcrossScenes();
        camera.SetTag("MainCamera");
        camera.SetPosition({0, 2.9f, -21.5f});
        camera.SetEuler({7, 0, 0});
        camera.Add<Camera>().fieldOfView = 32;
        Services::mainCamera = camera;
        Services::mainCameraComponent = camera.Get<Camera>();
        // Heroes of earlier tests, whose tables are gone.
        TavNotification::NotificationCenter::GetInstance().PostNotification(
            TavNotification::Events::LOG_OUT_GAME);
        // A file that cannot be read counts as an empty object, so the tests would then go on
        // without the account's data. This has to come after the logout above, which would clear
        // it again.
        const auto account = Files::Read(Testing::SourceFolder() / "tests/data/server/enterGame.json");
        DataCenterManager::GetInstance().InitGameData(Json::Parse(account.value_or("{}")).value());
    }
    // The world goes first, while the panel notes are still there. Without this line the notes, a
    // member of this class, would be destroyed before the world of the base class.
    ~HomeScene() override { world.reset(); }

    // The notes are emptied after loading, so that a test sees no panels from the start of the
    // scene. A second call loads the scene again, and what the first one returned must not be used
    // any more.
    MainSceneUI& Open()
    {
        AssetLoader::LoadScene("MainScene");
        Step(2);
        panels.Take();
        return *Services::mainScene->Get<MainSceneUI>();
    }
    // This writes to the data alone. Each test calls CheckHeroData afterwards to bring the stands
    // in line with it.
    static void SetTeam(const std::vector<int>& heroes)
    {
        Json list = Json::Array();
        for (const int hero : heroes)
        {
            list.Append(hero);
        }
        DataCenterManager::GetInstance().UpdateUserDataByKey("user_formation&&d1&&heros", list);
    }
    /// "1 2 . . 5", by stand.
    static std::string GetTeam(const MainSceneUI& home)
    {
        std::string team;
        for (const auto& stand : home.HeroList)
        {
            // The model is the first child of its stand and is named after its hero. A model that
            // is hidden reads as "." just like an empty stand.
            const Node* const model = stand->GetChild(0);
            team += (team.empty() ? "" : " ") +
                    (model != nullptr && model->IsActive() ? model->GetName() : std::string("."));
        }
        return team;
    }
    // Takes points in the world and turns them into screen points through the main camera. Equal
    // points make a tap, different ones a drag.
    void Touch(const Vector3& from, const Vector3& to)
    {
        const auto& camera = *Services::mainCameraComponent;
        Input::PressTouch(0, Vector2(camera.WorldToScreen(from)));
        Step();
        Input::ReleaseTouch(0, Vector2(camera.WorldToScreen(to)));
        Step(4);
    }

    Testing::PanelNotes panels;
};

TEST_F(HomeScene, TheTeamStandsOnItsStands)
{
    MainSceneUI& home = Open();
    EXPECT_EQ(GetTeam(home), ". . . . ."); // until scripts call them
    // There are five stands for seven entries, so 6 and 7 are left out. The unknown 99 keeps its
    // stand empty instead of letting the next hero move up.
    SetTeam({1, 2, 99, 4, 5, 6, 7});
    home.CheckHeroData();
    EXPECT_EQ(GetTeam(home), "1 2 . 4 5");
    EXPECT_TRUE(HasLogged("a hero that the player has not: 99"));
    const Vector3 way = home.HeroList[3]->GetForward(); // towards the camera, and upright
    EXPECT_NEAR(way.y, 0, 1e-5f);
    // The facing has length 1, so the product is how far the camera lies in front of the hero
    // along that direction.
    EXPECT_GT(glm::dot(way, Services::mainCamera->GetPosition() - home.HeroList[3]->GetPosition()), 8);

    // These references turn false when their node is destroyed, which shows whether a model was
    // kept or replaced.
    const Ref<Node> first = home.HeroList[0]->GetChild(0);
    const Ref<Node> second = home.HeroList[1]->GetChild(0);
    home.CheckHeroData();
    EXPECT_TRUE(first && second); // nobody is made anew
    // Hero 1 keeps his stand and his model. Hero 2 moves from the second stand to the fourth, and
    // his old model is destroyed although he is still in the team.
    SetTeam({1, 4, 3, 2});
    home.CheckHeroData();
    EXPECT_EQ(GetTeam(home), "1 4 3 2 .");
    EXPECT_TRUE(first);
    EXPECT_FALSE(second);
    SetTeam({});
    home.CheckHeroData();
    EXPECT_EQ(GetTeam(home), ". . . . .");
    EXPECT_FALSE(first);
}

TEST_F(HomeScene, EverybodyHasHisTurnBeforeAnybodyHasAnother)
{
    MainSceneUI& home = Open();
    SetTeam({1, 2, 99, 5}); // who is not there delays nothing
    home.CheckHeroData();
    // The second call comes while models of the first are still loading. If both sets arrived,
    // more than three performers would show up below.
    home.RefreshHeroList(); // what the first call still loads does not join in
    Step(50);
    std::vector<const SkillBehaviour*> turns;
    std::vector<int> times; // in seconds
    std::map<const SkillBehaviour*, float> counters;
    for (int i = 0; i < 650; ++i)
    {
        Step(1, 0.1f);
        for (const SkillBehaviour* performance : Node::FindComponents<SkillBehaviour>())
        {
            if (performance->GetState() == SkillBehaviour::SkillStates::ReadyToGo)
            {
                continue;
            }
            // A turn is counted when a performer is seen for the first time or when his time
            // counter has gone back. The counter is remembered between turns, so a later
            // performance starts below the last value and counts as a new one.
            const auto [known, isNew] = counters.emplace(performance, 0.0f);
            if (isNew || performance->GetTimeCounter() < known->second)
            {
                turns.push_back(performance);
                // Steps are tenths of a second, and adding 5 rounds to the nearest second: steps
                // 85 to 94 all give 9.
                times.push_back((i + 5) / 10);
            }
            known->second = performance->GetTimeCounter();
        }
    }
    // Eight seconds for a full team of five, one more for each hero less.
    EXPECT_THAT(times, ElementsAre(9, 19, 29, 39, 49, 59));
    // Three heroes are two less than five, so turns are 8 + 2 = 10 seconds apart and six of them
    // fit into the 65 seconds. The first three must be different heroes and the last three the
    // same ones, in whatever order.
    ASSERT_EQ(turns.size(), 6u);
    EXPECT_EQ(std::set(turns.begin(), turns.begin() + 3).size(), 3u);
    EXPECT_EQ(std::set(turns.begin(), turns.begin() + 3), std::set(turns.begin() + 3, turns.end()));
}

TEST_F(HomeScene, WhoWasBehindAScreenPerformsAgainAfterwards)
{
    MainSceneUI& home = Open();
    SetTeam({1, 2, 5});
    home.CheckHeroData();
    Step(20);
    home.SetEnvironmentState(false);
    // These 25 seconds hold two turns of 10 seconds. They must not leave the scene waiting for a
    // performance that never took place.
    Step(250, 0.1f); // two of them would have had their turn
    home.SetEnvironmentState(true);
    const auto isPerforming = [](const SkillBehaviour* performance)
    { return performance->GetState() != SkillBehaviour::SkillStates::ReadyToGo; };
    bool hasPerformed = false;
    // Twelve seconds are a little more than the 10 between turns of three heroes. Every step is
    // looked at, as a performance may be over before the end.
    for (int i = 0; i < 120 && !hasPerformed; ++i)
    {
        Step(1, 0.1f);
        hasPerformed = std::ranges::any_of(Node::FindComponents<SkillBehaviour>(), isPerforming);
    }
    EXPECT_TRUE(hasPerformed);
}

TEST_F(HomeScene, ItIsDayOrNight)
{
    struct Case
    {
        Json setting;
        int hour;
        bool isDay;
    };
    // Setting 1 is day and 2 is night at any hour, while 3 goes by the server's clock: day from 6
    // up to and including 17. Another number or no value gives day, which the hour 23 proves,
    // since the clock would say night.
    for (const Case& given : {Case{1, 23, true},
                              {2, 12, false},
                              {3, 5, false},
                              {3, 6, true},
                              {3, 17, true},
                              {3, 18, false},
                              {7, 23, true},
                              {{}, 23, true}})
    {
        // Setting and time are written before the scene opens, because each case reads the theme
        // right after loading.
        DiskManager::WriteSetting("sceneState", given.setting);
        Services::timeManager->SetServerTimeStamp(1'699'920'000 + given.hour * 3600, false); // midnight
        const MainSceneUI& home = Open();
        EXPECT_EQ(home.SceneThemes[0]->IsActive(), given.isDay) << given.setting.Write() << " " << given.hour;
        EXPECT_EQ(home.SceneThemes[1]->IsActive(), !given.isDay);
        EXPECT_EQ(home.SceneRenderType == SceneRenderingControllerTypes::NormalDay, given.isDay);
    }
}

TEST_F(HomeScene, ATapOnAHeroOpensHisPanel)
{
    MainSceneUI& home = Open();
    panels.AddScriptPanel("HeroInfoPanelNew");
    SetTeam({1, 2});
    home.CheckHeroData();
    Step(2);
    // One unit above the stand, so that the touch meets the body and not the ground.
    const Vector3 first = home.HeroList[0]->GetPosition() + Vector3(0, 1, 0);
    const Vector3 second = home.HeroList[1]->GetPosition() + Vector3(0, 1, 0);
    panels.Take();
    // Neither of these is a tap: the first is let go over another hero, the second four units
    // above the one pressed.
    Touch(first, second);
    Touch(first, first + Vector3(0, 4, 0));
    EXPECT_THAT(panels.Take(), IsEmpty());
    Touch(second, second);
    EXPECT_THAT(panels.Take(), testing::Contains("show HeroInfoPanelNew [2]"));
    // With the home switched off, the same tap that would open a panel must do nothing.
    home.SetActive(false);
    Touch(first, first);
    EXPECT_THAT(panels.Take(), IsEmpty());
}

TEST_F(HomeScene, ItHidesBehindScreens)
{
    MainSceneUI& home = Open();
    // No team is set here, so it comes from the account read in the constructor. Its first place
    // has to be filled, or the look-up of hero 0 below throws.
    home.CheckHeroData();
    home.SetEnvironmentState(false);
    EXPECT_FALSE(home.Environment->IsActive());
    EXPECT_FALSE(home.HeroList[0]->IsActive());
    home.SetEnvironmentState(true);
    EXPECT_TRUE(home.Environment->IsActive());
    EXPECT_TRUE(home.HeroList[0]->IsActive());
    // Being switched off and on can reset an animator, so both the state of the base layer and the
    // weight of the next layer are checked after the return.
    const auto& hero = *home.Heros.at(0)->Get<Animator>(); // stands as before, and joins no battle
    EXPECT_EQ(hero.GetCurrentState(0).fullPathHash, AnimatorController::Hash("Base.Idle"));
    EXPECT_EQ(hero.GetLayerWeight(1), 1);
    for (const int type : {0, 3, 9}) // what nobody knows is lit as heroes are
    {
        EXPECT_EQ(home.SetSceneRenderingController(static_cast<SceneRenderingControllerTypes>(type)),
                  home.RenderingControllers[2].Get());
    }
}

} // namespace MainSceneTest
