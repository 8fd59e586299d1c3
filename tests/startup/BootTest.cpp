/*
 * Starts the client on packed sample content and steps it frame by frame through login, scripts,
 * levels and repairs. Start loads the first scene; from there the opening, the installation and
 * the Lua scripts follow by themselves, and the tests check the state after a counted number of
 * steps. Other tests call LocalStart, PatchInstall or the road of NetWorkConnection directly and
 * look at what becomes of the files under folder / "data". Services and several switches are
 * static, so the fixture has to set them in order for each test.
 */
#include "client/assets/ABManager.h"
#include "client/assets/IOUtility.h"
#include "client/base/DiskManager.h"
#include "client/base/Services.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/StartUpRoad.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Player.h"
#include "client/records/BattleTypes.h"
#include "client/records/HeroRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/camera/GameCameras.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/script/CoreBindLua.h"
#include "client/services/Audio.h"
#include "client/startup/Daemon.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/ClientRepair.h"
#include "client/update/ContentVersion.h"
#include "client/update/DeliveredScripts.h"
#include "client/update/LocalStart.h"
#include "client/update/PatchInstall.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Restore.h"
#include "engine/device/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/io/Files.h"
#include "engine/physics/Physics.h"
#include "engine/widgets/Label.h"
#include "tests/support/Folders.h"
#include "tests/support/PackedContent.h"
#include "tests/support/StepUntil.h"

namespace
{

using namespace Client;
using TavDaemon::Daemon;
using TavRender::CameraType;
using TavRender::GameCameras;

/// The sample content, started as the program starts it.
class Boot : public Testing::PackedContent
{
protected:
    Boot()
    {
        // Two daemons would otherwise be in the scene after Start. The static values below outlive
        // a test, so they are set here to where a new start finds them.
        Engine::Node::Find("daemon")->Destroy(); // the first scene brings its own
        ClientRepair::IsOffered = true;
        ClientRepair::IsRunning = false;
        ContentVersion::Resources = 0;
    }
    ~Boot() override
    {
        // Ends the Lua state, which is reached through a single instance, so that no script of
        // this test is still there in the next one.
        CoreBindLua::Shutdown();
        Engine::Log::SwitchOn(true);
    }

    void Start()
    {
        OpenSample();
        // Cleared after the sample is opened and before the scene loads, so that the log holds
        // only what the start itself reports.
        log.clear();
        Engine::Scenes::Load("Startup");
        Step();
    }
    /// The track that plays, by its file.
    static std::string GetMusic()
    {
        // The stem drops the folder and the ending, so a clip named a/Loading_Bg.ogg gives
        // Loading_Bg. Silence gives an empty string. Services::audio has to be there, so this is
        // for use after Start.
        const auto* music = Services::audio->GetNode().Get<Engine::AudioSource>();
        return music->IsPlaying() ? std::filesystem::path(music->GetClip()->GetName()).stem().string() : "";
    }
    /// As the battle does it, behind the loading panel.
    template <class Destination> void GoTo(const Destination& destination)
    {
        // While the scene loads, the panel must be up and the music silent. Only after
        // EndingResourcesLoaded has been called may the progress reach 1 and the panel close. A
        // failed ASSERT_NE leaves just this function; the test that called it goes on.
        auto& driver = TavDaemon::AsyncLoadSceneManager::GetInstance();
        driver.AsyncLoadScene(destination);
        Step(10);
        const auto* panel = UIManager::GetUI(PanelName::LoadingScenePanel);
        ASSERT_NE(panel, nullptr);
        EXPECT_TRUE(panel->GetNode().IsActive());
        EXPECT_EQ(GetMusic(), "");
        Step(20);
        driver.EndingResourcesLoaded();
        Step(30);
        EXPECT_EQ(driver.CurrentProgress, 1);
        EXPECT_FALSE(panel->GetNode().IsActive());
        Step(5);
    }
};

// With the step in Start this takes 1 + 1 + 40 + 4 + 25 = 71 steps until the scripts are up, which
// is why the other tests get there with Step(80). The checks in between hold the order: login
// scene, logo, then scripts and music.
TEST_F(Boot, TheFirstSceneLeadsThroughTheOpeningToTheScripts)
{
    Start();
    // Whatever the first scene lacks is logged with these words, as the last test shows, so their
    // absence means a complete scene.
    EXPECT_THAT(log,
                testing::Not(testing::Contains(testing::HasSubstr("first scene")))); // nothing is missing
    EXPECT_TRUE(Services::player && Services::uiCameraComponent && Services::keptPanels &&
                Services::fixClientLabel);
    EXPECT_FALSE(Services::fixClientButton->IsActive());
    EXPECT_FALSE(Engine::Physics::IsStepping());
    Step();
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "LoginScene");
    EXPECT_NE(Services::mainCamera->GetPosition(), Engine::Vector3(0)); // where that scene wants it
    Step(40);
    EXPECT_EQ(Services::scenePanels->GetChildCount(), 0u);
    Step(4);
    EXPECT_EQ(Services::scenePanels->GetChildCount(), 1u); // the logo
    EXPECT_FALSE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
    Step(25);
    EXPECT_TRUE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
    EXPECT_EQ(GetMusic(), "Loading_Bg");
    EXPECT_FALSE(ClientRepair::IsOffered);
    EXPECT_EQ(DiskManager::ReadTempDataFromDisk("clientVersion"), Engine::Json(Engine::Application::version));
    const Engine::Node* const version = Engine::Node::Find("UI_Loading_Logo/Version");
    ASSERT_NE(version, nullptr);
    EXPECT_EQ(version->Get<Engine::Label>()->GetText(), "Ver: " + Engine::Application::version + ".20.3110");
}

TEST_F(Boot, ARepairStartsOverWithNothingDownloaded)
{
    Start();
    Step(80);
    ClientRepair::IsOffered = true; // as if the scripts had not come up
    const auto downloaded = folder / "data/Binaries/hero_base.bbb";
    ASSERT_TRUE(Engine::Files::Write(downloaded, "damaged"));
    ASSERT_TRUE(Engine::Files::Write(folder / "data/TempImage/kept.png", "picture"));
    ClientRepair::ShowButton();
    EXPECT_TRUE(Services::fixClientButton->IsActive());

    ClientRepair::Ask();
    EXPECT_EQ(Engine::Files::Read(downloaded), "damaged"); // until the player agrees
    // The player's agreement is given by calling the panel's handler. The cast to a reference
    // throws if the panel is of another type.
    dynamic_cast<ConfirmCancelPanel&>(*UIManager::GetUI(PanelName::ConfirmCancelPanel)).OnConfirmClicked();
    Step(30); // of the update panel
    // The damaged file held 7 bytes, so more than 1000 means that it was fetched anew. The picture
    // is no part of the content and has to survive the repair.
    EXPECT_GT(std::filesystem::file_size(downloaded), 1000u);
    EXPECT_TRUE(std::filesystem::exists(folder / "data/TempImage/kept.png"));
    Step(5); // the update panel has nothing to fetch
    EXPECT_TRUE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
    EXPECT_FALSE(Services::fixClientButton->IsActive());
    EXPECT_FALSE(ClientRepair::IsRunning);
}

/// Scripts that a later delivery has no more go, however they came; what the player has made stays.
TEST_F(Boot, NoScriptOutlivesItsDelivery)
{
    const auto source = folder / "own";
    // Makes a delivery of exactly these scripts and installs it. The old source scripts are
    // deleted first, so a name that is left out is really missing from the new delivery, and
    // files.json gets a different text each time.
    const auto deliver = [&](std::initializer_list<const char*> names, const char* mark)
    {
        Engine::Files::Delete(source / "scripts");
        for (const char* const name : names)
        {
            ASSERT_TRUE(Engine::Files::Write(source / "scripts" / name, "--"));
        }
        ASSERT_TRUE(Engine::Files::Write(source / "files.json", mark));
        ASSERT_TRUE(LocalStart::InstallContent("en_us"));
    };
    // Paths relative to the installed scripts, in whatever order the folder is read, hence the
    // unordered comparisons below.
    const auto installed = [this]
    {
        std::vector<std::string> names;
        const auto scripts = folder / "data/Lua/Lua";
        for (const auto& file : AssetBundleManagement::IOUtility::GetAllFilesInDirectory(scripts))
        {
            names.push_back(file.lexically_relative(scripts).string());
        }
        return names;
    };
    OpenSample();
    std::filesystem::create_directory(source);
    std::filesystem::copy(Engine::Application::builtInFolder / "Configs", source / "Configs",
                          std::filesystem::copy_options::recursive);
    // From here on the installation reads from this folder, where the test decides which scripts
    // exist; the configurations are the sample's.
    Engine::Application::builtInFolder = source;
    deliver({"Game.lua", "ui/Old.lua"}, "first");
    ASSERT_TRUE(Engine::Files::Write(folder / "data/Lua/Lua/Try.lua", "--"));
    ASSERT_TRUE(Engine::Files::Write(folder / "data/tempExtract/0/Lua/Lua/ui/Patched.lua", "--"));
    ASSERT_TRUE(PatchInstall({folder / "data/tempExtract/0"}, 3111).Run([](float) {}));
    EXPECT_THAT(installed(),
                testing::UnorderedElementsAre("Game.lua", "Try.lua", "ui/Old.lua", "ui/Patched.lua"));
    // Old.lua came with the first delivery and Patched.lua with a patch; the second delivery has
    // neither, so both go. Try.lua was written by hand and belongs to no delivery, so it stays.
    deliver({"Game.lua", "ui/New.lua"}, "second");
    EXPECT_THAT(installed(), testing::UnorderedElementsAre("Game.lua", "Try.lua", "ui/New.lua"));

    // Where a delivery has a script of the same name, the player's is put aside.
    const auto scripts = folder / "data/Lua/Lua";
    ASSERT_TRUE(Engine::Files::Write(scripts / "Try.lua", "-- mine"));
    deliver({"Game.lua", "Try.lua"}, "third");
    // The same clash, this time with a patch. OwnScripts is already taken by Try.lua from the
    // delivery before, so this script ends up in OwnScripts2.
    ASSERT_TRUE(Engine::Files::Write(scripts / "ui/Patched.lua", "-- mine too"));
    ASSERT_TRUE(Engine::Files::Write(folder / "data/tempExtract/0/Lua/Lua/ui/Patched.lua", "--"));
    ASSERT_TRUE(PatchInstall({folder / "data/tempExtract/0"}, 3112).Run([](float) {}));
    EXPECT_THAT(installed(), testing::UnorderedElementsAre("Game.lua", "Try.lua", "ui/Patched.lua"));
    EXPECT_EQ(Engine::Files::Read(scripts / "Try.lua"), "--");
    EXPECT_EQ(Engine::Files::Read(folder / "data/OwnScripts/Try.lua"), "-- mine");
    EXPECT_EQ(Engine::Files::Read(folder / "data/OwnScripts2/ui/Patched.lua"), "-- mine too");
}

/// Somebody packs his game anew while it runs, logs out and in again.
TEST_F(Boot, NewScriptsDoNotRunBesideOldOnes)
{
    Start();
    Step(80);
    const auto packed = folder / "packed";
    // The copy is changed and not the folder in use, so the running game keeps its content until
    // builtInFolder is switched to the copy and the player logs out.
    std::filesystem::copy(Engine::Application::builtInFolder, packed,
                          std::filesystem::copy_options::recursive);
    const auto script = packed / "scripts/Game.lua";
    const std::string text = Engine::Files::Read(script).value();
    ASSERT_TRUE(Engine::Files::Write(script, "function IsPackedAnew() return true end\n" + text));
    ASSERT_TRUE(Engine::Files::Write(packed / "files.json", "{}"));
    Engine::Application::builtInFolder = packed;
    Services::netWorkConnection->LogoutGame();
    Step(40);
    // The function exists only in the changed script, so an answer of true shows that the Lua
    // state was made anew and runs the new text.
    EXPECT_TRUE(CoreBindLua::GetInstance().Find("IsPackedAnew").Ask());
    EXPECT_EQ(GetMusic(), "Loading_Bg");
}

/// It begins with nothing that another one has fetched. What the player has made can't be fetched again.
TEST_F(Boot, ANewVersionPutsThePlayersOwnScriptsAside)
{
    Start();
    Step(80);
    const auto own = folder / "data/Lua/Lua/tries/Try.lua";
    ASSERT_TRUE(Engine::Files::Write(own, "-- mine"));
    auto& road = Services::netWorkConnection->GetRoad();
    // With the version unchanged, nothing is put aside.
    road.SwitchNetWork();
    EXPECT_TRUE(std::filesystem::exists(own));
    // Restore remembers the real version and puts it back at the end, also after the plain
    // assignment of 9.0.1 below.
    const Engine::Restore newer(Engine::Application::version, "9.0.0");
    road.SwitchNetWork();
    EXPECT_FALSE(std::filesystem::exists(own));
    ASSERT_TRUE(Engine::Files::Write(own, "-- another one"));
    Engine::Application::version = "9.0.1";
    road.SwitchNetWork();
    // Both scripts had the same path. The second goes into a folder of its own, so it does not
    // overwrite the first.
    for (const auto& [place, text] : {std::pair{"OwnScripts", "-- mine"}, {"OwnScripts2", "-- another one"}})
    {
        EXPECT_EQ(DeliveredScripts::FilesIn(folder / "data" / place),
                  DeliveredScripts::Names{"tries/Try.lua"});
        EXPECT_EQ(Engine::Files::Read(folder / "data" / place / "tries/Try.lua"), text);
    }
}

/// A slip in it opens the question, and one key answers that.
TEST_F(Boot, ARepairKeepsTheScriptThatHasFailed)
{
    Start();
    Step(80);
    // This fails as soon as it is run, which is enough to keep the scripts from coming up.
    ASSERT_TRUE(Engine::Files::Write(folder / "data/Lua/Lua/Try.lua", "error('a slip')"));
    // Asks for a new Lua state; the scripts are already up, and the start has to run them again to
    // meet the bad one.
    CoreBindLua::GetInstance().NeedDisposeLuaState = true;
    Services::netWorkConnection->GetRoad().InitGame();
    Step(35);
    EXPECT_FALSE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
    dynamic_cast<ConfirmCancelPanel&>(*UIManager::GetUI(PanelName::ConfirmCancelPanel)).OnConfirmClicked();
    Step(35);
    EXPECT_TRUE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
    EXPECT_EQ(DeliveredScripts::FilesIn(folder / "data/OwnScripts"), DeliveredScripts::Names{"Try.lua"});
    EXPECT_EQ(Engine::Files::Read(folder / "data/OwnScripts/Try.lua"), "error('a slip')");
}

/// As on a full disk, where no folder can be made for them.
TEST_F(Boot, ScriptsThatCannotBePutAsideStayWhereTheyAre)
{
    Start();
    Step(80);
    const auto own = folder / "data/Lua/Lua/tries/Try.lua";
    ASSERT_TRUE(Engine::Files::Write(own, "-- mine"));
    ASSERT_TRUE(Engine::Files::Write(folder / "data/OwnScripts", "no folder"));
    // Scripts on their way aside pass through OwnScripts.part. A link to a place that does not
    // exist takes that name, so no folder can be made there, and the plain file above blocks
    // OwnScripts itself.
    std::filesystem::create_symlink("nowhere", folder / "data/OwnScripts.part");
    const Engine::Restore newer(Engine::Application::version, "9.0.0");
    Services::netWorkConnection->GetRoad().SwitchNetWork();
    EXPECT_EQ(Engine::Files::Read(own), "-- mine");
}

/// The program has ended while it put scripts aside, and before that while it installed its own.
TEST_F(Boot, OnlyThePlayersOwnScriptsArePutAsideWhateverWasCutOff)
{
    OpenSample();
    const auto scripts = folder / "data/Lua/Lua";
    // A file named ui stands where the installation needs a folder, so it breaks off after
    // Game.lua has been written.
    ASSERT_TRUE(Engine::Files::Write(scripts / "ui", "in the way of a folder"));
    EXPECT_THROW((void)LocalStart::InstallContent("en_us"), std::exception);
    ASSERT_TRUE(std::filesystem::exists(scripts / "Game.lua"));
    Engine::Files::Delete(scripts / "ui");
    // Game.lua is left from the broken installation. It must count as delivered and simply go; if
    // it were taken for the player's, OwnScripts would appear.
    EXPECT_TRUE(LocalStart::Clear());
    EXPECT_FALSE(std::filesystem::exists(folder / "data/OwnScripts"));

    ASSERT_TRUE(LocalStart::InstallContent("en_us"));
    ASSERT_TRUE(Engine::Files::Write(scripts / "tries/Try.lua", "-- mine"));
    // The state after an end in the middle of putting aside: the whole folder is moved, delivered
    // scripts and the player's together. The next installation has to finish the work, keep only
    // Try.lua in OwnScripts and install the rest again.
    std::filesystem::rename(scripts, folder / "data/OwnScripts.part");
    ASSERT_TRUE(LocalStart::InstallContent("en_us"));
    EXPECT_EQ(DeliveredScripts::FilesIn(folder / "data/OwnScripts"),
              DeliveredScripts::Names{"tries/Try.lua"});
    EXPECT_TRUE(std::filesystem::exists(scripts / "ui/Login.lua"));
}

/// Whoever writes scripts may have linked the folder in which he does.
TEST_F(Boot, NoScriptIsDeletedBehindALink)
{
    OpenSample();
    const auto scripts = folder / "data/Lua/Lua";
    const auto checkout = folder / "checkout";
    // First the whole scripts folder is a link, then only the folder ui inside it.
    for (const char* const linked : {"", "ui"})
    {
        ASSERT_TRUE(LocalStart::InstallContent("en_us"));
        // The round before has left its files there, and a folder can't be renamed onto one that
        // is not empty.
        Engine::Files::Delete(checkout);
        std::filesystem::rename(scripts / linked, checkout);
        // Appending an empty name to a path adds a separator at its end, and a link can't be made
        // under such a name, so the empty case uses scripts itself.
        std::filesystem::create_directory_symlink(checkout, *linked ? scripts / linked : scripts);
        const auto before = DeliveredScripts::FilesIn(checkout);
        ASSERT_FALSE(before.empty());
        EXPECT_TRUE(LocalStart::Clear());
        // The link goes with the scripts folder, but the files that it points to must all still be
        // there.
        EXPECT_EQ(DeliveredScripts::FilesIn(checkout), before);
        EXPECT_FALSE(std::filesystem::exists(scripts));
    }
}

TEST_F(Boot, WithoutAServerNobodyWaitsForItsPackages)
{
    Start();
    Step(80);
    // The manifest names a package that has not been downloaded. With no server to send it, the
    // start must go on without it and not wait.
    ASSERT_TRUE(Engine::Files::Write(
        folder / "data/AssetBundles/Android/PackageManifest.json",
        R"([{"name_": "music.zip", "hasDownloaded_": false, "flag_": 0, "location_": 1}])"));
    CoreBindLua::GetInstance().DisposetLuaState();
    Services::netWorkConnection->GetRoad().InitGame();
    Step(30);
    EXPECT_TRUE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
}

TEST_F(Boot, AnInstallationThatWasCutOffIsDoneAgain)
{
    OpenSample();
    EXPECT_TRUE(LocalStart::InstallContent("en_us"));
    const auto scripts = AssetBundleManagement::IOUtility::GetAllFilesInDirectory(folder / "data/Lua");
    // At least one other script has to remain after the deletion, so that the folder looks
    // installed but is not complete.
    ASSERT_GT(scripts.size(), 1u);
    Engine::Files::Delete(scripts.back());
    EXPECT_TRUE(LocalStart::InstallContent("en_us"));
    EXPECT_TRUE(std::filesystem::exists(scripts.back())); // what was lost is put back
    // Now the scripts are complete and only the note of the version is missing. Installing again
    // must succeed and keep them.
    Engine::Files::Delete(DiskManager::GetConfigVersionPath());
    EXPECT_TRUE(LocalStart::InstallContent("en_us"));
    EXPECT_TRUE(std::filesystem::exists(scripts.back()));
}

TEST_F(Boot, ADamagedTableAndDamagedTextsArePutBack)
{
    OpenSample();
    ASSERT_TRUE(LocalStart::InstallContent("en_us"));
    const auto table = folder / "data/Binaries/hero_base.bbb";
    const auto texts = folder / "data/Locales/en_us.bbb";
    const auto sound = Engine::Files::Read(table);
    // The table loses its second half and the texts their first byte. Both files still exist, so
    // looking only for missing files would not notice the damage.
    ASSERT_TRUE(Engine::Files::Write(table, sound->substr(0, sound->size() / 2)));
    ASSERT_TRUE(Engine::Files::Write(texts, Engine::Files::Read(texts)->substr(1)));
    Start();
    Step(80);
    EXPECT_TRUE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
    EXPECT_EQ(StaticConfigManager::GetInstance().GetHeroItemByItemID(101)->ItemName, "Odrun");
    EXPECT_EQ(Engine::Files::Read(table), sound);
}

TEST_F(Boot, TheGameGoesToALevelAndBack)
{
    Start();
    Step(80);
    GoTo("MainScene");
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "MainScene");
    EXPECT_EQ(GetMusic(), "MainScene_Bg");
    // The Ref turns false when its node is destroyed, which shows later that the level has
    // replaced this scene.
    const Engine::Ref<Engine::Node> village = Engine::Node::Find("Village");
    EXPECT_TRUE(village);
    EXPECT_EQ(ABManager::GetLoadedAssetBundle("templates/scenery"),
              nullptr); // what a scene needs goes with its bundle

    const auto account = Engine::Files::Read(Testing::SourceFolder() / "tests/data/server/enterGame.json");
    DataCenterManager::GetInstance().InitGameData(Engine::Json::Parse(account.value_or("{}")).value());
    // The kind of battle, the level and the team have to be set before the scene of the level is
    // loaded, as its battle is built from them.
    Services::battleManager->type = TavGamePlay::BattleTypes::PVE;
    Services::battleManager->module = TavGamePlay::BattleModules::PVE_Normal;
    Services::clientBattleManager->InitMapLevelInfo(10001);
    Services::player->PlayerTeamIds = {1, 2};
    TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene(10001);
    // Here nobody calls EndingResourcesLoaded by hand as GoTo does. The level is ready when its
    // way points are there, the loading panel is closed and music plays, however many steps that
    // takes.
    const auto isThere = [] // the level's own things come after its scene
    {
        const auto* panel = UIManager::GetUI(PanelName::LoadingScenePanel);
        return Services::clientBattleManager->GetField().GetWayPointCount(Client::BattleSide::Player, 0) >
                   2 &&
               panel != nullptr && !panel->GetNode().IsActive() && !GetMusic().empty();
    };
    ASSERT_TRUE(Testing::StepUntil([this] { Step(); }, isThere));
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "BattleForest");
    EXPECT_EQ(GetMusic(), "Battle_Bg");
    EXPECT_FALSE(village);

    Services::battleManager->type = TavGamePlay::BattleTypes::None;
    GoTo("LoginScene");
    EXPECT_EQ(GetMusic(), ""); // its opening brings its own
}

TEST_F(Boot, CamerasFollowTheirMask)
{
    const auto make = [](const char* name) { return &Engine::Node::Create(name); };
    Services::mainCamera = make("main");
    Services::uiCamera = make("ui");
    // Names the cameras that are on. Node::Find passes over nodes that are switched off, so the
    // camera of the cut scene is listed only while it is active.
    const auto on = []
    {
        return std::string(Services::mainCamera->IsActive() ? "main " : "") +
               (Services::uiCamera->IsActive() ? "ui " : "") +
               (Engine::Node::Find("cut") != nullptr ? "cut" : "");
    };
    GameCameras::SetCutSceneCamera(nullptr);
    // 5 holds both Main and UI, as the last check shows: UI added to Main gives 5. Going from
    // there to Main alone leaves the camera of the widgets on.
    GameCameras::SetActiveCameras(static_cast<CameraType>(5));
    GameCameras::SetActiveCameras(CameraType::Main);
    EXPECT_EQ(on(), "main ui "); // never switched off here
    EXPECT_EQ(GameCameras::CurrentActiveCameras, CameraType::Main);
    GameCameras::SetCutSceneCamera(make("cut"));
    // None works on all cameras at once: enabling it switches the three of them off and disabling
    // it brings them back, while the mask stays at Main.
    GameCameras::EnableCamera(CameraType::None);
    EXPECT_EQ(on(), "");
    EXPECT_EQ(GameCameras::CurrentActiveCameras, CameraType::Main);
    GameCameras::DisableCamera(CameraType::None);
    EXPECT_EQ(on(), "main ui cut");
    // Here the mask does change: main goes off and is taken out of it, which leaves None.
    GameCameras::DisableCamera(CameraType::Main);
    EXPECT_EQ(on(), "ui cut");
    EXPECT_EQ(GameCameras::CurrentActiveCameras, CameraType::None);
    // Brings main back and switches the camera of the cut scene off.
    GameCameras::SetActiveCameras(CameraType::Main);
    EXPECT_EQ(on(), "main ui ");
    GameCameras::EnableCamera(CameraType::UI);
    EXPECT_EQ(GameCameras::CurrentActiveCameras, static_cast<CameraType>(5));
}

TEST_F(Boot, ThePointerIsOverAWidgetOrOverTheScene)
{
    Start();
    Step(2);
    // The button is off after a normal start, and only an active widget can lie under the pointer.
    Services::fixClientButton->SetActive(true);
    Step();
    const Engine::Vector3 button =
        Services::uiCameraComponent->WorldToScreen(Services::fixClientLabel->GetNode().GetPosition());
    for (const auto& [place, isOver] :
         {std::pair(Engine::Vector2(button), true), {Engine::Vector2(20, 150), false}})
    {
        Engine::Input::PressTouch(0, place);
        Step();
        EXPECT_EQ(GameCameras::IsRaycastOnUI(), isOver);
        Engine::Input::ReleaseTouch(0, {100, 100}); // elsewhere: no click
        Step(2);
    }
}

TEST_F(Boot, WhatTheFirstSceneLacksIsNamedOnce)
{
    // A first scene with nothing but a bare daemon in it. Start is not used, since it would open
    // the complete sample; the changed file has to be packed before the scene is loaded.
    AddFile("scenes/Startup.json",
            R"({"nodes": [{"name": "daemon", "components": [{"type": "TavDaemon.Daemon"}]}]})");
    Pack();
    Engine::Scenes::Load("Startup");
    Step();
    // Counts equal lines, since a message that came again with each frame would still pass a mere
    // search.
    EXPECT_EQ(std::ranges::count(log, "the first scene has no object camera_main"), 1);
    EXPECT_TRUE(HasLogged("the first scene's object daemon has no Client.NetWorkConnection"));
}

} // namespace
