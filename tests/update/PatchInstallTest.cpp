/*
 * Tests how unpacked patches are merged into the workspace and how the update manager reports on
 * it. The fixture lays out a small workspace with two patches beside it, and the tests compare
 * what the game would read before and after. PatchInstall turns the patches into moves kept in a
 * journal on disk, which MoveJournal::Resume finishes after an interruption. The later tests pack
 * archives, hand them to UpdateManager and follow its hooks over many frames.
 */
#include "client/update/PatchInstall.h"
#include "client/base/NotificationCenter.h"
#include "client/update/MoveJournal.h"
#include "client/update/UpdateManager.h"
#include "engine/core/Convert.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/ArchiveWriter.h"
#include "engine/io/Files.h"
#include "tests/support/Archives.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/StepUntil.h"
#include "tests/support/TemporaryFolder.h"

namespace
{

using namespace Client;
using Engine::Concat;
using Engine::Files;

/// For the hooks of an update.
auto MakeHook(auto&& function)
{
    // std::function works out the signature from the lambda, and ToValue turns it into the kind of
    // function that the delegates take. The lambda is copied but what it captures by reference is
    // not, so those variables must live as long as the hook may be called.
    return Engine::ToValue(std::function(function)).AsFunction();
}

/// Two patches for a small workspace, the second with a newer bundle than the first.
class Patching : public Testing::SteppedWorld
{
protected:
    using Names = std::map<std::string, std::string>; // contents by path

    Patching()
    {
        Engine::Application::persistentFolder = folder / "data";
        Prepare();
    }
    ~Patching() override { Engine::Application::persistentFolder = "data"; }

    // Starts from an empty data folder, so it can be called again within a test to undo an earlier
    // install.
    void Prepare() const
    {
        Files::Delete(folder / "data");
        Write({{"AssetBundles/android/bundle_version",
                R"([{"BundleName": "hero", "Version": "1"}, {"BundleName": "hut", "Version": "1"}])"},
               {"AssetBundles/android/AssetBundles/hero", "old"},
               {"AssetBundles/android/AssetBundles/hut", "old"},
               {"Lua/Lua/Game.lua", "old"}});
        // Versions are text in the workspace and numbers in the patches, and both must compare.
        // The hero rises from 1 to 2 to 3. The hut stays at 1, so its file is not taken. "listed"
        // has an entry but no file and must not appear in the merged list, and notes.txt is no
        // script and is left out.
        Write({{"tempExtract/0/AssetBundles/android/bundle_version",
                R"([{"BundleName": "hero", "Version": 2}, {"BundleName": "hut", "Version": 1}])"},
               {"tempExtract/0/AssetBundles/android/AssetBundles/hero", "new"},
               {"tempExtract/0/AssetBundles/android/AssetBundles/hut", "not newer"},
               {"tempExtract/0/AssetBundles/android/AssetBundles/assetbundlemanifest", "older"},
               {"tempExtract/0/Lua/LuaScripts64/Fight.lua", "new"},
               {"tempExtract/0/Lua/LuaScripts64/notes.txt", "not for the player"},
               {"tempExtract/1/AssetBundles/android/bundle_version",
                R"([{"BundleName": "hero", "Version": 3}, {"BundleName": "listed", "Version": 3}])"},
               {"tempExtract/1/AssetBundles/android/AssetBundles/hero", "newest"},
               {"tempExtract/1/AssetBundles/android/AssetBundles/assetbundlemanifest", "newest"},
               {"tempExtract/1/AssetBundles/android/maps/patch_3", "map"},
               {"tempExtract/1/Lua/Lua/Game.lua", "new"},
               {"tempExtract/1/Lua/Lua/ui/Panel.lua", "new"}});
    }

    void Write(const Names& files) const
    {
        for (const auto& [name, text] : files)
        {
            // A failed ASSERT_TRUE leaves only this helper. The test that called it goes on and is
            // marked as failed.
            ASSERT_TRUE(Files::Write(folder / "data" / name, text));
        }
    }
    /// What the game reads, without what is on its way.
    Names Read() const
    {
        Names files;
        for (const char* part : {"AssetBundles", "Lua"})
        {
            // A journal left in AssetBundles would be read along with the rest, so comparing with
            // whole also proves that it has been removed. The tempExtract folder lies beside these
            // two and is not read.
            for (const auto& entry : std::filesystem::recursive_directory_iterator(folder / "data" / part))
            {
                if (entry.is_regular_file())
                {
                    files[entry.path().lexically_relative(folder / "data").string()] =
                        Files::Read(entry.path()).value();
                }
            }
        }
        return files;
    }

    const Testing::TemporaryFolder folder;
    // The outcome of both patches together: the later one wins where both bring a file, versions
    // are written as text, and clientAssetVersion holds the number given to PatchInstall.
    const Names whole{{"AssetBundles/android/bundle_version",
                       R"([{"BundleName":"hero","Version":"3"},{"BundleName":"hut","Version":"1"}])"},
                      {"AssetBundles/android/clientAssetVersion", "3112"},
                      {"AssetBundles/android/AssetBundles/hero", "newest"},
                      {"AssetBundles/android/AssetBundles/hut", "old"},
                      {"AssetBundles/android/AssetBundles/assetbundlemanifest", "newest"},
                      {"AssetBundles/android/maps/patch_3", "map"},
                      {"Lua/Lua/Game.lua", "new"},
                      {"Lua/Lua/ui/Panel.lua", "new"},
                      {"Lua/LuaScripts64/Fight.lua", "new"}};
};

TEST_F(Patching, IsAllOrNothingWhereverItIsCut)
{
    const Names before = Read();
    for (int cut = 0; cut <= 10; ++cut) // after so many steps, of which there are 9
    {
        SCOPED_TRACE(cut);
        Prepare();
        PatchInstall install({folder / "data/tempExtract/0", folder / "data/tempExtract/1"}, 3112);
        int steps = 0;
        // With cut 0 the install is stopped before it begins, so no journal is written and the
        // workspace stays as it was.
        install.isStopped = cut == 0;
        // The hook runs after each step and stops the install at step number cut. With cut 10 it
        // never does, as there are only 9 steps, so that round shows the undisturbed run.
        install.Run([&](float) { install.isStopped = ++steps == cut; });
        // From the first step on the journal is on disk. It is still there when the stop comes
        // after the ninth step, as it goes away only at the very end.
        EXPECT_EQ(std::filesystem::exists(folder / "data/AssetBundles/install.json"), cut > 0 && cut < 10);
        EXPECT_TRUE(MoveJournal::Resume()); // as the next start does
        // Once the journal exists the update can only go forward: a cut after step 1 ends in the
        // same files as a cut after step 9.
        EXPECT_EQ(Read(), cut == 0 ? before : whole);
    }
}

TEST_F(Patching, WhatIsNoLongerDeliveredGoesWithTheSameMoves)
{
    const auto bundles = folder / "data/AssetBundles/android/AssetBundles";
    // A move without a source deletes its target. That way deletions are in the same journal as
    // the moves and are resumed with them.
    ASSERT_TRUE(MoveJournal::Run(
        {{folder / "data/tempExtract/0/AssetBundles/android/AssetBundles/hero", bundles / "hero"},
         {{}, bundles / "hut"}}));
    EXPECT_EQ(Files::Read(bundles / "hero"), "new");
    EXPECT_FALSE(std::filesystem::exists(bundles / "hut"));
}

TEST_F(Patching, ADamagedOneIsNamedAndChangesNothing)
{
    const Names before = Read();
    // An entry without a name, text that is no JSON, and a name that would lead out of the bundle
    // folder.
    for (const char* list : {"[{}]", "no list", R"([{"BundleName": "../../out", "Version": "9"}])"})
    {
        Write({{"tempExtract/1/AssetBundles/android/bundle_version", list}});
        PatchInstall install({folder / "data/tempExtract/0", folder / "data/tempExtract/1"}, 3112);
        EXPECT_FALSE(install.Run([](float) {}));
        // The index of the patch in the list given to the constructor: here the second one, at 1.
        EXPECT_EQ(install.GetDamaged(), 1u);
        // The first patch is whole, yet none of its files may have been moved. Both lists have to
        // be checked before the first move.
        EXPECT_EQ(Read(), before);
    }
}

TEST_F(Patching, TellsOfOneFileInAFrame)
{
    // Ten bundles, a manifest and twenty scripts make 31 files. The version list is packed too but
    // is not counted in the progress.
    std::string versions = "[";
    const auto archive = folder / "data/AssetBundles/_temp/patch_android_3111.jpg";
    std::filesystem::create_directories(archive.parent_path());
    Engine::ArchiveWriter writer(archive);
    for (int i = 0; i < 10; ++i)
    {
        writer.Add(Concat("AssetBundles/android/AssetBundles/b", i), "bundle");
        // The comma goes before each entry but the first, which gives valid JSON once the closing
        // bracket is added below.
        versions += Concat(i > 0 ? "," : "", R"({"BundleName": "b)", i, R"(", "Version": "3111"})");
    }
    writer.Add("AssetBundles/android/AssetBundles/assetbundlemanifest", "manifest");
    writer.Add("AssetBundles/android/bundle_version", versions + "]");
    for (int i = 0; i < 20; ++i)
    {
        writer.Add(Concat("Lua/LuaScripts64/s", i, ".lua"), "script");
    }
    ASSERT_TRUE(writer.Finish());

    auto& manager = Engine::Node::Create("updates").Add<UpdateManager>();
    manager.Initialize();
    std::vector<float> shares;
    std::vector<int> frames;
    bool isDone = false;
    // Unpacking reports through the same progress hook as installing. What it has told is dropped
    // here, so that only the shares of the install are compared.
    manager.allFileExtractCompleteHandle = UpdateManager::VoidDelegate(MakeHook(
        [&]
        {
            shares.clear();
            frames.clear();
            manager.DisPoseExtractTimer();
        }));
    manager.extractFilesProgressHandle = UpdateManager::FloatDelegate(MakeHook(
        [&](float share)
        {
            shares.push_back(share);
            frames.push_back(Engine::Time::GetFrame());
        }));
    manager.writeExtractionCompleteHandle = UpdateManager::VoidDelegate(MakeHook([&] { isDone = true; }));
    manager.DoExtractFiles({"patch_android_3111.jpg"}, UpdateManager::UpdateMode::Patch);
    ASSERT_TRUE(Testing::StepUntil([this] { Step(); }, [&] { return isDone; }));

    std::vector<float> expected;
    // The shares run 1/31, 2/31 up to 11/31, then a 1 for the finished bundles, then 12/31 up to
    // 31/31, and one more 1 at the end: 33 reports.
    for (int i = 1; i <= 31; ++i)
    {
        expected.push_back(static_cast<float>(i) / 31);
        if (i == 11)
        {
            expected.push_back(1); // the bundles are there, and the manifest with them
        }
    }
    expected.push_back(1);
    EXPECT_EQ(shares, expected);
    // Frame numbers never fall, so if no two neighbours are equal, no frame had two reports.
    EXPECT_EQ(std::ranges::adjacent_find(frames), frames.end());
}

TEST_F(Patching, ARepairedClientTellsNobodyOfItsLastUpdate)
{
    auto& manager = Engine::Node::Create("updates").Add<UpdateManager>();
    manager.Initialize();
    // Reads a member by its name through the class description, the way in that doesn't depend on
    // C++ access.
    const auto read = [&manager](const char* name)
    { return Engine::FindClass<UpdateManager>()->FindMember(name)->get(&manager).AsText(); };
    EXPECT_EQ(read("tempZipDirectory"), folder / "data/AssetBundles/_temp");
    EXPECT_EQ(read("localAssetBundleDiretory"), folder / "data/AssetBundles/android");
    size_t hooks = 0;
    const auto forEachHook = [&](auto&& act)
    {
        for (const Engine::Class::Member& member : Engine::FindClass<UpdateManager>()->GetMembers())
        {
            if (member.name.ends_with("Handle"))
            {
                act(member);
            }
        }
    };
    forEachHook(
        [&](const auto& member)
        {
            // Every member whose name ends in "Handle" gets an empty function, so a hook added
            // later is covered as well.
            member.set(&manager, std::array{Engine::ToValue(std::function<void()>([] {}))});
            EXPECT_FALSE(member.get(&manager).IsNothing()) << member.name;
            ++hooks;
        });
    // Without this the test would pass if no member matched the name at all.
    EXPECT_GT(hooks, 10u);
    TavNotification::NotificationCenter::GetInstance().PostNotification(TavNotification::Events::FIX_CLIENT);
    // No frame is stepped in between, so the hooks must be gone by the time PostNotification
    // returns.
    forEachHook([&](const auto& member) { EXPECT_TRUE(member.get(&manager).IsNothing()) << member.name; });
}

TEST_F(Patching, ARunWithoutFilesEnds)
{
    auto& manager = Engine::Node::Create("updates").Add<UpdateManager>();
    manager.Initialize();
    for (const auto mode : {UpdateManager::UpdateMode::Patch, UpdateManager::UpdateMode::Addon})
    {
        bool isDone = false;
        manager.writeExtractionCompleteHandle = UpdateManager::VoidDelegate(MakeHook([&] { isDone = true; }));
        // With an empty list there is no last file whose end could trigger the completion hook, so
        // both modes have to call it on their own.
        manager.DoExtractFiles({}, mode);
        EXPECT_TRUE(Testing::StepUntil([this] { Step(); }, [&] { return isDone; }));
    }
}

TEST_F(Patching, ASecondRunTakesThePlaceOfTheFirst)
{
    Testing::WriteArchive(folder / "data/AssetBundles/_temp/patch_android_3111.jpg",
                          {{"Lua/Lua/Game.lua", "new"}});
    auto& manager = Engine::Node::Create("updates").Add<UpdateManager>();
    manager.Initialize();
    int ends = 0;
    std::string error;
    manager.extractErrorHandle =
        UpdateManager::StringSingleDelegate(MakeHook([&](const std::string& what) { error = what; }));
    manager.writeExtractionCompleteHandle = UpdateManager::VoidDelegate(MakeHook([&] { ++ends; }));
    for (int i = 0; i < 2; ++i)
    {
        // Both calls come in the same frame, before the first run has done anything, and they want
        // the same archive.
        manager.DoExtractFiles({"patch_android_3111.jpg"}, UpdateManager::UpdateMode::Patch);
    }
    EXPECT_TRUE(Testing::StepUntil([this] { Step(); }, [&] { return ends > 0 || !error.empty(); }));
    // Gives a first run that was not really replaced the time to report a second end or an error.
    Step(5);
    EXPECT_EQ(error, "");
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(Files::Read(folder / "data/Lua/Lua/Game.lua"), "new");
}

} // namespace
