/*
 * Checks what the server offers its clients: the numbered patches, the client version they need,
 * and single tables from the packed archive. The cases about numbers make one Server after another
 * in the same folder, like a server that is started again, so what was given out before must be
 * kept in that folder and not in the object.
 */
#include "tools/server/ContentUpdates.h"
#include "engine/core/Restore.h"
#include "engine/device/Application.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/Files.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/packer/Packer.h"

#include <gtest/gtest.h>

namespace
{

using Engine::Files;
using Engine::Json;

/// A server's life in one folder: its clients were installed with `delivered`, and shall have `packed`.
class Server
{
public:
    Server(const Testing::TemporaryFolder& folder, const char* delivered, const char* packed)
    {
        // One file with a different digest is all the difference between the two states; the words
        // used as digests only have to be equal or not.
        for (const auto& [name, digest] : {std::pair("delivered", delivered), {"packed", packed}})
        {
            EXPECT_TRUE(Files::Write(folder / name / "files.json",
                                     Json::Object({{"scripts/Game.lua", digest}}).Write()));
        }
        updates = std::make_unique<Tools::ContentUpdates>(folder / "packed", folder / "delivered",
                                                          folder / "updates");
    }

    std::string GetPatches()
    {
        Json answer = Json::Object();
        updates->AddTo(answer);
        return answer["assets_list"].Write();
    }
    void Hear(int version) { updates->Hear(version); }

private:
    std::unique_ptr<Tools::ContentUpdates> updates;
};

} // namespace

/// Clients skip every patch whose number they have reached, whatever was in theirs.
TEST(ContentUpdates, NeverGivesTwoPatchesOneNumber)
{
    const Testing::TemporaryFolder folder;
    EXPECT_EQ(Server(folder, "spring", "summer").GetPatches(), R"(["patch_android_3111.jpg"])");
    EXPECT_EQ(Server(folder, "spring", "summer").GetPatches(), R"(["patch_android_3111.jpg"])");
    // A further change adds 3112 to the list and keeps 3111. Later the list is empty once, and the
    // next patch still gets 3113: numbers go on and do not start again.
    EXPECT_EQ(Server(folder, "spring", "autumn").GetPatches(),
              R"(["patch_android_3111.jpg","patch_android_3112.jpg"])");
    EXPECT_EQ(Server(folder, "autumn", "autumn").GetPatches(), "[]");
    EXPECT_EQ(Server(folder, "autumn", "winter").GetPatches(), R"(["patch_android_3113.jpg"])");

    Server server(folder, "autumn", "winter");
    server.Hear(3113);
    EXPECT_EQ(server.GetPatches(), R"(["patch_android_3113.jpg"])");
    // Higher than any number given so far, so 3113 would be skipped by that client; the patch is
    // offered as 3201 instead.
    server.Hear(3200); // from another folder
    EXPECT_EQ(server.GetPatches(), R"(["patch_android_3201.jpg"])");
    server.Hear(2'147'483'646); // a changed client: the numbers would end there, for everybody
    EXPECT_EQ(server.GetPatches(), R"(["patch_android_3201.jpg"])");
}

/// The server may be older than what it offers.
TEST(ContentUpdates, WantClientsAsNewAsWhoeverPackedThem)
{
    const Testing::TemporaryFolder folder;
    ASSERT_TRUE(Files::Write(folder / "content/scripts/Game.lua", "-- names what is new"));
    // Made before anything is packed, and used for both turns of the loop, so AddTo has to answer
    // from what is packed at the time of the call.
    Tools::ContentUpdates updates(folder / "packed", folder / "packed", folder / "updates");
    for (const char* const version : {"1.4.0", "1.4.1"})
    {
        const Engine::Restore program(Engine::Application::version, version);
        Tools::Packer(folder / "content", folder / "packed").Run();
        Json answer = Json::Object();
        updates.AddTo(answer);
        EXPECT_EQ(answer["client_version"], Json(version));
    }
}

TEST(ContentUpdates, GiveEachTableAsItWasPacked)
{
    const Testing::TemporaryFolder folder;
    const auto packed = Testing::SampleContent().folder;
    Tools::ContentUpdates updates(packed, packed, folder.GetPath());
    const auto archive = Engine::ArchiveReader::Open(packed / "Configs/StaticConfigs.zip");
    ASSERT_TRUE(archive);
    // Goes through all entries: those ending in .bbb must come back byte for byte, and any other
    // entry must not be given out as a table.
    for (size_t i = 0; i < archive->GetEntries().size(); ++i)
    {
        const std::string& name = archive->GetEntries()[i].name;
        const bool isTable = name.ends_with(".bbb");
        EXPECT_EQ(updates.ReadTable("get_configure/" + name), isTable ? archive->Read(i) : std::nullopt)
            << name;
    }
    // A table that is not in the archive, and a path without the prefix get_configure/.
    for (const char* const other : {"get_configure/none.bbb", "get_locale/en_us.bbb"})
    {
        EXPECT_EQ(updates.ReadTable(other), std::nullopt) << other;
    }
}
