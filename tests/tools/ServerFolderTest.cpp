/*
 * Checks that a folder which one server or client has taken is not used by a second as if it were
 * free. Two tests work on the classes themselves, with a second object or a held lock in the same
 * process standing for the other program. The other two start the built server through the shell
 * and judge it by its exit status and by what it wrote to stderr, so the build folder must hold it
 * already.
 */
#include "tools/server/ServerFolder.h"
#include "client/startup/DataFolder.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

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
            // Close tells whether nobody else is left: false while second lives, true once the
            // inner scope has ended it. The nesting of the scopes is therefore part of the test.
            EXPECT_FALSE(first.Close());
        }
        EXPECT_TRUE(first.Close());
    }
    EXPECT_FALSE(std::filesystem::exists(path / "settings.json")); // it would lead nowhere

    // A server that was killed leaves its settings behind.
    ASSERT_TRUE(Engine::Files::Write(path / "settings.json", "{}"));
    // A settings file alone must not count as a running server, or nobody could start one here
    // after a crash.
    EXPECT_TRUE(ServerFolder(path).IsOurs());
}

/// The host plays already, and now wants friends to come: the way that his server tells leads them nowhere.
TEST(ServerFolders, WhoseServerNobodyElseReachesSaySo)
{
    const Testing::TemporaryFolder folder;
    // Both commands below use this same --data folder, which is what makes the two servers meet.
    const std::string server =
        Engine::Concat(Testing::Quote(Testing::BuildFolder() / "server"), " --content ",
                       Testing::Quote(Testing::SourceFolder() / "content"),
                       " --updates '' --delivered '' --data ", Testing::Quote(folder / "server"));
    const auto second = folder / "second"; // is started as a client would be
    ASSERT_TRUE(
        Engine::Files::Write(second, Engine::Concat("#!/bin/sh\nexec ", server, " --address 127.4.3.2\n")));
    // Without the right to execute, the script could not be started as a program.
    std::filesystem::permissions(second, std::filesystem::perms::owner_all);
    const auto said = folder / "said";
    const std::string first =
        Engine::Concat(server, " ", Testing::Quote(second), " 2>", Testing::Quote(said));
    // std::system returns a wait status, not the exit code: a command that exits with 1 gives 256
    // on Linux.
    EXPECT_EQ(WEXITSTATUS(std::system(first.c_str())), 1);
    EXPECT_THAT(Engine::Files::Read(said).value_or(""), testing::HasSubstr("Close it first"));
}

TEST(ServerFolders, AreNotBegunWhereThereIsNoGame)
{
    const Testing::TemporaryFolder folder;
    // The shell changes into the empty folder first, so both said and a data folder made by
    // mistake would land there.
    const std::string command =
        Engine::Concat("cd ", Testing::Quote(folder.GetPath()), " && ",
                       Testing::Quote(Testing::BuildFolder() / "server"), " true 2>said");
    EXPECT_EQ(WEXITSTATUS(std::system(command.c_str())), 1);
    EXPECT_THAT(Engine::Files::Read(folder / "said").value_or(""), testing::HasSubstr("./run"));
    EXPECT_FALSE(std::filesystem::exists(folder / "data"));
}

TEST(DataFolders, TwoClientsDoNotWriteToOne)
{
    const Testing::TemporaryFolder folder;
    // Open sets this for the whole process, so the old value is put back at the end for the tests
    // that follow.
    const auto before = Engine::Application::persistentFolder;
    {
        // The lock lasts until the end of this scope. Meanwhile Open succeeds but moves on to the
        // subfolder 2; afterwards it gets the folder itself.
        const auto other = Engine::FileLock::Try(folder.GetPath());
        ASSERT_TRUE(Client::DataFolder::Open(folder.GetPath()));
        EXPECT_EQ(Engine::Application::persistentFolder, folder / "2");
    }
    ASSERT_TRUE(Client::DataFolder::Open(folder.GetPath()));
    EXPECT_EQ(Engine::Application::persistentFolder, folder.GetPath());
    // A plain file can't have a folder beneath it, so the next Open has to fail.
    ASSERT_TRUE(Engine::Files::Write(folder / "file", "no folder"));
    EXPECT_FALSE(Client::DataFolder::Open(folder / "file/data"));
    Engine::Application::persistentFolder = before;
}

} // namespace
