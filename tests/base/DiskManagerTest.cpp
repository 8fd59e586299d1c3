/*
 * Runs DiskManager on real files in a temporary folder, which the fixture makes the application's
 * persistent folder before a test body begins, so the code under test and the tests' own file
 * reads meet in one place. The tests cover the JSON key store, its survival of damage and of a
 * killed process, the wiping of downloaded folders, the deletion of single files and the avatar
 * buffer. Results are checked on the disk as well as through the reading methods.
 */
#include "client/base/DiskManager.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/TemporaryFolder.h"

#include <sys/wait.h>
#include <unistd.h>

namespace
{

using Client::DiskManager;
using Engine::Json;

class DiskManagerTest : public Testing::SteppedWorld
{
protected:
    DiskManagerTest() { Engine::Application::persistentFolder = folder.GetPath(); }

    std::filesystem::path Store() const { return folder / "TemporaryData/TemporaryData.json"; }

    Testing::TemporaryFolder folder;
};

TEST_F(DiskManagerTest, AStoreKeepsItsOtherKeysAndTheirOrder)
{
    EXPECT_TRUE(DiskManager::ReadTempDataFromDisk("a").IsNull());
    DiskManager::WriteTempDataToDisk("a", 1);
    DiskManager::WriteTempDataToDisk("b", "text");
    // Writing "a" again replaces its value where it stands, so it still comes before "b" in the
    // file.
    DiskManager::WriteTempDataToDisk("a", Json::Object({{"x", true}}));
    EXPECT_EQ(Engine::Files::Read(Store()), R"({"a":{"x":true},"b":"text"})");
    EXPECT_EQ(DiskManager::ReadTempDataFromDisk("b"), Json("text"));
}

TEST_F(DiskManagerTest, ABrokenStoreIsSetAsideAndReadsAsMissing)
{
    // The text breaks off inside a string and can't be parsed. In the end these bytes must lie
    // unchanged under ".broken", beside a new store that works.
    ASSERT_TRUE(Engine::Files::Write(Store(), R"({"clientVersion":"1.)"));
    EXPECT_TRUE(DiskManager::ReadTempDataFromDisk("clientVersion").IsNull());
    EXPECT_TRUE(HasLogged("key store"));
    EXPECT_TRUE(DiskManager::WriteTempDataToDisk("clientVersion", "1.0"));
    EXPECT_EQ(DiskManager::ReadTempDataFromDisk("clientVersion"), Json("1.0"));
    EXPECT_EQ(Engine::Files::Read(Store().string() + ".broken"), R"({"clientVersion":"1.)");
}

TEST_F(DiskManagerTest, AKillAtAnyMomentLeavesAWholeStore)
{
    const std::string bulk(20000, 'x'); // long enough that a write in place would be seen half done
    DiskManager::WriteTempDataToDisk("Settings", bulk);
    for (int round = 0; round < 20; ++round)
    {
        // The child writes without end and never returns into the test, so the kill is what stops
        // it. The wait before it grows from 1000 to 14300 microseconds over the rounds, to hit
        // different moments of a write.
        const pid_t child = fork();
        if (child == 0)
        {
            for (int i = 0;; ++i)
            {
                DiskManager::WriteTempDataToDisk("count", i);
            }
        }
        usleep(static_cast<useconds_t>(1000 + 700 * round));
        kill(child, SIGKILL);
        // The child must be gone before the store is read, or it could still be writing.
        waitpid(child, nullptr, 0);
        // A write of "count" has to carry "Settings" along, so a store caught half written would
        // lose the bulk here.
        ASSERT_EQ(DiskManager::ReadTempDataFromDisk("Settings"), Json(bulk)) << round;
    }
    EXPECT_FALSE(std::filesystem::exists(Store().string() + ".broken"));
}

TEST_F(DiskManagerTest, ARepairWipesWhatWasDownloadedAndNothingElse)
{
    const std::vector<std::string> wiped = {"Configures",    "Binaries",     "Locales",
                                            "DebugTempData", "AssetBundles", "Lua"};
    const std::vector<std::string> kept = {"TemporaryData", "UserAvatar",     "AnnouncementPicture",
                                           "TempImage",     "PermanentImage", "tempExtract"};
    for (const auto& names : {wiped, kept})
    {
        for (const std::string& name : names)
        {
            ASSERT_TRUE(Engine::Files::Write(folder / name / "sub/file", "x"));
        }
    }
    EXPECT_TRUE(DiskManager::ClearPersistentData());
    for (const std::string& name : wiped)
    {
        EXPECT_FALSE(std::filesystem::exists(folder / name)) << name;
    }
    for (const std::string& name : kept)
    {
        EXPECT_TRUE(std::filesystem::exists(folder / name / "sub/file")) << name;
    }
    // Nothing is left to wipe by now, and that counts as success too.
    EXPECT_TRUE(DiskManager::ClearPersistentData());
}

TEST_F(DiskManagerTest, AFolderIsNoFileToDelete)
{
    ASSERT_TRUE(Engine::Files::Write(folder / "TempImage/1.png", "x"));
    // The empty path joins to the persistent folder itself, which must be refused like the folder
    // inside it.
    for (const char* path : {"TempImage/", "TempImage", ""})
    {
        EXPECT_FALSE(DiskManager::DeleteFile(folder / path)) << path;
    }
    EXPECT_TRUE(HasLogged("is a folder"));
    EXPECT_TRUE(DiskManager::IsFileExists(folder / "TempImage/1.png"));
    EXPECT_TRUE(DiskManager::DeleteFile(folder / "TempImage/1.png"));
    EXPECT_FALSE(DiskManager::IsFileExists(folder / "TempImage/1.png"));
}

TEST_F(DiskManagerTest, ClearingTheAvatarsKeepsTheDaysCount)
{
    // With no avatar data on the disk yet, clearing starts the day's count at 0.
    DiskManager::ClearAvatarBuffer();
    EXPECT_EQ(DiskManager::ReadAvatarDataFromDisk("todayDownloadCount"), Json(0));
    DiskManager::WriteAvatarDataToDisk("todayDownloadCount", 5);
    DiskManager::WriteAvatarDataToDisk("1234", 99);
    ASSERT_TRUE(Engine::Files::Write(folder / "UserAvatar/1234.png", "x"));
    // The picture and its entry "1234" go, while the 5 downloads of the day stay counted.
    DiskManager::ClearAvatarBuffer();
    EXPECT_EQ(Engine::Files::Read(folder / "UserAvatar/UserAvatarData.json"),
              R"({"bufferCount":0,"todayDownloadCount":5})");
    EXPECT_FALSE(std::filesystem::exists(folder / "UserAvatar/1234.png"));
}

} // namespace
