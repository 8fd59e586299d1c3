/*
 * Compares the tables a client has with those it should have, fetches what differs and swaps the
 * files in one journal of moves. The fixture writes a version list and the table files, and the
 * test plays the download itself by writing each file that TableUpdate asks for.
 */
#include "client/update/TableUpdate.h"
#include "client/base/DiskManager.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tests/support/TemporaryFolder.h"

namespace
{

using Client::DiskManager;
using Client::MoveJournal;
using Client::TableUpdate;
using Engine::Files;
using Engine::Json;

/// Tables of an earlier version, each with its own name for content. One has lost its file.
class Tables : public testing::Test
{
protected:
    Tables()
    {
        Engine::Application::persistentFolder = folder / "data";
        // Each table has its version and the name of its file without the ending, so "hero" is
        // kept in people.bbb. "lost" is listed but no file is written for it.
        EXPECT_TRUE(Files::Write(DiskManager::GetConfigVersionPath(), R"({"hero": [1, "people"],
            "skill": [1, "skill"], "item": [1, "item"], "shop": [1, "shop"], "lost": [1, "lost"],
            "own": [1, "own"]})"));
        for (const char* file : {"people", "skill", "item", "shop", "own"})
        {
            EXPECT_TRUE(Files::Write(PathOf(file), file));
        }
    }
    ~Tables() override { Engine::Application::persistentFolder = "data"; }

    static std::filesystem::path PathOf(const std::string& file)
    {
        return DiskManager::GetBinaryPath() / (file + ".bbb");
    }

    const Testing::TemporaryFolder folder;
};

TEST_F(Tables, ChangeTheirFilesAndLeaveNoneBehind)
{
    // Hero gets a new version and file name, item a new version only, and shop takes the name that
    // hero gives up. Skill is unchanged. Lost has the same version and is wanted only because its
    // file is missing.
    const Json wanted = Json::Parse(R"({"hero": [2, "hero"], "skill": [1, "skill"], "item": [2, "item"],
        "shop": [2, "people"], "lost": [1, "lost"]})")
                            .value();
    const Json sizes =
        Json::Parse(R"({"hero": 1, "skill": 1000, "item": 20, "shop": 300, "lost": 4000})").value();
    const TableUpdate update(wanted, sizes);
    // The sum of 1, 20, 300 and 4000. The 1000 of skill is left out, as it is up to date.
    EXPECT_EQ(update.GetSize(), 4321);
    for (const std::string& file : update.GetFiles())
    {
        ASSERT_TRUE(Files::Write(update.GetPath(file), "new " + file));
    }
    MoveJournal::Moves moves;
    // The fetched files are in place by now, and AddTo adds their moves to those the caller may
    // already have.
    ASSERT_TRUE(update.AddTo(moves));
    ASSERT_TRUE(MoveJournal::Run(moves));

    // people.bbb may not be deleted as hero's old file, since shop has just moved into it. "own"
    // is not in the wanted list and stays.
    const std::map<std::string, std::optional<std::string>> expected{
        {"hero", "new hero"}, {"people", "new people"}, // the shop's now
        {"item", "new item"}, {"lost", "new lost"},     {"skill", "skill"},
        {"own", "own"},       {"shop", std::nullopt}, // would be loaded beside its new file
    };
    for (const auto& [file, content] : expected)
    {
        EXPECT_EQ(Files::Read(PathOf(file)), content) << file;
    }
    // The moves have replaced the version list too, so a fresh comparison finds nothing to do.
    EXPECT_TRUE(TableUpdate(wanted, sizes).GetFiles().empty()); // nothing is fetched a second time
}

} // namespace
