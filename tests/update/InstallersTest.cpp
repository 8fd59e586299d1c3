/*
 * Runs the add-on installer and the expansion file extractor on real archives in a temporary
 * folder, frame by frame. The fixture points the application's persistent folder there, so what is
 * unpacked and the flag that tells of it land below it. The add-on tests call CheckAddonInfo again
 * and again and watch the flag, the files and the requests a local server has counted. The
 * expansion test goes through a callback for a missing file and a line in the log for a finished
 * one.
 */
#include "client/base/DiskManager.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/Settings.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "client/update/AddonManager.h"
#include "client/update/OBBManager.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tests/support/Archives.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/StepUntil.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/HttpServer.h"

namespace
{

using Client::DiskManager;
using Engine::Files;
using Engine::Json;
using TavDaemon::AddonManager;

/// Packages that come beside the program.
class Installers : public Testing::SteppedWorld
{
protected:
    Installers()
    {
        // The folder is global state, so it is set before the test body asks for a path, and the
        // destructor sets it back for the tests that follow.
        Engine::Application::persistentFolder = folder / "data";
        std::filesystem::create_directory(folder / "data");
        Engine::Node::Create("main thread").Add<Client::DoOnMainThread>();
    }
    ~Installers() override
    {
        // An add-on address set by one test would otherwise still be there in the next, which
        // counts on having none.
        Client::Settings::Use({});
        Engine::Application::persistentFolder = "data";
    }

    static void Pack(const std::filesystem::path& file, const std::string& name)
    {
        Testing::WriteArchive(file, {{name, "content"}});
    }
    // Only a stored JSON true counts. A flag that was never written compares unequal and reads as
    // not installed.
    static bool IsInstalled() { return DiskManager::ReadTempDataFromDisk("addon_flag") == Json(true); }
    bool StepUntil(const std::function<bool()>& isSo)
    {
        return Testing::StepUntil([this] { Step(); }, isSo);
    }

    const Testing::TemporaryFolder folder;
    AddonManager& addons = AddonManager::GetInstance();
};

TEST_F(Installers, AnAddonIsInstalledOnce)
{
    addons.CheckAddonInfo();
    EXPECT_FALSE(IsInstalled()); // there is none, and no address for it
    const auto file = AddonManager::GetAddonFilePath();
    // This is no archive, so the check has to fail without setting the flag. The next Pack then
    // puts a whole one at the same path.
    ASSERT_TRUE(Files::Write(file, "damaged"));
    addons.CheckAddonInfo();
    EXPECT_FALSE(IsInstalled());
    Pack(file, "sounds/first");
    addons.CheckAddonInfo();
    EXPECT_TRUE(IsInstalled());
    EXPECT_EQ(Files::Read(folder / "data/sounds/first"), "content");
    EXPECT_FALSE(std::filesystem::exists(file));
    // The flag is set by now, so this package stays packed. It is still there after the data is
    // cleared, and the last check unpacks it without another Pack.
    Pack(file, "sounds/second");
    addons.CheckAddonInfo();
    EXPECT_FALSE(std::filesystem::exists(folder / "data/sounds/second"));
    DiskManager::ClearPersistentData(); // with what was unpacked there
    addons.CheckAddonInfo();
    EXPECT_TRUE(std::filesystem::exists(folder / "data/sounds/second"));
}

TEST_F(Installers, AnAddonIsFetchedAgainUntilItIsWhole)
{
    Pack(folder / "package", "sounds/first");
    std::vector<Tools::HttpServer::Reply> replies = {
        {.status = 404}, {.body = "damaged"}, {.body = Files::Read(folder / "package").value()}};
    std::atomic<size_t> asked = 0;
    // The replies are used up in order, and at() throws on a fourth request.
    Tools::HttpServer server([&](const Tools::HttpServer::Request&) { return replies.at(asked++); });
    Client::Settings::Use(Json::Object({{"update", Json::Object({{"addonUrl", server.GetUrl("/addon")}})}}));
    for (size_t i = 0; i < replies.size(); ++i)
    {
        EXPECT_FALSE(IsInstalled());
        // Each round checks for the add-on in every frame until request i has come in. After the
        // 404 and after the damaged body a new request must follow, so a failed fetch may not end
        // the attempts.
        ASSERT_TRUE(StepUntil(
            [&]
            {
                addons.CheckAddonInfo();
                return asked > i;
            }));
    }
    EXPECT_TRUE(StepUntil(&IsInstalled));
    EXPECT_EQ(asked, replies.size());
}

TEST_F(Installers, TheExpansionFileIsWhereTheDeviceSays)
{
    Client::Settings::Use(Json::Object({{"application", Json::Object({{"package", "com.example.game"}})}}));
    auto& expansion = Client::OBBManager::GetInstance();
    bool isMissing = false;
    // Without a file the callback comes during the call itself, as no frame is stepped before the
    // flag is looked at.
    expansion.ExtractOBBFiles([&] { isMissing = true; });
    EXPECT_TRUE(isMissing);
    // The name is made of main, a version number and the package name, which must be the one in
    // the settings above.
    Pack(folder / "obb/main.20.com.example.game.obb", "AssetBundles/music");
    Engine::Node::Create("device").Add<TavAux::DeviceStatusMonitor>().SetAndroidOBBDirectoryPath(
        (folder / "obb").string());
    isMissing = false;
    expansion.ExtractOBBFiles([&] { isMissing = true; });
    EXPECT_TRUE(StepUntil([this] { return HasLogged("OBB ExtractComplete"); }));
    EXPECT_FALSE(isMissing);
    // Entries keep their own path below data/AssetBundles/Android, hence AssetBundles stands in it
    // twice.
    EXPECT_EQ(Files::Read(folder / "data/AssetBundles/Android/AssetBundles/music"), "content");
    Step();
    // This path is static and would lead later tests into a folder that goes away with this one.
    DiskManager::OBBDIRECTORY_PATH.clear();
}

} // namespace
