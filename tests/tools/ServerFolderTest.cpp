#include "tools/server/ServerFolder.h"
#include "client/startup/DataFolder.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

using Engine::Json;
using Tools::ServerFolder;

TEST(ServerFolders, WhoComesSecondJoinsAndTheServerStaysForHim)
{
    const Testing::TemporaryFolder folder;
    const auto path = folder / "server";
    {
        ServerFolder first(path);
        ASSERT_TRUE(first.IsOurs());
        ASSERT_TRUE(first.Open(Json::Object({{"title", "first"}})));
        {
            const ServerFolder second(path);
            EXPECT_FALSE(second.IsOurs());
            EXPECT_EQ(second.GetSettingsFile(), first.GetSettingsFile());
            EXPECT_FALSE(first.Close());
        }
        EXPECT_TRUE(first.Close());
    }
    EXPECT_FALSE(std::filesystem::exists(path / "settings.json")); // it would lead nowhere

    // A server that was killed leaves its settings behind.
    ASSERT_TRUE(Engine::Files::Write(path / "settings.json", "{}"));
    EXPECT_TRUE(ServerFolder(path).IsOurs());
}

TEST(DataFolders, TwoClientsDoNotWriteToOne)
{
    const Testing::TemporaryFolder folder;
    const auto before = Engine::Application::persistentFolder;
    {
        const auto other = Engine::FileLock::Try(folder.GetPath());
        ASSERT_TRUE(Client::DataFolder::Open(folder.GetPath()));
        EXPECT_EQ(Engine::Application::persistentFolder, folder / "2");
    }
    ASSERT_TRUE(Client::DataFolder::Open(folder.GetPath()));
    EXPECT_EQ(Engine::Application::persistentFolder, folder.GetPath());
    ASSERT_TRUE(Engine::Files::Write(folder / "file", "no folder"));
    EXPECT_FALSE(Client::DataFolder::Open(folder / "file/data"));
    Engine::Application::persistentFolder = before;
}

} // namespace
