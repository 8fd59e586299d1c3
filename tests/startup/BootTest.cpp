#include "client/base/DiskManager.h"
#include "client/base/Panels.h"
#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/Player.h"
#include "client/script/CoreBindLua.h"
#include "client/services/Audio.h"
#include "client/startup/Daemon.h"
#include "engine/audio/AudioSource.h"
#include "engine/io/Files.h"
#include "engine/physics/Physics.h"
#include "tests/support/PackedContent.h"

namespace
{

using namespace Client;
using TavDaemon::Daemon;
using CameraType = Daemon::CameraType;

/// The sample content, started as the program starts it.
class Boot : public Testing::PackedContent
{
protected:
    Boot()
    {
        Engine::Node::Find("daemon")->Destroy(); // the first scene brings its own
        Daemon::CanFixClient = true;
        Daemon::IsClientFixing = false;
        Daemon::ResourceVersion = 0;
    }
    ~Boot() override
    {
        CoreBindLua::Shutdown();
        Engine::Log::SwitchOn(true);
    }

    void Start()
    {
        OpenSample();
        log.clear();
        Engine::Scenes::Load("Startup");
        Step();
    }
    static bool IsMusicPlaying()
    {
        const auto sources = Services::audio->GetNode().GetAll<Engine::AudioSource>();
        return std::any_of(sources.begin(), sources.end(), [](auto* source) { return source->IsPlaying(); });
    }
};

TEST_F(Boot, TheFirstSceneLeadsThroughTheOpeningToTheScripts)
{
    Start();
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
    EXPECT_TRUE(IsMusicPlaying());
    EXPECT_FALSE(Daemon::CanFixClient);
    EXPECT_EQ(DiskManager::ReadTempDataFromDisk("clientVersion"), Engine::Json("1.0.0"));
    EXPECT_EQ(Daemon::GameResVersion(), "1.0.0.20.3110");
}

TEST_F(Boot, ARepairStartsOverWithNothingDownloaded)
{
    Start();
    Step(80);
    Daemon::CanFixClient = true; // as if the scripts had not come up
    const auto downloaded = folder / "data/Binaries/hero_base.bbb";
    ASSERT_TRUE(Engine::Files::Write(downloaded, "damaged"));
    ASSERT_TRUE(Engine::Files::Write(folder / "data/TempImage/kept.png", "picture"));
    Daemon::ConfigFixClientButton();
    EXPECT_TRUE(Services::fixClientButton->IsActive());

    std::optional<Panels::Question> asked;
    Panels::Ask = [&asked](const Panels::Question& question) { asked = question; };
    Daemon::FixClient();
    Panels::Ask = nullptr;
    ASSERT_TRUE(asked && asked->confirm);
    EXPECT_EQ(Engine::Files::Read(downloaded), "damaged"); // until the player agrees
    asked->confirm();
    EXPECT_GT(std::filesystem::file_size(downloaded), 1000u);
    EXPECT_TRUE(std::filesystem::exists(folder / "data/TempImage/kept.png"));
    EXPECT_TRUE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
    EXPECT_FALSE(Services::fixClientButton->IsActive());
    EXPECT_FALSE(Daemon::IsClientFixing);
}

TEST_F(Boot, CamerasFollowTheirMask)
{
    const auto make = [](const char* name) { return &Engine::Node::Create(name); };
    Services::mainCamera = make("main");
    Services::uiCamera = make("ui");
    const auto on = []
    {
        return std::string(Services::mainCamera->IsActive() ? "main " : "") +
               (Services::uiCamera->IsActive() ? "ui " : "") +
               (Engine::Node::Find("cut") != nullptr ? "cut" : "");
    };
    Daemon::SetCutSceneCamera(nullptr);
    Daemon::SetActiveCameras(static_cast<CameraType>(5));
    Daemon::SetActiveCameras(CameraType::Main);
    EXPECT_EQ(on(), "main ui "); // never switched off here
    EXPECT_EQ(Daemon::CurrentActiveCameras, CameraType::Main);
    Daemon::SetCutSceneCamera(make("cut"));
    Daemon::EnableCamera(CameraType::None);
    EXPECT_EQ(on(), "");
    EXPECT_EQ(Daemon::CurrentActiveCameras, CameraType::Main);
    Daemon::DisableCamera(CameraType::None);
    EXPECT_EQ(on(), "main ui cut");
    Daemon::DisableCamera(CameraType::Main);
    EXPECT_EQ(on(), "ui cut");
    Daemon::SetActiveCameras(CameraType::Main);
    EXPECT_EQ(on(), "main ui ");
}

TEST_F(Boot, WhatTheFirstSceneLacksIsNamedOnce)
{
    AddFile("scenes/Startup.json",
            R"({"nodes": [{"name": "daemon", "components": [{"type": "TavDaemon.Daemon"}]}]})");
    Pack();
    Engine::Scenes::Load("Startup");
    Step();
    EXPECT_TRUE(HasLogged("the first scene has no object camera_main"));
    EXPECT_TRUE(HasLogged("the first scene's object daemon has no Client.NetWorkConnection"));
}

} // namespace
