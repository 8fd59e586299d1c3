/*
 * Runs the whole start of the game against a server with newer content and checks what the client
 * has afterwards. NextContent builds that content from the sample game, and IsUpdated looks for
 * its marks in the running client. GameUpdate has the new content on the server from the beginning
 * and adds cut, damaged or slow files, restarts and repairs. LiveUpdate begins with the old
 * content and swaps the new one in while somebody plays. In between, SecondLook is tested alone,
 * the judge of files that do not match their version.
 */
#include "client/assets/AssetLoader.h"
#include "client/assets/ContentPath.h"
#include "client/base/DiskManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/GlobalSetting.h"
#include "client/net/NetWorkConnection.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/ClientRepair.h"
#include "client/update/ContentVersion.h"
#include "client/update/SecondLook.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/BundleFile.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"
#include "engine/scene/Hooks.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/net/GameSession.h"
#include "tests/support/Archives.h"
#include "tests/support/Folders.h"
#include "tools/packer/Packer.h"
#include "tools/tables/ContentTables.h"

namespace
{

using namespace Client;
using Engine::Files;
using Engine::Json;

/// The sample game's content some weeks later: other texts, another number, a new picture, another script,
/// and a trial that pays more.
class NextContent
{
public:
    // Built at the first call. The static object keeps its temporary folder until the program
    // ends, so the path stays valid for each test that gets it.
    static std::filesystem::path GetPacked()
    {
        static const NextContent content;
        return content.packed;
    }

private:
    NextContent()
    {
        std::filesystem::copy(Testing::SampleContent().folder, packed,
                              std::filesystem::copy_options::recursive);
        // Loaded before the first Write, because Write enters the digest of its file here.
        digests = Json::Parse(Files::Read(packed / "files.json").value()).value();
        // The Chinese texts go under the English name. That is how IsUpdated can tell: the client
        // then shows "正在检查更新".
        Write("Configs/en_us.bbb", Files::Read(packed / "Configs/cn.bbb").value());
        Write("Configs/locale.json", R"({"locale_ver": "next"})");
        // The new line stands at the very beginning, where IsUpdated looks for it.
        Write("scripts/Game.lua",
              "UpdatedScript = true\n" + Files::Read(packed / "scripts/Game.lua").value());

        const std::string picture =
            Files::Read(Testing::SourceFolder() / "content/pictures/ui/Logo.png").value();
        const std::string name = ContentPath::ToName("pictures/ui/News.png");
        const Engine::BundleFile::Member member{name, "News.png", {}, picture};
        Write(BundleFolder + "AssetBundles/news", Engine::BundleFile::Build({&member, 1}));
        // The picture sits in a bundle of its own, and the map from names to bundles has to list
        // it. The old entries are read first and kept, so the other pictures are still found.
        auto map = ABExtractItemBuilder::BuildAssetMapper(packed / (BundleFolder + "main_map"));
        map[name] = "news";
        Write(BundleFolder + "main_map", ABExtractItemBuilder::Build(map));
        ChangeTable();
        ChangeTrials();
        // Comes last, when the digests of the files written above are in. The text is made before
        // Write adds an entry for files.json, so the list does not name itself.
        Write("files.json", digests.Write());
    }
    void ChangeTrials()
    {
        constexpr const char* list = "server/trials.json";
        const Json trials = Engine::ReadJson(Testing::SampleContent().source / list);
        // At reaches into trials itself and gives no separate copy, so the Write below puts out
        // the new number.
        trials["21401"].At(0).Set("count", 98765);
        const auto made = folder / "lists";
        EXPECT_TRUE(Files::Write(folder / "content" / list, trials.Write()));
        // The packer gets a folder with this one list only and turns it into a script; just that
        // script is taken over.
        Tools::Packer(folder / "content", made).Run();
        constexpr const char* packedList = "scripts/server/trials.lua";
        Write(packedList, Files::Read(made / packedList).value());
    }
    void ChangeTable()
    {
        const auto tables = folder / "tables";
        const auto made = folder / "made";
        // The replacement ends in a 1 that lands in front of the old digits: 100 becomes the 1100
        // that IsUpdated expects.
        EXPECT_TRUE(Files::Write(
            tables / "global_setting.json",
            Engine::Replace(
                Files::Read(Testing::SourceFolder() / "content/tables/global_setting.json").value(),
                R"("userAvatarBufferMaxCount", "value": )", R"("userAvatarBufferMaxCount", "value": 1)")));
        Tools::PackTables(tables, made);
        const auto archive = packed / "Configs/StaticConfigs.zip";
        std::map<std::string, std::string> files;
        {
            // The block closes the archive before WriteArchive writes to the same path. Until then
            // its entries are held in memory.
            const auto old = Engine::ArchiveReader::Open(archive);
            for (size_t i = 0; i < old->GetEntries().size(); ++i)
            {
                files[old->GetEntries()[i].name] = old->Read(i).value();
            }
        }
        // Must follow the loop, which would otherwise put the old table back.
        files["global_setting.bbb"] = Files::Read(made / "global_setting.bbb").value();
        Testing::WriteArchive(archive, files, 1);
        const Json versions = Json::Parse(Files::Read(packed / "Configs/version.json").value()).value();
        // The first element is the digest of the table. It has to be that of the new data, as the
        // client's table is held against it.
        versions["global_setting"].SetAt(0, Engine::Md5(files["global_setting.bbb"]));
        Write("Configs/version.json", versions.Write());
    }
    // Writes a file and enters its digest in one go, so that the list cannot lag behind what goes
    // through here.
    void Write(const std::string& name, const std::string& data)
    {
        EXPECT_TRUE(Files::Write(packed / name, data));
        digests.Set(name, Engine::Md5(data));
    }

    const std::string BundleFolder = "AssetBundles/Android/";
    Testing::TemporaryFolder folder;
    // Built from folder, so it has to be declared after it.
    const std::filesystem::path packed = folder / "packed";
    Json digests;
};

// One condition for each kind of change: the number, a text, a setting, a picture and a script.
// They must hold together, so half an update counts as none. The changed trial is not among them;
// ReachesWhoeverLogsOut asks for it.
bool IsUpdated()
{
    return ContentVersion::Resources == 3111 &&
           DescriptionFormatter::GetInstance().DescFormat("ui_checkUpdate_tip") == "正在检查更新" &&
           TavAux::GlobalSetting::GetIntByName("userAvatarBufferMaxCount") == 1100 &&
           AssetLoader::HasAsset("ui/News.png") && AssetLoader::LoadAsset("ui/News.png") != nullptr &&
           Files::Read(Engine::Application::persistentFolder / "Lua/Lua/Game.lua")
               ->starts_with("UpdatedScript");
}

class GameUpdate : public Testing::GameSession
{
protected:
    GameUpdate() : GameSession(NextContent::GetPacked()) {}

    /// Without waiting for the scripts.
    void Open()
    {
        OpenSample();
        Engine::Scenes::Load("Startup");
    }
    bool StepUntilAsked()
    {
        return StepUntil([] { return IsShown("ConfirmCancelPanel"); });
    }
    bool StepUntilPlayed()
    {
        return StepUntil([] { return CoreBindLua::GetInstance().IsLuaStartupSuccess; });
    }
    /// Whenever something fails, the player tries again.
    void TryUntilPlayed()
    {
        const auto isPlayed = [] { return CoreBindLua::GetInstance().IsLuaStartupSuccess; };
        // The limit ends the test when the game never gets through, where an open loop would hang.
        for (int tries = 0; tries < 100 && !isPlayed(); ++tries)
        {
            ASSERT_TRUE(StepUntil([&] { return isPlayed() || IsShown("ConfirmCancelPanel"); }));
            // The wait ends for either of two reasons, and there is nothing to confirm when the
            // scripts have started.
            if (!isPlayed())
            {
                Confirm();
            }
        }
    }
    // The data folder outlives this, so the second start finds what the first one installed.
    void Restart()
    {
        End();
        Start();
    }
};

TEST_F(GameUpdate, ComesOnceAndWhole)
{
    Start();
    EXPECT_TRUE(IsUpdated());
    EXPECT_GT(server.filesFetched, 0);
    EXPECT_FALSE(std::filesystem::exists(folder / "data/Binaries/next"));
    // From here on a single fetched file would show that the client did not recognise its own
    // content as current.
    server.filesFetched = 0;
    Restart();
    EXPECT_TRUE(IsUpdated());
    EXPECT_EQ(server.filesFetched, 0);
    LogIn();
}

TEST_F(GameUpdate, BringsADamagedTableAgain)
{
    ExpectErrors({"global_setting"});
    Start();
    const auto table = folder / "data/Binaries/global_setting.bbb";
    // Cut to 100 bytes, the table can no longer be read, and the start must get it again without
    // asking the player.
    ASSERT_TRUE(Files::Write(table, Files::Read(table)->substr(0, 100)));
    Restart();
    EXPECT_TRUE(IsUpdated()); // and not with the one that the program came with

    // It can be read, and is wrong all the same: then the player has everything fetched again.
    ASSERT_TRUE(Files::Write(
        table, Engine::Replace(Files::Read(table).value(), "battlePointAdjustMod", "battlePointAdjustNod")));
    End();
    Open();
    ASSERT_TRUE(StepUntilAsked());
    Confirm();
    EXPECT_TRUE(StepUntilPlayed());
    EXPECT_TRUE(IsUpdated());
}

TEST_F(GameUpdate, GoesOnWhenThePlayerTriesAgain)
{
    ExpectErrors({"Transferred a partial file", "patch_android_3111.jpg", "it is no archive"});
    const auto damaged = serverFolder / "files/packages/patch/patch_android_3111.jpg";
    ASSERT_TRUE(Files::Write(damaged, "no archive"));
    // With a chance of 1 every file breaks off, so the update stops at the first thing it needs.
    server.SetFaults({.fileCutChance = 1});
    Open();
    ASSERT_TRUE(StepUntilAsked()); // for the texts
    // The network is well again, but the patch on the server is still no archive, so the next
    // question comes from there.
    server.SetFaults({});
    Confirm();
    ASSERT_TRUE(StepUntilAsked()); // for the patch
    Confirm();
    ASSERT_TRUE(StepUntilAsked()); // it comes again, no better
    EXPECT_FALSE(IsUpdated());
    // The new version of the texts must not be noted while the update is unfinished, or a later
    // start would take it for done.
    EXPECT_EQ(Files::Read(DiskManager::GetLocaleVersionPath())->find("next"), std::string::npos);
    // With the bad file gone one more Confirm is enough: the failed tries leave nothing behind
    // that blocks the next one.
    Files::Delete(damaged);
    Confirm();
    EXPECT_TRUE(StepUntilPlayed());
    EXPECT_TRUE(IsUpdated());
}

TEST_F(GameUpdate, GetsThroughABadNetwork)
{
    ExpectErrors({"Transferred a partial file"});
    // Only about three files in ten come whole at the first try.
    server.SetFaults({.fileCutChance = 0.7}); // anywhere in the file
    Open();
    TryUntilPlayed();
    EXPECT_TRUE(IsUpdated());
}

/// A byte is another one: nobody keeps such a file where that can be noticed.
TEST_F(GameUpdate, FetchesAgainWhatWasDamagedOnItsWay)
{
    failsForErrors = false; // which files are damaged, and how, differs with the order of the requests
    server.SetFaults({.fileDamageChance = 0.5});
    Open();
    TryUntilPlayed();
    const Json versions = Json::Parse(Files::Read(DiskManager::GetConfigVersionPath()).value()).value();
    // Compares the installed table with the digest in the installed list: both have come through
    // the damaging network, and they must agree.
    EXPECT_EQ(Json(Engine::Md5OfFile(folder / "data/Binaries/global_setting.bbb")),
              versions["global_setting"].At(0));
}

TEST(SecondLook, AcceptsWhatTheServerHas)
{
    using enum SecondLook::Verdict;
    const Testing::TemporaryFolder folder;
    const auto file = folder / "table.bbb";
    SecondLook look;
    // Writes the data as if it had just been fetched, and says whether it matches the expected
    // version. The file may stay only when the verdict is Good; after the others it must be gone,
    // so that it is fetched anew.
    const auto judge = [&](const char* data)
    {
        EXPECT_TRUE(Files::Write(file, data));
        const auto verdict = look.Judge(file, data == std::string("right"));
        EXPECT_EQ(std::filesystem::exists(file), verdict == Good);
        return verdict;
    };
    EXPECT_EQ(judge("right"), Good);
    EXPECT_EQ(judge("damaged"), Again);
    EXPECT_EQ(judge("right"), Good);
    EXPECT_EQ(judge("other"), Again);
    // The same mismatch twice in a row is what the server really has, so it is accepted.
    EXPECT_EQ(judge("other"), Good); // its version is no digest
    // Three different mismatches are fetched again, and the fourth counts as damaged. A Good
    // starts the count afresh: otherwise "damaged" and "other" from above would already make "b"
    // the fourth.
    for (const char* const data : {"a", "b", "c"})
    {
        EXPECT_EQ(judge(data), Again);
    }
    EXPECT_EQ(judge("d"), Damaged);
}

TEST_F(GameUpdate, OutlastsPausesAndRepairs)
{
    // Slows the files down, so that the patch is still on its way when the pause and the repair
    // come.
    server.SetFaults({.fileSpeed = 200'000});
    Open();
    const auto patch = folder / "data/AssetBundles/_temp/patch_android_3111.jpg";
    // Asks for existence first, as this form of file_size throws when there is no file.
    const auto isComing = [&]
    { return std::filesystem::exists(patch) && std::filesystem::file_size(patch) > 0; };
    ASSERT_TRUE(StepUntil(isComing));
    Engine::Hooks::RaisePause(true);
    Step(3);
    Engine::Hooks::RaisePause(false);
    Step(3);
    EXPECT_TRUE(isComing());
    ClientRepair::Run();
    EXPECT_FALSE(std::filesystem::exists(patch));
    server.SetFaults({});
    // No Confirm in between: after the repair the update must find its way back without the
    // player.
    EXPECT_TRUE(StepUntilPlayed());
    EXPECT_TRUE(IsUpdated());
}

/// The server's content changes while somebody plays.
struct LiveContent
{
    LiveContent()
    {
        std::filesystem::create_directories(live);
        Put(Testing::SampleContent().folder);
    }
    // Lays the content over what is there: files that the new content lacks stay. The list goes
    // last, so it cannot announce a file that has not arrived yet.
    void Put(const std::filesystem::path& packed) const
    {
        // Without overwrite_existing the second Put would fail at the first file that is already
        // there.
        constexpr auto options =
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing;
        for (const auto& entry : std::filesystem::directory_iterator(packed))
        {
            entry.path().filename() == list
                ? void()
                : std::filesystem::copy(entry, live / entry.path().filename(), options);
        }
        EXPECT_TRUE(Files::Copy(packed / list, live / list)); // the server waits for it, and reads it at once
    }
    Testing::TemporaryFolder folder;
    const std::filesystem::path live = folder / "live";
    static constexpr const char* list = "files.json";
};

// LiveContent stands first among the bases, so the folder exists and is filled before GameSession
// gets its path, and is removed only after the session is gone.
class LiveUpdate : protected LiveContent, public Testing::GameSession
{
protected:
    LiveUpdate() : GameSession(live) {}
    void EnterHome()
    {
        LogIn();
        EXPECT_TRUE(StepUntil([] { return UIManager::state.header && UIManager::state.header->IsActive(); }));
    }
};

TEST_F(LiveUpdate, ReachesWhoeverLogsOut)
{
    Start();
    EnterHome();
    // Shows that IsUpdated can tell the old content from the new; otherwise the later check would
    // prove nothing.
    EXPECT_FALSE(IsUpdated());
    Put(NextContent::GetPacked());
    connection->LogoutGame();
    const auto& scripts = CoreBindLua::GetInstance();
    // The flag may still be true from the scripts before the logout, so the new number has to be
    // there as well.
    ASSERT_TRUE(StepUntil([&] { return ContentVersion::Resources == 3111 && scripts.IsLuaStartupSuccess; }));
    EXPECT_TRUE(IsUpdated());
    EnterHome();
    EXPECT_FALSE(HasLogged("ShowPanelByName")); // new scripts get new panels
    Run("function PaysMore() return require('ui.Trials').Offer(21401)[1].count == 98765 end");
    EXPECT_TRUE(CoreBindLua::GetInstance().Find("PaysMore").Ask());
}

TEST_F(LiveUpdate, TellsWhoeverIsTooOldForIt)
{
    Start();
    EnterHome();
    ASSERT_TRUE(Files::Write(live / "built-in.json", R"({"client_version": "9.0.0"})")); // of a newer program
    connection->LogoutGame();
    ASSERT_TRUE(StepUntil([] { return Engine::Node::Find("VersionCheckPanel") != nullptr; }));
    // Gives a login panel the time to turn up, so that its absence below means something.
    Step(5);
    EXPECT_THAT(Testing::GetWords(*Engine::Node::Find("VersionCheckPanel")),
                testing::HasSubstr("Leave, get the new one"));
    EXPECT_FALSE(IsShown("LoginPanel"));
}

} // namespace
